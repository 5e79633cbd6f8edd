#pragma once

#include "drawing/dxf/model.hpp"

namespace drawing {

// A DXF file is pairs of lines: a code, which says what the value means, and the value.
struct DxfGroup {
    int code;
    std::string_view value;

    int whole() const;
    double real() const;
};

// Gathers the groups of one entity.
class EntityReader {
public:
    explicit EntityReader(const DxfModel& model)
        : model_(model)
    {
    }

    bool texts_are_dos = false;
    std::string text_of(std::string_view bytes) const;

    void begin(std::string_view kind); // one that shows nothing is passed over
    void begin_vertex() { current_.takes_corners = current_.is_in_vertices = true; }
    void read(const DxfGroup& group);
    std::optional<Cdxfentity> end(); // nothing for one with a number that is not finite

private:
    double real(const DxfGroup& group);
    void read_point(const DxfGroup& group, int x_code, Vertex& point);
    void read(const DxfGroup& group, DxfPoint& point);
    void read(const DxfGroup& group, DxfLine& line);
    void read(const DxfGroup& group, DxfArc& arc);
    void read(const DxfGroup& group, DxfFace& face);
    void read(const DxfGroup& group, DxfText& text);
    void read(const DxfGroup& group, DxfInsert& insert);
    void read(const DxfGroup& group, DxfPolyline& polyline);
    void read(const DxfGroup& group, DxfHatch& hatch);

    struct Current {
        std::optional<Cdxfentity> entity;
        bool is_finite = true;
        bool takes_corners = false; // a light polyline, the vertices of another, a path of a hatch
        bool is_in_vertices = false;
        bool is_edge_path = false;
        bool is_tilted = false;
        bool faces_down = false; // seen from above it is mirrored
    };

    const DxfModel& model_;
    Current current_;
};

} // namespace drawing
