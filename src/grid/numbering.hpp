#pragma once

#include <compare>

namespace grid {

// A list numbers its rows and its columns in two ways each. They are types of their own, so that one is
// never taken for another.
template <typename Tag>
struct Numbered {
    int value = 0;

    constexpr Numbered() = default;
    constexpr explicit Numbered(int number)
        : value(number)
    {
    }
    auto operator<=>(const Numbered&) const = default;
    constexpr Numbered operator+(int steps) const { return Numbered{value + steps}; }
    constexpr Numbered operator-(int steps) const { return Numbered{value - steps}; }
    constexpr Numbered& operator++() { return *this = *this + 1; }
    constexpr bool is_among(int count) const { return value >= 0 && value < count; }
};

using ViewRow = Numbered<struct ViewRowTag>;     // as the user sees the rows, from 0
using SourceRow = Numbered<struct SourceRowTag>; // as the window holds them, from 0
using Position = Numbered<struct PositionTag>;   // of a column on the screen, from 0
using FieldId = Numbered<struct FieldIdTag>;     // by which the window knows a column

} // namespace grid
