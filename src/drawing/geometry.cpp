/*
 * Does the arithmetic of rectangles, lines and arcs, and draws shapes given in world coordinates
 * on a device. The free functions only calculate. Cgeo holds the matrix to_device, which
 * set_drawing_view builds and the draw methods apply before they call the context. If the context
 * has no canvas, the same methods hand their shape to measure, which widens bounds_ in device
 * coordinates and draws nothing. Circles and arcs use the context's own ellipse and arc where the
 * matrix keeps them upright, and otherwise become short lines.
 */
#include "drawing/geometry.hpp"

#include "drawing/angles.hpp"
#include "drawing/context.hpp"

#include <array>
#include <cmath>

namespace drawing {

using canvas::rounded;
using canvas::saturated;

namespace {

constexpr double tolerance = 1e-5;

// Both kinds of rectangle fit alike; `whole` rounds a size and `half` halves a change as each does.
WorldRect fitted(WorldRect area, WorldRect reference, Fit mode, auto whole, auto half)
{
    const double width = std::abs(area.width()), height = std::abs(area.height());
    const double other_width = std::abs(reference.width()), other_height = std::abs(reference.height());
    if (width == 0 || height == 0 || other_width == 0 || other_height == 0)
        return area;
    // For an area of 100 by 50 and a reference of 4 by 3, the height lacks 75 - 50 = 25, or the
    // width has 100 - 67 = 33 too many when sizes are rounded.
    const double taller_by = whole(other_height * width / other_width) - height;
    const double wider_by = whole(other_width * height / other_height) - width;
    auto widen = [&](double& first, double& second, double change) {
        // The sign follows the order of the edges, so that 10 and 0 widened by 4 become 12 and -2.
        change = first <= second ? half(change) : -half(change);
        first -= change;
        second += change;
    };
    // keep_width and keep_height move one edge and leave left and top in place. The last test
    // compares the aspects by cross products: in the example above, 3 * 100 > 50 * 4 says that the
    // reference is taller, so grow adds to the height and shrink takes from the width.
    if (mode == Fit::same_size)
        area = {area.left, area.top, area.left + other_width, area.top + other_height};
    else if (mode == Fit::keep_width)
        area.bottom += taller_by;
    else if (mode == Fit::keep_height)
        area.right += wider_by;
    else if ((other_height * width > height * other_width) == (mode == Fit::grow))
        widen(area.top, area.bottom, taller_by);
    else
        widen(area.left, area.right, wider_by);
    return area;
}

} // namespace

int mul_div(std::int64_t value, std::int64_t factor, std::int64_t divisor)
{
    // The product is floating, so large factors cannot overflow as 64-bit integers would.
    return divisor == 0 ? 0
                        : rounded(static_cast<double>(static_cast<long double>(value) * factor / divisor));
}

WorldRect world_rect_of(Rect area)
{
    return {1.0 * area.left, 1.0 * area.top, 1.0 * area.right, 1.0 * area.bottom};
}

Rect rect_from_doubles(WorldRect area)
{
    return {rounded(area.left), rounded(area.top), rounded(area.right), rounded(area.bottom)};
}

Rect map_rect_between(Rect from, Rect to, Rect area)
{
    // Takes 64 bits because the difference of two int edges may not fit into an int. From 0..100
    // to 10..60, an edge at 50 lands on 10 + 50 * 50 / 100 = 35.
    auto x = [&](std::int64_t at) {
        return from.width() == 0
                   ? 0
                   : saturated(1LL * to.left + mul_div(at - from.left, to.width(), from.width()));
    };
    auto y = [&](std::int64_t at) {
        return from.height() == 0
                   ? 0
                   : saturated(1LL * to.top + mul_div(at - from.top, to.height(), from.height()));
    };
    return {x(area.left), y(area.top), x(area.right), y(area.bottom)};
}

WorldRect map_drect_between(WorldRect from, WorldRect to, WorldRect area)
{
    auto x = [&](double at) {
        return from.width() == 0 ? 0 : to.left + (at - from.left) * to.width() / from.width();
    };
    auto y = [&](double at) {
        return from.height() == 0 ? 0 : to.top + (at - from.top) * to.height() / from.height();
    };
    return {x(area.left), y(area.top), x(area.right), y(area.bottom)};
}

Rect scale_rect(Rect area, double factor)
{
    return area.grown(rounded(area.width() * (factor - 1) / 2), rounded(area.height() * (factor - 1) / 2));
}

WorldRect scale_drect(WorldRect area, double factor)
{
    const double x = area.width() * (factor - 1) / 2, y = area.height() * (factor - 1) / 2;
    return {area.left - x, area.top - y, area.right + x, area.bottom + y};
}

Rect center_rect_on(Rect area, Rect other)
{
    return area.moved(other.centre() - area.centre());
}

WorldRect center_drect_on(WorldRect area, WorldRect other)
{
    const double left = (other.left + other.right - area.width()) / 2,
                 top = (other.top + other.bottom - area.height()) / 2;
    return {left, top, left + area.width(), top + area.height()};
}

Rect fit_rect_aspect(Rect area, Rect reference, Fit mode)
{
    // Truncating half the change moves both edges by the same whole number, so the centre stays
    // and an odd pixel is dropped: a change of 25 moves each edge by 12.
    return rect_from_doubles(fitted(
        world_rect_of(area), world_rect_of(reference), mode, [](double size) { return std::round(size); },
        [](double change) { return std::trunc(change / 2); }));
}

WorldRect fit_drect_aspect(WorldRect area, WorldRect reference, Fit mode)
{
    return fitted(
        area, reference, mode, [](double size) { return size; }, [](double change) { return change / 2; });
}

bool rects_intersect(Rect first, Rect second)
{
    first = first.normalised();
    second = second.normalised();
    return first.left <= second.right && second.left <= first.right && first.top <= second.bottom &&
           second.top <= first.bottom;
}

Rect intersect_rect(Rect first, Rect second)
{
    if (!rects_intersect(first, second))
        return {};
    first = first.normalised();
    second = second.normalised();
    // Rectangles that only touch give one without extent: 0 to 10 and 10 to 20 meet in left =
    // right = 10.
    return {std::max(first.left, second.left), std::max(first.top, second.top),
            std::min(first.right, second.right), std::min(first.bottom, second.bottom)};
}

int side_of_line(Vertex point, Vertex first, Vertex second)
{
    // A cross product, so the tolerance bounds an area and not a distance. For the line from (0,
    // 0) to (1, 0), the point (0, 1) gives -1.
    const double side =
        (second.y - first.y) * (point.x - first.x) - (second.x - first.x) * (point.y - first.y);
    return (side >= tolerance) - (side <= -tolerance);
}

Vertex Arc::point_at(double degrees) const
{
    return {centre.x + radius * std::cos(degrees * radians_of_a_degree),
            centre.y + radius * std::sin(degrees * radians_of_a_degree)};
}

double Arc::sweep() const
{
    // fmod keeps the sign of the difference: from 350 to 10 it gives -340, which becomes 20. A
    // difference of 0 or 360 becomes 360.
    const double sweep = std::fmod(end - start, 360);
    return sweep > 0 ? sweep : sweep + 360;
}

int Cgeo::set_drawing_view(WorldRect world, Rect device)
{
    if (world.top > world.bottom)
        std::swap(world.top, world.bottom);
    world_ = world;
    device_ = device;
    auto scale = [](int pixels, double extent) {
        return std::abs(pixels / (std::abs(extent) < tolerance ? 1 : extent));
    };
    // Moves the left edge and the greatest y to the origin, then turns y over with the negative
    // factor. With y from 0 to 50 on 100 pixels, 50 lands on the top of the device and 0 on -50 *
    // -2 = 100 below it.
    to_device = matrix_scale(Matrix{.dx = -world.left, .dy = -world.bottom},
                             scale(device.width(), world.width()), -scale(device.height(), world.height()));
    to_device = matrix_translate(to_device, device.left, device.top);
    return matrix_invert(to_device) ? 0 : -1;
}

Vertex Cgeo::to_world(Point point) const
{
    return transform_point(matrix_invert(to_device).value_or(canvas::matrix_zero),
                           {1.0 * point.x, 1.0 * point.y});
}

void Cgeo::extend_extents(Vertex point)
{
    // An infinite coordinate would stay in the bounds for good.
    if (!std::isfinite(point.x) || !std::isfinite(point.y))
        return;
    const WorldRect old = bounds_.value_or(WorldRect{point.x, point.y, point.x, point.y});
    bounds_ = {std::min(old.left, point.x), std::min(old.top, point.y), std::max(old.right, point.x),
               std::max(old.bottom, point.y)};
}

Point Cgeo::marked(Cdibdc& context, Vertex point) const
{
    const Point pixel = transform_point_int(to_device, point);
    if (marking)
        context.cross_mark(pixel.x, pixel.y);
    return pixel;
}

int Cgeo::measure(std::span<const Vertex> points)
{
    for (Vertex point : points)
        extend_extents(transform_point(to_device, point));
    return 1;
}

// Besides its ends, where it turns back on one of the device's axes.
int Cgeo::measure(const Arc& arc)
{
    const Matrix& m = to_device;
    // Device x varies as xx * cos + xy * sin, which is greatest at atan2(xy, xx) and least half a
    // turn on; y likewise. An angle lies on the arc if the way to it from the start is no longer
    // than the sweep: on 45 to 135, 90 counts (45 <= 90) and 0 does not (315 > 90).
    const double x_turns = std::atan2(m.xy, m.xx) / radians_of_a_degree;
    const double y_turns = std::atan2(m.yy, m.yx) / radians_of_a_degree;
    for (double degrees : {x_turns, x_turns + 180, y_turns, y_turns + 180})
        if (Arc{{}, 0, arc.start, degrees}.sweep() <= arc.sweep())
            measure(std::array{arc.point_at(degrees)});
    return measure(std::array{arc.point_at(arc.start), arc.point_at(arc.end)});
}

int Cgeo::draw_mapped_point(Cdibdc& context, Vertex point, Colour colour)
{
    if (!context.canvas())
        return measure(std::array{point});
    const Point pixel = marked(context, point);
    return context.pixel(pixel.x, pixel.y, colour);
}

int Cgeo::draw_mapped_line(Cdibdc& context, Vertex from, Vertex to)
{
    if (!context.canvas())
        return measure(std::array{from, to});
    const Point first = marked(context, from), last = marked(context, to);
    return context.line(first.x, first.y, last.x, last.y);
}

int Cgeo::draw_mapped_polygon(Cdibdc& context, std::span<const Vertex> corners, std::span<const int> contours)
{
    if (!context.canvas())
        return measure(corners);
    std::vector<Point> pixels;
    for (Vertex corner : corners)
        pixels.push_back(transform_point_int(to_device, corner));
    return context.polygon(pixels, contours);
}

// The corners of a circle on the device, unless it is a tilted ellipse there or too large to have any.
std::optional<Rect> Cgeo::upright_box(Vertex centre, double radius) const
{
    const Matrix& m = to_device;
    // The lengths of the matrix rows are the half axes for a radius of 1, provided that the rows
    // are at right angles, which the test below checks. It negates the whole condition so that NaN
    // also ends in nullopt.
    const double x = std::hypot(m.xx, m.xy), y = std::hypot(m.yx, m.yy);
    const Vertex middle = transform_point(m, centre);
    radius = std::abs(radius);
    if (!(std::abs(m.xx * m.yx + m.xy * m.yy) <= 1e-3 * x * y && std::max(x, y) * radius < 1e6))
        return std::nullopt;
    return rect_from_doubles(
        {middle.x - x * radius, middle.y - y * radius, middle.x + x * radius, middle.y + y * radius});
}

std::vector<Point> Cgeo::pieces_of(const Arc& arc) const
{
    const double sweep = arc.sweep();
    // Steps of about 1 / sqrt(r) radians keep each line within about 1/8 pixel of the arc, as far
    // as the limits allow. A whole circle with a radius of 100 pixels gets 6.28 * 10, so 63
    // pieces.
    const int pieces = std::clamp(
        rounded(sweep * radians_of_a_degree * std::sqrt(std::abs(arc.radius) * matrix_mean_scale(to_device))),
        8, 2000);
    std::vector<Point> pixels;
    for (int i = 0; i <= pieces; ++i)
        pixels.push_back(transform_point_int(to_device, arc.point_at(arc.start + sweep * i / pieces)));
    return pixels;
}

int Cgeo::draw_mapped_circle(Cdibdc& context, Vertex centre, double radius)
{
    if (!context.canvas())
        return measure({centre, radius});
    marked(context, centre);
    if (std::optional<Rect> box = upright_box(centre, radius))
        return context.ellipse(box->left, box->top, box->right, box->bottom);
    return context.polygon(pieces_of({centre, radius}));
}

int Cgeo::draw_mapped_arc(Cdibdc& context, const Arc& arc)
{
    if (!context.canvas())
        return measure(arc);
    marked(context, arc.centre);
    const std::optional<Rect> box = upright_box(arc.centre, arc.radius);
    // Ends that fall on one pixel would mean the whole circle.
    Point start = transform_point_int(to_device, arc.point_at(arc.start));
    Point end = transform_point_int(to_device, arc.point_at(arc.end));
    // A whole turn comes here too, since its ends coincide, and is drawn as lines.
    if (!box || std::hypot(1.0 * start.x - end.x, 1.0 * start.y - end.y) < 3)
        return context.polyline(pieces_of(arc));
    // The matrix of set_drawing_view has a negative determinant, so its arcs keep their ends. A
    // positive one reverses the sense of turning on the device, and swapping the ends keeps the
    // same part of the circle.
    if (matrix_determinant(to_device) > 0) // y downwards is one mirroring already
        std::swap(start, end);
    return context.arc(box->left, box->top, box->right, box->bottom, start, end);
}

} // namespace drawing
