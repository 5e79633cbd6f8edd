#pragma once

#include <string_view>

namespace core {

// How two texts are compared.
enum class CompareMode {
    bytes,          // byte by byte, "ñ" before "a"
    exact,          // in the order of a dictionary: 5 A a À N n ñ o z _ ß
    ignore_case,    // "Árbol" is "árbol"
    ignore_accents, // "Árbol" is "ARBOL", but "ñ" is never "n"
};

// -1, 0 or 1, over the first n characters or, with -1, the whole texts.
int str_compare(std::string_view a, std::string_view b, CompareMode mode = CompareMode::exact, int n = -1);

inline bool same_in_any_case(std::string_view a, std::string_view b)
{
    return str_compare(a, b, CompareMode::ignore_case) == 0;
}

// The place of a character in the order of a mode; characters that are equal there share it.
int character_weight(char32_t character, CompareMode mode);

} // namespace core
