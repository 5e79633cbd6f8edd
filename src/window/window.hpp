#pragma once

#include "window/scroll_bar.hpp"

#include <optional>
#include <vector>

namespace window {

enum class Cursor {
    arrow,
    text,
    wait,
    hand,
    cross,
    forbidden,
    size_horizontal,
    size_vertical,
    size_diagonal,
    size_all,
    split_horizontal, // a divider that moves left and right
    split_vertical,
    drag_zone,
    drag_copy,
    drag_move,
};

// What a presenter puts around a top-level window. Its rectangle is that of the inside.
struct Frame {
    bool caption = true;
    bool close_box = true;
    bool minimise_box = false;
    bool resizable = false;
    bool tool = false;
    bool modal = false;
    bool popup = false; // menus, drop-downs and tips: undecorated, above all others, never the active window
    bool topmost = false;
    bool maximised = false;
    int opacity = 255;
    Size fixed_size = {}; // the user cannot change a side that is not 0

    bool operator==(const Frame&) const = default;
};
constexpr Frame popup_frame{.caption = false, .close_box = false, .popup = true};

class Picture;

// A rectangle that receives messages and paints itself. Stock controls derive from it; their `handle` is
// the default processing. A destroyed window stays a valid object for those who hold it, and does nothing.
class Window : public canvas::Surface, public std::enable_shared_from_this<Window> {
public:
    // Of the control that owns the window; without one, messages go straight to `handle`.
    std::function<int(EventMessage&)> procedure;
    std::any control;
    Cursor cursor = Cursor::arrow;
    bool wants_double_clicks = true;

    Window();
    ~Window() override;

    // A child, visible and without a size, on top of its siblings. The parent holds it until it is destroyed.
    template <typename Kind = Window, typename... Arguments>
    std::shared_ptr<Kind> add_child(int id, Arguments&&... arguments)
    {
        auto child = std::make_shared<Kind>(std::forward<Arguments>(arguments)...);
        adopt(child, id);
        return child;
    }
    // A top-level window, hidden. It stays above its owner and ends with it.
    template <typename Kind = Window, typename... Arguments>
    static std::shared_ptr<Kind> create_top(const Frame& frame, WindowRef owner, Arguments&&... arguments)
    {
        auto top = std::make_shared<Kind>(std::forward<Arguments>(arguments)...);
        static_cast<Window&>(*top).become_top(frame, owner);
        return top;
    }
    void destroy(); // with its children
    bool is_alive() const { return life_ != Life::none; }

    // The family (window.cpp).
    int id() const { return id_; }
    Window* parent() const { return parent_; }
    Window* owner() const { return owner_.get(); } // a top-level window
    Window& top();
    const std::vector<std::shared_ptr<Window>>& children() const { return children_; }
    bool holds(const Window* window) const; // it is this one or lies inside
    Window* find(int id);                   // the nearest descendant
    Window& window_at(Point point);         // the innermost that is shown and enabled there

    // Messages. `send` fills in the window and answers the result; a posted one waits for the loop.
    virtual int handle(EventMessage& event);
    int send(EventMessage event);
    int send(int message, int wparam = 0, int lparam = 0, std::any data = {});
    void post(EventMessage event);
    void post(int message, int wparam = 0, int lparam = 0, std::any data = {});
    int notify_parent(int code, int lparam = 0, std::any data = {}); // sends it a command

    // The caption, title or content. `set_text` sends the message, whose default processing stores it.
    virtual std::string text() const { return text_; }
    void set_text(std::string_view text);
    void store_text(std::string text);

    // Place (geometry.cpp): in the parent's client area, or on the screen. Scroll bars and the border lie
    // inside the rectangle and outside the client area, which begins at 0, 0.
    Rect rect() const { return rect_; }
    Rect client() override { return client_area(); }
    Rect client_area() const;
    Rect screen_rect() const;
    Point to_screen(Point point) const;
    Point from_screen(Point point) const;
    void move(Rect rect);
    void raise();
    void set_border(bool border); // a thin line
    const ScrollBar& bar(Axis axis) const { return bars_[static_cast<int>(axis)]; }
    void set_bar(Axis axis, ScrollBar bar); // sends `size` when it comes or goes
    void set_bar_position(Axis axis, int position);
    Rect bar_area(Axis axis) const; // in client coordinates; empty when it is not visible
    const Frame& frame() const { return frame_; }
    void set_frame(const Frame& frame);

    // Where a script clicks for an id that is no window, such as a menu item.
    virtual std::optional<Rect> part(int) { return std::nullopt; }

    // State. Showing a top-level window activates it, unless it is a popup.
    void show(bool shown = true);
    bool is_shown() const { return shown_ && is_alive(); }
    bool is_visible() const; // its ancestors are shown too
    void enable(bool enabled = true);
    bool is_enabled() const { return enabled_; }
    void set_focus();
    bool take_focus(); // for a press; false when it goes back, as to an entry that the form refuses
    bool has_focus() const;

    // A timer repeats until it is killed; setting it again restarts it. A function takes the place of its
    // message.
    void set_timer(int id, int milliseconds, std::function<void()> tick = {});
    void kill_timer(int id);

    // Painting (painting.cpp). What is invalid gets a `paint` message when the queue is empty, and must
    // then be covered whole; children are painted after their parent. Drawing at other times shows too.
    void invalidate();
    void invalidate(Rect area);
    void update(); // paints now what is invalid in its top-level window
    canvas::Canvas& canvas() override;
    bool paint_pending() override { return !invalid_.empty(); }
    Rect paint_area() const;    // during `paint`; else the client area
    void set_caret(Rect caret); // drawn while the window has the focus; empty for none
    Rect caret() const { return caret_; }
    const canvas::Bitmap& picture(); // of its top-level window, as last painted

private:
    friend class Desktop;
    friend class HandlerRunning;
    friend class Picture;
    friend class WindowCanvas;
    enum class Life { none, alive, ending };

    void adopt(std::shared_ptr<Window> child, int id);
    void become_top(const Frame& frame, WindowRef owner);
    int scroll_by_wheel(EventMessage& event);
    void tell_presenter();
    void tell_size();
    void uncover();
    Rect outline() const; // its rectangle in its own client coordinates
    Point origin_in_top() const;
    Rect visible_in_top(Rect area) const;

    Life life_ = Life::none;
    int id_ = 0;
    Window* parent_ = nullptr;
    WindowRef owner_;
    std::vector<std::shared_ptr<Window>> children_;
    std::string text_;
    Rect rect_;
    Frame frame_;
    ScrollBar bars_[2];
    int border_ = 0;
    bool shown_ = false;
    bool enabled_ = true;
    Rect invalid_;
    Rect caret_;
    std::optional<Rect> painting_;
    std::unique_ptr<canvas::Canvas> canvas_;
    std::unique_ptr<Picture> picture_; // of a top-level window, as are the two below
    std::shared_ptr<void> kept_;
    int handlers_running_ = 0;
};

// While one lives, nothing that is closed in the same top-level window is freed. `send` has one.
class HandlerRunning {
public:
    explicit HandlerRunning(Window& window);
    ~HandlerRunning();
    HandlerRunning(const HandlerRunning&) = delete;
    HandlerRunning& operator=(const HandlerRunning&) = delete;

private:
    std::shared_ptr<Window> window_;
    std::shared_ptr<Window> top_;
};

// A lone line feed becomes CR LF. Answers 0, or -1 without a window.
int window_set_text(WindowRef window, std::string_view text);
std::string window_text(WindowRef window);

} // namespace window
