/*
 * Turns drawing calls into Cairo paths, glyphs and patterns for whatever context a derived class
 * hands out through target(). The public methods add the origin, drop what the clip hides and pass
 * device coordinates to virtual steps such as fill_box, stroke and show, which a derived class can
 * replace. Drawing goes through clipped_target(), which brings the context's clip up to date, and
 * painting_in() adds colour and inverting on top. The clip last applied is remembered, so a
 * context that is replaced must be followed by forget_clip().
 */
#include "canvas/cairo/cairo_canvas.hpp"

#include "canvas/cairo/loaded_font.hpp"

#include <cmath>
#include <numbers>
#include <numeric>

namespace canvas {

namespace {

int width_of(const Pen& pen)
{
    constexpr int widest_pen = 8000;
    return std::clamp(pen.width, 1, widest_pen);
}

using CairoPattern = std::unique_ptr<cairo_pattern_t, Release<cairo_pattern_destroy>>;

void add_rectangle(cairo_t* cairo, Rect area)
{
    cairo_rectangle(cairo, area.left, area.top, area.width(), area.height());
}

void add_contour(cairo_t* cairo, std::span<const Vertex> contour, double shift)
{
    // Without this the first cairo_line_to would go on from the contour before; after it, that
    // call only sets the starting point.
    cairo_new_sub_path(cairo);
    for (Vertex point : contour)
        cairo_line_to(cairo, point.x + shift, point.y + shift);
}

void set_colour(cairo_t* cairo, Colour colour)
{
    cairo_set_source_rgb(cairo, red_of(colour) / 255.0, green_of(colour) / 255.0, blue_of(colour) / 255.0);
}

// No dash and no gap is shorter than the line is wide. The ends of a dash count as a part of it.
void set_dashes(cairo_t* cairo, const Pen& pen, double scale)
{
    const std::span dashes = dashes_of(pen.style);
    std::vector<double> lengths(dashes.begin(), dashes.end());
    // A dotted pen of width 6 has 3 as its shortest length, so the scale becomes at least 2 and
    // dots and gaps are 6 long.
    if (!dashes.empty())
        scale = std::max(scale, 1.0 * pen.width / std::ranges::min(dashes));
    // Cairo adds the ends outside a dash, so dashes give up one width and gaps gain it. The dotted
    // pen of width 6 gets 0.01 and 12, which looks like 6 and 6 once the ends are on.
    double end = pen.width > 1 && pen.ends != PenEnds::flat ? pen.width : 0;
    for (double& length : lengths) {
        length = std::max(length * scale - end, 0.01); // readers leave out a dash without a length
        end = -end;
    }
    cairo_set_dash(cairo, lengths.data(), static_cast<int>(lengths.size()), 0);
}

} // namespace

std::span<const int> dashes_of(PenStyle style)
{
    // Each list has an even number of lengths, beginning with a dash. The sign change in
    // set_dashes and the parity test for single pixels rely on that. Being static, the lists
    // outlive the spans that are handed out.
    static constexpr int dash[] = {18, 6}, dot[] = {3, 3}, dash_dot[] = {9, 6, 3, 6},
                         dash_dot_dot[] = {9, 3, 3, 3, 3, 3};
    switch (style) {
    case PenStyle::dash:
        return dash;
    case PenStyle::dot:
        return dot;
    case PenStyle::dash_dot:
        return dash_dot;
    case PenStyle::dash_dot_dot:
        return dash_dot_dot;
    default:
        return {};
    }
}

CairoCanvas::CairoCanvas(const Device& device)
    : StatefulCanvas(device, device.page)
{
}

bool CairoCanvas::is_clip_applied() const
{
    // The origin counts only for a region that is not a rectangle, because its pieces move with
    // the origin. For a plain clip a new origin alone costs no new clipping.
    return applied_clip_ == state().clip && applied_region_ == region() &&
           origin_of_region_ == origin_for_region();
}

cairo_t* CairoCanvas::clipped_target()
{
    // Must come before the test: target() may make a new context and forget the applied clip.
    cairo_t* cairo = target();
    if (!is_clip_applied()) {
        // Cairo can only narrow a clip, so the old one has to go before a wider one can be set.
        cairo_reset_clip(cairo);
        if (region().is_rectangle())
            add_rectangle(cairo, state().clip);
        // When no piece is in sight the path stays empty, and clipping to an empty path lets
        // nothing through.
        for (Rect piece : region().pieces())
            if (const Rect seen = visible(piece); !seen.empty())
                add_rectangle(cairo, seen);
        cairo_clip(cairo);
        applied_clip_ = state().clip;
        applied_region_ = region();
        origin_of_region_ = origin_for_region();
    }
    // An earlier painting_in() may have left the difference operator behind.
    cairo_set_operator(cairo, CAIRO_OPERATOR_OVER);
    return cairo;
}

cairo_t* CairoCanvas::painting_in(Colour colour)
{
    cairo_t* cairo = clipped_target();
    // The difference between white and what is there is its inverse: 0.2 becomes 0.8. The colour
    // asked for is not used.
    if (state().inverting)
        cairo_set_operator(cairo, CAIRO_OPERATOR_DIFFERENCE);
    set_colour(cairo, state().inverting ? white : colour);
    return cairo;
}

void CairoCanvas::fill_box(Rect area, Colour colour)
{
    cairo_t* cairo = painting_in(colour);
    add_rectangle(cairo, area);
    cairo_fill(cairo);
}

void CairoCanvas::fill_contours(const std::vector<Contour>& contours, FillRule rule, Colour colour,
                                double shift)
{
    cairo_t* cairo = painting_in(colour);
    // The contours go into one path before the fill, so that the rule sees them together and one
    // can cut a hole into another. The two extra pixels keep the edges made by cutting out of
    // sight.
    for (const Contour& contour : contours)
        add_contour(cairo, clip_area(contour, state().clip.grown(2, 2)), shift);
    cairo_set_fill_rule(cairo,
                        rule == FillRule::winding ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(cairo);
}

void CairoCanvas::stroke(const Contour& contour, const Pen& pen, cairo_line_join_t join)
{
    cairo_t* cairo = painting_in(pen.colour);
    add_line(cairo, contour, pen);
    stroke_lines(cairo, pen, join);
}

void CairoCanvas::add_line(cairo_t* cairo, const Contour& contour, const Pen& pen) const
{
    const int width = width_of(pen);
    // A line of odd width is centred on the middle of a pixel to cover whole ones: width 3 at 10
    // covers 9 to 12. An even width needs no shift: width 2 covers 9 to 11.
    double shift = width % 2 * 0.5;
    Rect window = state().clip.grown(width + 4000, width + 4000);
    if (lies_inside(contour, window)) {
        add_contour(cairo, contour, shift);
        // Closing the path gives the first corner a join instead of two line ends.
        if (contour.size() > 2 && contour.front().x == contour.back().x &&
            contour.front().y == contour.back().y)
            cairo_close_path(cairo);
    } else {
        // A contour that reaches too far is cut segment by segment. The pieces are separate paths,
        // with ends instead of joins and dashes that begin anew. The window is wider than the clip
        // by more than the pen, which hides the ends made by cutting.
        for (std::size_t i = 1; i < contour.size(); ++i)
            if (Vertex ends[] = {contour[i - 1], contour[i]}; clip_segment(ends[0], ends[1], window))
                add_contour(cairo, ends, shift);
    }
}

void CairoCanvas::stroke_lines(cairo_t* cairo, const Pen& pen, cairo_line_join_t join) const
{
    const int width = width_of(pen);
    cairo_set_line_width(cairo, width);
    // Indexed by the value of PenEnds, so the order here must follow the order of its enumerators.
    constexpr cairo_line_cap_t ends[] = {CAIRO_LINE_CAP_ROUND, CAIRO_LINE_CAP_SQUARE, CAIRO_LINE_CAP_BUTT};
    cairo_set_line_cap(cairo, width > 1 ? ends[static_cast<int>(pen.ends)] : CAIRO_LINE_CAP_BUTT);
    cairo_set_line_join(cairo, join);
    set_dashes(cairo, pen, device().dots_per_inch / screen_device.dots_per_inch);
    cairo_stroke(cairo);
}

void CairoCanvas::polyline(std::span<const Point> points, const Pen& pen)
{
    if (pen.style != PenStyle::none && !state().clip.empty())
        stroke(contour_of(points, state().origin), pen, CAIRO_LINE_JOIN_ROUND);
}

void CairoCanvas::shape(const Shape& shape, const Pen& pen, const Brush& brush)
{
    if (state().clip.empty())
        return;
    bool has_pen = pen.style != PenStyle::none;
    bool is_box = shape.kind == Shape::Kind::box;
    if (Rect box = shape.box.normalised(); is_box && !box.empty() && !brush.hollow) {
        // The right and bottom edges are exclusive and one more pixel is left off there. A box
        // from 0 to 10 fills pixels 1 to 8 inside a pen, and 0 to 8 without one.
        Rect area = visible({box.left + has_pen, box.top + has_pen, box.right - 1, box.bottom - 1});
        if (!area.empty())
            fill_box(area, brush.colour);
    }
    if (is_box && !has_pen)
        return;
    std::vector<Contour> contours = outline_of(shape, state().origin);
    // Filled before the stroke, so that the pen lies over the edge of the fill. With a pen the
    // fill moves by half a pixel, as a line of odd width does.
    if (!is_box && !brush.hollow && shape.kind != Shape::Kind::arc)
        fill_contours(contours, shape.rule, brush.colour, has_pen ? 0.5 : 0);
    if (has_pen)
        for (const Contour& contour : contours)
            stroke(contour, pen, is_box ? CAIRO_LINE_JOIN_MITER : CAIRO_LINE_JOIN_ROUND);
}

void CairoCanvas::text(Point corner, std::string_view text, const Font& font, Colour colour,
                       std::span<const int> advances)
{
    if (state().clip.empty())
        return;
    LoadedFont& loaded = loaded_font(font);
    ShapedText shaped = loaded.shape(text);
    // Given advances replace the font's own from the first character on. Two of them for three
    // characters leave the third as measured, and surplus ones are ignored.
    std::copy_n(advances.begin(), std::min(advances.size(), shaped.advances.size()), shaped.advances.begin());

    cairo_matrix_t placement;
    cairo_matrix_init_translate(&placement, 1.0 * corner.x + state().origin.x,
                                1.0 * corner.y + state().origin.y);
    // The escapement counts tenths of a degree, anticlockwise: 900 turns by a quarter. The sign is
    // minus because y grows downwards. The move comes first, so the text turns about its corner.
    if (font.escapement != 0)
        cairo_matrix_rotate(&placement, -font.escapement * std::numbers::pi / 1800);
    const PlacedText placed = loaded.place(shaped, placement, state().clip);
    if (placed.from < placed.to && (font.underline || font.strike_out)) {
        cairo_t* cairo = clipped_target();
        set_colour(cairo, colour);
        loaded.draw_lines(cairo, placement, placed.from, placed.to);
    }
    for (const GlyphRun& run : placed.runs)
        show(run, colour);
}

void CairoCanvas::show(const GlyphRun& run, Colour colour)
{
    cairo_t* cairo = clipped_target();
    // The letters' transformation, face and smoothing must not reach the next drawing, so they are
    // undone at the end.
    cairo_save(cairo);
    set_colour(cairo, colour);
    cairo_set_antialias(cairo, CAIRO_ANTIALIAS_DEFAULT);
    cairo_transform(cairo, &run.system);
    cairo_set_scaled_font(cairo, run.face);
    const int count = static_cast<int>(run.glyphs.size());
    if (run.is_large) {
        // Outlines within a letter may overlap; the even-odd rule would leave holes there.
        cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_WINDING);
        cairo_glyph_path(cairo, run.glyphs.data(), count);
        cairo_fill(cairo);
    } else {
        cairo_show_glyphs(cairo, run.glyphs.data(), count);
    }
    cairo_restore(cairo);
}

CairoSurface CairoCanvas::surface_of(const Bitmap& bitmap)
{
    // The surface borrows these pixels without copying them, so they must stay in place for as
    // long as Cairo may use the surface.
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<Pixel*>(bitmap.pixels().data())); // only read
    return CairoSurface{cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, bitmap.width(),
                                                            bitmap.height(), bitmap.width() * sizeof(Pixel))};
}

