#include "core/progress.hpp"
#include "core/settings/state.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>
#include <numbers>

namespace drawing {

using canvas::rounded;

namespace {

constexpr int recording_size = 16384;
constexpr int smallest_text = 2; // on a device; a recording has every text
constexpr int largest_text = 200;
constexpr int first_layer = 1; // "0", whose entities take after their insert

enum class Target { device, recording };

DxfColours colours_for(DxfColours stored, const Cdibdc* device)
{
    if (device && device->device().is_monochrome)
        return DxfColours::black_and_white;
    const DxfColours colours = device && device->device().is_paper ? DxfColours::on_white : stored;
    return colours == DxfColours::on_white && core::state_get_int("dxf", "byn", 1) != 0
               ? DxfColours::black_and_white
               : colours;
}

void fill_paper(Cdibdc& context, Rect area, DxfColours colours)
{
    context.fill(
        {area.left, area.top, canvas::saturated(area.right + 1LL), canvas::saturated(area.bottom + 1LL)},
        colours == DxfColours::on_black ? canvas::black : canvas::white);
}

std::string face_of(const Cdxfstyle& style)
{
    std::string face =
        style.font_file.substr(0, core::str_find(style.font_file, ".shx", core::CompareMode::ignore_case));
    return face.starts_with('s') ? "romans" : face;
}

class Painter {
public:
    Painter(const DxfModel& model, Cdibdc& context, DxfColours colours, Target target)
        : model_(model)
        , context_(context)
        , colours_(colours)
        , target_(target)
        , walk_(model)
    {
    }

    int draw(WorldRect world, Rect device)
    {
        context_.pen.alta(PenStyle::solid, 1, dxf_color_rgb(dxf_foreground, colours_));
        context_.brush.alta_stock(StockBrush::none);
        context_.background = Background::transparent;
        view_.set_drawing_view(world, device);
        return draw_block(model_.drawing, {});
    }

private:
    // What the entities of a block take from the insert that draws it.
    struct Inherited {
        int layer = 0;
        int colour = dxf_by_layer;
        int nesting = 0;
    };

    int draw_block(const Cdxfblock& block, Inherited from)
    {
        if (core::progress_text({}) != 0 || context_.paint_pending())
            return 1;
        for (const Cdxfentity& entity : block.entities) {
            if (auto insert = std::get_if<DxfInsert>(&entity.figure)) {
                if (draw_insert(entity, *insert, from) != 0)
                    return -1;
                continue;
            }
            colour_ = dxf_color_rgb(colour_number(entity, from), colours_);
            style_ = pen_style(entity, from.nesting);
            std::visit([&](const auto& figure) { draw(figure); }, entity.figure);
        }
        return 0;
    }

    int draw_insert(const Cdxfentity& entity, const DxfInsert& insert, Inherited from)
    {
        Inherited handed{entity.layer, entity.colour, from.nesting + 1};
        if (entity.colour == dxf_by_layer)
            handed.colour =
                model_.layers[entity.layer == first_layer && from.layer != 0 ? from.layer : entity.layer]
                    .colour;
        else if (entity.colour == dxf_by_block && from.layer != 0)
            handed.colour = from.colour;
        auto draw_inner = [&](const Cdxfblock& block, const Matrix& placement) {
            if (!matrix_invert(placement))
                return 0;
            core::Temporarily placed{view_.to_device, placement};
            return draw_block(block, insert.is_dimension
                                         ? Inherited{block.layer, block.colour,
                                                     from.nesting != 0 ? from.nesting : entity.layer}
                                         : handed);
        };
        return walk_.enter(insert, view_.to_device, std::ref(draw_inner));
    }

    int colour_number(const Cdxfentity& entity, Inherited from) const
    {
        if (entity.colour == dxf_by_layer)
            return model_.layers[from.layer != 0 && entity.layer == first_layer ? from.layer : entity.layer]
                .colour;
        if (entity.colour == dxf_by_block && from.layer != 0)
            return from.colour == dxf_by_layer ? model_.layers[from.layer].colour : from.colour;
        return entity.colour;
    }

    // Every pattern is dotted.
    PenStyle pen_style(const Cdxfentity& entity, int nesting) const
    {
        int linetype = entity.linetype;
        if (linetype == dxf_by_layer && entity.layer > first_layer)
            linetype = model_.layers[entity.layer].linetype;
        if (linetype == dxf_by_layer && nesting != 0)
            linetype = model_.layers[nesting].linetype;
        if (linetype == dxf_by_layer)
            linetype = model_.layers[entity.layer].linetype;
        return linetype != 0 && model_.linetypes[linetype].has_dashes ? PenStyle::dot : PenStyle::solid;
    }

    void take_pen(int width = 0) { context_.pen.alta(style_, width, colour_); }

    void fill(std::span<const Vertex> corners)
    {
        context_.brush.alta(colour_);
        view_.draw_mapped_polygon(context_, corners);
        context_.brush.alta_stock(StockBrush::none);
    }

    void draw(const DxfInsert&) {}

    void draw(const DxfPoint& point)
    {
        if (!point.is_shape)
            view_.draw_mapped_point(context_, point.at, colour_);
    }

    void draw(const DxfLine& line)
    {
        if (!line.is_spatial && std::abs(line.from.x - line.to.x) < 1e-5 &&
            std::abs(line.from.y - line.to.y) < 1e-5)
            return draw(DxfPoint{line.from});
        take_pen();
        view_.draw_mapped_line(context_, line.from, line.to);
    }

