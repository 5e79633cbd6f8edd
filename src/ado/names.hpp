#pragma once

#include <algorithm>
#include <string_view>

namespace ado {

// Names of columns, keys and drivers, compared letter case apart. They are asked for with every
// cell that is read by name, so this knows ASCII alone.
constexpr char upper_letter(char letter)
{
    return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - ('a' - 'A')) : letter;
}

constexpr bool equal_names(std::string_view left, std::string_view right)
{
    return std::ranges::equal(left, right, {}, upper_letter, upper_letter);
}

constexpr bool contains_name(std::string_view text, std::string_view part)
{
    return !std::ranges::search(text, part, {}, upper_letter, upper_letter).empty();
}

} // namespace ado
