/*
 * Draws bitmaps and cells of icon strips, which it can first turn into shades of grey. Masked
 * drawing cuts out the cell, makes magenta transparent, recolours it for the mode and ends in
 * draw_bitmap.
 */
#include "drawing/context.hpp"

namespace drawing {

using canvas::Pixel;

namespace {

// A copy of a cell in which each colour is replaced, or left out, and keeps its opacity.
Bitmap recoloured(Bitmap cell, auto replacement)
{
    for (Pixel& pixel : cell.pixels_to_change()) {
        const Pixel alpha = pixel >> 24;
        if (alpha == 0)
            continue;
        // Undoes the multiplication by opacity before the replacement, and the next step redoes
        // it: a stored 64 at opacity 128 gives 127 and goes back as 63.
        const std::optional<int> grey =
            replacement(std::min<int>(255, canvas::grey_of(canvas::colour_of(pixel)) * 255 / alpha));
        pixel = grey ? alpha << 24 | *grey * alpha / 255 * 0x010101 : canvas::transparent;
    }
    return cell;
}

// -2 centres on the point, -3 ends there.
int start_for(int at, int wanted, int own)
{
    // At 100 with an own size of 16, -2 gives 92, -3 gives 84 and other values leave 100.
    return canvas::saturated(1LL * at - (wanted == -2 ? own / 2 : wanted == -3 ? own : 0));
}

} // namespace

int Cdibdc::draw_bitmap(const Bitmap& bitmap, Point at, Size size, Rect part)
{
    if (!canvas_ || bitmap.empty())
        return 1;
    // Must come before the negative sizes, which choose the start, are overwritten.
    at = {start_for(at.x, size.width, bitmap.width()), start_for(at.y, size.height, bitmap.height())};
    size = {size.width < 0 ? bitmap.width() : size.width, size.height < 0 ? bitmap.height() : size.height};
    // An empty part, or one that matches the size in either direction, is copied unscaled from its
    // corner and cut at the bitmap's edge.
    if (part.empty() || part.width() == size.width || part.height() == size.height) {
        part = Rect::at(part.corner(), size).intersected(bitmap.bounds());
        size = part.size();
    }
    canvas_->image(bitmap, part, Rect::at(at, size));
    return 0;
}

int Cdibdc::transparent_blit(const Bitmap& bitmap, Rect source, Colour left_out)
{
    return draw_bitmap(without_colour(bitmap.part(source), left_out), {});
}

int Cdibdc::draw_masked(const Bitmap& bitmap, Point at, Rect cell, IconMode mode)
{
    if (mode == IconMode::disabled)
        return draw_disabled(bitmap, at, cell);
    Bitmap icon = without_colour(bitmap.part(cell), canvas::magenta);
    // Light grey adds a tenth and drops what reaches 224: 203 stays as 223, while 204 becomes
    // transparent.
    if (mode == IconMode::grey)
        icon = recoloured(icon, [](int grey) { return grey; });
    else if (mode == IconMode::light_grey)
        icon = recoloured(
            icon, [](int grey) { return (grey += grey / 10) < 224 ? std::optional{grey} : std::nullopt; });
    return draw_bitmap(icon, at);
}

// In pale grey.
int Cdibdc::draw_disabled(const Bitmap& bitmap, Point at, Rect cell)
{
    const Bitmap icon = without_colour(bitmap.part(cell), canvas::magenta);
    // Halves the distance to white, so black becomes 128.
    return draw_bitmap(recoloured(icon, [](int grey) { return 255 - (255 - grey) / 2; }), at);
}

} // namespace drawing
