#pragma once

#include <string>
#include <string_view>

namespace core {

// Blanks are the space and every control character, line ends and tabs included.
constexpr bool is_blank(char c)
{
    return c > '\0' && c <= ' ';
}

std::string str_trim(std::string_view text);
std::string str_ltrim(std::string_view text);
std::string str_rtrim(std::string_view text);

// The same as str_trim, but a part of the text itself, which must live on.
std::string_view trim_view(std::string_view text);

std::string str_remove_blanks(std::string_view text);   // all of them
std::string str_collapse_blanks(std::string_view text); // trimmed, one space for each run
std::string str_flatten_lines(std::string_view text);   // a space for each tab, CR and LF

int str_count_lines(std::string_view text);

// For an SQL literal, on engines where only the quote is special.
std::string str_double_quotes(std::string_view text);
std::string str_point_to_comma(std::string_view text);

// The next code: A009 gives A010, A999 gives A1000, AB gives AB1 and an empty text 0.
std::string str_increment_number(std::string_view text);

// A text of more than 48 characters for a narrow place: long words become "wor.", the rest "...".
std::string str_abbreviate(std::string_view text);

bool is_rtf_file_name(std::string_view name);

// The first or last n characters, the whole text when it has fewer.
std::string str_left(std::string_view text, int n);
std::string str_right(std::string_view text, int n);

// The two characters from a position, counted in characters and kept inside the text.
std::string str_two_at(std::string_view text, int position);

std::string str_strip_trailing_digits(std::string_view text);

// A code of exactly that length: 42 to length 5 gives 00042, 123456 to length 4 gives 1234.
std::string code_zero_fill(std::string_view code, int length);

bool str_is_digits(std::string_view text);
bool str_is_all_char(std::string_view text, char character);

// Where the first character stands that no number holds; npos when all may belong to one.
std::size_t str_find_non_numeric(std::string_view text);

template <typename Value, typename... Candidates>
constexpr bool is_one_of(const Value& value, const Candidates&... candidates)
{
    return ((value == candidates) || ...);
}

} // namespace core
