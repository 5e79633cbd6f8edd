#include "window/window.hpp"

#include "window/desktop.hpp"
#include "window/picture.hpp"
#include "window/presenter.hpp"

namespace window {

namespace {

constexpr int lines_for_a_notch = 3;

} // namespace

Window::Window() = default;
Window::~Window() = default;

// The child of a dead window is born dead.
void Window::adopt(std::shared_ptr<Window> child, int id)
{
    child->id_ = id;
    if (life_ != Life::alive)
        return;
    child->life_ = Life::alive;
    child->parent_ = this;
    child->shown_ = true;
    children_.push_back(std::move(child));
}

void Window::become_top(const Frame& frame, WindowRef owner)
{
    life_ = Life::alive;
    frame_ = frame;
    owner_ = owner ? &owner->top() : nullptr;
    picture_ = std::make_unique<Picture>(*this);
    this_desktop().windows_.push_back(shared_from_this());
}

void Window::destroy()
{
    if (life_ != Life::alive)
        return;
    HandlerRunning running{*this};
    Desktop& desktop = this_desktop();
    life_ = Life::ending;
    if (!parent_)
        for (const std::shared_ptr<Window>& other : std::vector{desktop.windows_})
            if (other->owner() == this)
                other->destroy();
    send(message::destroy);
    uncover();
    shown_ = false;
    // Those who lose the focus or the mouse by ending are not told.
    if (holds(desktop.focus()))
        desktop.focus_ = {};
    if (holds(desktop.capture())) {
        desktop.capture_ = {};
        desktop.presenter().set_capture(nullptr);
    }
    for (const std::shared_ptr<Window>& child : std::exchange(children_, {})) {
        child->destroy();
        child->parent_ = nullptr;
        child->life_ = Life::none;
    }

    const bool was_active = desktop.active() == this;
    life_ = Life::none;
    if (parent_) {
        std::erase(std::exchange(parent_, nullptr)->children_, shared_from_this());
    } else if (picture_) {
        std::erase(desktop.windows_, shared_from_this());
        desktop.presenter().remove_window(*this);
        if (kept_)
            desktop.free_later(*this, std::move(kept_));
        if (was_active)
            desktop.activate_another(*this);
    }
}

Window& Window::top()
{
    return parent_ ? parent_->top() : *this;
}

bool Window::holds(const Window* window) const
{
    while (window && window != this)
        window = window->parent_;
    return window != nullptr;
}

Window* Window::find(int id)
{
    std::vector<Window*> level{this};
    for (std::size_t i = 0; i < level.size(); ++i)
        for (const std::shared_ptr<Window>& child : level[i]->children_) {
            if (child->id_ == id)
                return child.get();
            level.push_back(child.get());
        }
    return nullptr;
}

int Window::handle(EventMessage& event)
{
    switch (event.message) {
    case message::set_text:
        store_text(std::string{event.text()});
        return 1;
    case message::paint:
        canvas().fill(paint_area(), canvas::system_colour::button_face);
        return 0;
    case message::set_cursor:
        this_desktop().set_cursor(cursor);
        return 0;
    case message::wheel:
    case message::horizontal_wheel:
        return scroll_by_wheel(event);
    case message::system_command:
        return event.wparam == close_box ? send(message::close) : 0;
    case message::close:
        if (!parent_)
            destroy();
        return 0;
    default:
        return 0;
    }
}

int Window::scroll_by_wheel(EventMessage& event)
{
    const bool is_vertical = event.message == message::wheel;
    const ScrollBar& scrolled = bar(is_vertical ? Axis::vertical : Axis::horizontal);
    if (!scrolled.is_visible() || !scrolled.can_scroll()) {
        if (!parent_)
            return 0;
        EventMessage outer = event;
        outer.point = parent_->from_screen(to_screen(event.point));
        return parent_->send(outer);
    }
    const int code = (event.lparam > 0) == is_vertical ? scroll::line_back : scroll::line_forward;
    for (int lines = std::abs(std::clamp(event.lparam, -100, 100)) * lines_for_a_notch; lines > 0; --lines)
        send(is_vertical ? message::vertical_scroll : message::horizontal_scroll, code);
    return 0;
}

int Window::send(EventMessage event)
{
    if (!is_alive())
        return 0;
    HandlerRunning running{*this};
    event.window = this;
    return procedure ? procedure(event) : handle(event);
}

int Window::send(int message, int wparam, int lparam, std::any data)
{
    return send({.message = message, .wparam = wparam, .lparam = lparam, .data = std::move(data)});
}

void Window::post(EventMessage event)
{
    event.window = this;
    if (is_alive())
        this_desktop().posted_.push_back(std::move(event));
}

void Window::post(int message, int wparam, int lparam, std::any data)
{
    post({.message = message, .wparam = wparam, .lparam = lparam, .data = std::move(data)});
}

int Window::notify_parent(int code, int lparam, std::any data)
{
    EventMessage event = command_event(code, id_, lparam, std::move(data));
    event.other = this;
    return parent_ ? parent_->send(std::move(event)) : 0;
}

void Window::set_text(std::string_view text)
{
    send(message::set_text, 0, 0, std::string{text});
}

void Window::store_text(std::string text)
{
    text_ = std::move(text);
    if (parent_)
        invalidate();
    tell_presenter();
}

void Window::show(bool shown)
{
    if (shown == shown_ || life_ != Life::alive)
        return;
    HandlerRunning running{*this};
    Desktop& desktop = this_desktop();
    uncover();
    shown_ = shown;
    invalidate();
    tell_presenter();
    if (!shown)
        desktop.withdraw(*this);
    else if (!parent_ && frame_.popup)
        desktop.bring_to_front(*this);
    else if (!parent_)
        desktop.activate(this);
    send(message::show, shown);
}

bool Window::is_visible() const
{
    return is_shown() && (!parent_ || parent_->is_visible());
}

// A top-level window keeps its focus until another is activated, and so can remember it.
void Window::enable(bool enabled)
{
    if (enabled == enabled_ || !is_alive())
        return;
    HandlerRunning running{*this};
    Desktop& desktop = this_desktop();
    enabled_ = enabled;
    tell_presenter();
    if (parent_)
        invalidate();
    if (!enabled && parent_)
        desktop.withdraw(*this);
    else if (!enabled && holds(desktop.capture()))
        desktop.set_capture(nullptr);
    send(message::enable, enabled);
}

void Window::set_focus()
{
    if (is_alive())
        this_desktop().set_focus(this);
}

bool Window::take_focus()
{
    const HandlerRunning running{*this};
    WindowRef before = this_desktop().focus();
    while (before && !before->control.has_value()) // its parts pass the focus among themselves
        before = before->parent();
    set_focus();
    const Window* now = this_desktop().focus();
    return is_alive() && (holds(now) || !before || !before->holds(now));
}

bool Window::has_focus() const
{
    return this_desktop().focus() == this;
}

void Window::set_timer(int id, int milliseconds, std::function<void()> tick)
{
    kill_timer(id);
    Desktop& desktop = this_desktop();
    milliseconds = std::max(milliseconds, 1);
    if (is_alive())
        desktop.timers_.push_back({this, id, milliseconds, desktop.now() + milliseconds, std::move(tick)});
}

void Window::kill_timer(int id)
{
    std::erase_if(this_desktop().timers_, [&](const Desktop::Timer& timer) {
        return !timer.window || (timer.window.get() == this && timer.id == id);
    });
}

HandlerRunning::HandlerRunning(Window& window)
    : window_(window.shared_from_this())
    , top_(window.top().shared_from_this())
{
    ++top_->handlers_running_;
}

HandlerRunning::~HandlerRunning()
{
    --top_->handlers_running_;
}

int window_set_text(WindowRef window, std::string_view text)
{
    if (!window)
        return -1;
    std::string lines;
    for (char c : text) {
        if (c == '\n' && !lines.ends_with('\r'))
            lines += '\r';
        lines += c;
    }
    window->set_text(lines);
    return 0;
}

std::string window_text(WindowRef window)
{
    return window ? window->text() : std::string{};
}

} // namespace window
