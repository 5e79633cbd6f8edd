/*
 * Turns shapes into contours of straight pieces and cuts lines and areas to a window. `outline_of`
 * moves a shape by an origin and picks the way to trace it; curves and rounded corners share the
 * arcs of `Ellipse`. The clipping functions work on the resulting vertices, taking the window one
 * side at a time through `Edge`.
 */
#include "canvas/outline.hpp"

#include <array>
#include <cmath>
#include <numbers>

namespace canvas {

namespace {

constexpr double half_turn = std::numbers::pi;

struct Ellipse {
    Vertex centre;
    double x_radius;
    double y_radius;

    // Anticlockwise as the eye sees it.
    double angle_towards(Vertex point) const
    {
        return std::atan2((centre.y - point.y) * x_radius, (point.x - centre.x) * y_radius);
    }

    // In pieces that stay within a tenth of a pixel of the curve.
    void add_arc(Contour& contour, double from, double sweep) const
    {
        double radius = std::max({x_radius, y_radius, 1.0});
        // A piece of angle d strays from the curve by about r * d * d / 8, which is 0.1 for d =
        // sqrt(0.8 / r). A full circle of radius 80 needs 63 pieces, which the next line rounds up
        // to 64.
        int pieces = static_cast<int>(std::clamp(std::ceil(sweep * std::sqrt(radius / 0.8)), 2.0, 8192.0));
        pieces += -pieces & 3; // so that a whole ellipse touches its box on all four sides
        for (int i = 0; i <= pieces; ++i) {
            double angle = from + sweep * i / pieces;
            contour.push_back({centre.x + x_radius * std::cos(angle), centre.y - y_radius * std::sin(angle)});
        }
    }
};

Vertex vertex_of(Point point, Point origin)
{
    // Converted before adding, so large coordinates cannot overflow an int.
    return {static_cast<double>(point.x) + origin.x, static_cast<double>(point.y) + origin.y};
}

Contour closed(Contour contour)
{
    if (!contour.empty())
        contour.push_back(contour.front());
    return contour;
}

std::vector<Contour> polygon_outline(const Shape& shape, Point origin)
{
    if (shape.contours.empty())
        return {closed(contour_of(shape.points, origin))};
    std::vector<Contour> contours;
    std::span rest = shape.points;
    for (int count : shape.contours) {
        // A negative count takes nothing and one that is too large takes what is left: of 10
        // points, counts of 4 and 8 get 4 and 6.
        std::size_t taken = std::min<std::size_t>(std::max(count, 0), rest.size());
        contours.push_back(closed(contour_of(rest.first(taken), origin)));
        rest = rest.subspan(taken);
    }
    return contours;
}

Contour round_box_outline(Vertex first, Vertex last, Size corner)
{
    // The corner is given as a full width and height, so its half is the radius, at most half the
    // box.
    double x = std::clamp(std::abs(corner.width / 2.0), 0.0, (last.x - first.x) / 2);
    double y = std::clamp(std::abs(corner.height / 2.0), 0.0, (last.y - first.y) / 2);
    // Top right, top left, bottom left, bottom right: the order in which anticlockwise quarters
    // from angle 0 need them. The straight sides arise between the arcs.
    const Vertex centres[] = {{last.x - x, first.y + y},
                              {first.x + x, first.y + y},
                              {first.x + x, last.y - y},
                              {last.x - x, last.y - y}};
    Contour contour;
    for (int quarter = 0; quarter < 4; ++quarter)
        Ellipse{centres[quarter], x, y}.add_arc(contour, quarter * half_turn / 2, half_turn / 2);
    return closed(std::move(contour));
}

Contour curve_outline(const Shape& shape, Vertex first, Vertex last, Point origin)
{
    Ellipse ellipse{
        {(first.x + last.x) / 2, (first.y + last.y) / 2}, (last.x - first.x) / 2, (last.y - first.y) / 2};
    Contour contour;
    if (shape.kind == Shape::Kind::ellipse) {
        ellipse.add_arc(contour, 0, 2 * half_turn);
        return contour;
    }
    double from = ellipse.angle_towards(vertex_of(shape.start, origin));
    double sweep = ellipse.angle_towards(vertex_of(shape.end, origin)) - from;
    // Runs anticlockwise from start to end. From 90 degrees to 0 the difference is -90, so the
    // sweep is 270; equal directions give the whole ellipse.
    ellipse.add_arc(contour, from, sweep > 0 ? sweep : sweep + 2 * half_turn);
    if (shape.kind == Shape::Kind::arc)
        return contour;
    // What is neither an ellipse nor an arc goes through the centre and back to its start.
    contour.push_back(ellipse.centre);
    return closed(std::move(contour));
}

// One side of a window: how far a point lies inside it.
struct Edge {
    double Vertex::*coordinate;
    double limit;
    double inwards;

