#include "grid/list/grid.hpp"

#include "forms/container.hpp"
#include "forms/lists/list.hpp"

namespace grid {

namespace {

constexpr int incremental_search_item = 1;

} // namespace

void CvenVCAM::set_editing(bool editing)
{
    if (editing == is_editing())
        return;
    window::HandlerRunning running{window()};
    if (!editing && editors_.have_focus())
        list_->window().set_focus(); // while the entry in it can still be reported
    editors_.switch_on(editing);
    show_strip();
    if (editing)
        select(current_row().value);
}

void CvenVCAM::show_strip()
{
    bool shown = is_editing() && editors_.are_defined();
    content->collapse_child(&editors_.strip().window(), !shown);
    if (options_.outside_header_id == 0 && header())
        header()->enable_menu_item(incremental_search_item, is_editing());
    editors_.place();
}

void CvenVCAM::load_editors()
{
    if (!is_editing())
        return;
    if (!current_row().is_among(lines_.count()))
        lines_.current = ViewRow{0};
    editors_.load();
    if (list_->selected_rows()->empty() && lines_.count() > 0)
        list_->select(current_row().value);
}

int CvenVCAM::set_editor_shown(FieldId field, bool shown)
{
    int index = column_of_field(field);
    if (index < 0)
        return 1;
    editors_.show(index, shown);
    return 0;
}

bool CvenVCAM::editor_shown(FieldId field) const
{
    int index = column_of_field(field);
    return is_editing() && (index < 0 || editors_.is_shown(index));
}

void CvenVCAM::set_row_editor(int editor_id, Link link)
{
    if (editor_id == 0)
        return;
    editors_.frame_column(link == Link::linked ? editor_id - id - 1 : -1);
    invalidate_row(current_row());
}

} // namespace grid
