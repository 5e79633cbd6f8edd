#pragma once

#include "canvas/region.hpp"
#include "canvas/stateful_canvas.hpp"
#include "platform/release.hpp"

#include <cairo.h>

namespace canvas {

using platform::Release;
using CairoContext = std::unique_ptr<cairo_t, Release<cairo_destroy>>;
using CairoSurface = std::unique_ptr<cairo_surface_t, Release<cairo_surface_destroy>>;

// Letters of one face, in a system of coordinates that is turned and stretched like them.
struct GlyphRun {
    cairo_scaled_font_t* face = nullptr;
    cairo_matrix_t system = {};
    std::vector<cairo_glyph_t> glyphs = {};
    bool is_large = false;
};

// The lengths of a style's dashes and gaps on a screen, in turn; none for a solid one.
std::span<const int> dashes_of(PenStyle style);

// What bitmaps and PDF pages have in common. Cairo never sees a coordinate far outside the clip.
class CairoCanvas : public StatefulCanvas, public RegionClipping {
public:
    void polyline(std::span<const Point> points, const Pen& pen) override;
    void shape(const Shape& shape, const Pen& pen, const Brush& brush) override;
    void text(Point corner, std::string_view text, const Font& font, Colour colour,
              std::span<const int> advances) override;
    void image(const Bitmap& bitmap, Rect from, Rect to) override;
    void gradient(Rect area, Colour top, Colour bottom) override;

protected:
    explicit CairoCanvas(const Device& device);

    void forget_clip() { applied_clip_ = {}; } // of a Cairo context that is gone
    bool is_clip_applied() const;
    cairo_t* painting_in(Colour colour);
    void add_line(cairo_t* cairo, const Contour& contour, const Pen& pen) const;
    void stroke_lines(cairo_t* cairo, const Pen& pen, cairo_line_join_t join) const;

    // These get the device's own coordinates.
    virtual cairo_t* target() = 0;
    virtual void fill_box(Rect area, Colour colour);
    virtual void stroke(const Contour& contour, const Pen& pen, cairo_line_join_t join);
    virtual void show(const GlyphRun& run, Colour colour);
    virtual CairoSurface surface_of(const Bitmap& bitmap);
    virtual cairo_extend_t picture_edges() const { return CAIRO_EXTEND_PAD; } // or they would fade

private:
    Point origin_for_region() const { return region().is_rectangle() ? Point{} : state().origin; }
    cairo_t* clipped_target();
    void fill_contours(const std::vector<Contour>& contours, FillRule rule, Colour colour, double shift);

    Rect applied_clip_;
    Region applied_region_;
    Point origin_of_region_;
};

} // namespace canvas
