#pragma once

#include <string>
#include <string_view>

namespace richtext {

constexpr int any_code_page = 0; // for what may be pasted into another file

// The text of a run, with its tabs and breaks, for a file of that code page.
std::string rtf_of_text(std::string_view text, int code_page);

} // namespace richtext
