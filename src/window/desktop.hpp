#pragma once

#include "window/window.hpp"

#include <deque>

namespace window {

class Presenter;

struct Modifiers {
    bool shift = false;
    bool control = false;
    bool alt = false;
    bool caps_lock = false;
};

// Something that the user did. Who receives it is decided when its turn comes.
struct Input {
    int message =
        0; // of a key or the mouse; `character` for a text without a key; double clicks are found here
    int value = 0;         // the key, or the notches of a wheel
    std::string text = {}; // what it types
    Modifiers modifiers = {};
    WindowRef top = {};          // under the mouse; null to find it by the point
    Point point = {};            // on the screen
    bool no_button_down = false; // whoever has seen the last release
};

// Sees each message of a loop before its window does, and answers whether it has taken it.
using MessageFilter = std::function<bool(EventMessage&)>;

// The windows of one thread with their queue, focus, capture and timers.
class Desktop {
public:
    static constexpr int no_answer_yet = -9;

    int answer = 0; // the answer word, by which a handler ends a modal form

    Desktop();
    ~Desktop();

    // It must outlive its use. Null brings back one without a screen or a script.
    void set_presenter(Presenter* presenter);
    Presenter& presenter() { return *presenter_; }
    std::int64_t now(); // milliseconds

    // The only loop. False when a quit ended it, which stays pending for the loops around it.
    bool run_until(const std::function<bool()>& done, const MessageFilter& filter = {});
    // Both capture the mouse and hand `step` its messages and those of the keys, until it answers false. A
    // drag also ends when no button is down: what a press has opened, such as a message, may have seen the
    // release. They answer false when they ended before `step` did.
    using Step = std::function<bool(EventMessage&)>;
    bool track_mouse(Window& window, const Step& step);
    bool track_menu(Window& window, const Step& step);
    void quit() { quitting_ = true; }
    bool is_quitting() const { return quitting_; }
    void forget_quit() { quitting_ = false; }

    // These return when nothing of their kind is left.
    void pump(const MessageFilter& filter = {});
    void pump_paint();
    void pump_timers();
    void pump_keys();

    // Input (input.cpp).
    void add_input(Input input);
    void press_key(int key, std::string_view text = {}, Modifiers modifiers = {}); // down and up
    Modifiers modifiers() const { return modifiers_; }                             // at the current message
    Point pointer() const { return pointer_; }                                     // on the screen
    int buttons() const { return buttons_; }                                       // the `mouse` flags
    bool escape_pressed();     // during long work: whether that key waits; takes it
    bool is_key_down(int key); // now, also when its message still waits

    // Windows (desktop.cpp).
    const std::vector<std::shared_ptr<Window>>& windows() const
    {
        return windows_;
    } // top-level, lowest first
    Window* topmost();
    Window* window_at(Point on_screen);
    Window* active() const { return active_.get(); }
    void activate(Window* top);
    Window* focus() const { return focus_.get(); }
    void set_focus(Window* window);
    Window* capture() const { return capture_.get(); }
    void set_capture(Window* window);
    Cursor cursor() const { return cursor_; }
    Cursor set_cursor(Cursor cursor); // answers the one before
    void close_all();

    // An object lives as long as a top-level window; or until no handler runs in that of a window.
    void keep_with(Window& top, std::shared_ptr<void> object);
    void free_later(Window& window, std::shared_ptr<void> object);

private:
    friend class Window;

    struct Timer {
        WindowRef window;
        int id;
        int interval;
        std::int64_t due;
        std::function<void()> tick;
    };
    struct Remains {
        std::shared_ptr<Window> top;
        std::shared_ptr<void> object;
    };
    struct Click {
        WindowRef window;
        Point point;
        std::int64_t time = 0;
    };

    bool dispatch_next(const MessageFilter& filter);
    void dispatch(EventMessage event, const MessageFilter& filter);
    bool capture_until(Window& window, const std::function<bool()>& is_over, const Step& step);
    void fire_timers(const MessageFilter& filter);
    int time_to_next_timer();
    void free_remains();
    void take_input(const Input& input, const MessageFilter& filter);
    void take_key(const Input& input, const MessageFilter& filter);
    void take_mouse(const Input& input, const MessageFilter& filter);
    Window* mouse_target(const Input& input);
    void hover(Window* window);
    void turn_to(const Window* pressed);
    bool is_double_click(Window& window);
    void bring_to_front(Window& top);
    void activate_another(const Window& leaving);
    void withdraw(Window& window);

    std::unique_ptr<Presenter> own_presenter_;
    Presenter* presenter_;
    std::vector<std::shared_ptr<Window>> windows_;
    std::deque<EventMessage> posted_;
    std::deque<Input> inputs_;
    std::vector<Timer> timers_;
    std::vector<Remains> remains_;
    WindowRef active_, focus_, capture_, hovered_;
    Click last_click_;
    Modifiers modifiers_;
    std::vector<int> keys_down_;
    Point pointer_;
    int buttons_ = 0;
    Cursor cursor_ = Cursor::arrow;
    bool quitting_ = false;
};

Desktop& this_desktop();

bool shift_held();
bool control_held();
bool alt_held();

// The wait cursor for as long as it lives; with a window, that also has the mouse.
class Cwait_cursor {
public:
    explicit Cwait_cursor(WindowRef window = {});
    ~Cwait_cursor();
    Cwait_cursor(const Cwait_cursor&) = delete;
    Cwait_cursor& operator=(const Cwait_cursor&) = delete;

private:
    WindowRef window_;
    Cursor before_;
};

} // namespace window
