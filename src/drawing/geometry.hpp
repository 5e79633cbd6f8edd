#pragma once

#include "canvas/matrix.hpp"
#include "drawing/types.hpp"

namespace drawing {

using canvas::Matrix;
using canvas::Vertex;

class Cdibdc;

// A rectangle of a world whose y runs upwards.
struct WorldRect {
    double left = 0;
    double top = 0; // the first y, which is the smaller one as a rule
    double right = 0;
    double bottom = 0;

    bool operator==(const WorldRect&) const = default;
    double width() const { return right - left; }
    double height() const { return bottom - top; }
};

int mul_div(std::int64_t value, std::int64_t factor, std::int64_t divisor); // rounded; 0 for divisor 0

WorldRect world_rect_of(Rect area);
Rect rect_from_doubles(WorldRect area);

// A rectangle of one frame in another. Along an axis on which the first has no extent it is 0.
Rect map_rect_between(Rect from, Rect to, Rect area);
WorldRect map_drect_between(WorldRect from, WorldRect to, WorldRect area);

Rect scale_rect(Rect area, double factor); // about its centre
WorldRect scale_drect(WorldRect area, double factor);
Rect center_rect_on(Rect area, Rect other);
WorldRect center_drect_on(WorldRect area, WorldRect other);

// How a rectangle gets the aspect of another. Growing and shrinking keep its centre.
enum class Fit { same_size = -3, keep_height, keep_width, grow, shrink };
Rect fit_rect_aspect(Rect area, Rect reference, Fit mode);
WorldRect fit_drect_aspect(WorldRect area, WorldRect reference, Fit mode);

// Edges that touch count, and corners come in any order. Without a common point the second is all 0.
bool rects_intersect(Rect first, Rect second);
Rect intersect_rect(Rect first, Rect second);

// -1 or 1 for the sides of the line through two points, 0 on it.
int side_of_line(Vertex point, Vertex first, Vertex second);

// Anticlockwise from one angle to the other, in degrees; whole when they are the same.
struct Arc {
    Vertex centre;
    double radius = 0;
    double start = 0;
    double end = 0;

    Vertex point_at(double degrees) const;
    double sweep() const; // a whole turn when both angles are the same
};

// Draws in the coordinates of a world. On a context without a target it only measures: what it would draw
// widens the bounds.
class Cgeo {
public:
    Matrix to_device;
    bool marking = false; // ends and centres get a cross

    // The top of the world lands on the top of the device. -1 when that cannot be reversed.
    int set_drawing_view(WorldRect world, Rect device);
    WorldRect world() const { return world_; }
    Rect device() const { return device_; }
    Vertex to_world(Point point) const;

    void extend_extents(Vertex point);
    WorldRect bounds() const { return bounds_.value_or(WorldRect{}); }

    int draw_mapped_point(Cdibdc& context, Vertex point, Colour colour);
    int draw_mapped_line(Cdibdc& context, Vertex from, Vertex to);
    int draw_mapped_polygon(Cdibdc& context, std::span<const Vertex> corners,
                            std::span<const int> contours = {});
    int draw_mapped_circle(Cdibdc& context, Vertex centre, double radius);
    int draw_mapped_arc(Cdibdc& context, const Arc& arc);

private:
    int measure(std::span<const Vertex> points);
    int measure(const Arc& arc);
    Point marked(Cdibdc& context, Vertex point) const;
    std::optional<Rect> upright_box(Vertex centre, double radius) const;
    std::vector<Point> pieces_of(const Arc& arc) const;

    WorldRect world_;
    Rect device_;
    std::optional<WorldRect> bounds_;
};

} // namespace drawing
