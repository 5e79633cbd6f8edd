#pragma once

#include "forms/interfaces.hpp"

namespace forms {

class Cven;
class Cvencon;

constexpr int unset = -9999;            // a size that the layout text left open
constexpr int largest_size = 1'000'000; // so that sums of sizes cannot overflow

constexpr int content_id = 1;
constexpr int first_function_key_id = 1000; // F1 to F8; then with Shift, then with Ctrl
constexpr int tab_button_offset = 20000;    // with the notebook's id and the page's number
constexpr int first_automatic_id = 30000;

enum class TabStop { never, in_group, always }; // of a group, only the first is reached with Tab
enum class TabOrder { forwards, backwards };

// The controls that may get the focus first, when none is marked.
struct FocusCandidates {
    Cveni* preferred = nullptr;
    Cveni* any = nullptr;
};

// What a control is to those who deal with many.
enum class Role {
    other,
    container,  // only arranges others
    background, // a text, a line or a picture
    placeholder,
    splitter,
    check_box,
    radio_button,
    tab,     // of a notebook
    choice,  // of one row
    list,    // as a choice; rows can be dropped on it
    drawing, // the same
    field,   // a text that the user types
};

// A control of a form. A derived class calls `create_window` in its constructor, answers its window's
// messages in `handle_message` and tells its form through `tell_parent`, `report` and `notify`.
//
// A form's handler may close the form or rebuild the container. The control then outlives the call, but
// its window is dead and its parent may be null.
class Cveni {
public:
    Cvencon* parent = nullptr;
    int id = 0;
    char type = 0; // the first letter of its code; '.' for a form. Others ask for its role
    char kind = 0;
    TabStop tab_stop = TabStop::never;
    int border = 0; // the style of the frame that its container draws around it

    // The outer size asked for: above 1 pixels, 1 its natural size, below 0 a weight.
    int size_w = 0, size_h = 0;
    // The size of its content: below 0 a minimum.
    int inner_w = 0, inner_h = 0;
    int margin_before_w = 0, margin_before_h = 0;
    int margin_after_w = 0, margin_after_h = 0;
    int x = 0, y = 0, w = 0, h = 0; // given by its container
    bool hidden = false;            // takes no room
    Colour text_colour = 0;         // 0 is the default, also of the background
    Colour back_colour = 0;

    virtual ~Cveni();
    Cveni(const Cveni&) = delete;
    Cveni& operator=(const Cveni&) = delete;

    virtual Role role() const { return Role::other; }
    Window& window() const; // a dead one when it has none

    // An interface that the control derives from, or one that it lends from its parts.
    template <typename Wanted>
    Wanted* get_interface()
    {
        if (auto* own = dynamic_cast<Wanted*>(this))
            return own;
        for (Interface* lent : lent_interfaces())
            if (auto* wanted = dynamic_cast<Wanted*>(lent))
                return wanted;
        return nullptr;
    }

    virtual void invalidate() { window().invalidate(); }
    virtual Cveni* find_by_id(int wanted) { return wanted == id ? this : nullptr; }
    virtual Cveni* find_by_hwnd(const Window* wanted) { return wanted == &window() ? this : nullptr; }
    virtual Cveni* find_by_accelerator(char32_t) { return nullptr; }
    virtual Cveni* find_first_focus(FocusCandidates&) { return nullptr; }
    virtual Cven* get_window();                               // its form
    virtual std::string get_name() const;                     // under which its settings are kept
    virtual int handle_reflected(EventMessage&) { return 0; } // what its window has sent to the parent's
    virtual void apply_layout(std::string_view /*text*/, int /*unit*/) {}
    virtual bool focus_next(int /*after id*/, TabOrder) { return false; }
    virtual void dump(std::string& lines);
    virtual void enable(bool) {}
    virtual bool chooses_by_letter() const { return false; } // among its rows; then it presses no button
    virtual void set_hidden(bool hide);
    void pass_focus_on();       // when it is not seen any more
    virtual void measure() = 0; // fills in the inner sizes that are unset, and the tab stop

    // Of fields.
    virtual void commit_pending() {}                    // reports what was typed and is not reported yet
    virtual bool end_entry();                           // and again what was refused; false while it is
    virtual bool is_read_only() const { return false; } // Tab passes over it
    virtual bool is_secret() const { return false; }    // its text is never stored or printed
    // What its form remembers from one time to the next (option c): the text of a field, the check of a
    // button.
    virtual std::optional<std::string> kept_value() const { return std::nullopt; }

    int background_style(); // 0 or 2: the set of textures
    int border_width() const { return std::clamp(border, 0, 2); }
    int outer_width() const; // natural, with margins and border, and with the sign of the inner size
    int outer_height() const;

    // To the parent's `handle_event`, with this control's window and id. A closed control answers `handled`.
    int tell_parent(EventMessage& event);
    int report(int lparam = 0, std::any data = {});           // a `value` message
    int notify(int code, int lparam = 0, std::any data = {}); // a command

