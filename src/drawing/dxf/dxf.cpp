#include "drawing/dxf/dxf.hpp"

#include "core/files/file.hpp"
#include "core/progress.hpp"
#include "core/settings/state.hpp"
#include "core/text/characters.hpp"

#include <cmath>

namespace drawing {

namespace {

bool is_sound(WorldRect extents)
{
    return std::isfinite(extents.width()) && std::isfinite(extents.height()) && extents.width() > 0 &&
           extents.height() > 0;
}

// The points of a figure that count for the extents.
struct Outermost {
    const Matrix& placement;
    Cgeo& bounds;

    void add(Vertex point) const { add_placed(transform_point(placement, point)); }
    void add_placed(Vertex point) const
    {
        if (std::isfinite(point.x) && std::isfinite(point.y))
            bounds.extend_extents(point);
    }

    void operator()(const DxfPoint& point) const { add(point.at); }
    void operator()(const DxfLine& line) const
    {
        if (!line.is_spatial) {
            add(line.from);
            add(line.to);
        }
    }
    void operator()(const DxfArc& figure) const
    {
        const Arc& arc = figure.arc;
        if (!figure.is_circle)
            return (*this)(DxfLine{arc.point_at(arc.start), arc.point_at(arc.end)});
        const Vertex centre = transform_point(placement, arc.centre);
        for (double radius : {-arc.radius, arc.radius})
            add_placed({centre.x + radius * std::hypot(placement.xx, placement.xy),
                        centre.y + radius * std::hypot(placement.yx, placement.yy)});
    }
    void operator()(const DxfFace& face) const
    {
        if (face.kind != DxfFace::Kind::body)
            for (Vertex corner : face.corners)
                add(corner);
    }
    void operator()(const DxfText& text) const
    {
        if (text.is_paragraph)
            return;
        const bool is_level = std::abs(text.direction.y) < 1e-3 && text.direction.x >= 0;
        add({text.at.x, text.at.y - 0.3 * text.height});
        add({text.at.x + (is_level ? core::character_count(text.text) * text.height * 1.3 * 0.6 : 0),
             text.at.y + text.height});
    }
    void operator()(const DxfPolyline& polyline) const
    {
        for (const DxfCorner& corner : polyline.corners)
            add(corner.at);
    }
    void operator()(const auto&) const {}
};

int measure_block(const Cdxfblock& block, const Matrix& placement, BlockWalk& walk, Cgeo& bounds)
{
    if (core::progress_text({}) != 0)
        return -1;
    for (const Cdxfentity& entity : block.entities) {
        std::visit(Outermost{placement, bounds}, entity.figure);
        auto measure_inner = [&](const Cdxfblock& inner, const Matrix& matrix) {
            return measure_block(inner, matrix, walk, bounds);
        };
        if (auto insert = std::get_if<DxfInsert>(&entity.figure);
            insert && walk.enter(*insert, placement, std::ref(measure_inner)) != 0)
            return -1;
    }
    return 0;
}

} // namespace

Cdxf::Cdxf()
    : colours_{core::state_get_int("dxf", "mfon")}
    , always_measures_(core::state_get_int("dxf", "mlim") != 0)
{
}

void Cdxf::clear()
{
    model_ = {};
    extents_ = {};
}

int Cdxf::load(std::string_view path)
{
    std::string bytes;
    return core::file_read(path, bytes) != 0 ? -1 : read(bytes);
}

int Cdxf::read(std::string_view bytes)
{
    clear();
    int result = read_dxf(bytes, model_);
    const Cdxfvar* least = model_.find_header_variable("$EXTMIN");
    const Cdxfvar* most = model_.find_header_variable("$EXTMAX");
    if (least && most)
        extents_ = {least->point.x, least->point.y, most->point.x, most->point.y};
    if (result == 0 && (always_measures_ || !is_sound(extents_)))
        result = measure();
    if (result != 0)
        clear();
    return result;
}

int Cdxf::measure()
{
    BlockWalk walk{model_};
    Cgeo bounds;
    const int result = measure_block(model_.drawing, {}, walk, bounds);
    extents_ = scale_drect(bounds.bounds(), 1.05);
    return result;
}

} // namespace drawing
