#pragma once

#include <algorithm>
#include <string_view>

namespace exchange {

// Servers read lines: a line end inside a name would begin another command or header.
inline bool is_one_line(std::string_view text)
{
    return std::ranges::none_of(text, [](unsigned char c) { return c < ' '; });
}

} // namespace exchange
