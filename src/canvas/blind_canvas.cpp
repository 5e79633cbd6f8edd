/*
 * Accepts drawing calls and leaves no trace of them, while still answering for the device it was
 * made with. Code that draws and asks about its device can thus run where no picture is wanted.
 */
#include "canvas/canvas.hpp"

namespace canvas {

namespace {

class BlindCanvas : public Canvas {
public:
    explicit BlindCanvas(const Device& device)
        : device_(device)
    {
    }

    Device device() const override { return device_; }
    void polyline(std::span<const Point>, const Pen&) override {}
    void shape(const Shape&, const Pen&, const Brush&) override {}
    void text(Point, std::string_view, const Font&, Colour, std::span<const int>) override {}
    void image(const Bitmap&, Rect, Rect) override {}
    void gradient(Rect, Colour, Colour) override {}
    void save() override {}
    void restore() override {}
    void clip(Rect) override {}
    void move_origin(Point) override {}
    void set_inverting(bool) override {}

private:
    // A copy, so the device passed in may go before the canvas does.
    Device device_;
};

} // namespace

std::unique_ptr<Canvas> blind_canvas(const Device& device)
{
    return std::make_unique<BlindCanvas>(device);
}

} // namespace canvas
