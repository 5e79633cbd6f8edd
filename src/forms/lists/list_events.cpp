#include "core/text/text.hpp"
#include "forms/dialogs.hpp"
#include "forms/lists/list.hpp"

namespace forms {

namespace {

constexpr int sideways_step = 24;
constexpr int rows_of_own_height = 2; // of the option o

Cveni* target_under_pointer()
{
    Cveni* under = control_of(this_desktop().window_at(this_desktop().pointer()));
    return under && core::is_one_of(under->role(), Role::list, Role::drawing) ? under : nullptr;
}

} // namespace

DragRecord& drag_record()
{
    thread_local DragRecord record;
    return record;
}

int CvenL::handle_message(EventMessage& event)
{
    if (message::is_mouse_button(event.message))
        return handle_button(event);
    switch (event.message) {
    case message::set_cursor:
        if (!starts_drag(event.point))
            break;
        this_desktop().set_cursor(Cursor::drag_zone);
        return 0;
    case message::mouse_move:
        event.row = box_.row_at(event.point.y);
        if (hover_moved(event.point)) {
            if (tell_parent(event) == handled)
                return 0;
        } else if (options_.tells_moves || options_.owner_draw == rows_of_own_height) {
            tell_parent(event);
        }
        break;
    case message::horizontal_wheel:
        scroll_sideways({.message = message::horizontal_scroll,
                         .wparam = event.lparam > 0 ? scroll::line_back : scroll::line_forward});
        return 0;
    case message::horizontal_scroll:
        scroll_sideways(event);
        return 0;
    case message::key_down:
        return handle_key(event);
    case message::mouse_leave:
    case message::kill_focus:
        close_tip();
        [[fallthrough]];
    case message::application:
        tell_parent(event);
        break;
    case message::size:
        if (options_.fills)
            set_count(remembered_count_, get_selection(), keep_remembered_count + keep_view);
        break;
    case message::command:
        return handle_command(event);
    }
    return ListControl::handle_message(event);
}

int CvenL::handle_key(EventMessage& event)
{
    if (control_held() && !alt_held() && (event.wparam == 'A' || event.wparam == 'E')) {
        if (kind == 'M')
            box_.select_range(0,
                              count() - 1 + std::min(options_.selects_last_too ? 0 : -1, companion_offset_));
        const int caret = box_.caret_row();
        box_.select(kind == 'M' && !box_.selected_rows().empty() ? *box_.selected_rows().rbegin() : caret);
        selection_changed();
        return 0;
    }
    const bool moves = event.wparam == key::up || event.wparam == key::down ||
                       (event.wparam >= key::page_up && event.wparam <= key::home);
    return tell_parent(event) == handled && !moves ? 0 : default_processing(event);
}

int CvenL::handle_button(EventMessage& event)
{
    if (event.message == message::left_up && box_.has_refused_press())
        return 0;
    event.row = box_.row_at(event.point.y);
    if (event.message == message::left_down && starts_drag(event.point) && drag(event))
        return 0;
    hover_pressed();
    return tell_parent(event) == handled ? 0 : default_processing(event);
}

int CvenL::handle_command(EventMessage& event)
{
    using enum window::ScrollBar::Shown;
    if (event.wparam == order::refresh_scrolled_part) {
        EventMessage scrolled{.message = message::horizontal_scroll,
                              .lparam = box_.bar(Axis::horizontal).position};
        tell_parent(scrolled);
        box_.invalidate();
    } else if (event.code() == order::switch_sideways) {
        window::ScrollBar bar = box_.bar(Axis::horizontal);
        const bool on = bar.shown == never;
        bar.shown = on ? when_needed : never;
        box_.set_bar(Axis::horizontal, bar);
        notify(notification::sideways_switched, on);
        if (!on)
            scroll_sideways({.message = message::horizontal_scroll, .wparam = scroll::to_start});
    }
    return 0;
}

// The form draws the rows where the bar says; its event's lparam is the new position.
void CvenL::scroll_sideways(EventMessage event)
{
    const int before = box_.bar(Axis::horizontal).position;
    event.lparam = box_.bar(Axis::horizontal).position_after(event, sideways_step);
    box_.set_bar_position(Axis::horizontal, event.lparam);
    tell_parent(event);
    int fixed_width = 0;
    notify(notification::fixed_width, 0, &fixed_width);
    if (event.lparam != before)
        box_.invalidate({std::max(fixed_width, 0), 0, box_.client().right, box_.client().bottom});
}

bool CvenL::starts_drag(Point point) const
{
    return point.x < drag_zone_ && drag_zone_ != 0 && !control_held() && !shift_held();
}

// False when the press goes on as an ordinary click.
bool CvenL::drag(EventMessage& press)
{
    if (!box_.is_selected(press.row)) {
        if (tell_parent(press) == handled)
            return true;
        if (!box_.take_focus())
            return true;
        select(press.row);
        notify(notification::selection_changed, most_recent());
    }
    if (!options_.hands_drag_over) {
        drag_record() = {};
        if (notify(notification::prepare_drag) < 0)
            return show_last_error(box_) != 0;
        if (drag_record().rows.empty() && !drag_record().payload.has_value())
            return false;
    }
    follow_drag();
    return true;
}

void CvenL::follow_drag()
{
    using enum DragRecord::Effect;
    DragRecord& record = drag_record();
    int answer = notify(notification::drag);
    const bool may_move_inside = answer == handled;
    std::optional<EventMessage> release;
    auto step = [&](EventMessage& event) {
        if (event.message == message::left_up)
            release = event;
        if (event.message != message::mouse_move)
            return !release && event.message != message::key_down;
        if (options_.hands_drag_over) {
            box_.top().post(drag_handed_over, id);
            return false;
        }
        Cveni* target = target_under_pointer();
        record.over_own_list = target == this;
        record.effect = record.over_own_list && may_move_inside ? move : none;
        if (target && target != this && (answer = target->notify(notification::drag, target->id)) == handled)
            record.effect = control_held() ? move : copy;
        this_desktop().set_cursor(record.effect == none   ? Cursor::forbidden
                                  : record.effect == copy ? Cursor::drag_copy
                                                          : Cursor::drag_move);
        return answer >= 0;
    };
    close_tip();
    if (answer >= 0)
        this_desktop().track_mouse(box_, step);
    this_desktop().set_cursor(Cursor::arrow);
    if (release)
        tell_parent(*release);
    if (Cveni* target = target_under_pointer();
        release && target && record.effect != none && !options_.hands_drag_over)
    {
        if (const auto* list = dynamic_cast<CvenL*>(target))
            record.drop_row = std::min(list->box_.row_at(list->box_.from_screen(this_desktop().pointer()).y),
                                       list->box_.count());
        if (target != this || !box_.is_selected(record.drop_row))
            answer = target->notify(notification::drop, target->id);
    }
    if (answer < 0)
        show_last_error(box_);
}

} // namespace forms
