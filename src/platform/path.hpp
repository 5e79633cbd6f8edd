#pragma once

#include <string>
#include <string_view>

namespace platform {

// The path as this system opens it; every function of this room applies it to what it is given.
// Settings and clients write paths with "\" or "/" and in any letter case: a name that does not
// exist as written is looked for without regard to case, and one that is missing altogether
// stays as written, ready to be created. A path that holds a zero byte names nothing.
std::string system_path(std::string_view path);

// The same from the root, for a program that starts in another folder.
std::string whole_path(std::string_view path);

} // namespace platform
