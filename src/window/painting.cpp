#include "canvas/stateful_canvas.hpp"
#include "window/desktop.hpp"
#include "window/picture.hpp"
#include "window/presenter.hpp"

namespace window {

using namespace canvas;

namespace {

constexpr Rect everywhere{-INT32_MAX, -INT32_MAX, INT32_MAX, INT32_MAX};
constexpr int most_passes = 4; // a window may invalidate while it paints, but not for ever

bool covers(Rect outer, Rect inner)
{
    return outer.intersected(inner) == inner;
}

} // namespace

// Finds the window's place anew for each thing it draws, so that a context may be held while the window
// is moved, resized or closed.
class WindowCanvas : public StatefulCanvas {
public:
    explicit WindowCanvas(Window& window)
        : StatefulCanvas(screen_device, everywhere)
        , window_(window)
    {
    }

    void polyline(std::span<const Point> points, const Pen& pen) override
    {
        draw([&](Canvas& target) { target.polyline(points, pen); });
    }
    void shape(const Shape& shape, const Pen& pen, const Brush& brush) override
    {
        draw([&](Canvas& target) { target.shape(shape, pen, brush); });
    }
    void text(Point corner, std::string_view text, const Font& font, Colour colour,
              std::span<const int> advances) override
    {
        draw([&](Canvas& target) { target.text(corner, text, font, colour, advances); });
    }
    void image(const Bitmap& bitmap, Rect from, Rect to) override
    {
        draw([&](Canvas& target) { target.image(bitmap, from, to); });
    }
    void gradient(Rect area, Colour top, Colour bottom) override
    {
        draw([&](Canvas& target) { target.gradient(area, top, bottom); });
    }

private:
    template <typename Operation>
    void draw(Operation operation)
    {
        const Rect area = window_.visible_in_top(state().clip.intersected(window_.paint_area()));
        if (area.empty())
            return;
        Canvas& target = window_.top().picture_->canvas_for(area);
        SavedState saved{target};
        target.clip(area);
        target.move_origin(placed(window_.origin_in_top()));
        target.set_inverting(state().inverting);
        operation(target);
    }

    Window& window_;
};

const Bitmap& Picture::bitmap()
{
    if (bitmap_.size() != top_.rect().size() || !canvas_) {
        canvas_.reset();
        bitmap_ = Bitmap{top_.rect().size(), pixel_of(system_colour::button_face)};
        canvas_ = bitmap_.empty() ? blind_canvas(screen_device) : bitmap_canvas(bitmap_);
    }
    return bitmap_;
}

Canvas& Picture::canvas_for(Rect area)
{
    bitmap();
    changed_ = changed_.united(area);
    return *canvas_;
}

void Picture::paint()
{
    for (int pass = 0; pass < most_passes && std::exchange(has_invalid_, false); ++pass) {
        std::vector<Rect> painted;
        paint_family(top_, top_.origin_in_top(), Rect::at({}, top_.rect().size()), painted);
    }
}

void Picture::present()
{
    if (!changed_.empty() && top_.is_shown())
        this_desktop().presenter().present(top_, std::exchange(changed_, {}).intersected(bitmap().bounds()));
}

// From back to front: whatever lies over something that was painted is painted again.
void Picture::paint_family(Window& window, Point origin, Rect clip, std::vector<Rect>& painted)
{
    const Rect visible = window.outline().moved(origin).intersected(clip);
    Rect area = std::exchange(window.invalid_, {}).moved(origin).intersected(visible);
    if (!window.is_shown() || visible.empty())
        return;
    bool is_known = false;
    for (const Rect& below : painted)
        area = area.united(below.intersected(visible));
    for (const Rect& below : painted)
        is_known = is_known || covers(below, area);
    if (!area.empty() && !is_known)
        painted.push_back(area);
    if (!area.empty())
        paint_one(window, origin, area);

    const Rect inside = window.client().moved(origin).intersected(clip);
    for (std::size_t i = 0; i < window.children_.size(); ++i) {
        const std::shared_ptr<Window> child = window.children_[i];
        const Point corner = child->rect().grown(-child->border_, -child->border_).moved(origin).corner();
        paint_family(*child, corner, inside, painted);
    }
}

void Picture::paint_one(Window& window, Point origin, Rect area)
{
    const Rect own = area.moved(Point{} - origin);
    if (!covers(window.client(), own)) {
        Canvas& target = canvas_for(area);
        SavedState saved{target};
        target.clip(area);
        target.move_origin(origin);
        const Rect across = window.bar_area(Axis::horizontal), down = window.bar_area(Axis::vertical);
        for (Rect ground : {across, down, Rect{down.left, across.top, down.right, across.bottom}})
            target.fill(ground, system_colour::button_face);
        paint_scroll_bar(target, across, Axis::horizontal, window.bar(Axis::horizontal), window.is_enabled());
        paint_scroll_bar(target, down, Axis::vertical, window.bar(Axis::vertical), window.is_enabled());
        if (window.border_ > 0)
            target.shape({.box = window.outline()}, {.colour = system_colour::button_shadow}, no_brush);
    }
    const std::optional<Rect> outer = std::exchange(window.painting_, own.intersected(window.client()));
    if (!window.painting_->empty()) {
        SavedState saved{window.canvas()};
        window.send(message::paint);
    }
    if (!window.caret_.empty() && window.has_focus())
        window.canvas().fill(window.caret_, system_colour::window_text);
    window.painting_ = outer;
}

void Window::invalidate()
{
    invalidate(outline());
}

void Window::invalidate(Rect area)
{
    area = area.intersected(outline());
    if (area.empty() || !is_visible())
        return;
    invalid_ = invalid_.united(area);
    top().picture_->note_invalid();
}

void Window::update()
{
    if (!is_visible())
        return;
    HandlerRunning running{*this};
    Picture& picture = *top().picture_;
    picture.paint();
    picture.present();
}

Canvas& Window::canvas()
{
    if (!canvas_)
        canvas_ = std::make_unique<WindowCanvas>(*this);
    return *canvas_;
}

Rect Window::paint_area() const
{
    return painting_ ? *painting_ : client_area();
}

void Window::set_caret(Rect caret)
{
    if (caret == caret_)
        return;
    invalidate(std::exchange(caret_, caret));
    invalidate(caret_);
}

const Bitmap& Window::picture()
{
    static const Bitmap none;
    return is_alive() ? top().picture_->bitmap() : none;
}

} // namespace window