    // Descendants by their id (descendants.cpp). Without one they do nothing and answer 0.
    template <typename Wanted>
    Wanted* get_child_interface(int child_id)
    {
        Cveni* child = find_by_id(child_id);
        return child ? child->get_interface<Wanted>() : nullptr;
    }
    Window* get_child_hwnd(int child);
    int send_to_child(int child, int message, int wparam = 0, int lparam = 0, std::any data = {});
    void set_child_text(int child, std::string_view text);
    std::string get_child_text(int child);
    int get_child_check(int child);
    void set_child_check(int child, int state);
    void enable_child(int child, bool enabled);
    void show_child(int child, bool shown);
    void focus_child(int child);
    void set_child_text_color(int child, Colour colour);
    void set_child_back_color(int child, Colour colour);
    int get_list_selection(int list);
    int select_list_item(int list, int row, int mode = select_mode::only);
    int set_list_items(int list, std::span<const std::string> texts, int row = -1);
    int set_list_count(int list, int count, int row = -1, int flags = 0);
    int refresh_list_item(int list, int row, bool reselect = false);
    std::vector<int>* get_list_selected(int list);
    void use_alternate_list_font(int list = 500);
    int list_min_item(int list = 500); // the current row, else the first that is selected, else -1
    int get_header_column_count(int list);
    std::vector<int> get_header_column_widths(int list);
    int get_header_column_left(int list, int column, int measure = 1);
    bool get_header_flat_state(int list);
    std::string get_editor_text(int editor);
    int set_editor_text(int editor, std::string_view text);
    void rebuild_container(int container, std::string_view layout);

protected:
    Cveni() = default;
    Cveni(Cvencon& parent, int id, char type, char kind = 0);

    // As a child of the parent's window; it lives as long as the control.
    template <typename Kind = Window, typename... Arguments>
    Kind& create_window(Arguments&&... arguments)
    {
        std::shared_ptr<Kind> made =
            parent_window().add_child<Kind>(id, std::forward<Arguments>(arguments)...);
        attach(made);
        return *made;
    }
    void attach(std::shared_ptr<Window> own);

    // Every message of its window, with the control's id unless it is a command. Answers the result.
    virtual int handle_message(EventMessage& event) { return default_processing(event); }
    int default_processing(EventMessage& event) { return window().handle(event); }
    virtual std::vector<Interface*> lent_interfaces() { return {}; }

    void set_inner_size(int width, int height); // where it is unset
    void follow_text();                         // measures again, and makes room for a new natural width

private:
    Window& parent_window() const;

    std::shared_ptr<Window> window_;
    int background_style_ = -1;
};

// A control that owns others.
class Cvencon : public Cveni {
public:
    std::vector<std::unique_ptr<Cveni>> children;

    // What its children tell it: `handled`, or any other number to let them go on.
    virtual int handle_event(EventMessage& event) = 0;
    virtual int next_auto_id();
    virtual void arrange() {}
    virtual int collapse_child(const Window*, bool /*collapse*/) { return 0; }

    void invalidate() override;
    int send_event(WindowRef window, int message, int wparam, int lparam = 0, std::any data = {});
    Window* first_focus_window();

    // Closes a control at once, and frees it when no handler can be using it.
    static void discard(std::unique_ptr<Cveni> control);

protected:
    using Cveni::Cveni;

    int handle_message(EventMessage& event) override; // reflects what the windows of its children send
};

// A control that is made of others, by a layout text of its own.
class Cvencom : public Cvencon {
public:
    std::unique_ptr<Cvencon> content;

    void invalidate() override;

protected:
    using Cvencon::Cvencon;

    // Makes the content, a container such as "TVm0" with the id 1; fills it and measures it.
    void create_content(std::string_view code, std::string_view layout, int unit = 0);
    void take_content_sizes();
    void fit_content(); // to the client area
};

Cveni* control_of(const Window* window);
Cveni* control_around(Window* window); // whose part it may be
void commit_edit(Window* focus);
void commit_focused_edit();
bool end_focused_entry(); // before a command: false when the user is to go on with it

// The caption is as it stands in the layout text: see `caption_text`.
using Factory = std::unique_ptr<Cveni> (*)(Cvencon& parent, int id, std::string_view options,
                                           std::string_view caption);

// The factory of a control whose constructor takes the same.
template <typename Control>
std::unique_ptr<Cveni> make_control(Cvencon& parent, int id, std::string_view options,
                                    std::string_view caption)
{
    return std::make_unique<Control>(parent, id, options, caption);
}

// By its type code and options ("Sl0j2"); null for an unknown code. The table is in layout/factory.cpp.
std::unique_ptr<Cveni> create_control(Cvencon& parent, int id, std::string_view code,
                                      std::string_view caption = {});

// Any text as the caption of a layout item, and the text of such a caption.
std::string quote_caption(std::string_view text);
std::string caption_text(std::string_view caption);

// Takes the first letter off the options when it is one of the kinds.
char take_kind(std::string_view& options, std::string_view kinds, char otherwise);

} // namespace forms
