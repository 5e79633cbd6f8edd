#pragma once

#include "window/window.hpp"

namespace window {

// What the choosers share. They answer whether the user accepted.
struct Chooser {
    WindowRef owner = {};
    std::string title = {};
    std::string comment = {};
    std::string accept_text = {};
    std::string cancel_text = {};
    std::string help_text = {};
    std::function<void()> help = {}; // without it there is no help button
};

struct FileChooser : Chooser {
    enum class Purpose { open, save, folder };
    struct Filter {
        std::string description;
        std::string patterns; // "*.png;*.jpg"
    };

    Purpose purpose = Purpose::open;
    std::vector<Filter> filters = {};
    std::string folder = {};
    std::string name = {};
    std::string path = {}; // the answer
    int filter = 1;        // the one selected, from 1

    // The file to save that a path stands for which was typed with that filter.
    std::function<std::string(std::string_view path, int filter)> complete = {};
};

struct FontChooser : Chooser {
    canvas::Font font = {}; // its height does not count
    int size = 100;         // tenths of a point
    Colour colour = canvas::black;
};

struct ColourChooser : Chooser {
    Colour colour = canvas::black;
};

struct PrinterChooser : Chooser {
    std::string printer = {};
    std::string devmode = {};
};

// A web page laid over a part of a top-level window.
class BrowserView {
public:
    enum class Scripts { run, forbidden };

    std::function<void()> on_loaded;
    std::function<void()> on_focus; // the user has turned to it

    virtual ~BrowserView() = default;
    virtual void place(Rect area_in_top, Rect visible_part) = 0; // empty to hide it
    virtual void focus(bool has_it) = 0;
    virtual void navigate(std::string_view address) = 0;
    virtual void show_html(std::string_view html, std::string_view base_address, Scripts scripts) = 0;
    // A function of the page, with one text or none; nothing when it fails.
    virtual std::optional<std::string> call(std::string_view function,
                                            std::optional<std::string_view> argument) = 0;
};

// How a top-level window is seen to come or go. Its rectangle and its messages know nothing of it.
struct Slide {
    enum class Way { in, out };
    enum Direction { backwards = -1, still, forwards }; // forwards is to the right, or down

    Way way = Way::in;
    Direction across = still;
    Direction down = forwards;
    int milliseconds = 200;
};

// Shows the top-level windows of a desktop and brings it what the user does: keys and clicks through
// `Desktop::add_input`, a new place through `Window::move`, the close box as a posted `system_command`.
// One with a clipboard of its own hands it to `canvas::set_clipboard`.
class Presenter {
public:
    static constexpr int for_ever = -1;

    virtual ~Presenter() = default;

    // The rectangle, title, frame, visibility or enabling of a top-level window may have changed.
    virtual void update_window(Window&) {}
    virtual void remove_window(Window&) {}
    virtual void present(Window&, Rect /*changed part of its picture*/) {}
    virtual void slide(Window&, Slide) {} // before it is shown or closed; returns at once
    virtual void activate(Window&) {}
    virtual void set_capture(Window* /*top, or null*/) {}
    virtual void set_cursor(Cursor) {}
    virtual void beep() {}
    virtual Rect screen() { return canvas::screen_device.page; } // all monitors
    virtual Rect primary_screen() { return screen(); }

    virtual std::int64_t now() = 0;          // milliseconds
    virtual void wait(int milliseconds) = 0; // returns early when anything has happened
    virtual void poll() = 0;                 // takes what has happened, without waiting

    virtual bool choose_file(FileChooser& chooser) = 0;
    virtual bool choose_font(FontChooser& chooser) = 0;
    virtual bool choose_colour(ColourChooser& chooser) = 0;
    virtual bool choose_printer(PrinterChooser& chooser) = 0;
    virtual std::unique_ptr<BrowserView> create_browser(Window& /*top*/) { return nullptr; }
};

} // namespace window
