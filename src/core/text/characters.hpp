#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace core {

// The characters of a UTF-8 text. A byte that is no valid UTF-8 counts as the one character
// that it is in Windows-1252, so that a damaged text still reads to its end.

char32_t next_wide_character(std::string_view text, std::size_t& position);

// The character at a position inside the text; the position moves behind it.
inline char32_t next_character(std::string_view text, std::size_t& position)
{
    unsigned char first = static_cast<unsigned char>(text[position]);
    if (first >= 0x80)
        return next_wide_character(text, position);
    ++position;
    return first;
}

void append_character(std::string& text, char32_t character);
std::string utf8_of(std::u32string_view characters);

std::size_t character_count(std::string_view text);

// Where the n-th character (from 0) begins; the size of the text when it has fewer.
std::size_t character_position(std::string_view text, std::size_t n);

// Letter case and accents of the 54 letters that the collation knows; any other character is
// its own lower, upper and base form. The base form is the capital without its accent, but
// "Ñ" is a letter of its own.
char32_t lower_character(char32_t character);
char32_t upper_character(char32_t character);
char32_t base_character(char32_t character);

std::string str_lower(std::string_view text);
std::string str_upper(std::string_view text);

} // namespace core
