#pragma once

#include "core/text/text_search.hpp"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace core {

enum class Trim { none, both_sides };

// The tokens of a text cut at a separator, empty ones included.
std::vector<std::string> split_to_list(std::string_view text, char separator, Trim trim = Trim::none,
                                       Skip skip = Skip::nothing);

// The same as whole numbers; what is no number is 0.
std::vector<int> split_to_ints(std::string_view text, char separator = ',');

// Trimmed, and without the tokens that hold only blanks at the end of a line.
std::vector<std::string> split_at(std::string_view text, char separator);
std::vector<std::string> split_lines(std::string_view text);

// "1,2,3"
std::string ints_to_text(std::span<const int> numbers);

// The same in texts of at most so many numbers each, for long SQL lists.
std::vector<std::string> ints_to_text_limited(std::span<const int> numbers, int per_chunk);

// 'A','O''B' for an SQL list.
std::string quoted_list(std::span<const std::string> texts);

// Whether a list such as "1,3-5,9" holds a number, or "a, b" a text in any letter case.
bool number_list_contains(std::string_view list, int number);
bool text_list_contains(std::string_view list, std::string_view text);

// "15/03/2023 9:30" as yyyymmdd and hhmmss; both are 0 without a blank between them.
struct DateAndTime {
    int date = 0;
    int time = 0;
};
DateAndTime datetime_text_split(std::string_view text);

} // namespace core
