#pragma once

#include "core/variable.hpp"
#include "forms/control.hpp"
#include "forms/edit/field_keys.hpp"
#include "window/stock/list_box.hpp"
#include "window/stock/text_box.hpp"

namespace forms {

// With `suggestion_request`: the form answers `handled` when it has filled in what fits the text.
struct SuggestionRequest {
    int id = 0;
    std::string text = {};
    std::vector<std::string> suggestions = {}; // what follows a "~" is not shown
    std::vector<std::string> icons = {};
};

// Type code E: a field of one line (S) or several (M). What was typed is reported as a `value` when the
// user leaves it, or presses a key that the form may care about.
class CvenE : public Cveni {
public:
    enum class Cause { order, key, leaving };

    CvenE(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~CvenE() override;

    window::TextBox& box() const { return box_; }
    int commit(Cause cause); // the form's answer; `pass_on` with nothing to report
    std::string get_text() const { return box_.text(); }
    const core::Cvar& value() const { return value_; } // as the form has set it: what is typed is a text
    void set_value(core::Cvar value);
    bool suggestion_list_open() const { return static_cast<bool>(suggestion_list_); }
    void close_suggestion_list();
    // Has the form choose the value (option J). Until that sets one, the field keeps its text.
    bool can_look_up() const { return options_.looks_up && !read_only_; }
    int look_up(std::string text);
    void call_back() { ++calls_; } // the form gives it the focus, which it may have

    Role role() const override { return Role::field; }
    void enable(bool enabled) override;
    void measure() override;
    void commit_pending() override { commit(Cause::order); }
    bool end_entry() override;
    bool is_read_only() const override { return read_only_; }
    bool is_secret() const override { return options_.password; }
    std::optional<std::string> kept_value() const override
    {
        return is_secret() ? std::nullopt : std::optional{get_text()};
    }

protected:
    int handle_message(EventMessage& event) override;

private:
    enum Access { never_editable, always_editable, editable_when_enabled };
    enum Filter { as_typed, upper_case, lower_case, digits };
    struct Options {
        int font = 1, alignment = 0, scrolls_sideways = 0, types_tabs = 0, password = 0, commits_each_key = 0,
            access = editable_when_enabled;
        int limit = 0, rich_text = 0, selects_all = 0, filter = as_typed, moves_on = 0, lookup_icon = 0,
            html = 0, expands = 0, edits_row = 0, suggests = 0, looks_up = 0;
    };

    // edit.cpp
    void read_look(std::string_view options);
    void apply_style();
    bool selects_on_entry() const;
    int gain_focus(EventMessage& event);
    int lose_focus(EventMessage& event);
    void tell_grid(RowEditorHost::Link link);
    void warn_of_caps_lock();
    void paint_cue();
    void add_lookup_button();
    void place_lookup_button();
    void remove_lookup_button();

    // edit_keys.cpp
    int press(EventMessage& event);
    int release(EventMessage& event);
    int type_character(EventMessage& event);
    FieldLines lines() const;

    // edit_menu.cpp
    void show_menu(Point point);
    int run_command(EventMessage& event);
    template <typename Dialog>
    int run_dialog(Dialog dialog);
    void edit_enlarged();
    bool accepts(std::string_view text, window::TextBox::Range replaced); // else it says why
    void type_over_selection(std::string_view text);
    void take_text(std::string_view text); // as if it had been typed

    // suggestions.cpp
    void ask_for_suggestions();
    void open_suggestion_list();
    void place_suggestion_list();
    void draw_suggestion(int row, Rect area);
    void press_in_suggestions(int key);
    void choose_suggestion();
    void restore_text();

    Options options_;
    window::TextBox& box_;
    bool read_only_ = false;
    bool is_measured_ = false;
    bool awaits_return_ = false; // the user has turned to another program, or to a dialog of the field
    bool has_dialog_ = false;    // such as the calculator
    int calls_ = 0;
    bool is_refused_ = false; // what was reported last, and is still shown
    core::Cvar value_;
    std::string saved_text_; // as last set or accepted
    std::string cue_;
    std::unique_ptr<Cveni> lookup_button_;
    SuggestionRequest offered_;
    std::shared_ptr<window::ListBox> suggestion_list_;
};

constexpr int commit_request = 32024;     // messages to a field
constexpr int suggestions_wanted = 46024; //

} // namespace forms
