#pragma once

#include "canvas/bitmap.hpp"
#include "canvas/font.hpp"
#include "canvas/types.hpp"

namespace canvas {

// Something to draw on: a bitmap, a PDF page, a metafile. Any coordinate is allowed. Shapes are not
// smoothed.
class Canvas {
public:
    virtual ~Canvas() = default;

    virtual Device device() const = 0;

    // Leaves out its last pixel.
    virtual void polyline(std::span<const Point> points, const Pen& pen) = 0;
    virtual void shape(const Shape& shape, const Pen& pen, const Brush& brush) = 0;

    // One line from the top left corner of its box, around which an escapement turns it. Advances, one
    // for each character, take the place of the font's own.
    virtual void text(Point corner, std::string_view text, const Font& font, Colour colour,
                      std::span<const int> advances = {}) = 0;

    // A part of a bitmap, stretched; mirrored where the edges of `to` are exchanged.
    virtual void image(const Bitmap& bitmap, Rect from, Rect to) = 0;
    virtual void gradient(Rect area, Colour top, Colour bottom) = 0;

    // `restore` brings back the clip, the origin and the mode of the last `save`.
    virtual void save() = 0;
    virtual void restore() = 0;
    virtual void clip(Rect area) = 0; // narrows it
    virtual void move_origin(Point by) = 0;

    // Lines and shapes invert what is under them, whatever their colour: drawn twice, they are gone.
    virtual void set_inverting(bool inverting) = 0;

    // Exactly these pixels.
    void fill(Rect area, Colour colour)
    {
        if (!area.empty())
            shape({.box = Rect::at(area.corner(),
                                   {saturated(area.width() + 1LL), saturated(area.height() + 1LL)})},
                  no_pen, {colour});
    }
    void line(Point from, Point to, const Pen& pen)
    {
        const Point ends[] = {from, to};
        polyline(ends, pen);
    }
};

// Gives a canvas its clip, origin and mode back when it ends.
class SavedState {
public:
    explicit SavedState(Canvas& canvas)
        : canvas_(canvas)
    {
        canvas_.save();
    }
    ~SavedState() { canvas_.restore(); }
    SavedState(const SavedState&) = delete;
    SavedState& operator=(const SavedState&) = delete;

private:
    Canvas& canvas_;
};

// A window, as far as drawing knows it.
struct Surface {
    virtual ~Surface() = default;
    virtual Canvas& canvas() = 0; // with its origin at the client area, and clipped to it
    virtual Rect client() = 0;
    virtual bool paint_pending() = 0;
};

// Draws on a bitmap, which must outlive it and keep its size. A copy of the bitmap stays as it was.
std::unique_ptr<Canvas> bitmap_canvas(Bitmap& bitmap);

// Draws nowhere: for counting pages.
std::unique_ptr<Canvas> blind_canvas(const Device& device);

} // namespace canvas
