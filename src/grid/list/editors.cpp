#include "grid/list/grid.hpp"

#include "forms/container.hpp"
#include "forms/lists/list.hpp"

namespace grid {

namespace {

constexpr int incremental_search_item = 1;

} // namespace

void CvenVCAM::set_editing(bool editing)
{
    if (editing == editing_)
        return;
    window::HandlerRunning running{window()};
    if (!editing && strip_->window().holds(this_desktop().focus()))
        list_->window().set_focus(); // while the entry in it can still be reported
    editing_ = editing;
    edited_column_ = -1;
    show_strip();
    if (editing)
        select(current_row_.value);
}

void CvenVCAM::show_strip()
{
    bool shown = editing_ && !strip_->children.empty();
    content->collapse_child(&strip_->window(), !shown);
    if (options_.outside_header_id == 0 && header())
        header()->enable_menu_item(incremental_search_item, editing_);
    place_editors();
}

int CvenVCAM::set_editor_shown(FieldId field, bool shown)
{
    int index = column_of_field(field);
    if (index < 0)
        return 1;
    columns_[index].editor_shown = shown;
    place_editors();
    return 0;
}

bool CvenVCAM::editor_shown(FieldId field) const
{
    int index = column_of_field(field);
    return editing_ && (index < 0 || columns_[index].editor_shown);
}

void CvenVCAM::set_row_editor(int editor_id, Link link)
{
    if (editor_id == 0)
        return;
    edited_column_ = link == Link::linked ? editor_id - id - 1 : -1;
    invalidate_row(current_row_);
}

void CvenVCAM::focus_column_editor(int index)
{
    if (WindowRef editor = column(index).editor; editor && editor->is_shown())
        editor->set_focus();
}

void CvenVCAM::load_editors()
{
    if (!editing_)
        return;
    if (!current_row_.is_among(lines()))
        current_row_ = ViewRow{0};
    for (int index = 0; index < std::ssize(columns_); ++index)
        load_editor(index);
    if (list_->selected_rows()->empty() && lines() > 0)
        list_->select(current_row_.value);
}

void CvenVCAM::load_editor(int index)
{
    WindowRef editor = columns_[index].editor;
    EditorKind kind = columns_[index].editor_kind;
    forms::CellRequest request;
    if (!editor || kind == EditorKind::separator)
        return;
    ask_for_cell({index, current_row_}, request);
    if (!editor)
        return;

    std::string whole = request.value.format();
    std::string text{before_icon(whole)};
    if (kind == EditorKind::choice) {
        editor->send(message::set_value, request.value.to_int());
    } else if (kind == EditorKind::field) {
        window::window_set_text(editor, text);
    } else {
        editor->set_text(text.empty() && kind == EditorKind::captioned_button ? editor_button_caption()
                                                                              : text);
        if (text.size() < whole.size())
            editor->send(message::set_image, 0, 0, whole.substr(text.size() + 1));
    }
}

// Each lies under its column. One that is scrolled under the frozen ones waits outside, where Tab still
// finds it.
void CvenVCAM::place_editors()
{
    constexpr int gap = 2, outside = -10000;
    for (int index = 0; index < std::ssize(columns_); ++index) {
        Cveni* editor = forms::control_of(columns_[index].editor.get());
        if (!editor)
            continue;
        Position position = headings().position_of(index);
        Span span = headings().visible(position);
        if (span.width() <= 2 * gap)
            span = {outside, outside + headings()[position].span.width()};
        editor->x = span.left + gap;
        editor->w = std::max(span.width() - 2 * gap, 0);
        Rect place = Rect::at({editor->x, editor->y}, {editor->w, editor->h});
        bool shown = editing_ && columns_[index].editor_shown && editor->w > 0;
        if (place == editor->window().rect() && shown == editor->window().is_shown())
            continue;
        editor->window().move(place);
        editor->window().show(shown);
        strip_->invalidate();
    }
}

} // namespace grid
