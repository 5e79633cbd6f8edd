#pragma once

#include "canvas/types.hpp"

#include <any>
#include <memory>
#include <string>
#include <string_view>

namespace window {

using canvas::Colour;
using canvas::Point;
using canvas::Rect;
using canvas::Size;

class Window;

// A window that may be gone by the time it is needed: then it reads as null.
class WindowRef {
public:
    WindowRef() = default;
    WindowRef(Window* window);
    WindowRef(Window& window)
        : WindowRef(&window)
    {
    }

    Window* get() const;
    Window* operator->() const { return get(); }
    Window& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const WindowRef& other) const { return get() == other.get(); }

private:
    std::weak_ptr<Window> window_;
};

// The numbers are those that forms and scripts know. Behind each, the fields of its event.
namespace message {
constexpr int destroy = 2;          // the last one; the window still works
constexpr int move = 3;             // point: the new corner
constexpr int size = 5;             // point: the new width and height of the client area
constexpr int activate = 6;         // wparam: 1, or 0 when another top-level window takes over
constexpr int set_focus = 7;        // other: the window that had it
constexpr int kill_focus = 8;       // other: the window that gets it
constexpr int enable = 10;          // wparam
constexpr int set_text = 12;        // text
constexpr int paint = 15;           // the window's canvas is clipped to its `paint_area`
constexpr int close = 16;           //
constexpr int show = 24;            // wparam
constexpr int set_cursor = 32;      // point; comes before each move of the mouse that nobody captures
constexpr int draw_item = 43;       // record, to the parent; other: the sender
constexpr int measure_item = 44;    // the same
constexpr int notify = 78;          // the same
constexpr int get_value = 240;      // the check of a button, the row of a list, the position of a bar
constexpr int set_value = 241;      // wparam
constexpr int key_down = 256;       // wparam: a `key`
constexpr int key_up = 257;         //
constexpr int character = 258;      // wparam: a code point; also 8, 9, 13 and 27 for their keys without Ctrl
constexpr int command = 273;        // see `command_event`; other: the sender, null for a menu
constexpr int system_command = 274; // wparam: `close_box`
constexpr int timer = 275;          // wparam: its id
constexpr int horizontal_scroll = 276; // wparam: a `scroll` code; lparam: where the thumb is dragged to
constexpr int vertical_scroll = 277;   // other: the scroll bar, when it is a window of its own
constexpr int menu_letter = 288;       // wparam: a letter with Alt, to the top-level window; 1 opens its menu
constexpr int set_icon = 368;          // text: an image reference
constexpr int mouse_move = 512;        // point, as in all that follow; wparam: the `mouse` flags
constexpr int left_down = 513;
constexpr int left_up = 514;
constexpr int left_double_click = 515; // in place of the second left_down
constexpr int right_down = 516;
constexpr int right_up = 517;
constexpr int middle_down = 519;
constexpr int middle_up = 520;
constexpr int wheel = 522;            // lparam: notches, positive away from the user
constexpr int horizontal_wheel = 526; // lparam: notches, positive to the right
constexpr int capture_lost = 533;
constexpr int turned_away = 534; // to a popup: its owner moves, or a press goes elsewhere; other: there
constexpr int mouse_leave = 675;
constexpr int cut = 768;
constexpr int copy = 769;
constexpr int paste = 770;
constexpr int clear = 771;
constexpr int undo = 772;

// Those of forms and their controls.
constexpr int first_of_forms = 1024;
constexpr int set_image = 1037;          // text
constexpr int set_hint = 1038;           // text: the hint of a button, the cue of a field
constexpr int application = 1042;        // data or a command for a control or a form
constexpr int suggestion_request = 1043; // record
constexpr int suggestions_closed = 1044; //
constexpr int set_options = 1045;        // text: option letters
constexpr int set_font_letters = 1046;   // text
constexpr int reset_scrolling = 1047;    // wparam: a `scroll` code
constexpr int get_image = 1076;          // record: the std::string that receives it
constexpr int get_hint = 1077;           // the same
constexpr int lookup_request = 1085;     // wparam: the id of the field
constexpr int value = 1297;              // wparam: the id; lparam or text: what was chosen or entered

constexpr bool is_mouse_button(int number)
{
    return number >= left_down && number <= middle_up;
}
constexpr bool is_mouse(int number)
{
    return number >= mouse_move && number <= horizontal_wheel;
}
constexpr bool is_key(int number)
{
    return number >= key_down && number <= character;
}
} // namespace message

constexpr int close_box = 0xF060;

// Letters and digits are their capitals: 'A', '7'.
namespace key {
constexpr int backspace = 8;
constexpr int tab = 9;
constexpr int enter = 13;
constexpr int shift = 16;
constexpr int control = 17;
constexpr int alt = 18;
constexpr int caps_lock = 20;
constexpr int escape = 27;
constexpr int space = 32;
constexpr int page_up = 33;
constexpr int page_down = 34;
constexpr int end = 35;
constexpr int home = 36;
constexpr int left = 37;
constexpr int up = 38;
constexpr int right = 39;
constexpr int down = 40;
constexpr int insert = 45;
constexpr int del = 46;
constexpr int menu = 93;
constexpr int keypad_0 = 96;
constexpr int multiply = 106;
constexpr int add = 107;
constexpr int subtract = 109;
constexpr int decimal = 110;
constexpr int divide = 111;
constexpr int other = 255; // any further key that types something

constexpr int function(int number)
{
    return 111 + number;
}
} // namespace key

namespace mouse {
constexpr int left = 1;
constexpr int right = 2;
constexpr int shift = 4;
constexpr int control = 8;
constexpr int middle = 16;
} // namespace mouse

// Back is up or left.
namespace scroll {
constexpr int line_back = 0;
constexpr int line_forward = 1;
constexpr int page_back = 2;
constexpr int page_forward = 3;
constexpr int thumb_position = 4; // dropped
constexpr int thumb_track = 5;
constexpr int to_start = 6;
constexpr int to_end = 7;
constexpr int finished = 8;
constexpr int to_position = 100; // of a container: lparam
} // namespace scroll

constexpr int not_handled = 0x3012DC1; // the result of an event until a handler sets one

struct EventMessage {
    WindowRef window = {}; // that received it
    int message = 0;
    int wparam = 0;
    int lparam = 0;
    int id = 0; // of the control that it is about
    int result = 0;
    int row = 0; // under the mouse, in lists
    int column = 0;
    Point point = {};     // in the client area
    WindowRef other = {}; // a second window, where the message has one
    std::any data = {};   // a std::string, or a pointer to a record

    int code() const { return wparam >> 16 & 0xFFFF; } // of a command
    bool is_command(int wanted) const { return message == message::command && code() == wanted; }
    bool is_key_down(int key) const { return message == message::key_down && wparam == key; }

    bool has_text() const;
    std::string_view text() const; // empty without one

    // Null for a record of any other type.
    template <typename Record>
    Record* record() const
    {
        Record* const* pointer = std::any_cast<Record*>(&data);
        return pointer ? *pointer : nullptr;
    }
};

// A notification of a control, or with code 0 the choice of a menu item.
EventMessage command_event(int code, int id, int lparam = 0, std::any data = {});

} // namespace window
