/*
 * Turns key presses into moves of the current row, sideways scrolling, edits and messages to the
 * parent. An open entry comes first and simply gets the focus back. Moving, inserting and deleting
 * begin with finish_row(), and nothing happens when that refuses.
 */
#include "grid/sheet/sheet.hpp"

#include "core/text/text.hpp"

#include <algorithm>

namespace grid {

using core::is_one_of;

void Csheet::on_key_down(EventMessage& event)
{
    namespace scroll = forms::scroll;
    int pressed = event.wparam, row = current_row_;
    if (entry_.is_open()) // it was refused
        return entry_.focus();
    // Control with Enter changes the tab only in an editable sheet; otherwise it goes on to the
    // switch below and is told as a plain Enter with the control flag set.
    if (forms::control_held() && (pressed == key::tab || (pressed == key::enter && editable_)) &&
        bars_.have_tabs())
        return show_next_tab();
    if (is_one_of(pressed, key::up, key::down, key::page_up, key::page_down, key::home, key::end))
        return move_by_key(pressed);
    switch (pressed) {
    case key::left:
        return scroll_columns(forms::control_held() ? scroll::page_back : scroll::line_back);
    case key::right:
        return scroll_columns(forms::control_held() ? scroll::page_forward : scroll::line_forward);
    case key::enter:
        return tell_key(editable_ ? key::tab : key::enter);
    case key::space:
        return tell_key(key::space);
    case key::escape:
        tell_key(key::escape);
        return entry_.has_new_row() ? entry_.escape() : clear_selection();
    case key::function(2):
        scroll_columns(scroll::to_start);
        entry_.begin_or_insert(row, columns().first_editable());
        return;
    case key::insert:
        if (editable_ && entry_.finish_row())
            entry_.insert_row(row);
        return;
    case key::del:
        if ((!editable_ && !deletes_always_) || !entry_.finish_row() || !view_.has_row(row))
            return;
        // Without a selection and with row headers the current row goes at once. Otherwise the
        // first press only selects it, and a second one finds it selected and deletes it.
        if (is_selected(row) || (selection_.empty() && view_.has_row_header))
            return delete_row(row);
        return select_range(row, row); // the user has not seen yet which one would go
    default:
        tell_parent(event);
    }
}

void Csheet::move_by_key(int pressed)
{
    int row = current_row_;
    if (!entry_.finish_row() || count() == 0)
        return;
    // Read after finish_row(), which may have changed the count.
    int first = first_row(), last = count() - 1;
    if (pressed == key::up || pressed == key::down)
        row += pressed == key::up ? -1 : 1;
    else if (pressed == key::page_up || pressed == key::page_down)
        row = first +=
            pressed == key::page_up ? -view_.whole_rows() : std::min(view_.whole_rows(), last - first);
    else
        row = pressed == key::home ? 0 : last;
    row = std::clamp(row, 0, last);
    // Scrolls just far enough to show the row: with 20 whole rows from 10, stepping down to row 30
    // gives a top row of 11. The bounds are in order only while whole_rows() is at least 1.
    first = std::clamp(first, row - view_.whole_rows() + 1, row);
    if (first != first_row())
        scroll_to_row(first);
    set_current_row(row);
}

void Csheet::tell_key(int key_code)
{
    tell({.code = Code::key,
          .row = current_row_,
          .key_code = key_code,
          .control = forms::control_held(),
          .shift = forms::shift_held()});
}

} // namespace grid
