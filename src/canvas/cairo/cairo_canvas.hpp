#pragma once

#include "canvas/canvas.hpp"
#include "canvas/outline.hpp"

#include <cairo.h>

namespace canvas {

template <auto release>
struct Releasing {
    void operator()(auto* object) const { release(object); }
};
using CairoContext = std::unique_ptr<cairo_t, Releasing<cairo_destroy>>;
using CairoSurface = std::unique_ptr<cairo_surface_t, Releasing<cairo_surface_destroy>>;

// The lengths of a style's dashes and gaps on a screen, in turn; none for a solid one.
std::span<const int> dashes_of(PenStyle style);

// What bitmaps and PDF pages have in common. Origin and clip are kept here and not by Cairo, which
// never sees a coordinate far outside the clip.
class CairoCanvas : public Canvas {
public:
    Device device() const override { return device_; }
    void polyline(std::span<const Point> points, const Pen& pen) override;
    void shape(const Shape& shape, const Pen& pen, const Brush& brush) override;
    void text(Point corner, std::string_view text, const Font& font, Colour colour,
              std::span<const int> advances) override;
    void image(const Bitmap& bitmap, Rect from, Rect to) override;
    void gradient(Rect area, Colour top, Colour bottom) override;
    void save() override { saved_.push_back(state_); }
    void restore() override;
    void clip(Rect area) override { state_.clip = visible(area); }
    void move_origin(Point by) override { state_.origin = Rect::at(state_.origin, {}).moved(by).corner(); }
    void set_inverting(bool inverting) override { state_.inverting = inverting; }

protected:
    struct State {
        Rect clip; // in the device's own coordinates, like all that the functions below get
        Point origin = {};
        bool inverting = false;
    };

    explicit CairoCanvas(const Device& device);

    const State& state() const { return state_; }
    void forget_clip() { applied_clip_ = {}; } // of a Cairo context that is gone

    virtual cairo_t* target() = 0;
    virtual void fill_box(Rect area, Colour colour);
    virtual void stroke(const Contour& contour, const Pen& pen, cairo_line_join_t join);
    virtual CairoSurface surface_of(const Bitmap& bitmap);

private:
    Rect visible(Rect area) const { return area.moved(state_.origin).intersected(state_.clip); }
    cairo_t* clipped_target();
    cairo_t* painting_in(Colour colour);
    void fill_contours(const std::vector<Contour>& contours, FillRule rule, Colour colour, double shift);

    Device device_;
    State state_;
    std::vector<State> saved_;
    Rect applied_clip_;
};

} // namespace canvas
