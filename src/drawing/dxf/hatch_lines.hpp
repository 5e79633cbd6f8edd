#pragma once

#include "drawing/dxf/model.hpp"

namespace drawing {

// Cuts the lines of a pattern to the inside of a hatch.
class HatchLines {
public:
    explicit HatchLines(const DxfHatchLines& lines);

    double distance() const { return std::abs(distance_); } // from one line to the next

    using Piece = std::pair<Vertex, Vertex>;
    std::vector<Piece> inside(const DxfHatch& hatch) const; // what is beyond all measure is left out

private:
    // Along the lines, and across them, counted in lines.
    Vertex to_pattern(Vertex point) const;
    Vertex to_plan(Vertex point) const;
    void add_dashes(double line, double from, double to, std::vector<Piece>& pieces) const;

    const DxfHatchLines& lines_;
    const Vertex along_;
    const double distance_;
    const double shift_; // of the dashes, from one line to the next
};

} // namespace drawing
