#include "grid/list/grid.hpp"

#include "forms/lists/list.hpp"
#include "grid/dialogs/record_card.hpp"

namespace grid {

int CvenVCAM::request_cell(SourceRow row, const GridColumn& column, forms::CellRequest& request)
{
    if (!row.is_among(announced_ ? announced_->count : count()) || !window().is_alive())
        return -1;
    std::string name = column.name; // the window may define other columns while it answers
    request.row = row.value;
    request.field = column.field.value;
    request.column_name = name;
    int answer = notify(notification::cell_request, 0, &request);
    request.column_name = {};
    return answer;
}

bool CvenVCAM::ask_for_cell(CellPlace place, forms::CellRequest& request)
{
    std::optional<SourceRow> row = view().source(place.row);
    if (!row || place.column < 0 || place.column >= std::ssize(columns_))
        return false;
    request.hot = place == hot_;
    return request_cell(*row, columns_[place.column], request) >= 0;
}

std::optional<core::Cvar> CvenVCAM::cell_value(Position position, ViewRow row)
{
    forms::CellRequest request;
    std::optional<SourceRow> source = view().source(row);
    if (!source || !headings().has(position) || request_cell(*source, column_at(position), request) != 0)
        return {};
    return std::move(request.value);
}

int CvenVCAM::report_cell(SourceRow row, FieldId field, std::string_view text, const core::Cvar* value)
{
    if (!row.is_among(count()))
        return entry_refused;
    can_reverse_ = false;
    forms::CellReport report{row.value, field.value, std::string{text}, value};
    return notify(notification::cell_report, 0, &report);
}

int CvenVCAM::report_event(int event, int source_row)
{
    forms::CellReport report{source_row, event};
    return notify(notification::cell_report, 0, &report);
}

void CvenVCAM::report_current()
{
    report_row(current_row().value < 0 ? row_event::none_selected : row_event::became_current, current_row());
}

void CvenVCAM::show_cells_anew()
{
    list_->invalidate();
    load_editors();
}

void CvenVCAM::activate_row(ViewRow row)
{
    if (options_.opens_card && header())
        open_record_card(*header());
    report_row(row_event::activated, row);
}

} // namespace grid
