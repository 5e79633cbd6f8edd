/*
 * Hosts a drawing in a window and decides who gets each message. The constructor reads the kind
 * and the options, creates the window and, for kinds D and L, the view that maps, paints and
 * zooms. `handle_message` asks the form first for the messages it lists, then the view, and leaves
 * the rest to the default processing. Kind S has no view, so code that uses `view_` must allow for
 * null.
 */
#include "forms/viewer/viewer.hpp"

#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"

namespace forms {

using namespace core;

namespace {

constexpr OptionLetter letters[] = {
    {'b', 0, 2, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'f', 1, 2, 0, 2, "focus: 0 never, 1 by its keys and clicks, 2 also while the pointer is over it"},
    {'z', 1, 1, 0, 1, "the user can zoom"},
    {'s', 1, 1, 0, 1, "hides a scroll bar that has nothing to scroll"},
    {'h', 1, 1, 0, 1, "horizontal scroll bar"},
    {'v', 1, 1, 0, 1, "vertical scroll bar"},
    {'c', 0, 0, 0, 99999, "id of the control that shows the coordinates"},
    {'e', 0, 0, 0, 99999, "id of the control that shows the scale"},
    {'m', 0, 0, 0, 1, "only shows: its container has the mouse"},
    {'x', 0, 0, 0, 1, "the form hears of its painting"},
};

} // namespace

CvenG::CvenG(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'G')
{
    kind = take_kind(options, "SLD", 'S');
    const OptionReader option{letters, options};
    border = option('b');
    focus_mode_ = option('f');
    zooms_ = option('z');
    hides_idle_bars_ = option('s');
    has_bar_[0] = option('h');
    has_bar_[1] = option('v');
    coordinates_id_ = option('c');
    scale_id_ = option('e');
    is_passive_ = option('m');
    forwards_values_ = option('x');
    create_window().cursor = is_passive_ ? Cursor::hand : Cursor::cross;
    if (kind == 'S')
        return;
    text_colour = canvas::white;
    back_colour = drawing::interface_colour(drawing::viewer_surround_colour);
    // Made last, when the window and the options that the view reads through its owner are there.
    if (kind == 'L')
        view_ = std::make_unique<CvenGL>(*this);
    else
        view_ = std::make_unique<CvenGD>(*this);
}

void CvenG::measure()
{
    set_inner_size(-1, -1);
    tab_stop = focus_mode_ != 0 ? TabStop::always : TabStop::never;
}

void CvenG::show_in(int control, std::string_view text)
{
    // Id 0 means that no control was named. This runs at mouse moves too, so a text that has not
    // changed is not set again.
    if (Cven* form = control != 0 ? get_window() : nullptr; form && form->get_child_text(control) != text)
        form->set_child_text(control, text);
}

int CvenG::handle_message(EventMessage& event)
{
    using namespace message;
    const int number = event.message;
    // With option x the parent gets the value here, with the low 16 bits of `wparam` as its id,
    // and nothing below runs.
    if (number == value && forwards_values_ && parent) {
        event.id = event.wparam & 0xFFFF;
        return parent->handle_event(event);
    }
    // A passive viewer hands left clicks and values to its container, and swallows keys and the
    // other buttons just below.
    if (is_passive_ && is_one_of(number, left_down, value))
        return tell_parent(event);
    const bool is_input = is_one_of(number, key_down, right_down, middle_down);
    if (is_input && is_passive_)
        return 0;
    if ((is_input || number == left_down) && focus_mode_ == 1)
        window().set_focus();
    // The focus frame is drawn as part of the painting, so a change of focus needs a new one.
    if (is_one_of(number, set_focus, kill_focus))
        invalidate();

    // A mark to tell whether the one who takes the message also writes a result; if it is still
    // there afterwards, the answer is 0.
    event.result = window::not_handled;
    const bool goes_to_form = is_input || is_one_of(number, size, set_focus, kill_focus, paint, set_cursor,
                                                    vertical_scroll, left_up, left_double_click);
    // The order of the operands is the rule: a form that handles a message, even a paint, keeps it
    // from the view.
    const bool is_taken =
        (goes_to_form && tell_parent(event) == handled) || (view_ && view_->handle_event(event) == handled);
    const int result = !is_taken                             ? default_processing(event)
                       : event.result == window::not_handled ? 0
                                                             : event.result;
    // `DrawingView::paint` draws this frame where there is a view. A bare surface gets it here,
    // after the form's painting, so that it lies on top.
    if (number == paint && !view_ && focus_mode_ == 1 && window().has_focus())
        Cdibdc{window()}.focus_frame(window().client());
    return result;
}

ControlType viewer_type()
{
    return {make_control<CvenG>,
            "a drawing that its form draws: a bare surface (S), or a view of a world in double (D) or whole "
            "(L) coordinates",
            letters};
}

} // namespace forms
