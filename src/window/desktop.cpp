/*
 * Keeps the order of a thread's top-level windows and decides which window is active, has the
 * focus or holds the mouse. Activation and focus drive each other: activating a window brings the
 * focus into it, and focusing a window first activates its top-level window. Each change is stored
 * before the messages about it go out, and since handlers may change it again, the state is
 * compared once more before the winner is told.
 */
#include "window/desktop.hpp"

#include "window/headless_presenter.hpp"

namespace window {

Desktop& this_desktop()
{
    // Each thread gets its own desktop on first use, so windows of different threads share no
    // focus, capture or timers.
    thread_local Desktop desktop;
    return desktop;
}

Desktop::Desktop()
    : own_presenter_(std::make_unique<HeadlessPresenter>())
    , presenter_(own_presenter_.get())
{
}

Desktop::~Desktop()
{
    // Back to the own presenter first, so that closing the windows no longer reaches the one that
    // was set from outside.
    set_presenter(nullptr);
    close_all();
}

// Timers keep their rhythm on the new clock.
void Desktop::set_presenter(Presenter* presenter)
{
    presenter_ = presenter ? presenter : own_presenter_.get();
    for (Timer& timer : timers_)
        timer.due = now() + timer.interval;
    // Its time was taken from the old clock and cannot be compared with the new one.
    last_click_ = {};
}

std::int64_t Desktop::now()
{
    return presenter_->now();
}

Window* Desktop::topmost()
{
    auto found = std::find_if(windows_.rbegin(), windows_.rend(), [](auto& top) { return top->is_shown(); });
    return found == windows_.rend() ? nullptr : found->get();
}

Window* Desktop::window_at(Point on_screen)
{
    for (auto top = windows_.rbegin(); top != windows_.rend(); ++top)
        if ((*top)->is_shown() && (*top)->rect().contains(on_screen))
            return &(*top)->window_at((*top)->from_screen(on_screen));
    return nullptr;
}

// What it owns stays above it.
void Desktop::bring_to_front(Window& top)
{
    // The top window and all whose chain of owners leads to it go to the end, which is the front;
    // both groups keep their order. With B owned by A, raising A in A, B, C gives C, A, B.
    std::stable_partition(windows_.begin(), windows_.end(), [&](const std::shared_ptr<Window>& other) {
        const Window* owner = other.get();
        while (owner && owner != &top)
            owner = owner->owner();
        return owner == nullptr;
    });
}

void Desktop::activate(Window* top)
{
    const WindowRef wanted = top;
    if (top && top->frame().popup)
        return;
    const WindowRef before = std::exchange(active_, wanted);
    if (top && top->is_shown()) {
        bring_to_front(*top);
        presenter_->activate(*top);
    }
    if (before == wanted)
        return;
    if (before)
        before->send({.message = message::activate, .wparam = 0, .other = wanted});
    // The handler of the window left behind may have activated another one, in which case that
    // nested call has already told its own winner.
    if (wanted && active_ == wanted)
        wanted->send({.message = message::activate, .wparam = 1, .other = before});
    if (active_ == wanted && !(wanted && wanted->holds(focus())))
        set_focus(wanted.get());
}

void Desktop::activate_another(const Window& leaving)
{
    auto can_take_over = [&](const Window* top) {
        return top && top != &leaving && top->is_shown() && top->is_enabled() && !top->frame().popup &&
               top->life_ == Window::Life::alive;
    };
    // The owner is preferred, then the highest window that can take over. The loop tests a
    // candidate before it steps on, so the last one is tested again below.
    Window* next = leaving.owner();
    for (auto top = windows_.rbegin(); top != windows_.rend() && !can_take_over(next); ++top)
        next = top->get();
    activate(can_take_over(next) ? next : nullptr);
}

void Desktop::set_focus(Window* window)
{
    const WindowRef wanted = window;
    // This may first give the focus to the top-level window itself, from which it then passes on
    // to the wanted child. A popup is not activated, yet it can still take the focus.
    if (window && &window->top() != active())
        activate(&window->top());
    if (focus_ == wanted)
        return;
    const WindowRef before = std::exchange(focus_, wanted);
    if (before) {
        before->invalidate(before->caret());
        before->send({.message = message::kill_focus, .other = wanted});
    }
    if (wanted && focus_ == wanted) {
        wanted->invalidate(wanted->caret());
        wanted->send({.message = message::set_focus, .other = before});
    }
}

void Desktop::set_capture(Window* window)
{
    if (capture() == window)
        return;
    const WindowRef before = std::exchange(capture_, window);
    presenter_->set_capture(capture_ ? &window->top() : nullptr);
    if (before)
        before->send({.message = message::capture_lost, .other = window});
}

// A window that is hidden or disabled takes no more input.
void Desktop::withdraw(Window& window)
{
    if (window.holds(capture()))
        set_capture(nullptr);
    if (active() == &window)
        activate_another(window);
    // Reached with the focus still inside when the window was not the active one, such as a child.
    if (window.holds(focus()))
        set_focus(nullptr);
}

Cursor Desktop::set_cursor(Cursor cursor)
{
    if (cursor != cursor_)
        presenter_->set_cursor(cursor);
    return std::exchange(cursor_, cursor);
}

void Desktop::close_all()
{
    active_ = {};
    // A copy, because destroying a window may change the list; it also keeps each window alive
    // until the loop is over.
    const std::vector<std::shared_ptr<Window>> open = windows_;
    for (auto top = open.rbegin(); top != open.rend(); ++top)
        (*top)->destroy();
    posted_.clear();
    inputs_.clear();
    timers_.clear();
    buttons_ = 0;
    modifiers_ = {};
    free_remains();
}

void Desktop::keep_with(Window& top, std::shared_ptr<void> object)
{
    top.kept_ = std::move(object);
}

void Desktop::free_later(Window& window, std::shared_ptr<void> object)
{
    remains_.push_back({window.top().shared_from_this(), std::move(object)});
}

// Destructors may leave further remains.
void Desktop::free_remains()
{
    for (std::size_t i = 0; i < remains_.size();) {
        if (remains_[i].top->handlers_running_ > 0) {
            ++i;
            continue;
        }
        // The last entry fills the gap and i stays, so that entry is examined next. The freed one
        // leaves the list before its destructor runs at the end of this round, so the list is
        // whole if that adds more.
        const Remains freed = std::exchange(remains_[i], remains_.back());
        remains_.pop_back();
    }
}

Cwait_cursor::Cwait_cursor(WindowRef window)
    : window_(window)
    , before_(this_desktop().set_cursor(Cursor::wait))
{
    if (window_)
        this_desktop().set_capture(window_.get());
}

Cwait_cursor::~Cwait_cursor()
{
    // Restoring the saved cursor lets these objects nest: an inner one puts back the wait cursor
    // of the outer.
    this_desktop().set_cursor(before_);
    if (window_ && this_desktop().capture() == window_.get())
        this_desktop().set_capture(nullptr);
}

} // namespace window
