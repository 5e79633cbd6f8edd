#pragma once

#include "canvas/matrix.hpp"

#include <vector>

namespace canvas {

// Every shape is drawn as straight pieces between points; whole numbers are the centres of pixels.
using Contour = std::vector<Vertex>;

Contour contour_of(std::span<const Point> points, Point origin);

// Closed ones repeat their first point at the end.
std::vector<Contour> outline_of(const Shape& shape, Point origin);

// Cairo counts in 24 bits: beyond them lines vanish and areas flood the picture. So it only gets
// what lies inside a window.
bool lies_inside(const Contour& contour, Rect window);
bool clip_segment(Vertex& from, Vertex& to, Rect window); // false when nothing is left
Contour clip_area(Contour contour, Rect window);

} // namespace canvas
