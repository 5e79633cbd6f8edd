#include "grid/rules/totals.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>

namespace grid {

namespace {

// The sums of a column while it is read.
struct Sums {
    Total total;
    Total without_decimals = {}; // of texts, which may turn out to be codes
    ColumnKind kind = {};
};

std::vector<Sums> empty_sums(std::span<const Column> columns, Summands summands)
{
    std::vector<Sums> sums;
    for (Position position; const Column& column : columns) {
        std::string caption = column.group.empty() ? column.caption : column.group + " | " + column.caption;
        if (column.width != 0)
            sums.push_back({{position, caption, 0, 0, summands == Summands::numeric_texts}});
        ++position;
    }
    return sums;
}

void add_amount(Total& total, double amount, bool is_selected)
{
    total.all_rows += amount;
    total.selection += is_selected ? amount : 0;
}

void add_value(Sums& sums, const Cell& cell, bool is_selected)
{
    const std::string text = cell.is_typed_number() ? "" : cell.value.format();
    if (!core::is_one_of(sums.kind.add(cell, text), TextKind::number, TextKind::word))
        return;
    Total& total = cell.is_typed_number() || has_decimals(text) ? sums.total : sums.without_decimals;
    total.is_numeric |= cell.is_number();
    add_amount(total, cell.value.to_double(), is_selected);
}

void add_numeric_text(Sums& sums, const Cell& cell, bool is_selected)
{
    const std::string text = cell.value.format();
    sums.kind.add(cell, text);
    sums.total.is_numeric =
        !sums.kind.holds_codes() && (cell.is_typed_number() || core::str_find_non_numeric(text) == text.npos);
    add_amount(sums.total, core::text_to_double(text), is_selected);
}

Total total_of(const Sums& sums)
{
    Total total = sums.total;
    if (!sums.kind.holds_codes()) {
        total.is_numeric |= sums.without_decimals.is_numeric;
        total.all_rows += sums.without_decimals.all_rows;
        total.selection += sums.without_decimals.selection;
    }
    return total;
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
    std::vector<Sums> sums = empty_sums(columns, summands);
    for (ViewRow row; row.value < rows && cells.has(row); ++row) {
        if (is_interrupted(row.value, rows))
            return {};
        for (Sums& each : sums) {
            const Column& column = columns[each.total.position.value];
            if (!column.items.empty() || (summands == Summands::numeric_texts && !each.total.is_numeric))
                continue;
            Cell cell = cells.value(row, column, Purpose::totals).value_or(Cell{});
            (summands == Summands::values ? add_value : add_numeric_text)(each, cell, selected[row.value]);
        }
    }
    std::vector<Total> totals;
    std::ranges::transform(sums, std::back_inserter(totals), total_of);
    return totals;
}

} // namespace grid
