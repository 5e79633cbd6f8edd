#include "grid/list/grid_cells.hpp"

#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"
#include "forms/lists/list.hpp"
#include "grid/dialogs/filter_form.hpp"
#include "grid/dialogs/sort_order_form.hpp"
#include "grid/rules/sorting.hpp"

namespace grid {

namespace {

int with_sign_of(int sign, int number)
{
    return sign < 0 ? -number : sign > 0 ? number : 0;
}

} // namespace

// Answers 0 when the header may mark the column.
int CvenVCAM::sort_by_heading(int signed_position)
{
    int field = column_at(Position{std::abs(signed_position) - 1}).field.value;
    if (static_cast<SortMode>(options_.sort_mode) != SortMode::by_list) {
        int answer = notify(notification::sort_request, with_sign_of(signed_position, field));
        if (answer == handled)
            show_records_anew();
        return answer;
    }

    RowView rows = view();
    if (signed_position == 0) {
        rows.restore_source_order();
        show_in_order(std::move(rows));
    } else if (can_reverse_ && signed_position == -header()->sort_column()) {
        rows.reverse();
        show_in_order(std::move(rows));
    } else {
        sort_view({signed_position});
    }
    notify(notification::sorted, 0,
           signed_position == 0 ? "" : core::int_to_text_grouped(with_sign_of(signed_position, field - id)));
    return 0;
}

void CvenVCAM::sort_rows(int signed_field)
{
    if (int index = column_of_field(FieldId{std::abs(signed_field)}); index >= 0) {
        sort_view({with_sign_of(signed_field, headings().position_of(index).value + 1)});
        can_reverse_ = false; // the header's mark may be on another column
    }
}

void CvenVCAM::sort(const std::vector<int>& signed_positions)
{
    window::HandlerRunning running{window()};
    sort_view(signed_positions);
    can_reverse_ = false;
    notify(notification::sorted);
}

void CvenVCAM::sort_view(const std::vector<int>& signed_positions)
{
    GridCells cells{*this};
    std::vector<SortColumn> columns;
    for (int number : signed_positions) {
        if (Position position{std::abs(number) - 1}; headings().has(position))
            columns.push_back(
                {cells.column(position), number < 0 ? Direction::descending : Direction::ascending});
    }
    std::optional<SortedRows> sorted = sorted_rows(cells, columns);
    can_reverse_ = sorted && sorted->complete && cells.is_current();
    if (!sorted || !cells.is_current() || columns.empty())
        return;
    show_in_order(cells.view_of(sorted->rows));
}

// The highlight keeps its place, but who is typing goes on in the same record.
void CvenVCAM::show_in_order(RowView rows)
{
    std::optional<SourceRow> before = view().source(current_row());
    lines_.rows = std::move(rows);
    list_->measure_rows();
    selected_cells_.clear();
    if (std::optional<ViewRow> row = before && editors_.have_focus() ? view().view(*before) : std::nullopt)
        select(row->value);
    else if (list_->selected_rows()->size() > 1) // the others would be records that nobody chose
        highlight(current_row(), forms::select_mode::only);
    show_cells_anew();
    if (view().source(current_row()) != before)
        report_current();
}

int CvenVCAM::choose_order(const std::vector<int>& signed_positions)
{
    bool sorts_itself = static_cast<SortMode>(options_.sort_mode) == SortMode::by_list;
    if (sorts_itself) {
        std::vector<std::string> captions;
        for (Position position : headings().positions())
            captions.push_back(headings()[position].caption);
        sort_order_.from_fields(captions, signed_positions);
    }
    if (!edit_sort_order(window(), sort_order_) || !header())
        return pass_on;
    if (sorts_itself) {
        header()->sort_by_list(sort_order_.field_order());
        return handled;
    }
    core::state_set("venVCAM", order_key(), sort_order_.text_to_save());
    EventMessage chosen{.message = order_chosen_message, .wparam = id};
    tell_parent(chosen);
    show_records_anew();
    return handled;
}

// The window has put its records into another order, and the view knows them by their places. The list does
// not scroll.
void CvenVCAM::show_records_anew()
{
    if (!header())
        return;
    const int top = list_->box().row_at(0);
    if (FilterRequest request = header()->active_filters(); is_filtered() && !request.items.empty())
        filter(request);
    else
        show_in_place();
    list_->box().set_top_row(top);
}

std::string CvenVCAM::order_key() const
{
    return core::text_printf("Orden_%s.%s", get_name(), header() ? header()->current_layout_name() : "");
}

void CvenVCAM::filter(FilterRequest& request)
{
    GridCells cells{*this, RowView{count()}};
    std::vector<Filter> others;
    for (const FilterItem& item : request.items)
        others.push_back({cells.column(item.position), item.setting});

    if (headings().has(Position{request.column - 1}))
        filter_column(cells, request, others);
    else if (request.column == FilterRequest::no_filter || others.empty())
        show_all_rows();
    else if (std::optional<std::vector<ViewRow>> rows = rows_passing(cells, others))
        show_filtered(cells, *rows);
    notify(notification::filtered);
}

void CvenVCAM::filter_column(GridCells& cells, FilterRequest& request, std::span<const Filter> others)
{
    if (count() == 0)
        return;
    Position position{request.column - 1};
    std::optional<FilterColumn> read = FilterColumn::read(cells, cells.column(position), others);
    if (!read || !header())
        return;
    FilterChoice choice =
        request.applied ? FilterChoice::condition : ask_for_filter(*header(), *read, request);
    if (choice == FilterChoice::cancelled || !cells.is_current() || !header())
        return;
    if (choice == FilterChoice::no_filter)
        request.setting.operator_name.clear();
    header()->set_filter(position, request.setting);

    if (choice == FilterChoice::condition)
        show_filtered(cells, read->rows_matching(request.setting));
    else if (others.empty())
        show_all_rows();
    else
        show_filtered(cells, read->rows());
}

int CvenVCAM::quick_filter(int number, std::optional<std::string_view> value,
                           std::optional<std::string_view> operator_name)
{
    if (!header())
        return 0;
    if (!value && !operator_name) {
        header_->post(forms::command_event(0, header_command::filter, number));
        return 0;
    }
    if (number == 0) {
        header()->run_command(header_command::remove_filters);
        return 0;
    }
    Position position{number - 1};
    GridCells cells{*this, is_filtered() ? view() : RowView{count()}};
    std::optional<FilterColumn> read = FilterColumn::read(cells, cells.column(position), {});
    if (!read || !header())
        return 1;
    const FilterSetting filter{std::string{operator_name.value_or("")}, std::string{value.value_or("")}};
    header()->add_filter(position, filter);
    show_filtered(cells, read->rows_matching(filter));
    return 0;
}

void CvenVCAM::show_filtered(const GridCells& cells, const std::vector<ViewRow>& rows)
{
    if (!cells.is_current())
        return;
    lines_.rows = cells.view_of(rows);
    lines_.filtered = true;
    show_in_place();
}

void CvenVCAM::show_all_rows()
{
    lines_.filtered = false;
    show_in_place();
}

void CvenVCAM::show_in_place()
{
    const bool has_a_row = current_row().value >= 0;
    set_count(count(), current_row().value, 0);
    if (has_a_row)
        report_current();
}

} // namespace grid