    // Positive inside, 0 on the edge: with a right side at 100, x = 90 has a depth of 10.
    double depth(Vertex point) const { return (point.*coordinate - limit) * inwards; }
    // The points must lie on different sides, or the division could be by zero. Depths of 10 and
    // -30 put the crossing a quarter of the way along.
    Vertex crossing(Vertex from, Vertex to) const
    {
        double part = depth(from) / (depth(from) - depth(to));
        Vertex point{std::lerp(from.x, to.x, part), std::lerp(from.y, to.y, part)};
        // Set exactly, so that rounding cannot leave the point just outside.
        point.*coordinate = limit;
        return point;
    }
};

std::array<Edge, 4> edges_of(Rect window)
{
    return {{{&Vertex::x, 1.0 * window.left, 1},
             {&Vertex::x, 1.0 * window.right, -1},
             {&Vertex::y, 1.0 * window.top, 1},
             {&Vertex::y, 1.0 * window.bottom, -1}}};
}

} // namespace

Contour contour_of(std::span<const Point> points, Point origin)
{
    Contour contour;
    // One place more, for the point that `closed` appends.
    contour.reserve(points.size() + 1);
    for (Point point : points)
        contour.push_back(vertex_of(point, origin));
    return contour;
}

std::vector<Contour> outline_of(const Shape& shape, Point origin)
{
    if (shape.kind == Shape::Kind::polygon)
        return polygon_outline(shape, origin);
    Rect box = shape.box.normalised();
    if (box.empty())
        return {};
    Vertex first = vertex_of(box.corner(), origin);
    // Contours run through pixels, so they end on the last one inside the box: 10 to 20 is drawn
    // from 10 to 19.
    Vertex last = vertex_of({box.right - 1, box.bottom - 1}, origin);
    if (shape.kind == Shape::Kind::box)
        return {{first, {last.x, first.y}, last, {first.x, last.y}, first}};
    if (shape.kind == Shape::Kind::round_box)
        return {round_box_outline(first, last, shape.corner)};
    return {curve_outline(shape, first, last, origin)};
}

bool lies_inside(const Contour& contour, Rect window)
{
    return std::ranges::all_of(contour, [&](Vertex point) {
        return point.x >= window.left && point.x <= window.right && point.y >= window.top &&
               point.y <= window.bottom;
    });
}

// Moves the ends in place. With a left side at 0, a line from (-50, 0) to (50, 100) starts at (0,
// 50). When it returns false, an earlier side may already have moved an end.
bool clip_segment(Vertex& from, Vertex& to, Rect window)
{
    for (const Edge& edge : edges_of(window)) {
        bool from_is_outside = edge.depth(from) < 0;
        bool to_is_outside = edge.depth(to) < 0;
        if (from_is_outside && to_is_outside)
            return false;
        if (from_is_outside || to_is_outside)
            (from_is_outside ? from : to) = edge.crossing(from, to);
    }
    return true;
}

// Each side cuts the result of the one before. The last point is joined to the first, so the
// contour need not be closed, and a cut one may come back without its first point repeated.
Contour clip_area(Contour contour, Rect window)
{
    if (lies_inside(contour, window))
        return contour;
    for (const Edge& edge : edges_of(window)) {
        Contour inside;
        for (std::size_t i = 0; i < contour.size(); ++i) {
            Vertex from = contour[i];
            Vertex to = contour[(i + 1) % contour.size()];
            if (edge.depth(from) >= 0)
                inside.push_back(from);
            if ((edge.depth(from) >= 0) != (edge.depth(to) >= 0))
                inside.push_back(edge.crossing(from, to));
        }
        contour = std::move(inside);
    }
    return contour;
}

} // namespace canvas
