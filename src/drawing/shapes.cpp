/*
 * Draws lines, outlines, filled shapes and three-dimensional frames on the canvas of a context,
 * with its current pen and brush. Closed shapes go through `draw`, straight lines through `line`
 * and plain areas through `fill`; the frames and marks are put together from these. Without a
 * canvas the methods draw nothing and answer 1. Several of them set the pen or brush for their own
 * use and leave it so, and a caller must choose its own again afterwards.
 */
#include "drawing/context.hpp"

namespace drawing {

using canvas::saturated;
using Kind = canvas::Shape::Kind;

namespace {

// Longer than any page: own dashes are not walked beyond it.
constexpr int farthest_dash = 1 << 17;

// Turns two corners that both belong to the shape, in any order, into a box whose right and bottom
// lie outside it. Corners (10, 10) and (5, 5) give 5, 5, 11, 11. The addition is done in 64 bits
// so that the largest coordinate doesn't overflow.
Rect box_of(int x1, int y1, int x2, int y2)
{
    Rect box = Rect{x1, y1, x2, y2}.normalised();
    return {box.left, box.top, saturated(box.right + 1LL), saturated(box.bottom + 1LL)};
}

// For a length of 4, dash_dot gives 8, 4, 8, 4 and dot gives 4 each time. A negative length gives
// 1, a single dot, whatever the style.
std::int64_t dash_size(const Cdibpen& pen, int dash)
{
    if (pen.dash_length() < 0)
        return 1;
    bool is_long = dash % 3 == 0;
    if (pen.dash_style() == PenStyle::dot || pen.dash_style() == PenStyle::dash_dot_dot)
        is_long = pen.dash_style() == PenStyle::dash_dot_dot;
    else if (pen.dash_style() == PenStyle::dash_dot)
        is_long = dash % 2 == 0;
    return pen.dash_length() * (is_long ? 2LL : 1LL);
}

// The line must be level or upright and run towards larger coordinates, as `line` arranges. With
// dots of length 4 from 0 to 20, dashes start at 0, 8 and 16.
void draw_dashes(Canvas& canvas, const Cdibpen& pen, Rect line)
{
    const bool is_level = line.top == line.bottom;
    auto point = [&](std::int64_t at) {
        return is_level ? Point{saturated(at), line.top} : Point{line.left, saturated(at)};
    };
    // Both ends are limited, since an extreme coordinate would otherwise mean a huge number of
    // dashes.
    const int end = std::min(is_level ? line.right : line.bottom, farthest_dash);
    std::int64_t at = std::max(is_level ? line.left : line.top, -farthest_dash);
    for (int dash = 0; at <= end; ++dash) {
        std::int64_t size = dash_size(pen, dash);
        canvas.line(point(at), point(at + size), pen.value());
        // The gap is as long as the pen's dash length: -5 gives a dot every 6 pixels. The length
        // is not 0 here, because `has_own_dashes` was asked first, so the walk moves on.
        at += size + std::abs(1LL * pen.dash_length());
    }
}

} // namespace

int Cdibdc::draw(const canvas::Shape& shape)
{
    // Arcs and pies need more than 2 pixels each way. As the box includes both corners, 0 to 1 is
    // refused and 0 to 2 is drawn.
    bool is_curve = shape.kind == Kind::arc || shape.kind == Kind::pie;
    if (!canvas_ || (is_curve && (shape.box.width() <= 2 || shape.box.height() <= 2)))
        return 1;
    canvas_->shape(shape, pen.value(), brush.value());
    return 0;
}

int Cdibdc::pixel(int x, int y, Colour colour)
{
    return fill(Rect::at({x, y}, {1, 1}), colour);
}

int Cdibdc::line(int x1, int y1, int x2, int y2)
{
    if (!canvas_)
        return 1;
    // Slanted lines are left to the canvas, which draws them solid when the pen has own dashes.
    // With such a pen, a line whose ends coincide draws nothing.
    if (!pen.has_own_dashes() || (x1 != x2 && y1 != y2))
        canvas_->line({x1, y1}, {x2, y2}, pen.value());
    else if (x1 != x2 || y1 != y2)
        draw_dashes(*canvas_, pen, Rect{x1, y1, x2, y2}.normalised());
    return 0;
}

int Cdibdc::polyline(std::span<const Point> points)
{
    if (!canvas_)
        return 1;
    canvas_->polyline(points, pen.value());
    return 0;
}

int Cdibdc::polygon(std::span<const Point> points, std::span<const int> contours)
{
    return draw({.kind = Kind::polygon, .points = points, .contours = contours});
}

int Cdibdc::rectangle(int x1, int y1, int x2, int y2, FrameMode mode)
{
    // Own dashes exist only in `line`, so such a pen needs four separate lines. The brush is used
    // only by the single shape.
    if (mode == FrameMode::filled && !pen.has_own_dashes())
        return draw({.box = box_of(x1, y1, x2, y2)});
    auto [left, top, right, bottom] = Rect{x1, y1, x2, y2}.normalised();
    // Worth 1 or 0: without corners, each side starts one pixel later.
    const std::int64_t cut = mode == FrameMode::sides_without_corners;
    line(saturated(left + cut), top, right, top);
    line(left, saturated(top + cut), left, bottom);
    line(right, saturated(top + cut), right, bottom);
    return line(saturated(left + cut), bottom, right, bottom);
}

int Cdibdc::round_rect(int x1, int y1, int x2, int y2, int corner_size)
{
    return draw(
        {.kind = Kind::round_box, .box = box_of(x1, y1, x2, y2), .corner = {corner_size, corner_size}});
}

int Cdibdc::round_box(int x1, int y1, int x2, int y2)
{
    Rect box = box_of(x1, y1, x2, y2);
    // Corners of half the box round it off as far as it goes: from 0 to 20 the box is 21 wide and
    // the corner 10.
    return draw({.kind = Kind::round_box, .box = box, .corner = {box.width() / 2, box.height() / 2}});
}

int Cdibdc::ellipse(int x1, int y1, int x2, int y2)
{
    return draw({.kind = Kind::ellipse, .box = box_of(x1, y1, x2, y2)});
}

int Cdibdc::arc(int x1, int y1, int x2, int y2, Point start, Point end)
{
    return draw({.kind = Kind::arc, .box = box_of(x1, y1, x2, y2), .start = start, .end = end});
}

int Cdibdc::pie(int x1, int y1, int x2, int y2, Point start, Point end)
{
    return draw({.kind = Kind::pie, .box = box_of(x1, y1, x2, y2), .start = start, .end = end});
}

int Cdibdc::gradient(Rect corners, Colour top, Colour bottom)
{
    if (!canvas_)
        return 1;
    canvas_->gradient(box_of(corners.left, corners.top, corners.right, corners.bottom), top, bottom);
    return 0;
}

int Cdibdc::erase(std::optional<Rect> corners)
{
    // Without corners the whole client area of the surface is erased, or the page when there is no
    // surface.
    Rect area = corners.value_or(surface_ ? surface_->client() : page());
    pen.libera();
    brush.alta_stock(StockBrush::white);
    return fill(area.normalised(), canvas::white);
}

int Cdibdc::cross_mark(int x, int y)
{
    // Around (10, 10) the strokes run from (8, 8) to (13, 13) and from (12, 8) to (7, 13), so each
    // ends one pixel beyond the box it starts from.
    Rect box = Rect::at({x, y}, {}).grown(2, 2);
    Rect beyond = box.grown(1, 1);
    line(box.left, box.top, beyond.right, beyond.bottom);
    return line(box.right, box.top, beyond.left, beyond.bottom);
}

int Cdibdc::fill(Rect area, Colour colour)
{
    if (!canvas_)
        return 1;
    canvas_->fill(area, colour);
    return 0;
}

int Cdibdc::invert(Rect area)
{
    if (!canvas_)
        return 1;
    // The state is saved before the mode changes, and the saved object has to outlive the fill.
    canvas::SavedState saved{*canvas_};
    canvas_->set_inverting(true);
    return fill(area, canvas::white);
}

int Cdibdc::focus_frame(Rect area)
{
    if (!canvas_ || area.empty())
        return 1;
    canvas::SavedState saved{*canvas_};
    canvas_->set_inverting(true);
    // The area is cut to the longest side a bitmap can have, which bounds the loops for extreme
    // rectangles.
    Rect walked = area.intersected(Rect{}.grown(Bitmap::longest_side, Bitmap::longest_side));
    for (int y = walked.top; y < walked.bottom; ++y) {
        bool is_edge = y == walked.top || y == walked.bottom - 1;
        // Top and bottom rows are walked pixel by pixel, the others only at their two ends: with x
        // from 0 to 4, a middle row visits 0 and 4. The minimum step of 1 keeps an area one pixel
        // wide from looping for ever. The dots follow the sum of the coordinates, so their pattern
        // doesn't depend on where the area begins.
        for (int x = walked.left; x < walked.right; x += is_edge ? 1 : std::max(walked.width() - 1, 1))
            if ((x + y) % 2 == 0)
                pixel(x, y, canvas::white);
    }
    return 0;
}

int Cdibdc::blit_from(int width, int height, const Cdibdc& source)
{
    if (!canvas_ || width <= 0 || height <= 0)
        return 1;
    // Copies from corner to corner at the same size, and no more than the source has.
    Rect area = Rect::at({}, {width, height}).intersected(source.picture().bounds());
    canvas_->image(source.picture(), area, area);
    return 0;
}

int Cdibdc::frame_3d(int left, int top, int right, int bottom, int depth, FrameSides sides)
{
    using namespace system_colour;
    if (!canvas_ || depth == 0)
        return !canvas_;
    // Here right and bottom lie outside the frame, whereas `rectangle` includes its corners; hence
    // the 1 taken off.
    if (depth == 1) {
        pen.alta(PenStyle::solid, 1, button_shadow);
        brush.alta_stock(StockBrush::none);
        return rectangle(left, top, right - 1, bottom - 1);
    }
    struct Rings {
        Colour outer_light, inner_light, outer_dark, inner_dark; // where a raised frame is light and dark
    };
    constexpr Rings by_depth[] = {{button_highlight, button_face, button_shadow, button_face},
                                  {button_shadow, button_face, button_highlight, button_face},
                                  {button_shadow, button_highlight, button_highlight, button_shadow}};
    // Depths 2 and 3 take the first and second set, 4 and more the third. Negative depths choose
    // by their size, with -1 taking the first. The 64-bit product lets `abs` accept the lowest
    // int.
    const Rings& rings = by_depth[std::clamp<std::int64_t>(std::abs(1LL * depth) - 2, 0, 2)];
    const bool has_left = sides == FrameSides::all || sides == FrameSides::left;
    const bool has_right = sides == FrameSides::all || sides == FrameSides::right;

    pen.alta(PenStyle::solid, 1, rings.outer_light);
    line(left, top, right - 1, top);
    // `has_left` counts as 1 or 0, so the line runs to bottom - 1 with a left side and to bottom -
    // 3 without.
    line(left, top, left, bottom + 2 * has_left - 3);
    // A negative depth gets the outer ring only.
    if (depth > 0) {
        pen.alta(PenStyle::solid, 1, rings.inner_light);
        line(left + 1, top + 1, right - 2, top + 1);
        if (has_left)
            line(left + 1, top + 1, left + 1, bottom - 2);
    }
    // The dark lines come after the light ones, so dark wins on any pixel they share.
    pen.alta(PenStyle::solid, 1, rings.outer_dark);
    line(left, bottom - 1, right, bottom - 1);
    if (has_right)
        line(right - 1, top, right - 1, bottom);
    if (depth > 0) {
        pen.alta(PenStyle::solid, 1, rings.inner_dark);
        line(left + 1, bottom - 2, right - 1, bottom - 2);
        if (has_right)
            line(right - 2, top + 1, right - 2, bottom - 1);
    }
    return 0;
}

int Cdibdc::button_frame(int left, int top, int right, int bottom)
{
    using namespace system_colour;
    // Each rectangle stands for the two ends of a line, not for an area, and must not be
    // normalised: the second one climbs from (left, top + 2) to (left + 2, top) to cut the corner.
    const std::pair<Colour, Rect> lines[] = {
        {button_highlight, {left + 2, top, right - 2, top}},
        {button_highlight, {left, top + 2, left + 2, top}},
        {button_highlight, {left, top + 2, left, bottom}},
        {button_face, {left + 3, top + 1, right - 3, top + 1}},
        {button_face, {left + 1, top + 3, left + 3, top + 1}},
        {button_face, {left + 1, top + 3, left + 1, bottom - 1}},
        {button_shadow, {right - 1, top + 2, right - 3, top}},
        {button_shadow, {right - 1, top + 2, right - 1, bottom}},
        {button_face, {right - 2, top + 3, right - 4, top + 1}},
        {button_face, {right - 2, top + 3, right - 2, bottom - 1}},
    };
    for (auto [colour, ends] : lines) {
        // The pen is left with the last colour of the list, the button face.
        pen.alta(PenStyle::solid, 1, colour);
        line(ends.left, ends.top, ends.right, ends.bottom);
    }
    return !canvas_;
}

} // namespace drawing
