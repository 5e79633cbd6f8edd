#pragma once

#include "canvas/canvas.hpp"

namespace drawing {

using canvas::Bitmap;
using canvas::Canvas;
using canvas::Colour;
using canvas::PenStyle;
using canvas::Point;
using canvas::Rect;
using canvas::Size;
namespace system_colour = canvas::system_colour;

// The numbers are those of option letters and scripts.
enum class Alignment { left, centre, right };
enum class VerticalAlignment { top, centre, bottom };

} // namespace drawing
