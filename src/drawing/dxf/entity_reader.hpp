#pragma once

#include "drawing/dxf/model.hpp"

namespace drawing {

// A DXF file is pairs of lines: a code, which says what the value means, and the value.
struct DxfGroup {
    int code;
    std::string_view value;
    std::string_view line; // the value with the blanks around it

    int whole() const;
    double real() const;
};

class DxfOutlineReader;

// Gathers the groups of one entity.
class EntityReader {
public:
    explicit EntityReader(const DxfModel& model);
    ~EntityReader();

    bool texts_are_dos = false;
    std::string text_of(std::string_view bytes) const;

    void begin(std::string_view kind); // one that shows nothing is passed over
    void begin_vertex();
    void read(const DxfGroup& group);
    std::optional<Cdxfentity> end(); // nothing for one with a number that is not finite
    bool is_on_paper() const { return current_.is_on_paper; }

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
    void read(const DxfGroup& group, DxfHatchLines& lines);
    void read_vertex(const DxfGroup& group, DxfPolyline& polyline);
    void read_parallels(const DxfGroup& group, DxfPolyline& polyline);
    std::vector<std::pair<int, int>> mesh_edges(std::size_t corners) const;
    void read_path(const DxfGroup& group);
    void end_path(DxfHatch& hatch);
    void guess_lines(DxfHatch& hatch) const;

    struct Current {
        std::optional<Cdxfentity> entity;
        bool is_finite = true;
        bool is_on_paper = false;
        bool is_hidden = false;
        bool is_attribute = false;
        bool is_over = false; // what follows belongs to an object inside
        bool is_light = false;
        bool is_in_vertices = false;
        bool is_parallels = false; // an MLINE
        bool is_tilted = false;
        bool faces_down = false;
        Vertex alignment_point = {};
        int polyline_flags = 0;
        double width = 0; // of the pieces that have none of their own
        double end_width = 0;
        std::size_t corners_before = 0;             // this vertex
        int columns = 0;                            // of a mesh
        std::vector<std::array<int, 4>> faces = {}; // the numbers of their corners, from 1
        Vertex bend = {};                           // of parallel lines, which lie around it
        Vertex across = {};
        bool is_offset_next = false;
        bool is_pattern = false; // a hatch that is not filled
        double pattern_scale = 1;
        double pattern_angle = 0;
        bool is_text_box = false; // the path of a hatch
        std::vector<std::vector<Vertex>> text_boxes = {};
    };

    const DxfModel& model_;
    Current current_;
    std::int16_t insert_layer_ = 0;          // which attributes on layer "0" belong to
    std::string text_;                       // long ones come in pieces, cut anywhere
    std::unique_ptr<DxfOutlineReader> path_; // of a hatch, or the whole of a curve
};

} // namespace drawing
