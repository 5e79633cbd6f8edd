/*
 * Draws straight into the memory of a bitmap. Boxes and lines of width one or less are set pixel
 * by pixel here, while wider lines, other shapes, texts and pictures go through a Cairo context
 * that target() lays over the same pixels. Both ways keep to the same clip and region. The bitmap
 * is held by reference and must outlive the canvas.
 */
#include "canvas/cairo/cairo_canvas.hpp"

#include <cmath>
#include <numeric>

namespace canvas {

namespace {

constexpr Pixel colour_bits = 0x00FFFFFF;

// Halves go up on both sides of zero: -1.5 gives -1, where std::round gives -2. A line moved by
// whole pixels therefore keeps its form.
std::int64_t nearest(double coordinate)
{
    return static_cast<std::int64_t>(std::floor(coordinate + 0.5));
}

// Whether the n-th pixel of a line belongs to a dash.
bool is_inked(std::span<const int> dashes, std::int64_t n)
{
    if (dashes.empty())
        return true;
    // With lengths 18 and 6, pixel 20 leaves 2 in the second piece, a gap, and pixel 25 wraps to 1
    // and is inked. The remainder keeps the loop within the lengths; n must not be negative.
    n %= std::accumulate(dashes.begin(), dashes.end(), 0);
    std::size_t piece = 0;
    while (n >= dashes[piece])
        n -= dashes[piece++];
    return piece % 2 == 0;
}

// Boxes and thin lines are set pixel by pixel: Cairo could not promise which ones it takes.
class BitmapCanvas : public CairoCanvas {
public:
    explicit BitmapCanvas(Bitmap& bitmap)
        : CairoCanvas({bitmap.bounds(), bitmap.bounds()})
        , bitmap_(bitmap)
    {
    }

private:
    // The pixels move when the bitmap has been copied, and an error stops a Cairo context for good.
    cairo_t* target() override
    {
        Pixel* pixels = bitmap_.pixels_to_change().data();
        if (pixels != pixels_of_cairo_ || cairo_status(cairo_.get()) != CAIRO_STATUS_SUCCESS) {
            cairo_.reset(cairo_create(surface_of(bitmap_).get()));
            cairo_set_antialias(cairo_.get(), CAIRO_ANTIALIAS_NONE);
            pixels_of_cairo_ = pixels;
            forget_clip();
        }
        return cairo_.get();
    }

    void ink(Pixel& pixel, Colour colour) const
    {
        // Flips red, green and blue but keeps the top byte: 0xFF102030 becomes 0xFFEFDFCF, and a
        // second time brings it back. The colour plays no part then.
        pixel = state().inverting ? pixel ^ colour_bits : pixel_of(colour);
    }

    void fill_box(Rect area, Colour colour) override
    {
        if (region().is_rectangle())
            fill_pixels(area, colour);
        for (Rect piece : region().pieces())
            fill_pixels(visible(piece).intersected(area), colour);
    }

    bool is_in_region(std::int64_t pixel) const
    {
        return region().is_rectangle() ||
               region().contains({saturated(pixel % bitmap_.width() - state().origin.x),
                                  saturated(pixel / bitmap_.width() - state().origin.y)});
    }

    void fill_pixels(Rect area, Colour colour)
    {
        // Nothing is checked here: the area must already be cut to the bitmap, whose rows follow
        // one another without padding.
        std::span pixels = bitmap_.pixels_to_change();
        for (std::size_t y = area.top; y < static_cast<std::size_t>(area.bottom); ++y) {
            std::span row = pixels.subspan(y * bitmap_.width() + area.left, area.width());
            if (state().inverting)
                for (Pixel& pixel : row)
                    pixel ^= colour_bits;
            else
                std::ranges::fill(row, pixel_of(colour));
        }
    }

    void stroke(const Contour& contour, const Pen& pen, cairo_line_join_t join) override
    {
        if (pen.width > 1)
            return CairoCanvas::stroke(contour, pen, join);
        // The length so far carries the dash pattern round the corners. A segment leaves out its
        // last pixel, so that a corner is not inverted twice: from 0 to 10 it sets 0 to 9.
        std::int64_t walked = 0;
        for (std::size_t i = 1; i < contour.size(); ++i)
            walked += thin_segment(contour[i - 1], contour[i], pen, walked);
    }

    // Walks along the longer axis, inside the clip only, and takes the same pixels whatever that is.
    // Answers the length of the whole segment.
    std::int64_t thin_segment(Vertex from, Vertex to, const Pen& pen, std::int64_t walked)
    {
        Rect clip = state().clip;
        std::int64_t along_stride = 1;
        std::int64_t across_stride = bitmap_.width();
        // For a steep line the axes change places, in the ends, the strides and the clip alike, so
        // that x below means the longer axis.
        if (std::abs(nearest(to.y) - nearest(from.y)) > std::abs(nearest(to.x) - nearest(from.x))) {
            std::swap(from.x, from.y);
            std::swap(to.x, to.y);
            std::swap(along_stride, across_stride);
            clip = {clip.top, clip.left, clip.bottom, clip.right};
        }
        const std::int64_t start = nearest(from.x);
        const std::int64_t length = std::abs(nearest(to.x) - start);
        if (length == 0)
            return 0;
        const int direction = to.x > from.x ? 1 : -1;
        const double slope = (to.y - from.y) / (to.x - from.x);
        // The steps that lie before the clip. Leftwards from 120 with the clip's right at 100, the
        // first step is 21, which lands on pixel 99.
        const std::int64_t first = direction > 0 ? clip.left - start : start - (clip.right - 1);
        const std::int64_t end = std::min(length, first + clip.width());
        const std::span dashes = dashes_of(pen.style);
        const std::span pixels = bitmap_.pixels_to_change();
        for (std::int64_t step = std::max<std::int64_t>(first, 0); step < end; ++step) {
            std::int64_t along = start + step * direction;
            // The first pixel takes its own y, since start is rounded and the slope would shift
            // it. Later ones are reckoned from the uncut end, so the clip cannot bend the line.
            std::int64_t across = nearest(step == 0 ? from.y : from.y + (along - from.x) * slope);
            if (across < clip.top || across >= clip.bottom || !is_inked(dashes, walked + step))
                continue;
            if (const std::int64_t pixel = along * along_stride + across * across_stride; is_in_region(pixel))
                ink(pixels[pixel], pen.colour);
        }
        return length;
    }

    Bitmap& bitmap_;
    CairoContext cairo_;
    const Pixel* pixels_of_cairo_ = nullptr;
};

} // namespace

std::unique_ptr<Canvas> bitmap_canvas(Bitmap& bitmap)
{
    return std::make_unique<BitmapCanvas>(bitmap);
}

} // namespace canvas
