/*
 * Routes each event by the window it came from to the header, list, editor or export handlers.
 * List events that the grid does not use itself, and header menu items that it does not know, go
 * on to the window through pass_to_window, under the id of the grid. A change of selection in the
 * list is the central path: it sets the current row, then loads the editors for it, then tells the
 * window.
 */
#include "grid/list/grid.hpp"

#include "forms/dialogs.hpp"
#include "forms/lists/list.hpp"
#include "forms/lists/row_drawing.hpp"
#include "grid/list/commands.hpp"

#include <algorithm>

namespace grid {

namespace {

// In the order in which they are added to the header's menu.
enum class MenuItem { find, incremental_search, replace, totals };

} // namespace

// Its parts are told apart by their windows: the ids of the editors may be those of the others.
int CvenVCAM::handle_event(EventMessage& event)
{
    // Until find_parts has succeeded there is no list, and events pass by untouched.
    if (!list_ || !event.window)
        return pass_on;
    // Answered before the routing, whichever part asks. The names come in the order of definition,
    // hidden columns included.
    if (auto* names = event.record<std::vector<std::string>>();
        names && event.is_command(header_code::field_names))
    {
        names->clear();
        for (const GridColumn& each : columns_)
            names->push_back(each.name);
        return handled;
    }
    window::HandlerRunning running{window()};
    if (event.window == header_)
        return event.message == message::command ? handle_header_command(event) : handle_header_event(event);
    if (event.window == list_->window())
        return handle_list_event(event);
    // A negative column means that the window is not one of the editors.
    if (int column = editors_.column_of(event.window); column >= 0)
        return editors_.handle_event(column, event);
    if (event.id == grid_part::export_button && event.message == message::value) {
        if (export_grid(*this) < 0)
            forms::show_last_error(window());
        return handled;
    }
    return pass_on;
}

// Takes the event by value, so the caller's keeps its own id. A command also carries the id packed
// in wparam, so both places are rewritten. Without a parent or a living window the answer is
// `handled`, which stops the callers from going on.
int CvenVCAM::pass_to_window(EventMessage event)
{
    if (event.message == message::command)
        event.wparam = forms::command_event(event.code(), id).wparam;
    event.id = id;
    return parent && window().is_alive() ? parent->handle_event(event) : handled;
}

int CvenVCAM::handle_header_event(EventMessage& event)
{
    std::vector<int>* positions = event.record<std::vector<int>>();
    if (event.message != message::value)
        return pass_on;
    if (event.code() == header_code::sort)
        return sort_by_heading(event.lparam);
    if (positions && event.code() == header_code::choose_order)
        return choose_order(*positions);
    if (event.code() == header_code::get_sort_list || event.code() == header_code::set_sort_list)
        return header_->send(event);
    // A record of neither kind changes nothing, yet the event still counts as handled.
    if (positions && event.code() == header_code::sort_by_list)
        sort(*positions);
    else if (auto* request = event.record<FilterRequest>())
        filter(*request);
    return handled;
}

int CvenVCAM::handle_header_command(EventMessage& event)
{
    switch (event.code()) {
    case header_code::layout_changed:
        list_->invalidate();
        // The scroll bar and the editors are put in line with the new widths before the window
        // hears of the change.
        follow_headings();
        notify(notification::widths_changed, 1);
        return handled;
    case header_code::columns_shown:
        load_editors();
        return handled;
    case header_code::wanted_width:
        // The header numbers columns from 1, positions start at 0.
        return column_content_width(Position{event.lparam - 1});
    case header_code::auto_scroll:
        list_->window().send(message::horizontal_scroll, event.lparam);
        return handled;
    case header_code::custom_item:
        break;
    default:
        return pass_on;
    }
    // The high word holds the column from 1 and the low word the menu item: 0x00030001 means
    // position 2 and item 1, the incremental search.
    Position position{(event.lparam >> 16) - 1};
    switch (static_cast<MenuItem>(event.lparam & 0xFFFF)) {
    case MenuItem::find:
        find_text(*this, position);
        return handled;
    case MenuItem::incremental_search:
        start_incremental_search(*this);
        return handled;
    case MenuItem::replace:
        replace_in_column(*this, position);
        return handled;
    case MenuItem::totals:
        show_totals(*this, position);
        return handled;
    }
    return pass_to_window(event); // one that the window has added
}

int CvenVCAM::handle_list_event(EventMessage& event)
{
    if (message::is_mouse_button(event.message))
        return handle_button(event);
    switch (event.message) {
    case message::command:
        return handle_list_command(event);
    case message::draw_item:
        if (auto* item = event.record<forms::DrawItem>())
            paint_row(*item);
        return handled;
    case message::value:
        activate_row(current_row());
        return handled;
    case message::measure_item:
        // The record itself is changed from the view row to the row that the window knows, so the
        // window can measure it without knowing the order of the view.
        if (auto* item = event.record<forms::MeasureItem>();
            item && (item->row = lines_.reported(ViewRow{item->row})) < 0)
            return handled; // the appending line of a list in another order
        return pass_to_window(event);
    case message::horizontal_scroll:
        scroll_to(list_->window().bar(Axis::horizontal).position);
        // The list still has its own work to do with the message.
        return pass_on;
    case message::mouse_move:
        return handle_pointer_move(event);
    case message::mouse_leave:
        set_hot({});
        return pass_on;
    case message::key_down:
        return handle_list_key(event);
    default:
        return pass_to_window(event);
    }
}

int CvenVCAM::handle_list_command(EventMessage& event)
{
    if (event.code() == notification::selection_changed) {
        // When the selection is emptied during editing, the row selected last is highlighted
        // again, or the current row if no row is selected. The selection is read again afterwards,
        // so `chosen` sees the result.
        if (list_->get_selection() < 0 && is_editing()) // there is always a row to edit
            highlight(list_->selected_rows()->empty() ? current_row()
                                                      : ViewRow{list_->selected_rows()->back()},
                      forms::select_mode::add);
        ViewRow chosen{list_->get_selection()};
        // The new current row is stored before the old one is invalidated and before load_editors
        // and report_current run, since those work from the current row.
        invalidate_row(std::exchange(lines_.current, chosen));
        load_editors();
        report_current();
    } else if (int* width = event.record<int>(); width && event.code() == notification::fixed_width) {
        *width = headings().fixed_width();
    } else if (auto* tip = event.record<forms::TipRequest>()) {
        fill_tip(*tip);
    } else if (event.code() == notification::sideways_switched && header()) {
        header()->set_scrolling(event.lparam != 0);
        header()->relayout();
        // Without sideways scrolling the columns have to share the width there is, so the header
        // is told to make them proportional after its new layout.
        if (event.lparam == 0)
            header()->run_command(header_command::proportional_widths);
    } else {
        return pass_to_window(event);
    }
    return handled;
}

int CvenVCAM::handle_list_key(EventMessage& event)
{
    if (options_.cell_cursor && (event.wparam == key::left || event.wparam == key::right)) {
        step_column(event.wparam == key::left ? -1 : 1);
        return handled;
    }
    // The window has the first say on each key; only what it leaves unhandled inserts, deletes or
    // searches here. The arrows of the cell cursor are taken before it is asked.
    if (pass_to_window(event) == handled)
        return handled;
    if (event.wparam == key::insert)
        insert_row(current_row());
    else if (event.wparam == key::del)
        delete_rows();
    else
        find_by_first_letter(*this, event.wparam);
    return pass_on;
}

// The cursor never enters the first column, which holds the headings of the rows.
void CvenVCAM::step_column(int step)
{
    int wanted = current_column_ + step;
    // Stops at both ends: with 5 columns, a step right from 4 stays at 4, and a step left from 1
    // stays at 1.
    set_current_column(step < 0 ? std::max(wanted, 1) : std::min<int>(wanted, std::ssize(columns_) - 1));
    reveal(headings().position_of(current_column_));
    // The number sent is a column, not a row, and it is sent even when the cursor was already at
    // the end.
    report_event(row_event::column_changed, current_column_);
}

} // namespace grid
