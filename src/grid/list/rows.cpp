#include "grid/list/grid.hpp"

#include "core/temporarily.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "forms/lists/list.hpp"

#include <algorithm>

namespace grid {

Cveni& CvenVCAM::owner()
{
    return *list_;
}

int CvenVCAM::select(int row, int mode)
{
    window::HandlerRunning running{window()};
    invalidate_row(std::exchange(lines_.current, ViewRow{row}));
    if (row >= 0)
        list_->select(row, mode);
    load_editors();
    return 0;
}

void CvenVCAM::move_to(ViewRow row)
{
    window::HandlerRunning running{window()};
    select(row.value);
    report_row(row_event::became_current, current_row());
}

int CvenVCAM::get_selection()
{
    return lines_.reported(ViewRow{list_->get_selection()});
}

int CvenVCAM::set_count(int count, int row, int flags)
{
    if (changing_rows_) {
        announced_ = {count, row, flags};
        return 0;
    }
    window::HandlerRunning running{window()};
    if (flags == 0)
        selected_cells_.clear();
    lines_.set_source_rows(count);
    can_reverse_ = false;
    if (CvenH* own = header())
        own->set_sort_column(0);

    bool needs_a_row = row < 0 && is_editing();
    show_lines(needs_a_row ? 0 : row, flags);
    if (needs_a_row)
        report_row(row_event::became_current, current_row());
    return 0;
}

void CvenVCAM::show_lines(int row, int flags)
{
    row = std::min(row, lines_.count() - 1);
    list_->set_count(lines_.count(), row, flags);
    list_->invalidate();
    set_companion(-1, 0);
    select(row);
}

// Where the user looks, without scrolling.
void CvenVCAM::highlight(ViewRow row, int mode)
{
    const int top = list_->box().row_at(0);
    list_->select(row.value, mode);
    list_->box().set_top_row(top);
}

void CvenVCAM::set_current_column(int index)
{
    current_column_ = index;
    invalidate_row(current_row());
}

int CvenVCAM::select_previous(bool tell)
{
    return after_step(list_->select_previous(), tell);
}

int CvenVCAM::select_next(bool tell)
{
    return after_step(list_->select_next(), tell);
}

int CvenVCAM::after_step(int result, bool tell)
{
    window::HandlerRunning running{window()};
    lines_.current = ViewRow{list_->get_selection()};
    load_editors();
    if (result == 0 && tell && options_.reports_steps)
        report_row(row_event::became_current, current_row());
    return result;
}

int CvenVCAM::refresh_item(int row, bool reselect)
{
    window::HandlerRunning running{window()};
    ViewRow shown = ViewRow{row}.is_among(view().rows()) ? ViewRow{row} : current_row();
    if (shown.is_among(lines_.count()))
        list_->refresh_item(shown.value, reselect);
    load_editors();
    return 0;
}

void CvenVCAM::show_selection()
{
    list_->show_selection();
}

// The appending line is not counted among the rows.
void CvenVCAM::set_companion(int companion, int)
{
    list_->set_companion(companion, lines_.has_appending_line() ? -1 : 0);
}

bool CvenVCAM::alternate_font()
{
    return list_->alternate_font();
}

void CvenVCAM::set_alternate_font(bool on)
{
    list_->set_alternate_font(on);
}

std::vector<ViewRow> CvenVCAM::selected_view_rows() const
{
    std::vector<ViewRow> rows;
    for (int row : *list_->selected_rows()) {
        if (view().source(ViewRow{row}))
            rows.push_back(ViewRow{row});
    }
    return rows;
}

std::vector<int>* CvenVCAM::selected_rows()
{
    selected_sources_.clear();
    for (ViewRow row : selected_view_rows())
        selected_sources_.push_back(view().source(row)->value);
    return &selected_sources_;
}

std::vector<std::pair<int, SourceRow>> CvenVCAM::cell_selection() const
{
    std::vector<std::pair<int, SourceRow>> cells;
    for (CellPlace place : selected_cells_.cells()) {
        if (std::optional<SourceRow> row = view().source(place.row))
            cells.emplace_back(place.column, *row);
    }
    return cells;
}

void CvenVCAM::use_selection_list(std::vector<int>* rows)
{
    list_->use_selection_list(rows);
}

void CvenVCAM::set_drag_zone(int column, int limit)
{
    drag_zone_ = {column, limit};
    list_->set_drag_zone(0, 0);
    follow_headings();
}

void CvenVCAM::reinsert_row(int row)
{
    list_->reinsert_row(row);
}

// A window that sets the count meanwhile has counted the change already: that waits until the view has
// followed.
int CvenVCAM::ask_to_change(int event, int source_row)
{
    core::Temporarily changing{changing_rows_, true};
    announced_.reset();
    int answer = report_event(event, source_row);
    return window().is_alive() ? answer : -1;
}

bool CvenVCAM::follow_announced_count()
{
    std::optional<Count> announced = std::exchange(announced_, {});
    if (announced)
        set_count(announced->count, announced->row, announced->flags);
    return announced.has_value();
}

int CvenVCAM::insert_row(ViewRow row)
{
    window::HandlerRunning running{window()};
    if (!lines_.has_appending_line() || !is_editing() || changing_rows_ || !row.is_among(lines_.count()))
        return -1;
    if (view().has_index() && view().source(row)) {
        forms::show_warning(
            window(), core::translate("Aviso"),
            core::translate("Solo se permite la inserción al final cuando la lista está ordenada"));
        return -1;
    }
    int answer = ask_to_change(row_event::insert, lines_.reported(row));
    if (answer == 0) {
        lines_.rows.add_row();
        can_reverse_ = false;
        selected_cells_.clear();
        show_lines(current_row().value, forms::keep_view);
    }
    follow_announced_count();
    if (answer != 0 && answer != inserted_by_window)
        return -1;
    move_to(current_row());
    return 0;
}

bool CvenVCAM::append_row()
{
    SourceRow added{count()};
    lines_.current = ViewRow{view().rows()};
    if (insert_row(current_row()) != 0 || count() != added.value + 1)
        return false;
    lines_.current = view().view(added).value_or(ViewRow{-1});
    return true;
}

int CvenVCAM::delete_rows()
{
    window::HandlerRunning running{window()};
    if (!is_editing() || changing_rows_)
        return -1;
    std::vector<ViewRow> rows = selected_view_rows();
    int result = 0;
    const int before = count();
    int remaining = before;
    for (ViewRow row : rows) {
        std::optional<SourceRow> source = view().source(row);
        if (!source || ask_to_change(row_event::remove, source->value) != 0) {
            result = -1;
            break;
        }
        lines_.rows.strike_out(row);
        lines_.current = std::min(lines_.current, row);
        if (--remaining; announced_ && announced_->count != remaining)
            break; // its rows are no longer those that were selected
    }
    if (remaining != count()) {
        lines_.rows.close_gaps();
        selected_cells_.clear();
        show_lines(current_row().value, forms::keep_view);
    }
    follow_announced_count();
    if (result == 0 || remaining != before)
        report_row(row_event::became_current, current_row());
    return result;
}

} // namespace grid
