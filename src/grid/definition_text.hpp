#pragma once

#include <string>
#include <string_view>

// A column is defined by parts between commas, "'Importe',·>80", of which some begin with marks.
namespace grid {

constexpr std::string_view hidden_mark = "·";

// Takes the first part off the rest, and frees it of its quotes. Empty when there is none.
std::string next_part(std::string_view& rest);

// Whether the part began with the mark, which it no longer does.
bool take_mark(std::string& part, std::string_view mark);

} // namespace grid
