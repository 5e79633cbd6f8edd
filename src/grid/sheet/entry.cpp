#include "grid/sheet/entry.hpp"

#include "core/text/text.hpp"
#include "forms/form.hpp"
#include "grid/protocol.hpp"
#include "grid/sheet/cell_editors.hpp"
#include "grid/sheet/sheet.hpp"

namespace grid {

using core::is_one_of;

namespace {

// Those that press a button and have no meaning in a cell.
bool is_function_key_for_the_form(int pressed)
{
    return pressed >= key::function(1) && pressed <= key::function(8) &&
           !is_one_of(pressed, key::function(2), key::function(4));
}

} // namespace

int SheetEntry::position() const
{
    return is_open() ? sheet_.columns().find_key(cell_->column.key) : -1;
}

bool SheetEntry::begin(int row, int position, std::optional<Point> click)
{
    const SheetViewport& view = sheet_.view();
    if (sheet_.is_editable() && view.has_row(row)) {
        if (row - view.first_row() == view.whole_rows()) // it is cut off, or the next after the last in view
            sheet_.scroll_to_row(view.first_row() + 1);
        sheet_.show_row(row);
    }
    const std::vector<SheetColumn>& columns = sheet_.columns().all;
    if (!sheet_.is_editable() || !view.has_row(row) || !sheet_.columns().has(position) ||
        !columns[position].editable)
    {
        Csheet::beep();
        return false;
    }
    int x_before = columns[position].x;
    sheet_.show_column(position);
    SheetColumn column = columns[position];
    if (click)
        click = sheet_.window().to_screen(*click + Point{column.x - x_before, 0});
    open(row, column, click);
    return true;
}

void SheetEntry::open(int row, const SheetColumn& column, std::optional<Point> click_on_screen)
{
    drop();
    std::shared_ptr<SheetRowSource> source = sheet_.row_source();
    std::shared_ptr<Window> editor = source ? source->create_editor(column) : nullptr;
    if (!editor)
        editor = create_cell_editor(sheet_.window(), column, sheet_.editor_look(row));
    if (!editor)
        return;
    editor->move(sheet_.editor_place(row, column));
    std::shared_ptr<SheetColumnSet> columns = sheet_.view().columns;
    SheetRequest request = sheet_.about_cell(Code::begin_edit, row, column);
    request.editor = *editor;
    if (sheet_.ask(request) == 0 || !sheet_.view().has_row(row) || columns != sheet_.view().columns || cell_)
        return editor->destroy();
    cell_ = {*editor, row, column};
    place_caret(*editor, click_on_screen);
    editor->procedure = [this, &own = *editor](EventMessage& event) { return handle_message(own, event); };
    editor->set_focus();
}

int SheetEntry::handle_message(Window& editor, EventMessage& event)
{
    if (!cell_ || cell_->editor.get() != &editor)
        return editor.handle(event);
    if (event.message == message::key_down && take_key(event.wparam))
        return handled;
    if (event.message == message::character && editor.rect().empty()) { // its cell has been scrolled away
        sheet_.show_column(position()); // first: the window hears of the row, and may end the entry
        sheet_.show_row(cell_->row);
    }
    // Who turns to another program comes back to the entry.
    if (event.message != message::kill_focus || editor.holds(event.other.get()) || !this_desktop().active())
        return editor.handle(event);
    editor.handle(event);
    const bool is_closed = end(Fate::kept);
    const bool leaves = !sheet_.window().holds(event.other.get());
    // What was refused keeps the user, but for a message that has just opened.
    if ((!is_closed || was_refused_) && leaves && sheet_.window().top().holds(event.other.get()))
        is_closed ? sheet_.window().set_focus() : focus();
    else if (is_closed && leaves && has_new_row() && commit_row(OnVeto::cancel))
        sheet_.show_row(sheet_.current_row());
    sheet_.invalidate();
    return handled;
}

bool SheetEntry::end(Fate fate)
{
    std::optional<Cell> cell = std::exchange(cell_, {});
    was_refused_ = false;
    if (!cell || !cell->editor)
        return true;
    SheetRequest request = sheet_.about_cell(Code::end_edit, cell->row, cell->column);
    request.editor = cell->editor;
    request.ended_by_scrolling = fate == Fate::dropped;
    const bool is_refused = sheet_.ask(request) == entry_refused;
    if (request.veto && fate == Fate::kept && cell->editor && !cell_ && sheet_.view().has_row(cell->row)) {
        cell_ = std::move(cell);
        return false;
    }
    if (cell->editor && cell->editor->holds(this_desktop().focus()))
        sheet_.window().set_focus();
    if (cell->editor)
        cell->editor->destroy();
    if (request.value_changed)
        sheet_.tell(sheet_.about_cell(Code::value_changed, cell->row, cell->column));
    sheet_.invalidate();
    was_refused_ = is_refused;
    return true;
}

bool SheetEntry::finish()
{
    if (end(Fate::kept))
        return true;
    focus();
    return false;
}

void SheetEntry::drop()
{
    end(Fate::dropped);
}

void SheetEntry::focus() const
{
    cell_->editor->set_focus();
}

void SheetEntry::place() const
{
    if (int at = position(); at >= 0)
        cell_->editor->move(sheet_.editor_place(cell_->row, sheet_.columns().all[at]));
}

void SheetEntry::tell(int editor_notification)
{
    if (!is_open())
        return;
    SheetRequest request = sheet_.about_cell(Code::editor_notification, cell_->row, cell_->column);
    request.editor = cell_->editor;
    request.editor_notification = editor_notification;
    sheet_.ask(request);
}

bool SheetEntry::has_new_row() const
{
    return sheet_.row_source() && sheet_.row_source()->insert_pending();
}

bool SheetEntry::begin_or_insert(int row, int position, std::optional<Point> click)
{
    return sheet_.count() == 0 && sheet_.is_editable() ? insert_row(0) : begin(row, position, click);
}

bool SheetEntry::finish_row()
{
    return finish() && (!has_new_row() || commit_row(OnVeto::cancel));
}

bool SheetEntry::insert_row(int row)
{
    int before = sheet_.count();
    SheetRequest request{.code = Code::insert_row, .row = row};
    sheet_.ask(request);
    if (request.veto)
        return false;
    sheet_.follow_change(before, has_new_row() ? 1 : 0);
    new_row_ = sheet_.appends_at_end() ? sheet_.count() - 1 : row;
    begin(new_row_, sheet_.columns().first_editable());
    return true;
}

// The view stays where it is: a click that ends a new row must find the row that it points at.
bool SheetEntry::commit_row(OnVeto on_veto)
{
    SheetRequest request{.code = Code::commit_row, .row = sheet_.current_row()};
    sheet_.ask(request);
    if (request.veto && on_veto == OnVeto::cancel)
        cancel_row();
    if (request.veto || !request.row_added)
        return !request.veto;
    new_row_ = -1;
    sheet_.recount();
    if (sheet_.appends_at_end())
        sheet_.set_current_row(std::max(sheet_.count() - 1, 0));
    sheet_.tell({.code = Code::row_added, .row = request.row});
    return true;
}

void SheetEntry::cancel_row()
{
    drop();
    int before = sheet_.count();
    SheetRequest request{.code = Code::cancel_row, .row = std::exchange(new_row_, -1)};
    sheet_.ask(request);
    sheet_.follow_change(before, request.row_deleted ? -1 : 0);
    if (sheet_.count() > 0)
        sheet_.show_row(sheet_.appends_at_end() ? sheet_.count() - 1 : sheet_.current_row());
}

void SheetEntry::escape()
{
    forms::use_up_escape();
    if (has_new_row())
        return cancel_row();
    drop();
    Csheet::beep();
}

bool SheetEntry::take_key(int pressed)
{
    bool moves = is_one_of(pressed, key::up, key::down, key::page_up, key::page_down) &&
                 !has_open_list(*cell_->editor) && !forms::alt_held();
    bool changes_rows = is_one_of(pressed, key::insert, key::del) && forms::control_held();
    if (is_function_key_for_the_form(pressed)) {
        if (finish_row() && !was_refused_)
            sheet_.window().send(message::key_down, pressed);
        return true;
    }
    if (!moves && !changes_rows && !is_one_of(pressed, key::tab, key::enter, key::escape, key::function(9)))
        return false;
    if (pressed == key::escape) {
        escape();
        return true;
    }
    int row = cell_->row, column = position();
    if (!finish() || !sheet_.view().has_row(row))
        return true;
    if (pressed == key::tab || pressed == key::enter)
        go_to_next_cell(row, column, forms::shift_held() ? -1 : 1);
    else if (pressed == key::up || pressed == key::down)
        go_to_next_row(row, column, pressed == key::up ? -1 : 1);
    else if (moves)
        sheet_.move_by_key(pressed);
    else if (!finish_row())
        return true;
    else if (pressed == key::insert)
        insert_row(row);
    else if (pressed == key::del)
        sheet_.delete_row(row);
    else
        sheet_.field_calculator(row, column);
    return true;
}

void SheetEntry::go_to_next_cell(int row, int position, int step)
{
    const SheetColumnSet& columns = sheet_.columns();
    if (int next = columns.next_editable(position, step); next >= 0)
        begin(row, next);
    else
        go_to_next_row(row, step > 0 || row == 0 ? columns.first_editable() : columns.last_editable(), step);
}

// Behind the last row comes a new one. Where there is none to go to, the user stays in this one.
void SheetEntry::go_to_next_row(int row, int position, int step)
{
    if (row + step < 0)
        Csheet::beep();
    else if (commit_row(OnVeto::stay) &&
             (sheet_.view().has_row(row + step) ? begin(row + step, position) : insert_row(sheet_.count())))
        return;
    begin(row, position);
}

} // namespace grid
