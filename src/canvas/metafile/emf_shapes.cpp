/*
 * Turns records of lines, curves, polygons, boxes and arcs into figures of canvas points and draws
 * them or gathers them into a path. Most pass through draw_figures(), which stores them in path_
 * while a path is being recorded and otherwise draws at once. use_path() starts and ends the
 * recording and later paints the stored figures or clips to them. state_.position stays in the
 * coordinates of the records, and figure_is_open_ tells whether the next line may extend the last
 * figure of the path.
 */
#include "canvas/metafile/emf_player.hpp"
#include "canvas/outline.hpp"

#include <cmath>
#include <numbers>

namespace canvas {

namespace {

// A start and three points for each curve, as straight pieces.
std::vector<Point> flattened_beziers(std::span<const Point> points)
{
    std::vector<Point> flat(points.begin(), points.begin() + !points.empty());
    // The last point of a curve is the start of the next, hence steps of 3. Points left over that
    // make no whole curve are dropped.
    for (; points.size() >= 4; points = points.subspan(3)) {
        double length = 0;
        for (int i = 0; i < 3; ++i)
            length += std::hypot(1.0 * points[i + 1].x - points[i].x, 1.0 * points[i + 1].y - points[i].y);
        // The root of the length of the control lines: 100 pixels give 10 pieces, and from about
        // 4000 on it stays at 64.
        const int pieces = std::clamp(rounded(std::sqrt(length)), 1, 64);
        for (int piece = 1; piece <= pieces; ++piece) {
            const double t = 1.0 * piece / pieces, s = 1 - t;
            // At t = 1 only the last weight is left, so a curve ends exactly on its last point.
            const double weights[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
            Vertex point;
            for (int i = 0; i < 4; ++i)
                point = {point.x + weights[i] * points[i].x, point.y + weights[i] * points[i].y};
            flat.push_back(rounded(point));
        }
    }
    return flat;
}

// A strip of length l and width w has the area l * w, and l + w is half its outline. Openings run the other
// way round, and take from the area.
bool is_thinner_than_a_pixel(std::span<const Point> points, std::span<const int> contours)
{
    // The triangle (0,0), (10,0), (10,1) has area 5 and outline 10 + 1 + 10 = 21, and 5 < 9.5
    // makes it thin. A box of 10 by 1 has area 10 and outline 22, and 10 < 10 fails, so it is not.
    double area = 0, outline = 0;
    for (int count : contours) {
        for (int i = 0; i < count; ++i) {
            // The last point is joined to the first, so contours need not be closed; a repeated
            // first point adds nothing.
            const Point from = points[i], to = points[(i + 1) % count];
            area += (1.0 * from.x * to.y - 1.0 * to.x * from.y) / 2;
            outline += std::max(std::abs(1.0 * to.x - from.x), std::abs(1.0 * to.y - from.y));
        }
        points = points.subspan(count);
    }
    return area == 0 || std::abs(area) < outline / 2 - 1;
}

// Or the two sides of a thin strip would be two lines.
void join_neighbours(std::vector<Point>& points)
{
    constexpr std::size_t most_points = 1000; // each is compared with all before it
    // Each point moves to the earliest one within a pixel, or stays, as find_if() then returns the
    // point itself. (0,0), (10,0), (10,1), (0,1) becomes (0,0), (10,0), (10,0), (0,0), one line
    // there and back.
    for (auto point = points.begin(); points.size() <= most_points && point != points.end(); ++point)
        *point = *std::find_if(points.begin(), point, [&](Point before) {
            return std::abs(1LL * before.x - point->x) <= 1 && std::abs(1LL * before.y - point->y) <= 1;
        });
}

void close(std::vector<Point>& figure)
{
    if (!figure.empty() && figure.back() != figure.front())
        figure.push_back(figure.front());
}

} // namespace

bool EmfPlayer::draw_lines(Emf kind, RecordFields& fields)
{
    if (kind >= Emf::poly_bezier && kind <= Emf::poly_polygon) {
        draw_points(kind, fields, false);
    } else if (kind >= Emf::poly_bezier_16 && kind <= Emf::poly_polygon_16) {
        // The short kinds follow each other in the same order as the long ones, so one distance
        // turns each into its long form.
        constexpr auto distance =
            static_cast<std::uint32_t>(Emf::polygon_16) - static_cast<std::uint32_t>(Emf::polygon);
        draw_points(Emf{static_cast<std::uint32_t>(kind) - distance}, fields, true);
    } else if (kind == Emf::move_to) {
        state_.position = fields.point();
        // In a path the next line then begins a new figure.
        figure_is_open_ = false;
    } else if (kind == Emf::line_to) {
        // Must be mapped before the position is overwritten with the end of the line.
        const Point from = mapped(state_.position);
        state_.position = fields.point();
        continue_figure({from, mapped(state_.position)});
    } else if (kind == Emf::poly_draw || kind == Emf::poly_draw_16) {
        draw_typed_points(fields, kind == Emf::poly_draw_16);
    } else if (kind == Emf::angle_arc) {
        draw_angle_arc(fields);
    } else if (kind == Emf::pixel) {
        // One pixel of the canvas, whatever the scale.
        const Point point = mapped(fields.point());
        canvas_.fill(Rect::at(point, {1, 1}), fields.colour());
    } else {
        return false;
    }
    return true;
}

void EmfPlayer::draw_points(Emf kind, RecordFields& fields, bool is_short)
{
    fields.rect(); // bounds
    const bool is_several = kind == Emf::poly_polyline || kind == Emf::poly_polygon;
    const std::size_t figure_count = is_several ? fields.code() : 1;
    fields.take(is_several ? 4 : 0); // the count of all points
    // The counts of all figures stand together before the points. A single figure has its one
    // count in the same place.
    core::LittleEndianReader counts{fields.take(4 * figure_count)};
    const bool continues = kind == Emf::poly_bezier_to || kind == Emf::polyline_to;

    std::vector<Figure> figures;
    while (!counts.rest().empty()) {
        const std::size_t count = counts.read<std::uint32_t>();
        // A count beyond what the record holds, at 4 or 8 bytes a point, drops the whole record
        // before any of it is drawn.
        if (count > fields.rest().size() / (is_short ? 4 : 8))
            return;
        // Here the bool is the size of the vector: one copy of the current position if the figure
        // continues from it, otherwise none.
        Figure& figure = figures.emplace_back(continues, mapped(state_.position));
        for (std::size_t i = 0; i < count; ++i) {
            const Point point = is_short ? fields.short_point() : fields.point();
            figure.push_back(mapped(point));
            if (continues)
                state_.position = point;
        }
        // Flattened after mapping, so the number of pieces suits the size on the canvas.
        if (kind == Emf::poly_bezier || kind == Emf::poly_bezier_to)
            figure = flattened_beziers(figure);
    }
    if (continues && !figures.empty())
        return continue_figure(std::move(figures.front()));
    draw_figures(std::move(figures),
                 kind == Emf::polygon || kind == Emf::poly_polygon ? Paint::both : Paint::outline);
}

// Each point says what leads to it.
void EmfPlayer::draw_typed_points(RecordFields& fields, bool is_short)
{
    constexpr char closes = 1, curve = 4, start = 6;
    fields.rect(); // bounds
    // Limited by the bytes left, so that a false count cannot ask for huge memory. A point takes
    // more than one byte, so a true count is never cut.
    std::vector<Point> points(std::min<std::size_t>(fields.code(), fields.rest().size()));
    std::ranges::generate(points, [&] { return is_short ? fields.short_point() : fields.point(); });
    const std::string_view types = fields.take(points.size());
    std::vector<Figure> figures{{mapped(state_.position)}};
    for (std::size_t i = 0; i < types.size(); ++i) {
        // Without the closing bit, 3 is read as 2 and 5 as 4.
        const char type = types[i] & ~closes;
        if (type == start)
            figures.emplace_back();
        Figure& figure = figures.back();
        // A curve needs this point and two more. With fewer left it becomes a straight line.
        if (type == curve && i + 2 < types.size()) {
            const Point curve_points[] = {figure.back(), mapped(points[i]), mapped(points[i + 1]),
                                          mapped(points[i + 2])};
            const Figure pieces = flattened_beziers(curve_points);
            // The first piece is the point the figure already ends with. There is one, since a new
            // figure gets its start point at once.
            figure.insert(figure.end(), pieces.begin() + 1, pieces.end());
            // Now at the end of the curve, whose type decides on closing and whose point becomes
            // the position.
            i += 2;
        } else {
            figure.push_back(mapped(points[i]));
        }
        if (types[i] & closes)
            close(figure);
        state_.position = points[i];
    }
    draw_figures(std::move(figures), Paint::outline);
}

// From the current position to an arc of a circle, and along it; the angles count anticlockwise.
void EmfPlayer::draw_angle_arc(RecordFields& fields)
{
    const Point centre = fields.point();
    // Each declarator is finished before the next, so the three values are read in the order of
    // the record.
    const double radius = fields.code(), start = fields.real(), sweep = fields.real();
    constexpr int pieces = 90;
    Figure figure{mapped(state_.position)};
    Vertex point;
    for (int i = 0; i <= pieces; ++i) {
        const double angle = (start + sweep * i / pieces) * std::numbers::pi / 180;
        // The minus makes the angles run anticlockwise while y grows downwards. Around (100,100)
        // with radius 50, start 0 and sweep 90, the arc goes from (150,100) to (100,50).
        point = {centre.x + radius * std::cos(angle), centre.y - radius * std::sin(angle)};
        figure.push_back(transform_point_int(matrix_, point));
    }
    state_.position = rounded(point);
    continue_figure(std::move(figure));
}

void EmfPlayer::continue_figure(Figure figure)
{
    // The figure must begin with the current position, which the open figure already ends with, so
    // it is left out. An open figure implies that path_ is not empty, because use_path() clears
    // the flag whenever it empties the path.
    if (is_in_path_ && figure_is_open_)
        path_.back().insert(path_.back().end(), figure.begin() + 1, figure.end());
    else
        draw_figures({std::move(figure)}, Paint::outline);
    // After draw_figures(), which resets it. Outside a path no figure stays open.
    figure_is_open_ = is_in_path_;
}

void EmfPlayer::draw_figures(std::vector<Figure> figures, Paint paint)
{
    Figure points;
    std::vector<int> counts;
    figure_is_open_ = false;
    for (Figure& figure : figures) {
        if (is_in_path_) {
            // Stroking the path later would otherwise leave out the last side of a polygon.
            if (paint != Paint::outline)
                close(figure);
            path_.push_back(std::move(figure));
        } else if (paint == Paint::outline) {
            mix_in(state_.pen.colour);
            canvas_.polyline(figure, pen());
        } else {
            // Figures to be filled become contours of one shape, so that the fill rule works
            // across them and an inner one can be an opening.
            points.insert(points.end(), figure.begin(), figure.end());
            counts.push_back(static_cast<int>(figure.size()));
        }
    }
    if (points.empty())
        return;
    Pen outline = paint == Paint::both ? pen() : no_pen;
    const Shape shape{
        .kind = Shape::Kind::polygon, .points = points, .contours = counts, .rule = state_.rule};
    // Other programs write a line as the area that it covers, and on a screen that may be none.
    if (const Brush& brush = state_.filling.brush; outline.style == PenStyle::none && !brush.hollow &&
                                                   !is_in_gradient() &&
                                                   is_thinner_than_a_pixel(points, counts))
    {
        // Strips of a gradient would have seams without their own areas. Inverted twice, both would be gone.
        if (state_.mix == emf::mix_copy)
            draw_shape(shape, outline);
        // A line in the colour of the brush stands in for the area.
        outline = {.colour = brush.colour};
        join_neighbours(points);
        // A dot has no outline. Without a pen a box lacks its last pixels.
        if (const Point dot = points.front(); std::ranges::count(points, dot) == std::ssize(points))
            return draw_shape(
                {Shape::Kind::box, {dot.x, dot.y, saturated(dot.x + 2LL), saturated(dot.y + 2LL)}}, no_pen);
    }
    draw_shape(shape, outline);
}

bool EmfPlayer::draw_box(Emf kind, RecordFields& fields)
{
    if ((kind < Emf::ellipse || kind > Emf::pie) && kind != Emf::arc_to)
        return false;
    using enum Shape::Kind;
    // In the order of the records from ellipse to pie. A chord is drawn as an arc, and becomes a
    // chord when draw_figures() closes and fills it.
    constexpr Shape::Kind kinds[] = {ellipse, box, round_box, arc, arc, pie};
    auto with_last_pixels = [](Rect area) {
        area = area.normalised();
        return Rect{area.left, area.top, saturated(area.right + 1LL), saturated(area.bottom + 1LL)};
    };
    const Rect given = fields.rect();
    Shape shape{kind == Emf::arc_to ? arc : kinds[static_cast<int>(kind) - static_cast<int>(Emf::ellipse)],
                with_last_pixels(given)};
    // Both points are read whatever the kind. For a round box the first is really the size of its
    // corners.
    shape.start = fields.point();
    shape.end = fields.point();
    shape.corner = {shape.start.x, shape.start.y};
    // A clockwise arc and a page that mirrors each reverse the direction, and together they cancel
    // out.
    const bool is_backwards = state_.clockwise != (matrix_determinant(page_matrix()) < 0);
    if (is_backwards)
        std::swap(shape.start, shape.end);
    if (kind == Emf::arc_to)
        return draw_arc_to(shape, is_backwards);

    // With the axes kept, the canvas can draw the shape itself. Paths and turned shapes need
    // points, and a chord needs to be closed.
    if (matrix_.keeps_axes() && !is_in_path_ && kind != Emf::chord) {
        // The extra pixel is added after mapping, so it is not scaled: 0 to 10 at scale 3 becomes
        // 0 to 31, not 0 to 33.
        shape.box = with_last_pixels(mapped(given));
        shape.corner = {rounded(shape.corner.width * matrix_.xx), rounded(shape.corner.height * matrix_.yy)};
        shape.start = mapped(shape.start);
        shape.end = mapped(shape.end);
        // A matrix that mirrors turns the direction of the arc round, so its ends change places
        // again.
        if (matrix_determinant(matrix_) < 0)
            std::swap(shape.start, shape.end);
        draw_shape(shape, pen());
        return true;
    }
    Figure figure;
    for (const Contour& contour : outline_of(shape, {}))
        for (Vertex point : contour)
            figure.push_back(transform_point_int(matrix_, point));
    draw_figures({std::move(figure)}, kind == Emf::arc ? Paint::outline : Paint::both);
    return true;
}

bool EmfPlayer::draw_arc_to(const Shape& arc, bool is_backwards)
{
    Figure figure{mapped(state_.position)};
    for (Contour& contour : outline_of(arc, {})) {
        // With start and end exchanged the outline runs from the end to the start. It is turned
        // back so that the line from the current position meets the true start, and the position
        // ends up at the true end.
        if (is_backwards)
            std::ranges::reverse(contour);
        for (Vertex point : contour)
            figure.push_back(transform_point_int(matrix_, point));
        state_.position = rounded(contour.back());
    }
    continue_figure(std::move(figure));
    return true;
}

bool EmfPlayer::use_path(Emf kind, RecordFields& fields)
{
    if (kind < Emf::begin_path || kind > Emf::abort_path)
        return false;
    // After any record of a path, closing included, the next line begins a new figure.
    figure_is_open_ = false;
    if (kind == Emf::close_figure) {
        if (!path_.empty())
            close(path_.back());
        return true;
    }
    // Must be false before the path is painted, or draw_figures() would gather the figures into
    // path_ again.
    is_in_path_ = kind == Emf::begin_path;
    // These leave the gathered figures in place for a later record.
    if (kind == Emf::end_path || (kind > Emf::stroke_path && kind < Emf::clip_to_path))
        return true;

    // Beginning or aborting a path also comes here, and merely throws the old figures away.
    std::vector<Figure> figures = std::exchange(path_, {});
    if (kind == Emf::clip_to_path) {
        std::vector<Contour> contours;
        // The points were mapped when they were gathered, so later changes of the transform do not
        // move the path.
        for (const Figure& figure : figures)
            contours.push_back(contour_of(figure, {}));
        clip_to({contours, state_.rule, area_}, Region::Combination{fields.number()});
    } else if (kind >= Emf::fill_path && kind <= Emf::stroke_path) {
        draw_figures(std::move(figures), kind == Emf::fill_path     ? Paint::inside
                                         : kind == Emf::stroke_path ? Paint::outline
                                                                    : Paint::both);
    }
    return true;
}

} // namespace canvas
