#include "core/progress.hpp"
#include "core/settings/state.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/dxf/hatch_lines.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>
#include <numbers>

namespace drawing {

using canvas::rounded;

namespace {

constexpr int recording_size = 16384;
constexpr int smallest_text = 2; // on a device; a recording has every text
constexpr int largest_text = 200;
constexpr int measured_text = 100; // what is only measured has no pixels
constexpr int nearest_lines = 3;   // of a pattern; others would run together
constexpr int nearest_guessed = 5; // a text stays readable under them
constexpr int shown_size = 1024;   // of most recordings

enum class Target { device, recording, measures };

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

    WorldRect bounds() const { return view_.bounds(); }

private:
    // What the entities of a block take from the insert that draws it.
    struct Inherited {
        int layer = 0;
        int colour = dxf_foreground;
    };

    int draw_block(const Cdxfblock& block, Inherited from)
    {
        if (core::progress_text({}) != 0 || context_.paint_pending())
            return 1;
        for (const Cdxfentity& entity : block.entities) {
            const int number =
                entity.layer == model_.zero_layer && from.layer != 0 ? from.layer : entity.layer;
            const Cdxflayer& layer = model_.layers[number];
            const bool is_known = number != 0;
            if (is_known && layer.is_frozen)
                continue;
            std::optional<core::Temporarily<Matrix>> mirrored;
            if (entity.is_mirrored)
                mirrored.emplace(view_.to_device, matrix_multiply(view_.to_device, {.xx = -1}));
            const int colour = entity.colour == dxf_by_layer   ? layer.colour
                               : entity.colour == dxf_by_block ? from.colour
                                                               : entity.colour;
            if (auto insert = std::get_if<DxfInsert>(&entity.figure)) {
                if (draw_insert(*insert, {number, colour}) != 0)
                    return -1;
            } else if (!is_known || !layer.is_off) {
                colour_ = dxf_color_rgb(colour, colours_);
                style_ = pen_style(entity.linetype == dxf_by_layer ? layer.linetype : entity.linetype);
                std::visit([&](const auto& figure) { draw(figure); }, entity.figure);
            }
        }
        return 0;
    }

    int draw_insert(const DxfInsert& insert, Inherited handed)
    {
        auto draw_inner = [&](const Cdxfblock& block, const Matrix& placement) {
            if (!matrix_invert(placement))
                return 0;
            const core::Temporarily placed{view_.to_device, placement};
            return draw_block(block, handed);
        };
        return walk_.enter(insert, view_.to_device, std::ref(draw_inner));
    }

    // Every pattern is dotted.
    PenStyle pen_style(int linetype) const
    {
        const bool has_own = linetype != dxf_by_block && linetype != dxf_by_layer;
        return has_own && model_.linetypes[linetype].has_dashes ? PenStyle::dot : PenStyle::solid;
    }

    void take_pen(int width = 0) { context_.pen.alta(style_, width, colour_); }

    void fill(std::span<const Vertex> corners, std::span<const int> contours = {})
    {
        take_pen();
        context_.brush.alta(colour_);
        view_.draw_mapped_polygon(context_, corners, contours);
        context_.brush.alta_stock(StockBrush::none);
    }

    void extend(Vertex centre, double reach)
    {
        view_.extend_extents({centre.x - reach, centre.y - reach});
        view_.extend_extents({centre.x + reach, centre.y + reach});
    }

    void draw(const DxfInsert&) {}

    void draw(const DxfPoint& point) { view_.draw_mapped_point(context_, point.at, colour_); }

    void draw(const DxfLine& line)
    {
        if (std::abs(line.from.x - line.to.x) < 1e-5 && std::abs(line.from.y - line.to.y) < 1e-5)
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
        if (face.kind == DxfFace::Kind::body && target_ == Target::measures)
            return;
        if (face.kind != DxfFace::Kind::edges)
            return fill(std::array{corners[0], corners[1], corners[3], corners[2]});
        take_pen();
        for (std::size_t i = 0; i < corners.size(); ++i)
            view_.draw_mapped_line(context_, corners[i], corners[(i + 1) % corners.size()]);
    }

    void draw(const DxfPolyline& polyline)
    {
        const auto& corners = polyline.corners;
        const double scale = matrix_mean_scale(view_.to_device);
        take_pen();
        for (auto [from, to] : polyline.edges)
            view_.draw_mapped_line(context_, corners[from].at, corners[to].at);
        for (std::size_t i = 0; polyline.edges.empty() && i + !polyline.is_closed < corners.size(); ++i) {
            const DxfCorner& corner = corners[i];
            const Vertex next = corners[(i + 1) % corners.size()].at;
            const std::optional<Arc> arc = bulge_to_arc(corner.bulge, corner.at, next);
            if (target_ == Target::measures) {
                extend(transform_point(view_.to_device, corner.at), corner.width * scale / 2);
                extend(transform_point(view_.to_device, next), corner.end_width * scale / 2);
            }
            if (!arc && corner.width != corner.end_width) {
                draw_narrowing(corner, next);
                continue;
            }
            take_pen(rounded(corner.width * scale));
            if (arc)
                view_.draw_mapped_arc(context_, *arc);
            else
                view_.draw_mapped_line(context_, corner.at, next);
        }
    }

