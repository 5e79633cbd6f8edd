/*
 * Takes a strip from the cached resources, removes its magenta once in the constructor and then
 * draws cells of it. `draw` works on the object's own bitmap, so a cell it has recoloured stays
 * that way for the next call.
 */
#include "drawing/images/transparent_bitmap.hpp"

#include "drawing/images/image_reference.hpp"

namespace drawing {

namespace {

constexpr Colour key_colour = canvas::rgb(255, 0, 255);
constexpr Colour instead_of_the_key = canvas::rgb(255, 0, 0);

// The cell must lie within the bitmap. In a strip 64 wide, row 2 of a cell beginning at 16 starts
// at pixel 2 × 64 + 16 = 144.
void recolour(Bitmap& bitmap, Rect cell, Colour colour)
{
    const std::span<canvas::Pixel> pixels = bitmap.pixels_to_change();
    for (int y = cell.top; y < cell.bottom; ++y)
        for (canvas::Pixel& pixel : pixels.subspan(y * bitmap.width() + cell.left, cell.width()))
            if (pixel != canvas::transparent)
                pixel = canvas::pixel_of(colour);
}

} // namespace

TransparentBitmap::TransparentBitmap(std::string_view resource)
    : bitmap_(without_colour(load_resource_bitmap_cached(resource), key_colour))
{
}

void TransparentBitmap::draw(Cdibdc& context, Rect area, int source_x, Colour colour)
{
    const Rect cell =
        Rect::at({source_x, 0}, area.empty() ? size() : area.size()).intersected(bitmap_.bounds());
    if (cell.empty())
        return;
    // A colour of 0 leaves the cell as it is, and magenta is replaced by red.
    if (colour != 0)
        recolour(bitmap_, cell, colour == key_colour ? instead_of_the_key : colour);
    context.draw_bitmap(bitmap_, area.corner(), cell.size(), cell);
}

} // namespace drawing
