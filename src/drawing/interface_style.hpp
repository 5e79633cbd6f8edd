#pragma once

#include "drawing/font.hpp"

namespace drawing {

// The colours (0 to 7) and fonts (0 to 5) that the user has chosen for windows. Other numbers give the
// nearest.
Colour interface_colour(int number);
const Cdibfon& interface_font(int number);

constexpr int editable_field_colour = 4;
constexpr int read_only_field_colour = 5;
constexpr int viewer_surround_colour = 6;

// Reads them from the state store, before other threads run; until then the defaults hold.
void read_interface_style();

} // namespace drawing
