#include "grid/sheet/sheet.hpp"

#include "core/text/text.hpp"
#include "grid/sheet/cell_editors.hpp"

#include <algorithm>

namespace grid {

using core::is_one_of;

void Csheet::on_key_down(EventMessage& event)
{
    namespace scroll = forms::scroll;
    int pressed = event.wparam, row = current_row_;
    if (edit_ && edit_->editor) // its entry was refused
        return edit_->editor->set_focus();
    if (forms::control_held() && (pressed == key::tab || (pressed == key::enter && editable_)) && tab_strip_)
        return show_next_tab();
    if (is_one_of(pressed, key::up, key::down, key::page_up, key::page_down, key::home, key::end))
        return key_move(pressed);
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
        return escape();
    case key::function(2):
        scroll_columns(scroll::to_start);
        edit_or_insert(row, columns_->first_editable());
        return;
    case key::insert:
        if (editable_ && finish_row())
            insert_row(row);
        return;
    case key::del:
        if ((editable_ || deletes_always_) && finish_row())
            delete_row(row);
        return;
    default:
        tell_parent(event);
    }
}

void Csheet::key_move(int pressed)
{
    int row = current_row_;
    if (!finish_row() || rows_ == 0)
        return;
    int first = first_row_, last = rows_ - 1;
    if (pressed == key::up || pressed == key::down)
        row += pressed == key::up ? -1 : 1;
    else if (pressed == key::page_up || pressed == key::page_down)
        row = first += pressed == key::page_up ? -whole_rows() : std::min(whole_rows(), last - first);
    else
        row = pressed == key::home ? 0 : last;
    row = std::clamp(row, 0, last);
    first = std::clamp(first, row - whole_rows() + 1, row);
    if (first != first_row_)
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

void Csheet::escape()
{
    if (insert_pending())
        return cancel_row();
    if (!edit_)
        return clear_selection();
    end_edit(Entry::drop);
    beep();
}

bool Csheet::on_editor_key(int pressed)
{
    bool moves = is_one_of(pressed, key::up, key::down, key::page_up, key::page_down) &&
                 !has_open_list(*edit_->editor) && !forms::alt_held();
    bool changes_rows = is_one_of(pressed, key::insert, key::del) && forms::control_held();
    if (!moves && !changes_rows && !is_one_of(pressed, key::tab, key::enter, key::escape, key::function(9)))
        return false;
    if (pressed == key::escape) {
        escape();
        return true;
    }
    int row = edit_->row, position = columns_->find_key(edit_->column.key);
    if (!finish_entry() || !has_row(row))
        return true;
    if (pressed == key::tab || pressed == key::enter)
        edit_next_cell(row, position, forms::shift_held() ? -1 : 1);
    else if (pressed == key::up || pressed == key::down)
        edit_next_row(row, position, pressed == key::up ? -1 : 1);
    else if (moves)
        key_move(pressed);
    else if (!finish_row())
        return true;
    else if (pressed == key::insert)
        insert_row(row);
    else if (pressed == key::del)
        delete_row(row);
    else
        field_calculator(row, position);
    return true;
}

void Csheet::edit_next_cell(int row, int position, int step)
{
    if (int next = columns_->next_editable(position, step); next >= 0)
        begin_edit(row, next);
    else
        edit_next_row(row, step > 0 || row == 0 ? columns_->first_editable() : columns_->last_editable(),
                      step);
}

// Behind the last row comes a new one. Where there is none to go to, the user stays in this one.
void Csheet::edit_next_row(int row, int position, int step)
{
    if (row + step < 0)
        beep();
    else if (commit_row(OnVeto::stay) &&
             (has_row(row + step) ? begin_edit(row + step, position) : insert_row(rows_)))
        return;
    begin_edit(row, position);
}

} // namespace grid
