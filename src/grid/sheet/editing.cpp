#include "grid/sheet/sheet.hpp"

#include "grid/sheet/cell_editors.hpp"

namespace grid {

bool Csheet::edit_or_insert(int row, int position, std::optional<Point> click)
{
    return rows_ == 0 && editable_ ? insert_row(0) : begin_edit(row, position, click);
}

bool Csheet::begin_edit(int row, int position, std::optional<Point> click)
{
    if (editable_ && has_row(row)) {
        if (row - first_row_ == whole_rows()) // it is cut off, or the next after the last in view
            scroll_to_row(first_row_ + 1);
        show_row(row);
    }
    if (!editable_ || !has_row(row) || !columns_->has(position) || !columns_->all[position].editable) {
        beep();
        return false;
    }
    int x_before = columns_->all[position].x;
    bring_column_into_view(position);
    SheetColumn column = columns_->all[position];
    if (click)
        click = window().to_screen(*click + Point{column.x - x_before, 0});
    open_editor(row, column, click);
    return true;
}

void Csheet::open_editor(int row, const SheetColumn& column, std::optional<Point> click)
{
    end_edit(Entry::drop);
    std::shared_ptr<Window> editor = source_ ? source_->create_editor(column) : nullptr;
    if (!editor)
        editor = create_cell_editor(window(), column, {look_.font.value(), look_.text, row_colour(row)});
    if (!editor)
        return;
    place_editor(*editor, row, column);
    std::shared_ptr<SheetColumnSet> columns = columns_;
    SheetRequest request = about_cell(Code::begin_edit, row, column);
    request.editor = *editor;
    if (ask(request) == 0 || !has_row(row) || columns != columns_ || edit_)
        return editor->destroy();
    place_caret(*editor, click);
    editor->procedure = [this, &own = *editor](EventMessage& event) {
        return handle_editor_message(own, event);
    };
    edit_ = {*editor, row, column};
    editor->set_focus();
}

int Csheet::handle_editor_message(Window& editor, EventMessage& event)
{
    if (!edit_ || edit_->editor.get() != &editor)
        return editor.handle(event);
    if (event.message == message::key_down && on_editor_key(event.wparam))
        return handled;
    if (event.message != message::kill_focus || editor.holds(event.other.get()))
        return editor.handle(event);
    editor.handle(event);
    if (end_edit(Entry::keep) && !window().holds(event.other.get()) && insert_pending() &&
        commit_row(OnVeto::cancel))
        show_row(current_row_);
    invalidate();
    return handled;
}

bool Csheet::end_edit(Entry entry)
{
    std::optional<Edit> edit = std::exchange(edit_, {});
    if (!edit || !edit->editor)
        return true;
    SheetRequest request = about_cell(Code::end_edit, edit->row, edit->column);
    request.editor = edit->editor;
    request.ended_by_scrolling = entry == Entry::drop;
    ask(request);
    if (request.veto && entry == Entry::keep && edit->editor && !edit_ && has_row(edit->row)) {
        edit->refused = true;
        edit_ = std::move(edit);
        return false;
    }
    if (edit->editor && edit->editor->holds(this_desktop().focus()))
        window().set_focus();
    if (edit->editor)
        edit->editor->destroy();
    if (request.value_changed)
        tell(about_cell(Code::value_changed, edit->row, edit->column));
    window().invalidate();
    return true;
}

bool Csheet::finish_entry()
{
    if (end_edit(Entry::keep))
        return true;
    edit_->editor->set_focus();
    return false;
}

bool Csheet::finish_row()
{
    return finish_entry() && (!insert_pending() || commit_row(OnVeto::cancel));
}

bool Csheet::take_focus()
{
    if (!finish_row())
        return false;
    window().set_focus();
    return true;
}

void Csheet::commit_pending()
{
    finish_row();
}

bool Csheet::insert_row(int row)
{
    int before = rows_;
    SheetRequest request{.code = Code::insert_row, .row = row};
    ask(request);
    if (request.veto)
        return false;
    if (insert_pending() && rows_ == before && rows_ < INT32_MAX) // else the window has set the count itself
        ++rows_;
    recount();
    begin_edit(source_ && source_->appends_at_end() ? rows_ - 1 : row, columns_->first_editable());
    return true;
}

// The view stays where it is: a click that ends a new row must find the row that it points at.
bool Csheet::commit_row(OnVeto on_veto)
{
    SheetRequest request{.code = Code::commit_row, .row = current_row_};
    ask(request);
    if (request.veto && on_veto == OnVeto::cancel)
        cancel_row();
    if (request.veto || !request.row_added)
        return !request.veto;
    recount();
    set_current_row(std::max(rows_ - 1, 0));
    tell({.code = Code::row_added, .row = request.row});
    return true;
}

void Csheet::cancel_row()
{
    end_edit(Entry::drop);
    tell({.code = Code::cancel_row, .row = current_row_});
    recount();
    if (source_ && source_->appends_at_end() && rows_ > 0)
        show_row(rows_ - 1);
}

void Csheet::delete_row(int row)
{
    if (!has_row(row))
        return;
    int before = rows_;
    SheetRequest request{.code = Code::delete_row, .row = row};
    ask(request);
    if (!request.row_deleted)
        return;
    if (rows_ == before) // else the window has set the count itself
        --rows_;
    recount();
    if (rows_ > 0)
        show_row(std::clamp(request.row, 0, rows_ - 1));
    tell({.code = Code::row_deleted, .row = row});
}

} // namespace grid
