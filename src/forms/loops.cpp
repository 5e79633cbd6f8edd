/*
 * Runs the message loops in which the application waits: for its last form to close, for the
 * answer to a modal window, or for the user to abort some work. The loops share one answer, held
 * by the desktop, so a nested wait overwrites that of the outer one unless a `SavedAnswer`
 * surrounds it. While a `ModalGuard` lives, the other listed forms are disabled, by a counter in
 * each form so that guards can nest.
 */
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "forms/form.hpp"

namespace forms {

using window::Desktop;

namespace {

Cven* form_of(const Window* window)
{
    return dynamic_cast<Cven*>(control_of(window));
}

// Answers whether the event ends the work.
bool watch_for_abort(const EventMessage& event, int& state)
{
    if (event.message == message::close || is_close_box(event)) {
        state = abort_state::closed;
    } else if (event.is_key_down(key::escape)) {
        state = abort_state::interrupted;
        core::error_text(core::translate("Proceso interrumpido"));
    } else {
        return false;
    }
    return true;
}

} // namespace

bool is_close_box(const EventMessage& event)
{
    return event.message == message::system_command && event.wparam == window::close_box;
}

std::vector<Cven*> open_forms()
{
    std::vector<Cven*> forms;
    for (const std::shared_ptr<Window>& top : this_desktop().windows())
        if (Cven* form = form_of(top.get()); form && form->is_listed())
            forms.push_back(form);
    return forms;
}

// The position counts from 1 among the listed forms, so that 0 can mean that the window is none of
// them.
int is_application_window(const Window* window)
{
    const std::vector<Cven*> forms = open_forms();
    auto found = std::ranges::find(forms, form_of(window));
    return found == forms.end() ? 0 : static_cast<int>(found - forms.begin()) + 1;
}

int top_window_position(Window* window)
{
    return window ? is_application_window(&window->top()) : 0;
}

// Modal forms nest: a form is enabled again when the last that disabled it has closed.
void enable_application_windows(bool enable, const Window* except)
{
    // Walks a copy, so the desktop's own list may change while forms are enabled or disabled. A
    // form opened after the disabling has a count of 0 and is skipped when enabling, which keeps
    // the count from going negative. Under two guards a form counts 2, and it is enabled only when
    // both are gone.
    for (const std::shared_ptr<Window>& top : std::vector{this_desktop().windows()}) {
        Cven* form = form_of(top.get());
        if (!form || !form->is_listed() || top.get() == except || (enable && form->disabled_by_ == 0))
            continue;
        form->disabled_by_ += enable ? -1 : 1;
        top->enable(form->disabled_by_ == 0);
    }
}

ModalGuard::ModalGuard(WindowRef except)
    : except_(except)
{
    enable_application_windows(false, except_.get());
}

ModalGuard::~ModalGuard()
{
    enable_application_windows(true, except_.get());
}

SavedAnswer::SavedAnswer()
    : answer_(this_desktop().answer)
    , focus_(this_desktop().focus())
{
}

// The answer is put back last, so that it holds even if moving the focus sets off something that
// changes it.
SavedAnswer::~SavedAnswer()
{
    if (focus_ && focus_->is_visible())
        focus_->set_focus();
    this_desktop().answer = answer_;
}

// Returns the answer and also leaves it in the desktop. With `stay_open` the window is kept and
// the wait cursor is set again afterwards; otherwise it is told to close.
int wait_with_messages(Window& window, WhenAnswered then)
{
    Desktop& desktop = this_desktop();
    const WindowRef modal = window;
    if (then == WhenAnswered::stay_open)
        desktop.set_cursor(Cursor::arrow);
    desktop.answer = Desktop::no_answer_yet;
    auto watch = [&](EventMessage& event) {
        // Escape counts whichever window gets it, a close only if it is meant for the modal
        // window.
        if (event.is_key_down(key::escape))
            desktop.answer = modal_answer::escape;
        else if (event.window == modal && event.message == message::close)
            desktop.answer = modal_answer::closed;
        else if (event.window == modal && is_close_box(event))
            desktop.answer = modal_answer::close_box;
        return false;
    };
    const bool ended =
        desktop.run_until([&] { return desktop.answer != Desktop::no_answer_yet || !modal; }, watch);
    // No answer means that the window went away by itself, or that the loop stopped before its
    // condition was met.
    if (desktop.answer == Desktop::no_answer_yet)
        desktop.answer = ended ? modal_answer::vanished : modal_answer::closed;

    // Kept aside because closing the window can run handlers that change the desktop's answer; the
    // last line restores it.
    const int answer = desktop.answer;
    if (then == WhenAnswered::stay_open)
        desktop.set_cursor(Cursor::wait);
    else if (modal && answer != modal_answer::closed && answer != modal_answer::close_box)
        modal->send(message::close);
    return desktop.answer = answer;
}

// Lets one Escape count only once: whoever has acted on it clears it for those who look at the
// answer later.
void use_up_escape()
{
    if (this_desktop().answer == modal_answer::escape)
        this_desktop().answer = Desktop::no_answer_yet;
}

// Without a window this handles the messages at hand and returns, so long work can call it again
// and again; `state` changes only on an abort or on quitting. With one it waits until `state`
// changes or the window is gone, then closes the window if it still exists. The result is -1 for
// an abort or a stopped loop, and 0 when `state` was set elsewhere or the window vanished.
int check_user_abort(int& state, Window* window)
{
    Desktop& desktop = this_desktop();
    bool aborted = false;
    if (!window) {
        desktop.pump([&](EventMessage& event) { return watch_for_abort(event, state) && (aborted = true); });
        if (desktop.is_quitting())
            state = abort_state::closed;
        return aborted || desktop.is_quitting() ? -1 : 0;
    }
    const WindowRef watched = window;
    state = abort_state::waiting;
    const bool ended = desktop.run_until([&] { return state != abort_state::waiting || !watched; },
                                         [&](EventMessage& event) {
                                             // The call stands first so that each event is
                                             // examined, even after an abort has been noted.
                                             aborted = watch_for_abort(event, state) || aborted;
                                             return false;
                                         });
    if (state == abort_state::waiting)
        state = ended ? abort_state::vanished : abort_state::closed;
    if (watched)
        watched->send(message::close);
    return aborted || !ended ? -1 : 0;
}

// A form that is not listed does not keep the application running.
void run_application()
{
    this_desktop().run_until([] { return open_forms().empty(); });
}

void pump_messages()
{
    this_desktop().pump();
}

void pump_paint_messages()
{
    this_desktop().pump_paint();
}

void pump_paint_and_timer_messages()
{
    this_desktop().pump_paint();
    this_desktop().pump_timers();
}

void pump_key_messages()
{
    this_desktop().pump_keys();
}

} // namespace forms
