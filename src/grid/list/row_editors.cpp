#include "grid/list/row_editors.hpp"

#include "core/text/text.hpp"
#include "forms/container.hpp"
#include "forms/edit/edit.hpp"
#include "forms/form.hpp"
#include "grid/list/commands.hpp"
#include "grid/list/grid_cells.hpp"
#include "grid/rules/shortcuts.hpp"

namespace grid {

namespace {

// With Alt the arrows open a list of choices.
bool moves_the_row(int pressed)
{
    return (core::is_one_of(pressed, key::up, key::down) && !forms::alt_held()) ||
           core::is_one_of(pressed, key::page_up, key::page_down) ||
           (forms::control_held() && core::is_one_of(pressed, key::home, key::end));
}

} // namespace

void RowEditors::define(std::vector<ColumnEditor> editors, std::string_view items)
{
    editors_.clear(); // those that go report to nobody
    framed_column_ = -1;
    strip_->rebuild("0 " + std::string{items});
    editors_ = std::move(editors);
    for (const std::unique_ptr<Cveni>& editor : strip_->children)
        editors_[editor->id - grid_.id - 1].window = editor->window();
}

bool RowEditors::are_defined() const
{
    return !strip_->children.empty();
}

void RowEditors::switch_on(bool on)
{
    are_on_ = on;
    framed_column_ = -1;
}

bool RowEditors::have_focus() const
{
    return strip_->window().holds(this_desktop().focus());
}

int RowEditors::column_of(const WindowRef& editor) const
{
    auto found = std::ranges::find(editors_, editor, &ColumnEditor::window);
    return found == editors_.end() ? -1 : static_cast<int>(found - editors_.begin());
}

void RowEditors::show(int column, bool shown)
{
    if (has(column))
        editors_[column].shown = shown;
    place();
}

// One that is scrolled under the frozen columns waits outside, where Tab still finds it.
void RowEditors::place()
{
    constexpr int gap = 2, outside = -10000;
    const Headings& headings = grid_.headings();
    for (int column = 0; has(column); ++column) {
        Cveni* editor = forms::control_of(editors_[column].window.get());
        if (!editor)
            continue;
        Position position = headings.position_of(column);
        Span span = headings.visible(position);
        if (span.width() <= 2 * gap)
            span = {outside, outside + headings[position].span.width()};
        editor->x = span.left + gap;
        editor->w = std::max(span.width() - 2 * gap, 0);
        Rect place = Rect::at({editor->x, editor->y}, {editor->w, editor->h});
        bool shown = are_on_ && editors_[column].shown && editor->w > 0;
        if (place == editor->window().rect() && shown == editor->window().is_shown())
            continue;
        editor->window().move(place);
        if (!shown && editor->window().holds(this_desktop().focus()))
            grid_.owner().window().set_focus(); // it would be lost with the column
        editor->window().show(shown);
        strip_->invalidate();
    }
}

void RowEditors::load()
{
    for (int column = 0; has(column); ++column)
        load(column);
}

void RowEditors::load(int column)
{
    WindowRef editor = editors_[column].window;
    EditorKind kind = editors_[column].kind;
    forms::CellRequest request;
    if (!editor || kind == EditorKind::separator)
        return;
    const bool is_record = grid_.ask_for_cell({column, grid_.current_row()}, request);
    if (!editor)
        return;

    std::string whole = request.value.format();
    std::string text{before_icon(whole)};
    if (kind == EditorKind::choice) {
        const bool is_unset = is_record && ValueList::has_nothing(request.value);
        editor->send(message::set_value, is_unset ? -1 : request.value.to_int());
    } else if (kind == EditorKind::field) {
        window::window_set_text(editor, text);
    } else {
        editor->set_text(text.empty() && kind == EditorKind::captioned_button ? editor_button_caption()
                                                                              : text);
        if (text.size() < whole.size())
            editor->send(message::set_image, 0, 0, whole.substr(text.size() + 1));
    }
}

void RowEditors::focus(int column) const
{
    if (WindowRef editor = has(column) ? editors_[column].window : WindowRef{}; editor && editor->is_shown())
        editor->set_focus();
}

bool RowEditors::finish()
{
    if (!have_focus())
        return forms::end_focused_entry();
    was_refused_ = false;
    forms::commit_focused_edit();
    return !was_refused_;
}

int RowEditors::handle_event(int column, EventMessage& event)
{
    switch (event.message) {
    case message::value:
        return commit(column, event);
    case message::key_down:
        return handle_key(column, event);
    case message::lookup_request:
        return grid_.parent ? grid_.parent->handle_event(event) : handled;
    case message::suggestion_request:
        return grid_.pass_to_window(event);
    case message::set_focus:
        grid_.reveal(grid_.headings().position_of(column));
        if (grid_.options().reports_editor_focus)
            grid_.report_row(-event.id, grid_.current_row());
        return pass_on;
    default:
        return pass_on;
    }
}

// With `pass_on` the key that ended the entry goes on to do its own work.
int RowEditors::commit(int column, const EventMessage& event)
{
    if (!are_on_)
        return pass_on;
    GridColumn edited = grid_.column(column);
    WindowRef editor = editors_[column].window;
    std::string text = editors_[column].kind == EditorKind::choice ? std::to_string(event.lparam)
                                                                   : core::str_trim(event.text());
    std::optional<core::Cvar> typed;
    if (auto* field = dynamic_cast<forms::CvenE*>(forms::control_of(editor.get())))
        typed = field->value();

    if (!grid_.view().source(grid_.current_row()) && !grid_.append_row()) {
        grid_.load_editors();
        return handled;
    }
    ViewRow current = grid_.current_row();
    if (typed && text.size() == 1) {
        GridCells cells{grid_};
        text = expand_shortcut(cells, current, {.field = edited.field, .name = edited.name}, text);
    }
    std::optional<SourceRow> row = grid_.view().source(current);
    int answer = row ? grid_.report_cell(*row, edited.field, text, typed ? &*typed : nullptr) : entry_refused;
    was_refused_ = answer == entry_refused;
    grid_.select(grid_.current_row().value);

    if (was_refused_ && editor)
        grid_.focus_child(event.id);
    else if (answer > pass_on && grid_.window().is_alive())
        (grid_.find_by_id(answer) ? static_cast<Cveni*>(&grid_) : grid_.get_window())->focus_child(answer);
    else
        return pass_on;
    return handled;
}

int RowEditors::handle_key(int column, EventMessage& event)
{
    int pressed = event.wparam;
    bool with_control = forms::control_held();
    bool is_own = pressed == key::enter || pressed == key::function(9) || moves_the_row(pressed) ||
                  (with_control && core::is_one_of(pressed, key::insert, key::del));
    if (!is_own || (pressed == key::enter && with_control)) {
        int answer = grid_.parent ? grid_.parent->handle_event(event) : handled;
        if (!is_own || answer == handled)
            return answer;
    }
    if (pressed == key::enter)
        step(grid_.headings().position_of(column), forms::shift_held() ? -1 : 1);
    else if (pressed == key::function(9))
        field_calculator(grid_, grid_.headings().position_of(column));
    else if (pressed == key::insert)
        grid_.insert_row(grid_.current_row());
    else if (pressed == key::del)
        grid_.delete_rows();
    else
        grid_.owner().window().send(message::key_down, pressed);
    return handled;
}

// Past the last editor comes the next row, and past the last row a new one.
void RowEditors::step(Position from, int step)
{
    if (focus_from(from + step, step))
        return;
    ViewRow next = grid_.current_row() + step;
    if (step > 0 && next.value == grid_.view().rows())
        grid_.insert_row(next);
    if (!grid_.view().source(next))
        return;
    grid_.move_to(next);
    focus_from(Position{step > 0 ? 0 : grid_.headings().count() - 1}, step);
}

bool RowEditors::focus_from(Position position, int step)
{
    const Headings& headings = grid_.headings();
    for (; headings.has(position); position = position + step) {
        int column = headings.index_at(position);
        if (has(column) && editors_[column].takes_entries() && editors_[column].window &&
            editors_[column].window->is_shown() && editors_[column].window->is_enabled())
        {
            grid_.reveal(position);
            focus(column);
            return true;
        }
    }
    return false;
}

} // namespace grid
