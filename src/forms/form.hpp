#pragma once

#include "forms/control.hpp"

namespace forms {

class Cmenu;

// How a modal form ends when no handler has given an answer.
namespace modal_answer {
constexpr int closed = -1;
constexpr int close_box = -2;
constexpr int escape = -3;
constexpr int vanished = -4;
} // namespace modal_answer

// A form: a top-level window whose content is made from a layout text. A modal one lives on its caller's
// stack (`run_modal`); a modeless one is handed to `keep_open`.
class Cven : public Cvencom {
public:
    std::vector<int> open_pages; // the id of the current page of each notebook in view
    int opacity = 0;             // percent; 0 is opaque
    bool option_j = false;

    Cven();
    ~Cven() override;

    // Options: O modeless or P modal; then t caption, b border, c keeps the contents of its fields, s its
    // place, m margin, v scrolls. Answers 0, or 1 when there is no window, with the reason.
    int create(WindowRef owner, std::string_view options, std::string_view name, std::string_view layout,
               int unit = 0);
    void show(bool now = true);
    void close(); // saves what it keeps; the window is gone
    bool is_open() const { return window().is_alive(); }
    bool is_listed() const { return listed_; } // among the open forms, from `show` to `close`

    // Shows it and waits for the answer; the answer word and the focus are then as before.
    int run_modal();

    void set_title(std::string_view title) { window().set_text(title); }
    void set_menu(Cmenu* menu); // a bar above the content; the caller keeps the menu
    void set_caption_note();
    const std::string& caption_note() const { return caption_note_; }
    void position_window(Rect place);
    void save_contents();
    void restore_contents();
    void collect_open_pages();

    int handle_event(EventMessage&) override { return pass_on; }
    virtual int on_app_message(EventMessage&) { return 0; }
    virtual std::string placement_text();

    Cveni* find_by_id(int wanted) override;
    Cveni* find_by_hwnd(const Window* wanted) override;
    Cveni* find_by_accelerator(char32_t letter) override;
    Cveni* find_first_focus(FocusCandidates& candidates) override;
    Cven* get_window() override { return this; }
    std::string get_name() const override { return name_; }
    bool focus_next(int after, TabOrder order) override;
    void enable(bool enabled) override;
    void measure() override;
    int next_auto_id() override { return next_id_++; }

protected:
    int handle_message(EventMessage& event) override;

private:
    friend void enable_application_windows(bool enable, const Window* except);

    int handle_by_default(EventMessage& event);
    void lay_out();
    void take_activation(bool active);
    bool keeps_placement() const;
    bool restore_placement();
    void save_placement();

    std::string name_;
    std::string caption_note_;
    int next_id_ = first_automatic_id;
    int border_kind_ = 0;
    int placement_option_ = 0;
    bool keeps_contents_ = false;
    bool listed_ = false;
    int disabled_by_ = 0; // modal forms
    Rect normal_place_;
    Size natural_size_; // with its content as it was when it was shown, as far as the screen had room
    WindowRef saved_focus_;
    WindowRef menu_bar_;
};

// The form lives until its window is closed. One that has no window is freed: null.
template <typename Form>
Form* keep_open(std::unique_ptr<Form> form)
{
    Form* kept = form->is_open() ? form.get() : nullptr;
    if (kept)
        this_desktop().keep_with(kept->window(), std::move(form));
    return kept;
}

std::string& process_caption_note(); // what `set_caption_note` takes

std::vector<Cven*> open_forms();                 // lowest first
int is_application_window(const Window* window); // its position among them from 1, or 0
int top_window_position(Window* window);         // the same of the form that holds it
void enable_application_windows(bool enable, const Window* except = nullptr);

// The other forms are disabled for as long as it lives.
class ModalGuard {
public:
    explicit ModalGuard(WindowRef except = {});
    ~ModalGuard();
    ModalGuard(const ModalGuard&) = delete;
    ModalGuard& operator=(const ModalGuard&) = delete;

private:
    WindowRef except_;
};

// Puts the answer word and the focus back when it ends.
class SavedAnswer {
public:
    SavedAnswer();
    ~SavedAnswer();
    SavedAnswer(const SavedAnswer&) = delete;
    SavedAnswer& operator=(const SavedAnswer&) = delete;

private:
    int answer_;
    WindowRef focus_;
};

bool is_close_box(const EventMessage& event);

// Loops (loops.cpp). A handler ends the modal one by setting `this_desktop().answer`.
enum class WhenAnswered { close, stay_open };
int wait_with_messages(Window& window, WhenAnswered then = WhenAnswered::close);
void use_up_escape(); // for a control that Escape has taken a step back: the form stays

// For forms that keep a state of their own. With a window it waits while the state is `waiting`, and then
// closes the window; without one it only lets pending messages through. Answers -1 after Escape or a close.
namespace abort_state {
constexpr int closed = -1;
constexpr int waiting = -2;
constexpr int vanished = -3;
constexpr int interrupted = 1111;
} // namespace abort_state
int check_user_abort(int& state, Window* window = nullptr);

void run_application(); // until a quit, or until no form is open
void pump_messages();
void pump_paint_messages();
void pump_paint_and_timer_messages();
void pump_key_messages();

} // namespace forms
