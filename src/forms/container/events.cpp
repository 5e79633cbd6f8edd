#include "core/text/text.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"
#include "forms/layout/axes.hpp"
#include "forms/requests.hpp"
#include "forms/utilities.hpp"

namespace forms {

namespace {

constexpr int last_message_of_its_own = 5024;
constexpr int horizontal_line = 24;
constexpr int pixels_for_a_notch = 48;
constexpr int function_keys_with_buttons = 8;

bool press(Cveni* button)
{
    if (!button || !button->window().is_enabled() || !button->window().is_visible())
        return false;
    const bool is_ticked = core::is_one_of(button->role(), Role::check_box, Role::radio_button);
    button->window().post(message::key_down, is_ticked ? key::space : key::enter);
    return true;
}

bool is_letter_for_a_button(const EventMessage& key)
{
    if (key.wparam < 'A' || key.wparam > 'Z' || control_held())
        return false;
    const Cveni* control = control_of(key.window.get());
    while (control && !control->chooses_by_letter())
        control = control->parent;
    return !control;
}

} // namespace

int CvenT::handle_message(EventMessage& event)
{
    auto pass_up = [&] { return parent ? parent->handle_event(event) : handled; };
    if (event.message > last_message_of_its_own)
        pass_up();
    if (kind == 'P' && event.message != message::destroy) {
        event.result = window::not_handled;
        if (pass_up() == handled)
            return event.result == window::not_handled ? 0 : event.result;
    }
    const window::ScrollBar& bar = window().bar(Axis::vertical);
    switch (event.message) {
    case message::size:
        w = window().client().width();
        h = window().client().height();
        arrange();
        return 0;
    case message::paint:
        paint();
        return 0;
    case message::command:
        return handle_command(event);
    case message::horizontal_scroll:
    case message::vertical_scroll:
        return handle_scroll(event);
    case message::wheel:
        if (!bar.can_scroll())
            break;
        scroll_to(Axis::vertical,
                  bar.clamped(bar.position - std::int64_t{event.lparam} * pixels_for_a_notch));
        return 0;
    case message::reset_scrolling:
        offset_ = {};
        scroll_to(Axis::vertical, scrolls_ ? bar.position_after(event) : 0);
        return 0;
    }
    if (event.message >= message::left_down && event.message <= message::right_up && kind != 'P')
        pass_up();
    return Cvencon::handle_message(event);
}

int CvenT::handle_command(EventMessage& event)
{
    if (event.code() == notification::scroll_request)
        return parent ? parent->handle_event(event) : 0;
    if (event.code() != order::freeze)
        return Cvencon::handle_message(event);
    frozen_index_ = event.id;
    frozen_width_ = event.lparam;
    // What scrolls passes under what stays.
    for (int i = 0; i < frozen_index_ && i < std::ssize(children); ++i)
        children[i]->window().raise();
    return 0;
}

// A row follows the bar of the window that the event comes from, such as the list under it.
int CvenT::handle_scroll(EventMessage& event)
{
    const bool is_vertical = event.message == message::vertical_scroll;
    if (is_vertical ? !scrolls_ : kind == 'V') {
        event.id = event.other ? event.other->id() : event.id;
        return parent ? parent->handle_event(event) : 0;
    }
    if (is_vertical) {
        scroll_to(Axis::vertical, window().bar(Axis::vertical).position_after(event));
    } else if (event.wparam == scroll::to_position) {
        scroll_to(Axis::horizontal, event.lparam);
    } else if (event.window) {
        window::ScrollBar bar = event.window->bar(Axis::horizontal);
        bar.position = -offset_.x;
        scroll_to(Axis::horizontal, bar.position_after(event, horizontal_line));
    }
    return 0;
}

void CvenT::scroll_to(Axis axis, int position)
{
    if (axis == Axis::vertical)
        window().set_bar_position(axis, position);
    (axis == Axis::vertical ? offset_.y : offset_.x) = -limited_size(position);
    move_children();
}

int CvenT::handle_event(EventMessage& event)
{
    if (!parent)
        return handled;
    if (event.message == message::key_down && parent == get_window() && handle_form_key(event) == handled)
        return handled;
    if (event.is_key_down(key::tab)) {
        // With Ctrl it turns the page of a notebook around this. Without one, it leaves a field in which Tab
        // types.
        const bool turns_page = control_held() && kind != 'N';
        if (turns_page && (parent->handle_event(event) == handled || !parent))
            return handled;
        const Window* focus = this_desktop().focus();
        const auto holder =
            std::ranges::find_if(children, [&](const auto& child) { return child->window().holds(focus); });
        if (turns_page && (holder == children.end() || (*holder)->role() == Role::container))
            return pass_on;
        if (kind == 'N' && control_held() && holder != children.end() && !keeps_page_on_control_tab_) {
            const window::HandlerRunning running{window()};
            if (end_focused_entry() && window().is_alive())
                turn_page(shift_held());
        } else
            focus_next(holder == children.end() ? 0 : (*holder)->id,
                       shift_held() ? TabOrder::backwards : TabOrder::forwards);
        return handled;
    }
    const std::int64_t page = std::int64_t{event.id} - id - tab_button_offset;
    if (event.message == message::value && kind == 'N' && page >= 1 && page <= page_count()) {
        show_page(static_cast<int>(page));
        return handled;
    }
    return parent->handle_event(event);
}

// Enter moves on like Tab, unless the form takes it. Function keys and letters press their buttons.
int CvenT::handle_form_key(EventMessage& event)
{
    const int pressed = event.wparam;
    if (pressed == key::enter) {
        if (parent->handle_event(event) != handled && !control_held() && event.window)
            event.window->send(message::key_down, key::tab);
    } else if (pressed >= key::function(1) && pressed <= key::function(function_keys_with_buttons)) {
        const int bank = (shift_held() ? 1 : 0) + (control_held() ? 2 : 0);
        press(find_by_id(first_function_key_id + bank * function_keys_with_buttons + pressed -
                         key::function(1)));
    } else if (pressed == key::function(12)) {
        send_asterisk_enter();
    } else if (!is_letter_for_a_button(event) || !press(find_by_accelerator(pressed))) {
        return pass_on;
    }
    return handled;
}

} // namespace forms