    void draw(const DxfArc& figure)
    {
        take_pen();
        if (figure.is_circle)
            view_.draw_mapped_circle(context_, figure.arc.centre, figure.arc.radius);
        else if (std::abs(figure.arc.radius) >= 1e-5)
            view_.draw_mapped_arc(context_, figure.arc);
    }

    void draw(const DxfFace& face)
    {
        const auto& corners = face.corners;
        take_pen();
        if (face.kind != DxfFace::Kind::edges)
            return fill(std::array{corners[0], corners[1], corners[3], corners[2]});
        for (std::size_t i = 0; i < corners.size(); ++i)
            view_.draw_mapped_line(context_, corners[i], corners[(i + 1) % corners.size()]);
    }

    void draw(const DxfPolyline& polyline)
    {
        const auto& corners = polyline.corners;
        take_pen(rounded(polyline.width * matrix_mean_scale(view_.to_device)));
        for (std::size_t i = 0; i + !polyline.is_closed < corners.size(); ++i) {
            const Vertex next = corners[(i + 1) % corners.size()].at;
            if (std::optional<Arc> arc = bulge_to_arc(corners[i].bulge, corners[i].at, next))
                view_.draw_mapped_arc(context_, *arc);
            else
                view_.draw_mapped_line(context_, corners[i].at, next);
        }
    }

    void draw(const DxfHatch& hatch)
    {
        for (const std::vector<Vertex>& path : hatch.paths)
            fill(path);
    }

    void draw(const DxfText& text)
    {
        const double angle = std::atan2(text.direction.y, text.direction.x);
        const Vertex along{std::cos(angle), std::sin(angle)};
        const Vertex up = transform_direction(view_.to_device, {-along.y, along.x});
        const int height = rounded(text.height * std::hypot(up.x, up.y));
        if (target_ == Target::device && height < smallest_text && !text.is_paragraph) {
            const double length = text.height * 0.8 * core::character_count(text.text);
            draw(DxfLine{text.at, {text.at.x + length * along.x, text.at.y + length * along.y}});
        }
        if (height < 1 || (target_ == Target::device && (height < smallest_text || height > largest_text)))
            return;

        const double turn = std::atan2(up.x, -up.y); // clockwise
        FontRecord font = text.is_paragraph ? context_.font.record : FontRecord{};
        font.width = rounded(text.width_factor * height * 0.8);
        font.escapement = rounded(-turn * 1800 / std::numbers::pi);
        if (text.style != 0)
            font.face = face_of(model_.styles[text.style]);
        context_.font.alta_size(height, &font);
        context_.text_colour = colour_;
        const Vertex run = transform_direction(view_.to_device, along);
        write(text, canvas::matrix_view({}, {}, {1, 1}, turn, transform_point(view_.to_device, text.at)),
              rounded(text.box_width * std::hypot(run.x, run.y)));
    }

    // Around the origin of a placement. In a mirrored block a text stays readable and takes the room of
    // its mirror image.
    void write(const DxfText& text, const Matrix& placement, int box_width)
    {
        const std::string lines = text.is_paragraph
                                      ? wrap_text(&context_, Wrapping::at_blanks, text.text, box_width).text
                                      : text.text;
        const Size size = text_block_size(context_, lines);
        const double width = box_width != 0 ? box_width : size.width;
        const int place = std::clamp(text.attachment, 1, 9) - 1;
        Vertex corner = text.is_paragraph ? Vertex{-width * (place % 3) / 2, -size.height * (place / 3) / 2.0}
                                          : Vertex{0, -1.0 * context_.font.read_metrics().ascent};
        if (matrix_determinant(view_.to_device) > 0)
            corner.x = -corner.x - size.width;
        for (const std::string& line : core::split_to_list(lines, '\n')) {
            context_.write_line(transform_point_int(placement, corner), line.substr(0, line.find('\r')));
            corner.y += context_.font.read_metrics().height();
        }
    }

    const DxfModel& model_;
    Cdibdc& context_;
    const DxfColours colours_;
    const Target target_;
    BlockWalk walk_;
    Cgeo view_;
    Colour colour_ = canvas::black; // of the entity that is drawn
    PenStyle style_ = PenStyle::solid;
};

} // namespace

int Cdxf::draw(Cdibdc& context, WorldRect world, Rect device) const
{
    if (!context.device().is_paper) {
        const WorldRect upright{world.left, std::max(world.top, world.bottom), world.right,
                                std::min(world.top, world.bottom)};
        const Rect paper = rect_from_doubles(map_drect_between(upright, world_rect_of(device), extents_));
        if (rects_intersect(paper, device))
            fill_paper(context, intersect_rect(paper, device), colours_);
    }
    return Painter{model_, context, colours_for(colours_, &context), Target::device}.draw(world, device);
}

int Cdxf::to_emf(Cdibemf& metafile, const Cdibdc* reference) const
{
    const DxfColours colours = colours_for(colours_, reference);
    const Rect area =
        rect_from_doubles(fit_drect_aspect({0, 0, recording_size, recording_size}, extents_, Fit::shrink));
    Cdibdc context{metafile.create()};
    const Rect with_edges{area.left, area.top, area.right + 1, area.bottom + 1};
    context.canvas()->clip(with_edges);
    if (reference &&
        reference->device().is_paper) // a frame that shows nothing still gives the picture its size
        context.canvas()->shape({.box = with_edges.grown(1, 1)}, canvas::no_pen, canvas::no_brush);
    else
        fill_paper(context, area, colours);
    const int result = Painter{model_, context, colours, Target::recording}.draw(extents_, area);
    context.libera();
    return metafile.cierra() != 0 || result < 0 ? -1 : 0;
}

} // namespace drawing
