#include "drawing/dxf/entity_reader.hpp"

#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/dxf/hatch_paths.hpp"
#include "drawing/dxf/outline_reader.hpp"

#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

namespace drawing {

namespace {

const std::pair<std::string_view, Cdxfentity::Figure> figures[] = {
    {"LINE", DxfLine{}},
    {"3DLINE", DxfLine{}},
    {"POINT", DxfPoint{}},
    {"ARC", DxfArc{}},
    {"CIRCLE", DxfArc{{}, true}},
    {"TRACE", DxfFace{DxfFace::Kind::solid}},
    {"SOLID", DxfFace{DxfFace::Kind::solid}},
    {"3DFACE", DxfFace{DxfFace::Kind::edges}},
    {"TEXT", DxfText{}},
    {"ATTRIB", DxfText{}},
    {"MTEXT", DxfText{.is_paragraph = true}},
    {"INSERT", DxfInsert{}},
    {"DIMENSION", DxfInsert{.is_dimension = true}},
    {"POLYLINE", DxfPolyline{}},
    {"LWPOLYLINE", DxfPolyline{}},
    {"MLINE", DxfPolyline{}},
    {"ELLIPSE", DxfPolyline{}},
    {"SPLINE", DxfPolyline{}},
    {"LEADER", DxfPolyline{}},
    {"HATCH", DxfHatch{}},
    {"3DSOLID", DxfFace{DxfFace::Kind::body}},
};

// Flags of a polyline that is a mesh.
constexpr int closes_rows = 1, is_grid = 16, closes_columns = 32;

template <typename Number>
Number number_in(std::string_view text)
{
    Number number = 0;
    text.remove_prefix(text.starts_with('+'));
    const bool is_too_large =
        std::from_chars(text.begin(), text.end(), number).ec == std::errc::result_out_of_range &&
        text.find("e-") == text.npos && text.find("E-") == text.npos;
    return is_too_large ? std::numeric_limits<Number>::infinity() : number;
}

std::int16_t short_number(int number)
{
    return static_cast<std::int16_t>(std::min(number, INT16_MAX));
}

// Whether its coordinates are those of its own plane. Others are in the plan's.
bool lies_in_a_plane(const Cdxfentity::Figure& figure)
{
    if (auto face = std::get_if<DxfFace>(&figure))
        return face->kind == DxfFace::Kind::solid;
    if (auto insert = std::get_if<DxfInsert>(&figure))
        return !insert->is_dimension;
    if (auto polyline = std::get_if<DxfPolyline>(&figure))
        return polyline->edges.empty(); // no mesh
    return !std::holds_alternative<DxfPoint>(figure) && !std::holds_alternative<DxfLine>(figure);
}

} // namespace

int DxfGroup::whole() const
{
    return number_in<int>(value);
}

double DxfGroup::real() const
{
    return number_in<double>(value);
}

EntityReader::EntityReader(const DxfModel& model)
    : model_(model)
{
}

EntityReader::~EntityReader() = default;

std::string EntityReader::text_of(std::string_view bytes) const
{
    return texts_are_dos ? core::dos_to_utf8(bytes) : core::as_utf8(std::string{bytes});
}

void EntityReader::begin(std::string_view kind)
{
    current_ = {};
    text_.clear();
    path_.reset();
    current_.is_light = kind == "LWPOLYLINE";
    current_.is_parallels = kind == "MLINE";
    if (core::is_one_of(kind, "ELLIPSE", "SPLINE", "LEADER"))
        path_ = std::make_unique<DxfOutlineReader>(kind);
    for (const auto& [name, figure] : figures)
        if (name == kind)
            current_.entity.emplace(Cdxfentity{figure});
    current_.is_attribute = kind == "ATTRIB";
    if (current_.is_attribute)
        current_.entity->layer = insert_layer_;
}

void EntityReader::begin_vertex()
{
    current_.is_in_vertices = true;
    if (auto polyline = current_.entity ? std::get_if<DxfPolyline>(&current_.entity->figure) : nullptr)
        current_.corners_before = polyline->corners.size();
}

std::optional<Cdxfentity> EntityReader::end()
{
    if (!current_.entity || !current_.is_finite || current_.is_hidden)
        return std::nullopt;
    Cdxfentity& entity = *current_.entity;
    const bool is_seen_from_below = current_.faces_down && !current_.is_tilted;
    if (auto hatch = std::get_if<DxfHatch>(&entity.figure)) {
        end_path(*hatch);
        if (current_.is_pattern && hatch->pattern.empty())
            guess_lines(*hatch);
        leave_room(*hatch, current_.text_boxes);
    } else if (path_) { // its points are those in the plan
        if (is_seen_from_below)
            path_->turn_over();
        for (Vertex point : std::exchange(path_, nullptr)->end())
            std::get<DxfPolyline>(entity.figure).corners.push_back({point});
        return std::exchange(current_.entity, std::nullopt);
    }
    if (auto polyline = std::get_if<DxfPolyline>(&entity.figure))
        polyline->edges = mesh_edges(polyline->corners.size());
    if (std::holds_alternative<DxfInsert>(entity.figure))
        insert_layer_ = entity.layer;
    entity.is_mirrored = is_seen_from_below && lies_in_a_plane(entity.figure);
    if (auto text = std::get_if<DxfText>(&entity.figure)) {
        const std::string coded = text_of(core::trim_view(text_));
        text->text = text->is_paragraph ? plain_dxf_paragraph(coded) : plain_dxf_text(coded);
        // Most writers say where an aligned line begins. Others repeat the point that it is aligned to.
        constexpr int in_the_middle = 4;
        const Vertex aligned_to = current_.alignment_point;
        if (text->at.x != aligned_to.x || text->at.y != aligned_to.y)
            text->horizontal = text->vertical = 0;
        else if (text->horizontal == in_the_middle)
            text->horizontal = 1, text->vertical = 2;
        if (text->is_paragraph && entity.is_mirrored) { // its place and direction are those in the plan
            text->at.x = -text->at.x;
            text->direction.x = -text->direction.x;
        }
    }
    return std::exchange(current_.entity, std::nullopt);
}

double EntityReader::real(const DxfGroup& group)
{
    const double number = group.real();
    current_.is_finite = current_.is_finite && std::isfinite(number);
    return number;
}

void EntityReader::read_point(const DxfGroup& group, int x_code, Vertex& point)
{
    if (group.code == x_code || group.code == x_code + 10)
        (group.code == x_code ? point.x : point.y) = real(group);
}

void EntityReader::read(const DxfGroup& group)
{
    current_.is_over = current_.is_over || group.code == 101;
    if (!current_.entity || current_.is_over)
        return;
    Cdxfentity& entity = *current_.entity;
    if (group.code == 8 && current_.is_attribute && group.value == "0")
        return;
    if (group.code == 8)
        entity.layer = short_number(model_.layers.find(group.value));
    else if (group.code == 6)
        entity.linetype = short_number(model_.find_linetype(group.value));
    else if (group.code == 62)
        entity.colour = static_cast<std::int16_t>(dxf_color_number(group.value));
    else if (group.code == 67)
        current_.is_on_paper = group.whole() == 1;
    else if (group.code == 60)
        current_.is_hidden = group.whole() == 1;
    else if (group.code == 210 || group.code == 220)
        current_.is_tilted = current_.is_tilted || std::abs(group.real()) > 0.01;
    else if (group.code == 230)
        current_.faces_down = group.real() < 0;
    else
        std::visit([&](auto& figure) { read(group, figure); }, entity.figure);
}

void EntityReader::read(const DxfGroup& group, DxfPoint& point)
{
    read_point(group, 10, point.at);
}

void EntityReader::read(const DxfGroup& group, DxfLine& line)
{
    read_point(group, 10, line.from);
    read_point(group, 11, line.to);
}

void EntityReader::read(const DxfGroup& group, DxfArc& arc)
{
    read_point(group, 10, arc.arc.centre);
    if (group.code == 40)
        arc.arc.radius = real(group);
    else if (group.code == 50 || group.code == 51)
        (group.code == 50 ? arc.arc.start : arc.arc.end) = real(group);
}

// The fourth corner follows the others until it is given: three make a triangle.
void EntityReader::read(const DxfGroup& group, DxfFace& face)
{
    for (int corner = 0; corner < 4; ++corner) {
        read_point(group, 10 + corner, face.corners[corner]);
        read_point(group, 10 + corner, face.corners[3]);
    }
}

void EntityReader::read(const DxfGroup& group, DxfText& text)
{
    read_point(group, 10, text.at);
    read_point(group, 11, text.is_paragraph ? text.direction : current_.alignment_point);
    if (group.code == 1 || (group.code == 3 && text.is_paragraph))
        text_ += group.line;
    else if (group.code == 7)
        text.style = model_.styles.find(group.value);
    else if (group.code == 40)
        text.height = real(group);
    else if (group.code == 41)
        (text.is_paragraph ? text.box_width : text.width_factor) = real(group);
    else if (group.code == 50)
        text.direction = Arc{{}, 1}.point_at(real(group));
    else if (group.code == 71 && text.is_paragraph)
        text.attachment = group.whole();
    else if (group.code == 71)
        text.is_mirrored = (group.whole() & 2) != 0;
    else if (group.code == 72)
        text.horizontal = group.whole();
    else if (group.code == (current_.is_attribute ? 74 : 73))
        text.vertical = group.whole();
    else if (group.code == 70 && current_.is_attribute)
        current_.is_hidden = current_.is_hidden || (group.whole() & 1) != 0;
}

void EntityReader::read(const DxfGroup& group, DxfInsert& insert)
{
    read_point(group, insert.is_dimension ? 12 : 10, insert.at);
    if (group.code == 2)
        insert.name = group.value;
    else if (insert.is_dimension)
        return;
    else if (group.code == 41 || group.code == 42)
        (group.code == 41 ? insert.scale.x : insert.scale.y) = real(group);
    else if (group.code == 50)
        insert.rotation = real(group);
    else if (group.code == 70 || group.code == 71)
        (group.code == 70 ? insert.columns : insert.rows) = std::clamp(group.whole(), 1, INT16_MAX);
    else if (group.code == 44 || group.code == 45)
        (group.code == 44 ? insert.distance.x : insert.distance.y) = real(group);
}

void EntityReader::read(const DxfGroup& group, DxfPolyline& polyline)
{
    if (path_)
        read_path(group);
    else if (current_.is_parallels)
        read_parallels(group, polyline);
    else if (group.code == 10 && (current_.is_light || current_.is_in_vertices))
        polyline.corners.push_back({{real(group), 0}, 0, current_.width, current_.end_width});
    else if (group.code == 40 && !polyline.corners.empty())
        polyline.corners.back().width = polyline.corners.back().end_width = real(group);
    else if (group.code == 41 && !polyline.corners.empty())
        polyline.corners.back().end_width = real(group);
    else if ((group.code == 20 || group.code == 42) && !polyline.corners.empty())
        (group.code == 20 ? polyline.corners.back().at.y : polyline.corners.back().bulge) = real(group);
    else if (current_.is_in_vertices)
        read_vertex(group, polyline);
    else if (group.code == 70)
        polyline.is_closed = (current_.polyline_flags = group.whole()) & 1;
    else if (group.code == 40 || (group.code == 43 && current_.is_light))
        current_.width = current_.end_width = real(group);
    else if (group.code == 41)
        current_.end_width = real(group);
    else if (core::is_one_of(group.code, 72, 74) && group.whole() != 0) // 74 when it was smoothed
        current_.columns = group.whole();
}

// Some are no corners: the frame that a smooth curve was made from, and the faces of a mesh.
void EntityReader::read_vertex(const DxfGroup& group, DxfPolyline& polyline)
{
    constexpr int of_frame = 16, of_mesh = 64, face = 128;
    if (group.code == 70) {
        const bool is_face = (group.whole() & (face | of_mesh)) == face;
        if (is_face || (group.whole() & of_frame) != 0)
            polyline.corners.resize(current_.corners_before);
        if (is_face)
            current_.faces.emplace_back();
    } else if (group.code >= 71 && group.code <= 74 && !current_.faces.empty()) {
        current_.faces.back()[group.code - 71] = group.whole();
    }
}

// Walls are often drawn so. At each bend stands how far from it every line passes.
void EntityReader::read_parallels(const DxfGroup& group, DxfPolyline& polyline)
{
    read_point(group, 11, current_.bend);
    read_point(group, 13, current_.across);
    if (group.code == 71)
        current_.polyline_flags = is_grid | (group.whole() & 2 ? closes_rows : 0);
    else if (group.code == 73)
        current_.columns = group.whole();
    else if (group.code == 74)
        current_.is_offset_next = true;
    else if (group.code == 41 && std::exchange(current_.is_offset_next, false))
        polyline.corners.push_back({{current_.bend.x + real(group) * current_.across.x,
                                     current_.bend.y + real(group) * current_.across.y}});
}

std::vector<std::pair<int, int>> EntityReader::mesh_edges(std::size_t corners) const
{
    std::vector<std::pair<int, int>> edges;
    for (const std::array<int, 4>& face : current_.faces)
        for (std::size_t i = 0; i < face.size(); ++i) {
            const int next = face[(i + 1) % face.size()];
            const std::size_t end = std::abs(std::int64_t{next != 0 ? next : face[0]});
            if (face[i] > 0 && end > 0 && std::max<std::size_t>(face[i], end) <= corners) // others are hidden
                edges.emplace_back(face[i] - 1, end - 1);
        }
    const int flags = current_.polyline_flags, columns = current_.columns;
    if ((flags & is_grid) == 0 || columns < 1 || corners % columns != 0)
        return edges;
    const int rows = static_cast<int>(corners) / columns;
    for (int corner = 0; corner < rows * columns; ++corner) {
        const int row = corner / columns, column = corner % columns;
        if (!current_.is_parallels && (column + 1 < columns || (flags & closes_columns) != 0))
            edges.emplace_back(corner, row * columns + (column + 1) % columns);
        if (row + 1 < rows || (flags & closes_rows) != 0)
            edges.emplace_back(corner, (row + 1) % rows * columns + column);
    }
    return edges;
}

void EntityReader::read(const DxfGroup& group, DxfHatch& hatch)
{
    if (group.code == 92 || group.code == 75)
        end_path(hatch);
    if (group.code == 92) {
        constexpr int around_a_text = 8;
        path_ = std::make_unique<DxfOutlineReader>(group.whole());
        current_.is_text_box = (group.whole() & around_a_text) != 0;
    } else if (path_)
        read_path(group);
    else if (group.code == 70)
        current_.is_pattern = group.whole() == 0;
    else if (group.code == 41)
        current_.pattern_scale = real(group);
    else if (group.code == 52)
        current_.pattern_angle = real(group);
    else if (group.code == 53)
        hatch.pattern.push_back({.angle = real(group)});
    else if (!hatch.pattern.empty())
        read(group, hatch.pattern.back());
}

// Some programs name a pattern and leave out its lines: slanted ones, as far apart as in the usual pattern.
void EntityReader::guess_lines(DxfHatch& hatch) const
{
    constexpr double slant = 45, usual_distance = 3.175;
    const double angle = slant + current_.pattern_angle;
    const double distance = usual_distance * (current_.pattern_scale > 0 ? current_.pattern_scale : 1);
    hatch.pattern = {{.angle = angle, .offset = Arc{{}, distance}.point_at(angle + 90)}};
    hatch.is_guessed = true;
}

void EntityReader::read(const DxfGroup& group, DxfHatchLines& lines)
{
    if (group.code == 43 || group.code == 44)
        (group.code == 43 ? lines.base.x : lines.base.y) = real(group);
    else if (group.code == 45 || group.code == 46)
        (group.code == 45 ? lines.offset.x : lines.offset.y) = real(group);
    else if (group.code == 49)
        lines.dashes.push_back(real(group));
}

void EntityReader::read_path(const DxfGroup& group)
{
    constexpr int first_whole_code = 60;
    if (group.code >= first_whole_code || std::isfinite(real(group)))
        path_->read(group);
}

void EntityReader::end_path(DxfHatch& hatch)
{
    if (!path_)
        return;
    std::vector<Vertex> corners = std::exchange(path_, nullptr)->end();
    if (!current_.is_text_box)
        add_path(hatch, corners);
    else if (!corners.empty())
        current_.text_boxes.push_back(std::move(corners));
}

} // namespace drawing
