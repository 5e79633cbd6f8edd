#include "grid/sheet/sheet.hpp"

#include "grid/protocol.hpp"

#include <algorithm>

namespace grid {

void Csheet::on_key_down(EventMessage& event)
{
    auto move_to = [this](int row, int first) {
        if (rows_ == 0)
            return;
        row = std::clamp(row, 0, rows_ - 1);
        scroll_to_row(std::clamp(first, row - whole_rows() + 1, row));
        set_current_row(row);
    };
    switch (event.wparam) {
    case key::up:
        return move_to(current_row_ - 1, first_row_);
    case key::down:
        return move_to(current_row_ + 1, first_row_);
    case key::page_up:
        return move_to(first_row_ - whole_rows(), first_row_ - whole_rows());
    case key::page_down:
        return move_to(first_row_ + whole_rows(), first_row_ + whole_rows());
    case key::home:
        return move_to(0, 0);
    case key::end:
        return move_to(rows_ - 1, first_row_);
    case key::left:
        return scroll_columns(forms::scroll::line_back);
    case key::right:
        return scroll_columns(forms::scroll::line_forward);
    case key::enter:
        return tell_key(editable_ ? key::tab : key::enter);
    case key::space:
        return tell_key(key::space);
    case key::function(2):
        begin_edit(current_row_, typed_column(-1, 1));
        return;
    case key::insert:
        if (editable_)
            insert_row();
        return;
    case key::escape:
        tell_key(key::escape);
        return clear_selection();
    case key::del:
        if (editable_ || deletes_always_)
            delete_current_row();
        return;
    default:
        tell_parent(event);
    }
}

void Csheet::tell_key(int key_code)
{
    SheetRequest request{.code = SheetRequest::Code::key,
                         .row = current_row_,
                         .key_code = key_code,
                         .control = forms::control_held(),
                         .shift = forms::shift_held()};
    ask(request);
}

void Csheet::delete_current_row()
{
    int row = current_row_, before = rows_;
    if (!has_row(row) || report_cell(row, row_event::remove) != 0)
        return;
    if (rows_ == before) // else the window has set the count itself
        --rows_;
    recount();
    if (rows_ > 0)
        show_row(std::min(row, rows_ - 1));
    SheetRequest request{.code = SheetRequest::Code::row_deleted, .row = row};
    ask(request);
}

} // namespace grid
