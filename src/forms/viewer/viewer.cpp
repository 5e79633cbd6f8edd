#include "forms/viewer/viewer.hpp"

#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "drawing/interface_style.hpp"
#include "forms/form.hpp"

namespace forms {

using namespace core;

CvenG::CvenG(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'G')
{
    kind = take_kind(options, "SLD", 'S');
    border = modifier_value(options, 'b', 0, 2, -256, 255);
    focus_mode_ = modifier_value(options, 'f', 1, 2, 0, 2);
    zooms_ = modifier_value(options, 'z', 1, 1, 0, 1);
    hides_idle_bars_ = modifier_value(options, 's', 1, 1, 0, 1);
    has_bar_[0] = modifier_value(options, 'h', 1, 1, 0, 1);
    has_bar_[1] = modifier_value(options, 'v', 1, 1, 0, 1);
    coordinates_id_ = modifier_value(options, 'c', 0, 0, 0, 99999);
    scale_id_ = modifier_value(options, 'e', 0, 0, 0, 99999);
    is_passive_ = modifier_value(options, 'm', 0, 0, 0, 1);
    forwards_values_ = modifier_value(options, 'x', 0, 0, 0, 1);
    create_window().cursor = is_passive_ ? Cursor::hand : Cursor::cross;
    if (kind == 'S')
        return;
    text_colour = canvas::white;
    back_colour = drawing::interface_colour(drawing::viewer_surround_colour);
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
    if (Cven* form = control != 0 ? get_window() : nullptr; form && form->get_child_text(control) != text)
        form->set_child_text(control, text);
}

int CvenG::handle_message(EventMessage& event)
{
    using namespace message;
    const int number = event.message;
    if (number == value && forwards_values_ && parent) {
        event.id = event.wparam & 0xFFFF;
        return parent->handle_event(event);
    }
    if (is_passive_ && is_one_of(number, left_down, value))
        return tell_parent(event);
    const bool is_input = is_one_of(number, key_down, right_down, middle_down);
    if (is_input && is_passive_)
        return 0;
    if ((is_input || number == left_down) && focus_mode_ == 1)
        window().set_focus();
    if (is_one_of(number, set_focus, kill_focus))
        invalidate();

    event.result = window::not_handled;
    const bool goes_to_form = is_input || is_one_of(number, size, set_focus, kill_focus, paint, set_cursor,
                                                    vertical_scroll, left_up, left_double_click);
    const bool is_taken =
        (goes_to_form && tell_parent(event) == handled) || (view_ && view_->handle_event(event) == handled);
    const int result = !is_taken                             ? default_processing(event)
                       : event.result == window::not_handled ? 0
                                                             : event.result;
    if (number == paint && !view_ && focus_mode_ == 1 && window().has_focus())
        Cdibdc{window()}.focus_frame(window().client());
    return result;
}

} // namespace forms
