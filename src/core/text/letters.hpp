#pragma once

#include <string_view>

namespace core {

// The letters in their sort order. Letters that are not here (ß, þ, Š) have neither case nor base.
inline constexpr std::u32string_view upper_letters =
    U"AÀÁÂÃÄÅÆBCÇDÐEÈÉÊËFGHIÌÍÎÏJKLMNÑOÒÓÔÕÖPQRSTUÙÚÛÜVWXYÝZ";
inline constexpr std::u32string_view lower_letters =
    U"aàáâãäåæbcçdðeèéêëfghiìíîïjklmnñoòóôõöpqrstuùúûüvwxyýz";
inline constexpr std::u32string_view base_letters = U"AAAAAAAABCCDDEEEEEFGHIIIIIJKLMNÑOOOOOOPQRSTUUUUUVWXYYZ";
static_assert(upper_letters.size() == 54 && lower_letters.size() == 54 && base_letters.size() == 54);

} // namespace core
