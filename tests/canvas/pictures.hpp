/*
 * Helpers that turn bitmaps into values a test can compare and print: a sketch in characters, the
 * rectangle around the ink, and a count of differing pixels. They read pixel by pixel, and ink
 * means whatever is not exactly white.
 */
#pragma once

#include "canvas/canvas.hpp"

#include <cstdlib>
#include <ostream>
#include <string>

namespace canvas {

inline Bitmap white_sheet(int width, int height)
{
    return Bitmap{{width, height}, pixel_of(white)};
}

// Rows between "|": "." white, "#" black, "r" red, "o" any other colour.
inline std::string sketch(const Bitmap& bitmap)
{
    std::string rows;
    for (int y = 0; y < bitmap.height(); ++y) {
        rows += y > 0 ? "|" : "";
        for (int x = 0; x < bitmap.width(); ++x) {
            const Colour colour = bitmap.colour_at(x, y);
            rows += colour == white ? '.' : colour == black ? '#' : colour == rgb(255, 0, 0) ? 'r' : 'o';
        }
    }
    return rows;
}

// Around all that is not white.
inline Rect inked_area(const Bitmap& bitmap)
{
    // Starts empty, and a white bitmap leaves it so. A single pixel at 3, 4 gives 3, 4, 4, 5,
    // because right and bottom lie outside.
    Rect area;
    for (int y = 0; y < bitmap.height(); ++y)
        for (int x = 0; x < bitmap.width(); ++x)
            if (bitmap.colour_at(x, y) != white)
                area = area.united({x, y, x + 1, y + 1});
    return area;
}

// The loops follow the size of the first bitmap, so the second must be at least as large.
inline int differing_pixels(const Bitmap& first, const Bitmap& second, int tolerance = 16)
{
    int count = 0;
    for (int y = 0; y < first.height(); ++y)
        for (int x = 0; x < first.width(); ++x) {
            auto differs = [&](auto channel) {
                return std::abs(channel(first.colour_at(x, y)) - channel(second.colour_at(x, y))) > tolerance;
            };
            // Adds 1 however many channels differ.
            count += differs(red_of) || differs(green_of) || differs(blue_of);
        }
    return count;
}

// GoogleTest finds this by its name in the namespace of Rect and uses it in failure messages.
inline void PrintTo(const Rect& area, std::ostream* out)
{
    *out << area.left << ',' << area.top << ',' << area.right << ',' << area.bottom;
}

} // namespace canvas
