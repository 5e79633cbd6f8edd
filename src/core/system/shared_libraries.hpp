#pragma once

#include <string_view>

namespace core {

// -1, 0 or 1 for versions such as "5.2.10" or "1,0,3"; a missing part is 0, no version the lowest.
int version_compare(std::string_view a, std::string_view b);
int file_version_compare(std::string_view path_a, std::string_view path_b);

// Brings a library from the program's folder "bin" to the one that all programs share, when that
// lacks it or has an older one. Answers 1 after copying, 0 when nothing had to be done.
int shared_library_install(std::string_view file_name);

} // namespace core
