/*
 * Places windows and converts between their coordinates. A window's rectangle is relative to its
 * parent's client area, or to the screen at the top, while points inside it count from the client
 * corner, which lies one border further in. The conversions therefore add corner and border at
 * each level on the way up. Changes of place, border or bars repaint what they affect, and a
 * changed client area is reported with a size message.
 */
#include "window/desktop.hpp"
#include "window/presenter.hpp"

namespace window {

namespace {

Point shifted(Point point, Point by)
{
    return Rect::at(point, {}).moved(by).corner();
}

} // namespace

Rect Window::outline() const
{
    return Rect::at({-border_, -border_}, rect_.size());
}

Rect Window::client_area() const
{
    // A vertical bar takes its thickness from the width and a horizontal one from the height. A
    // window too small for border and bar gets 0, never a negative length.
    auto room = [&](int length, Axis bar_across) {
        return std::max(length - 2 * border_ - (bar(bar_across).is_visible() ? scroll_bar_thickness : 0), 0);
    };
    return {0, 0, room(rect_.width(), Axis::vertical), room(rect_.height(), Axis::horizontal)};
}

Rect Window::bar_area(Axis axis) const
{
    const Rect inside = client_area();
    if (!bar(axis).is_visible())
        return {};
    // The bars lie just outside the client area, and where both are visible the square between
    // them belongs to neither.
    if (axis == Axis::horizontal)
        return Rect::at({0, inside.bottom}, {inside.right, scroll_bar_thickness});
    return Rect::at({inside.right, 0}, {scroll_bar_thickness, inside.bottom});
}

Point Window::origin_in_top() const
{
    const Point inset{border_, border_};
    return parent_ ? shifted(shifted(parent_->origin_in_top(), rect_.corner()), inset) : inset;
}

// What shows of a part of the client area, in the picture's coordinates.
Rect Window::visible_in_top(Rect area) const
{
    if (!is_shown())
        return {};
    // Each level cuts the area to its own client area before handing it up, so a child never shows
    // beyond any of its ancestors.
    area = area.intersected(client_area()).moved({border_, border_});
    return parent_ ? parent_->visible_in_top(area.moved(rect_.corner())) : area;
}

Point Window::to_screen(Point point) const
{
    point = shifted(shifted(point, rect_.corner()), {border_, border_});
    return parent_ ? parent_->to_screen(point) : point;
}

Point Window::from_screen(Point point) const
{
    return shifted(point, Point{} - to_screen({}));
}

Rect Window::screen_rect() const
{
    return outline().moved(to_screen({}));
}

Window& Window::window_at(Point point)
{
    if (!client_area().contains(point))
        return *this;
    // The last child is the highest, hence the reverse order. Hidden and disabled children are
    // passed over, so the point falls to a sibling below or to this window.
    for (auto i = children_.rbegin(); i != children_.rend(); ++i) {
        Window& child = **i;
        if (child.shown_ && child.enabled_ && child.rect_.contains(point))
            return child.window_at(point - child.rect_.corner() - Point{child.border_, child.border_});
    }
    return *this;
}

void Window::move(Rect rect)
{
    // An inverted rectangle becomes an empty one: left 10 and right 4 give right 10.
    rect = {rect.left, rect.top, std::max(rect.left, rect.right), std::max(rect.top, rect.bottom)};
    if (rect == rect_ || !is_alive())
        return;
    HandlerRunning running{*this};
    // This must come before the exchange, as it repaints the parent where the window has been
    // until now.
    uncover();
    const Rect before = std::exchange(rect_, rect);
    // A top-level window that keeps its size needs no new picture, since its contents do not
    // depend on its place on the screen.
    if (parent_ || rect.size() != before.size())
        invalidate();
    tell_presenter();
    if (rect.corner() != before.corner()) {
        send({.message = message::move, .point = rect.corner()});
        if (!parent_)
            for (const std::shared_ptr<Window>& other : this_desktop().windows())
                if (other->owner() == this && other->is_shown())
                    other->post(message::turned_away);
    }
    if (rect.size() != before.size())
        tell_size();
}

void Window::tell_size()
{
    const Rect inside = client_area();
    send({.message = message::size, .point = {inside.right, inside.bottom}});
}

void Window::uncover()
{
    if (parent_ && shown_)
        parent_->invalidate(rect_);
}

void Window::raise()
{
    if (!parent_) {
        this_desktop().bring_to_front(*this);
        return;
    }
    auto& siblings = parent_->children_;
    auto own = std::ranges::find(siblings, this, &std::shared_ptr<Window>::get);
    std::rotate(own, own + 1, siblings.end());
    invalidate();
}

void Window::set_border(bool border)
{
    if (std::exchange(border_, border) == border_)
        return;
    invalidate();
    if (!rect_.empty())
        tell_size();
}

void Window::set_bar(Axis axis, ScrollBar wanted)
{
    // Clamping comes before the comparison, so scrolling past the end of a bar already at its end
    // counts as no change.
    wanted.position = wanted.clamped(wanted.position);
    const ScrollBar before = std::exchange(bars_[static_cast<int>(axis)], wanted);
    if (before == wanted)
        return;
    // While the bar stays visible or stays hidden, the client area keeps its size and repainting
    // the bar is enough.
    if (before.is_visible() == wanted.is_visible()) {
        invalidate(bar_area(axis));
        return;
    }
    invalidate();
    if (!rect_.empty())
        tell_size();
}

void Window::set_bar_position(Axis axis, int position)
{
    ScrollBar moved = bar(axis);
    moved.position = position;
    set_bar(axis, moved);
}

void Window::set_frame(const Frame& frame)
{
    if (std::exchange(frame_, frame) != frame)
        tell_presenter();
}

void Window::tell_presenter()
{
    if (!parent_ && is_alive())
        this_desktop().presenter().update_window(*this);
}

} // namespace window
