/*
 * Reads brushes from their records and paints with them. read_brush makes a Filling: a plain
 * colour, a set of strokes or a tile. draw_shape uses the one in state_.filling; plain ones and
 * arcs go straight to the canvas, patterned ones through fill, which clips to the visible part and
 * calls draw_hatching or draw_tiles. While a gradient is being played, step_ can make draw_shape
 * keep the shape rather than paint it.
 */
#include "canvas/images/dib.hpp"
#include "canvas/metafile/emf_player.hpp"

#include <cmath>

namespace canvas {

namespace {

constexpr int hatched_brush = 2;
constexpr int hatch_period = 8; // in dots
constexpr int most_dots = 2048; // along a side: a larger area has larger ones

enum Stroke { level = 1, upright = 2, falling = 4, rising = 8 };
constexpr int hatchings[] = {level, upright, falling, rising, level | upright, falling | rising};

// A pattern looks on paper as it does on a screen.
int dot_size(const Canvas& canvas, Rect area)
{
    // An area 5000 long gets dots of at least 1 + 5000 / 2048 = 3. This bounds the bitmap of
    // draw_tiles and the number of strokes in draw_hatching.
    return std::max(rounded(canvas.device().dots_per_inch / screen_device.dots_per_inch),
                    1 + std::max(area.width(), area.height()) / most_dots);
}

// Patterns start at the origin, so that those of neighbouring shapes meet.
Rect in_whole_periods(Rect area, double across, double down)
{
    // Grows the area outwards: from -3 to 10 with a period of 8 becomes from -8 to 16.
    return {rounded(std::floor(area.left / across) * across), rounded(std::floor(area.top / down) * down),
            rounded(std::ceil(area.right / across) * across), rounded(std::ceil(area.bottom / down) * down)};
}

// The strokes run past the area, so the caller has to clip beforehand, as fill does. The sums take
// 64 bits because width and height together may exceed an int.
void draw_hatching(Canvas& canvas, Rect area, int strokes, Colour colour)
{
    const int dot = dot_size(canvas, area), period = hatch_period * dot;
    area = in_whole_periods(area, period, period);
    const std::int64_t width = area.width(), height = area.height();
    auto line = [&](Stroke stroke, std::int64_t x, std::int64_t y, std::int64_t across, std::int64_t down) {
        if (strokes & stroke)
            canvas.line({saturated(area.left + x), saturated(area.top + y)},
                        {saturated(area.left + x + across), saturated(area.top + y + down)},
                        {.width = dot, .colour = colour});
    };
    for (std::int64_t at = 0; at <= width + height; at += period) {
        if (at <= height)
            line(level, 0, at, width, 0);
        if (at <= width)
            line(upright, at, 0, 0, height);
        // Slanting strokes begin up to one height outside the area, falling ones to the left and
        // rising ones to the right, or two corners would stay bare.
        line(falling, at - height, 0, height, height);
        line(rising, at, 0, -height, height);
    }
}

void draw_tiles(Canvas& canvas, Rect area, const Bitmap& tile)
{
    const int dot = dot_size(canvas, area);
    area = in_whole_periods(area, dot, dot);
    Bitmap tiles{{area.width() / dot, area.height() / dot}};
    // In C++ the remainder of a negative number is negative, but -1 in a tile of 8 has to give 7.
    // The size must not be 0; fill sends no empty tile here.
    auto wrapped = [](int at, int size) { return (at % size + size) % size; };
    Pixel* pixel = tiles.pixels_to_change().data();
    for (int y = 0; y < tiles.height(); ++y)
        for (int x = 0; x < tiles.width(); ++x)
            *pixel++ = tile.pixel(wrapped(area.left / dot + x, tile.width()),
                                  wrapped(area.top / dot + y, tile.height()));
    canvas.image(tiles, tiles.bounds(), area);
}

// Black for its bits that are 0 and white for the others, whatever colours it names.
Bitmap mask_of(std::string_view info, std::string_view rows)
{
    constexpr std::string_view black_and_white{"\0\0\0\0\xFF\xFF\xFF\0", 8};
    return decode_dib(std::string{info.substr(0, plain_dib_header_size)}.append(black_and_white), rows);
}

} // namespace

EmfPlayer::Filling EmfPlayer::read_brush(Emf kind, RecordFields& fields)
{
    const int style = fields.number();
    if (kind == Emf::create_brush) {
        const Brush brush{fields.colour(), style == emf::hollow_brush};
        const std::uint32_t hatching = fields.code();
        return {brush, style == hatched_brush && hatching < std::size(hatchings) ? hatchings[hatching] : 0};
    }
    const std::string_view info = fields.pointed_bytes(), rows = fields.pointed_bytes();
    const bool is_mask = kind == Emf::create_mono_brush;
    // The grey is what shows when the bitmap comes out empty, since the brush then counts as
    // plain.
    return {{rgb(192, 192, 192)}, 0, is_mask ? mask_of(info, rows) : decode_dib(info, rows), is_mask};
}

void EmfPlayer::draw_shape(const Shape& shape, const Pen& outline)
{
    const Filling& filling = state_.filling;
    // Nothing is painted in this step; the region waits for the rest of the gradient. Once the
    // allowance of pieces in pieces_left_ is used up, its bounding rectangle takes its place.
    if (step_ == GradientStep::shape) {
        gradient_shape_ = Region{outline_of(shape, {}), shape.rule, state_.visible.bounds()};
        gradient_visible_.reset();
        if ((pieces_left_ -= std::ssize(gradient_shape_->pieces())) < 0)
            gradient_shape_ = gradient_shape_->bounds();
        return;
    }
    if ((filling.strokes == 0 && filling.tile.empty()) || shape.kind == Shape::Kind::arc) {
        mix_in(filling.brush.hollow ? outline.colour : filling.brush.colour);
        // Without a pen of its own the ground would shine through beside each colour of a gradient.
        return canvas_.shape(shape, is_in_gradient() ? Pen{.colour = filling.brush.colour} : outline,
                             filling.brush);
    }
    // A pattern is painted through a clip, so the inside and the outline are drawn apart, with the
    // outline last to lie on top.
    fill({outline_of(shape, {}), shape.rule, state_.visible.bounds()}, filling);
    canvas_.shape(shape, outline, no_brush);
}

void EmfPlayer::fill(const Region& region, const Filling& filling)
{
    const Region seen = region.combined(state_.visible, Region::Combination::both);
    const Rect area = seen.bounds();
    if (area.empty() || filling.brush.hollow)
        return;
    const ClippedToRegion clipped{canvas_, seen};
    if (filling.strokes != 0) {
        if (state_.opaque_background)
            canvas_.fill(area, state_.background_colour);
        return draw_hatching(canvas_, area, filling.strokes, filling.brush.colour);
    }
    if (filling.tile.empty())
        return canvas_.fill(area, filling.brush.colour);
    // A copy, since a mask takes the text and background colours in force at this moment, and the
    // brush may paint again under others.
    Bitmap tile = filling.tile;
    if (filling.is_mask)
        for (Pixel& pixel : tile.pixels_to_change())
            pixel = pixel_of(colour_of(pixel) == black ? state_.text_colour : state_.background_colour);
    draw_tiles(canvas_, area, tile);
}

} // namespace canvas
