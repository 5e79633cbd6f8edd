#include "grid/rules/totals.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

namespace grid {

namespace {

std::vector<Total> empty_totals(std::span<const Column> columns, Summands summands)
{
    std::vector<Total> totals;
    for (Position position; const Column& column : columns) {
        std::string caption = column.group.empty() ? column.caption : column.group + " | " + column.caption;
        if (column.width != 0)
            totals.push_back({position, caption, 0, 0, summands == Summands::numeric_texts});
        ++position;
    }
    return totals;
}

double summand(const Cell& cell, Summands summands, bool& is_numeric)
{
    if (summands == Summands::values) {
        is_numeric |= cell.is_number();
        return cell.value.to_double();
    }
    std::string text = cell.value.format();
    is_numeric &= core::str_find_non_numeric(text) == text.npos;
    return core::text_to_double(text);
}

} // namespace

std::optional<std::vector<Total>> column_totals(Cells& cells, std::span<const ViewRow> selection,
                                                Summands summands, const TotalsProgress& is_interrupted)
{
    int rows = cells.rows();
    std::vector<bool> selected(rows);
    for (ViewRow row : selection) {
        if (row.is_among(rows))
            selected[row.value] = true;
    }
    std::vector<Column> columns = cells.columns();
    std::vector<Total> totals = empty_totals(columns, summands);
    for (ViewRow row; row.value < rows && cells.has(row); ++row) {
        if (is_interrupted(row.value, rows))
            return {};
        for (Total& total : totals) {
            const Column& column = columns[total.position.value];
            if (!column.items.empty() || (summands == Summands::numeric_texts && !total.is_numeric))
                continue;
            Cell cell = cells.value(row, column, Purpose::totals).value_or(Cell{});
            double amount = summand(cell, summands, total.is_numeric);
            total.all_rows += amount;
            total.selection += selected[row.value] ? amount : 0;
        }
    }
    return totals;
}

} // namespace grid
