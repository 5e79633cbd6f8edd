#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

namespace canvas {

// Device pixels, y downwards.
struct Point {
    int x = 0;
    int y = 0;

    bool operator==(const Point&) const = default;
    constexpr Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    constexpr Point operator-(Point other) const { return {x - other.x, y - other.y}; }
};

struct Size {
    int width = 0;
    int height = 0;

    bool operator==(const Size&) const = default;
};

// Coordinates come from files and scripts: sums of them stop at the limits of an int.
constexpr int saturated(std::int64_t value)
{
    return static_cast<int>(std::clamp<std::int64_t>(value, -INT32_MAX, INT32_MAX));
}

// The right and bottom edges lie outside.
struct Rect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    static constexpr Rect at(Point corner, Size size)
    {
        return {corner.x, corner.y, saturated(std::int64_t{corner.x} + size.width),
                saturated(std::int64_t{corner.y} + size.height)};
    }

    bool operator==(const Rect&) const = default;
    constexpr int width() const { return saturated(std::int64_t{right} - left); }
    constexpr int height() const { return saturated(std::int64_t{bottom} - top); }
    constexpr Size size() const { return {width(), height()}; }
    constexpr Point corner() const { return {left, top}; }
    constexpr Point centre() const
    {
        return {saturated((std::int64_t{left} + right) / 2), saturated((std::int64_t{top} + bottom) / 2)};
    }
    constexpr bool empty() const { return right <= left || bottom <= top; }
    constexpr bool contains(Point p) const
    {
        return p.x >= left && p.x < right && p.y >= top && p.y < bottom;
    }

    constexpr Rect moved(Point by) const
    {
        return {saturated(std::int64_t{left} + by.x), saturated(std::int64_t{top} + by.y),
                saturated(std::int64_t{right} + by.x), saturated(std::int64_t{bottom} + by.y)};
    }
    constexpr Rect grown(std::int64_t x, std::int64_t y) const
    {
        return {saturated(left - x), saturated(top - y), saturated(right + x), saturated(bottom + y)};
    }
    constexpr Rect normalised() const
    {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }
    constexpr Rect intersected(const Rect& other) const
    {
        Rect both{std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                  std::min(bottom, other.bottom)};
        return both.empty() ? Rect{} : both;
    }
    constexpr Rect united(const Rect& other) const
    {
        if (empty() || other.empty())
            return empty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
};

constexpr Rect bounds_of(std::span<const Point> points)
{
    Rect bounds;
    for (Point point : points)
        bounds = bounds.united(Rect::at(point, {1, 1}));
    return bounds;
}

// 0x00BBGGRR, as settings, scripts and metafiles hold it.
using Colour = std::uint32_t;

constexpr Colour rgb(int red, int green, int blue)
{
    return static_cast<Colour>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}
constexpr int red_of(Colour colour)
{
    return colour & 0xFF;
}
constexpr int green_of(Colour colour)
{
    return colour >> 8 & 0xFF;
}
constexpr int blue_of(Colour colour)
{
    return colour >> 16 & 0xFF;
}

// How light a colour looks, 0 to 255.
constexpr int grey_of(Colour colour)
{
    return red_of(colour) * 30 / 100 + green_of(colour) * 59 / 100 + blue_of(colour) * 11 / 100;
}

constexpr Colour black = 0;
constexpr Colour white = 0xFFFFFF;
constexpr Colour magenta = 0xFF00FF; // stands for "transparent" in the files of icon strips

// The colours of the desktop, the same on every machine.
namespace system_colour {
constexpr Colour window = white;
constexpr Colour window_text = black;
constexpr Colour button_face = rgb(240, 240, 240);
constexpr Colour button_highlight = white;
constexpr Colour button_light = rgb(227, 227, 227);
constexpr Colour button_shadow = rgb(160, 160, 160);
constexpr Colour grey_text = rgb(109, 109, 109);
constexpr Colour highlight = rgb(0, 120, 215);
constexpr Colour highlight_text = white;
constexpr Colour info = rgb(255, 255, 225);
constexpr Colour info_text = black;
constexpr Colour menu = rgb(248, 248, 248);
constexpr Colour menu_text = black;
} // namespace system_colour

// The numbers are those of metafiles and scripts.
enum class PenStyle { solid, dash, dot, dash_dot, dash_dot_dot, none };

// Of lines wider than a pixel, and of their dashes. Flat ones add nothing to the length.
enum class PenEnds { round, square, flat };

struct Pen {
    PenStyle style = PenStyle::solid;
    int width = 1; // 0 is one pixel too
    Colour colour = black;
    PenEnds ends = PenEnds::round;

    bool operator==(const Pen&) const = default;
};
constexpr Pen no_pen{PenStyle::none};

struct Brush {
    Colour colour = white;
    bool hollow = false;

    bool operator==(const Brush&) const = default;
};
constexpr Brush no_brush{.hollow = true};

enum class FillRule { alternate, winding };

// The outline of a box, ellipse, arc or pie runs through the outermost pixels inside `box`. Without a
// pen these end one pixel earlier at the right and the bottom, as in metafiles.
struct Shape {
    enum class Kind { box, round_box, ellipse, arc, pie, polygon };

    Kind kind = Kind::box;
    Rect box = {};
    Size corner = {}; // of a round box: the size of the ellipse in each corner
    Point start = {}; // of an arc or pie: anticlockwise between the rays from the centre through these
    Point end = {};   // two points; whole when they are equal
    std::span<const Point> points = {}; // of a polygon
    std::span<const int> contours = {}; // how many of them each contour has; empty when there is one
    FillRule rule = FillRule::alternate;
};

// What is drawn on.
struct Device {
    Rect page = {};
    Rect printable = {};
    double dots_per_inch = 96;
    bool is_paper = false;
    bool is_monochrome = false; // a dot is black or white

    double pixels_per_millimetre() const { return dots_per_inch / 25.4; }
};

constexpr Device screen_device{{0, 0, 1280, 1024}, {0, 0, 1280, 1024}, 96};
constexpr Device a4_device{{0, 0, 4962, 7014}, {124, 150, 4796, 6894}, 600, true};

} // namespace canvas
