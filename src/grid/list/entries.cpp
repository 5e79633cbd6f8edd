/*
 * Turns what happens in the editors of the current row into changes of the grid. A finished entry
 * goes to commit_entry, which inserts a row first if the current one has no source row, then
 * reports the cell to the window. Keys go to handle_editor_key, which walks between editors and
 * rows, inserts, deletes, or forwards the key to the list. The walk counts heading positions while
 * columns are stored by index, so each step converts between the two.
 */
#include "grid/list/grid_cells.hpp"

#include "core/text/text.hpp"
#include "forms/edit/edit.hpp"
#include "forms/form.hpp"
#include "forms/lists/list.hpp"
#include "grid/rules/shortcuts.hpp"

namespace grid {

namespace {

// Home and End count only with Control held; alone they are not among the grid's keys and go to
// the parent.
bool moves_the_row(int pressed)
{
    return core::is_one_of(pressed, key::up, key::down, key::page_up, key::page_down) ||
           (forms::control_held() && core::is_one_of(pressed, key::home, key::end));
}

} // namespace

int CvenVCAM::handle_editor_event(int index, EventMessage& event)
{
    switch (event.message) {
    case message::value:
        return commit_entry(index, event);
    case message::key_down:
        return handle_editor_key(index, event);
    case message::lookup_request:
        // The lookup keeps the id of the editor, whereas a suggestion request goes out under the
        // id of the grid.
        return parent ? parent->handle_event(event) : handled;
    case message::suggestion_request:
        return pass_to_window(event);
    case message::set_focus:
        reveal(headings().position_of(index));
        // The negated id serves as the event number: focus in editor 105 is reported as -105.
        if (options_.reports_editor_focus)
            report_row(-event.id, current_row_);
        return pass_on;
    default:
        return pass_on;
    }
}

// With `pass_on` the key that ended the entry goes on to do its own work.
int CvenVCAM::commit_entry(int index, const EventMessage& event)
{
    if (!editing_)
        return pass_on;
    // A copy, so that it stays valid even if columns_ is rebuilt while insert_row or report_cell
    // runs.
    GridColumn edited = column(index);
    std::string text = edited.editor_kind == EditorKind::choice ? std::to_string(event.lparam)
                                                                : core::str_trim(event.text());
    std::optional<core::Cvar> typed;
    if (auto* field = dynamic_cast<forms::CvenE*>(forms::control_of(edited.editor.get())))
        typed = field->value();

    // A row without a source is not yet a record. The new one must get the next source number:
    // with 5 rows it is source row 5, and the count must then be 6, otherwise the entry is dropped
    // and the editors are loaded again.
    if (!view_.source(current_row_)) {
        SourceRow added{count()};
        current_row_ = ViewRow{view_.rows()};
        if (insert_row(current_row_) != 0 || count() != added.value + 1) {
            load_editors();
            return handled;
        }
        // The view may put the new record elsewhere, so it is looked up by source row; -1 means
        // that the view does not show it.
        current_row_ = view_.view(added).value_or(ViewRow{-1});
    }
    if (typed && text.size() == 1) {
        GridCells cells{*this};
        text = expand_shortcut(cells, current_row_, {.field = edited.field, .name = edited.name}, text);
    }
    std::optional<SourceRow> row = view_.source(current_row_);
    int answer = row ? report_cell(*row, edited.field, text, typed ? &*typed : nullptr) : entry_refused;
    select(current_row_.value);

    // A refusal returns the focus to the same editor. An answer above `pass_on` is the id of a
    // control to focus, looked for in the grid first and then in its window, which the report may
    // have closed.
    if (answer == entry_refused && edited.editor)
        edited.editor->set_focus();
    else if (answer > pass_on && window().is_alive())
        (find_by_id(answer) ? static_cast<Cveni*>(this) : get_window())->focus_child(answer);
    else
        return pass_on;
    return handled;
}

int CvenVCAM::handle_editor_key(int index, EventMessage& event)
{
    int pressed = event.wparam;
    bool with_control = forms::control_held();
    bool is_own = pressed == key::enter || pressed == key::function(9) || moves_the_row(pressed) ||
                  (with_control && core::is_one_of(pressed, key::insert, key::del));
    // Control+Enter is offered to the parent first and steps to another editor only if the parent
    // leaves it unhandled.
    if (!is_own || (pressed == key::enter && with_control)) {
        int answer = parent ? parent->handle_event(event) : handled;
        if (!is_own || answer == handled)
            return answer;
    }
    if (pressed == key::enter)
        step_editor(headings().position_of(index), forms::shift_held() ? -1 : 1);
    else if (pressed == key::function(9))
        field_calculator(headings().position_of(index));
    else if (pressed == key::insert)
        insert_row(current_row_);
    else if (pressed == key::del)
        delete_rows();
    else
        list_->window().send(message::key_down, pressed);
    return handled;
}

// Past the last editor comes the next row, and past the last row a new one.
void CvenVCAM::step_editor(Position from, int step)
{
    if (focus_editor_from(from + step, step))
        return;
    ViewRow next = current_row_ + step;
    // Only a forward step inserts. Stepping back from row 0 gives -1, which has no source, so the
    // focus stays where it is; so it does when the new row is refused.
    if (step > 0 && next.value == view_.rows())
        insert_row(next);
    if (!view_.source(next))
        return;
    move_to(next);
    focus_editor_from(Position{step > 0 ? 0 : headings().count() - 1}, step);
}

bool CvenVCAM::focus_editor_from(Position position, int step)
{
    // Goes by position, so the walk follows the headings as they are arranged now, skipping
    // columns whose editor is missing, hidden or disabled.
    for (; headings().has(position); position = position + step) {
        const GridColumn& candidate = column_at(position);
        if (candidate.takes_entries() && candidate.editor && candidate.editor->is_shown() &&
            candidate.editor->is_enabled())
        {
            reveal(position);
            focus_column_editor(index_at(position));
            return true;
        }
    }
    return false;
}

} // namespace grid
