#pragma once

#include "drawing/dxf/entity_reader.hpp"

namespace drawing {

// Reads one path of a hatch: a polyline, or edges that follow each other. Or an entity that is such an edge.
class DxfOutlineReader {
public:
    explicit DxfOutlineReader(int path_flags);
    explicit DxfOutlineReader(std::string_view entity); // ELLIPSE, SPLINE or LEADER

    void read(const DxfGroup& group); // with a finite number
    void turn_over();                 // an ellipse that is seen from below
    std::vector<Vertex> end();        // curves as short straight pieces

private:
    enum class Kind { polyline, line, arc, ellipse, spline };

    struct Corner {
        Vertex at;
        double number = 0; // the bulge of a polyline's, the weight of a spline's
    };

    // The groups of an edge, or of the whole polyline. What they mean depends on the kind.
    struct Edge {
        Kind kind;
        std::vector<Corner> corners = {}; // or the centre
        Vertex other = {};                // the end of a line or of an ellipse's long axis
        std::vector<double> numbers = {}; // a radius, the ratio of an ellipse's axes, a spline's knots
        Arc angles = {};
        int degree = 0;
        bool is_clockwise = false;
    };

    int code_in_edge(int code) const;
    void end_edge();
    void add_polyline(const Edge& edge);
    void add_curve(Vertex centre, Vertex long_axis, double ratio, double start, double sweep);
    void add_spline(const Edge& edge);
    void add_curve_through(std::span<const Corner> points);

    const bool is_polyline_ = false;
    const std::string_view entity_ = {};
    std::optional<Edge> edge_;
    std::vector<Vertex> outline_;
};

} // namespace drawing
