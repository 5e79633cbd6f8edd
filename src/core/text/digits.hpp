#pragma once

#include <string>
#include <string_view>

namespace core {

constexpr bool is_digit(char byte)
{
    return byte >= '0' && byte <= '9';
}

inline constexpr std::string_view small_hexadecimal = "0123456789abcdef";
inline constexpr std::string_view capital_hexadecimal = "0123456789ABCDEF";

// Two digits for a byte.
inline void append_hexadecimal(std::string& text, unsigned char byte,
                               std::string_view digits = small_hexadecimal)
{
    text += digits[byte >> 4];
    text += digits[byte & 0xF];
}

} // namespace core
