#pragma once

#include <string>
#include <string_view>

namespace core {

enum class RegistryRoot { classes_root, current_user, local_machine };

// What desktop systems keep in a registry an installation may write into the file registro.ini
// beside the program, in lines such as "HKEY_CLASSES_ROOT\.txt\=textfile". Without it nothing is
// registered. The last part of a path is the name of the value, empty for the one of the key
// itself; letter case is ignored.
int reg_read_text(RegistryRoot root, std::string_view path, std::string& value);
std::string reg_get_text(RegistryRoot root, std::string_view path); // empty after an error

std::string shared_libraries_folder();

} // namespace core