void CairoCanvas::image(const Bitmap& bitmap, Rect from, Rect to)
{
    Rect area = visible(to.normalised());
    if (area.empty() || bitmap.empty())
        return;
    // A part of its own, or the neighbours in a strip would shine through a stretched edge.
    const Bitmap part = bitmap.part(from);
    if (part.empty())
        return;
    cairo_t* cairo = clipped_target();
    CairoPattern pattern{cairo_pattern_create_for_surface(surface_of(part).get())};
    cairo_matrix_t matrix;
    // The matrix leads from the device back to the picture. A part 50 wide drawn from 100 to 300
    // takes device x 200 to 25. If the target's right lies left of its left, the width is negative
    // and the picture is mirrored. A width or height of zero has already returned as an empty
    // area.
    cairo_matrix_init_scale(&matrix, 1.0 * part.width() / to.width(), 1.0 * part.height() / to.height());
    cairo_matrix_translate(&matrix, -1.0 * to.left - state().origin.x, -1.0 * to.top - state().origin.y);
    cairo_pattern_set_matrix(pattern.get(), &matrix);
    cairo_pattern_set_extend(pattern.get(), picture_edges());
    cairo_set_source(cairo, pattern.get());
    add_rectangle(cairo, area);
    cairo_fill(cairo);
    // The context would otherwise keep a pattern whose pixels belong to the local part, which ends
    // with this method.
    set_colour(cairo, black); // lets go of the pixels
}

void CairoCanvas::gradient(Rect area, Colour top, Colour bottom)
{
    Rect seen = visible(area);
    if (seen.empty())
        return;
    CairoPattern pattern{cairo_pattern_create_linear(0, seen.top, 0, seen.bottom)};
    for (int stop : {0, 1}) {
        // The pattern spans the visible rows alone, so its end colours are mixed for them: of an
        // area from 0 to 100 seen from 25 to 75, the ends lie at 0.25 and 0.75.
        double part = (1.0 * (stop ? seen.bottom : seen.top) - state().origin.y - area.top) / area.height();
        auto mixed = [&](auto channel) { return std::lerp(channel(top), channel(bottom), part) / 255; };
        cairo_pattern_add_color_stop_rgb(pattern.get(), stop, mixed(red_of), mixed(green_of), mixed(blue_of));
    }
    cairo_t* cairo = clipped_target();
    cairo_set_source(cairo, pattern.get());
    add_rectangle(cairo, seen);
    cairo_fill(cairo);
}

} // namespace canvas
