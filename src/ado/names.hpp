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
    auto is_same = [](char left, char right) { return upper_letter(left) == upper_letter(right); };
    return !part.empty() &&
           std::search(text.begin(), text.end(), part.begin(), part.end(), is_same) != text.end();
}

} // namespace ado
