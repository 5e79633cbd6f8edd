#pragma once

#include "richtext/document.hpp"

namespace richtext {

std::u32string characters_of(std::string_view text);

constexpr bool is_word_character(char32_t character)
{
    constexpr char32_t first_sign = 0x2000; // punctuation, currencies, arrows
    const char32_t lower = character | 0x20;
    return (character >= '0' && character <= '9') || (lower >= 'a' && lower <= 'z') || character == '_' ||
           (character >= U'À' && character < first_sign && character != U'×' && character != U'÷');
}

} // namespace richtext
