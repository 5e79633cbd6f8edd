#pragma once

#include "core/text/collation.hpp"

#include <string>
#include <string_view>

namespace core {

// In any letter case.
inline bool begins_with(std::string_view text, std::string_view start)
{
    return same_in_any_case(text.substr(0, start.size()), start);
}

// A cell that was copied from a spreadsheet ends its line.
inline std::string without_line_end(std::string_view text)
{
    return std::string{text.substr(0, text.find_last_not_of("\r\n") + 1)};
}

} // namespace core
