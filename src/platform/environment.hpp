#pragma once

#include <string>

namespace platform {

std::string user_name(); // of the account that this process runs as; may be empty
std::string host_name();

// The file that holds this code: the module that a host loaded, or the program itself.
std::string module_file();

std::string system_temporary_folder();

} // namespace platform