    void draw_narrowing(const DxfCorner& corner, Vertex next)
    {
        const double length = std::hypot(next.x - corner.at.x, next.y - corner.at.y);
        if (length < 1e-5)
            return;
        const Vertex aside{(corner.at.y - next.y) / length / 2, (next.x - corner.at.x) / length / 2};
        auto beside = [&](Vertex point, double width) {
            return Vertex{point.x + width * aside.x, point.y + width * aside.y};
        };
        fill(std::array{beside(corner.at, corner.width), beside(next, corner.end_width),
                        beside(next, -corner.end_width), beside(corner.at, -corner.width)});
    }

    // Every so many of the lines, so that they never fill the hatch.
    DxfHatchLines spread(DxfHatchLines lines) const
    {
        const int nearest =
            nearest_guessed * (target_ == Target::recording ? recording_size / shown_size : 1);
        const double distance = HatchLines{lines}.distance() * matrix_mean_scale(view_.to_device);
        const double step = std::max(1.0, std::ceil(nearest / distance));
        lines.offset = {lines.offset.x * step, lines.offset.y * step};
        return lines;
    }

    void draw(const DxfHatch& hatch)
    {
        auto is_dense = [&](const DxfHatchLines& lines) {
            return HatchLines{lines}.distance() * matrix_mean_scale(view_.to_device) < nearest_lines;
        };
        if (hatch.pattern.empty() || target_ == Target::measures ||
            (!hatch.is_guessed && std::ranges::any_of(hatch.pattern, is_dense)))
            return fill(hatch.corners, hatch.paths);
        for (const DxfHatchLines& given : hatch.pattern)
            for (const DxfHatchLines lines = hatch.is_guessed ? spread(given) : given;
                 const auto& [from, to] : HatchLines{lines}.inside(hatch))
                draw(DxfLine{from, to}); // or the point of a dotted one
    }

    void draw(const DxfText& text)
    {
        const double angle = std::atan2(text.direction.y, text.direction.x);
        const Vertex along{std::cos(angle), std::sin(angle)};
        const Vertex up = transform_direction(view_.to_device, {-along.y, along.x});
        const double true_height = text.height * std::hypot(up.x, up.y);
        const int height = target_ == Target::measures ? measured_text : rounded(true_height);
        if (target_ == Target::device && height < smallest_text && !text.is_paragraph) {
            const double length = text.height * 0.8 * core::character_count(text.text);
            draw(DxfLine{text.at, {text.at.x + length * along.x, text.at.y + length * along.y}});
        }
        if (!(true_height > 0) || height < 1 ||
            (target_ == Target::device && (height < smallest_text || height > largest_text)))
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
        const double scale = target_ == Target::measures ? true_height / height : 1;
        write(text,
              canvas::matrix_view({}, {}, {scale, scale}, turn, transform_point(view_.to_device, text.at)),
              rounded(text.box_width * std::hypot(run.x, run.y) / scale));
    }

    Vertex corner_of_line(const DxfText& text, int width)
    {
        const canvas::FontMetrics metrics = context_.font.read_metrics();
        const double capitals = metrics.ascent - metrics.internal_leading;
        const double lowered[] = {0, -1.0 * metrics.descent, capitals / 2, capitals};
        return {-width * std::clamp(text.horizontal, 0, 2) / 2.0,
                lowered[std::clamp(text.vertical, 0, 3)] - metrics.ascent};
    }

    // Around the origin of a placement. A text that is mirrored, or lies in a mirrored block, stays readable
    // and takes the room of its mirror image.
    void write(const DxfText& text, const Matrix& placement, int box_width)
    {
        const std::string lines = text.is_paragraph
                                      ? wrap_text(&context_, Wrapping::at_blanks, text.text, box_width).text
                                      : text.text;
        const Size size = text_block_size(context_, lines);
        const int place = std::clamp(text.attachment, 1, 9) - 1;
        double aligned = place % 3 / 2.0; // how much of the room beside a short line is before it
        Vertex corner = text.is_paragraph ? Vertex{-size.width * aligned, -size.height * (place / 3) / 2.0}
                                          : corner_of_line(text, size.width);
        if ((matrix_determinant(view_.to_device) > 0) != text.is_mirrored) {
            corner.x = -corner.x - size.width;
            aligned = 1 - aligned;
        }
        if (target_ == Target::measures)
            for (Vertex end : {corner,
                               {corner.x + size.width, corner.y},
                               {corner.x, corner.y + size.height},
                               {corner.x + size.width, corner.y + size.height}})
                view_.extend_extents(transform_point(placement, end));
        for (std::string line : core::split_to_list(lines, '\n')) {
            line = line.substr(0, line.find('\r'));
            const double before = aligned * (size.width - text_extent(context_, line).width);
            context_.write_line(transform_point_int(placement, {corner.x + before, corner.y}), line);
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

int Cdxf::measure()
{
    Cdibdc nowhere;
    Painter painter{model_, nowhere, colours_, Target::measures};
    const int result = painter.draw({0, 0, 1, 1}, {0, 0, 1, 1});
    const auto [left, top, right, bottom] = painter.bounds(); // y downwards, from the highest of that square
    WorldRect drawn{left, 1 - bottom, right, 1 - top};
    const double room = std::max(drawn.width(), drawn.height()) / 10; // beside a single straight line
    if (drawn.width() == 0)
        drawn = {drawn.left - room, drawn.top, drawn.right + room, drawn.bottom};
    if (drawn.height() == 0)
        drawn = {drawn.left, drawn.top - room, drawn.right, drawn.bottom + room};
    extents_ = scale_drect(drawn, 1.05);
    return result != 0 ? -1 : 0;
}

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
