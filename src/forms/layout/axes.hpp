#pragma once

#include "forms/control.hpp"

namespace forms {

// The fields of a control along one axis, so that each rule of the layout is written once.
struct AxisFields {
    int Cveni::*size, Cveni::*inner, Cveni::*margin_before, Cveni::*margin_after, Cveni::*start,
        Cveni::*length;
    int (Cveni::*outer)() const;
};

constexpr AxisFields widths{&Cveni::size_w, &Cveni::inner_w, &Cveni::margin_before_w, &Cveni::margin_after_w,
                            &Cveni::x,      &Cveni::w,       &Cveni::outer_width};
constexpr AxisFields heights{&Cveni::size_h, &Cveni::inner_h, &Cveni::margin_before_h, &Cveni::margin_after_h,
                             &Cveni::y,      &Cveni::h,       &Cveni::outer_height};

constexpr int limited_size(std::int64_t size)
{
    return static_cast<int>(std::clamp<std::int64_t>(size, -largest_size, largest_size));
}

} // namespace forms
