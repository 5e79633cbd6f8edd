#pragma once

#include <string_view>

namespace print {

// A modal form with the pages of the bundle in a file. Answers 0, or -1 after a message that tells why not.
int show_bundle(std::string_view path);

} // namespace print
