#include "grid/rules/sorting.hpp"

#include "core/progress.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int rows_worth_a_progress = 5000;

struct ColumnValues {
    std::vector<core::Cvar> values; // by row: numbers, and anything else as its text
    ColumnKind kind = {};
};

std::optional<ColumnValues> read_column(Cells& cells, const Column& column, std::vector<bool>& missing)
{
    int rows = static_cast<int>(missing.size());
    ColumnValues read{std::vector<core::Cvar>(rows)};
    for (ViewRow row; row.value < rows; ++row) {
        if (is_interrupted(row.value, rows))
            return {};
        if (std::optional<Cell> cell = cells.value(row, column, Purpose::showing)) {
            if (!column.items.empty())
                cell->value = column.items.index_of(cell->value); // choices have an order of their own
            else if (!cell->is_typed_number() && cell->value.type() != core::Cvar::Type::text)
                cell->value = cell->value.format();
            read.kind.add(*cell, cell->value.text());
            read.values[row.value] = std::move(cell->value);
        } else {
            missing[row.value] = true;
        }
    }
    return read;
}

template <typename MakeKey>
void sort_by_key(std::span<ViewRow> rows, Direction direction, MakeKey key_of)
{
    std::vector<std::pair<decltype(key_of(ViewRow{})), ViewRow>> keyed;
    keyed.reserve(rows.size());
    for (ViewRow row : rows)
        keyed.emplace_back(key_of(row), row);
    std::stable_sort(keyed.begin(), keyed.end(), [direction](const auto& a, const auto& b) {
        return direction == Direction::ascending ? a.first < b.first : b.first < a.first;
    });
    for (std::size_t i = 0; i < rows.size(); ++i)
        rows[i] = keyed[i].second;
}

// Rounded as it is shown, or equal ones would not leave the decision to the next column.
double shown_number(const core::Cvar& value)
{
    constexpr int most_decimals = 6;
    return core::round_to_decimals(value.decimals() == -1 ? most_decimals : value.decimals(),
                                   value.to_double());
}

void sort_by_values(std::span<ViewRow> rows, const ColumnValues& column, Direction direction)
{
    const TextKind comparison = column.kind.comparison();
    auto number = [&](ViewRow row) {
        const core::Cvar& value = column.values[row.value];
        return value.type() == core::Cvar::Type::text ? magnitude(value.text(), comparison)
                                                      : shown_number(value);
    };
    auto word = [&](ViewRow row) { return collation_key(column.values[row.value].format()); };
    if (comparison == TextKind::word)
        sort_by_key(rows, direction, word);
    else if (comparison == TextKind::moment)
        sort_by_key(rows, direction, [&](ViewRow row) {
            const double moment = number(row);
            return std::pair{moment, moment == 0 ? word(row) : std::string{}};
        });
    else
        sort_by_key(rows, direction, number);
}

} // namespace

std::optional<SortedRows> sorted_rows(Cells& cells, std::span<const SortColumn> columns)
{
    std::vector<bool> missing(cells.rows());
    std::optional<core::ProgressScope> progress;
    if (cells.rows() >= rows_worth_a_progress)
        progress.emplace(core::translate("Ordenando", "..."));

    std::vector<ColumnValues> read;
    for (const SortColumn& each : columns) {
        std::optional<ColumnValues> values = read_column(cells, each.column, missing);
        if (!values)
            return {};
        read.push_back(std::move(*values));
    }

    SortedRows sorted{std::vector<ViewRow>(missing.size())};
    for (int number = 0; ViewRow & row : sorted.rows)
        row = ViewRow{number++};
    auto left_out =
        std::ranges::stable_partition(sorted.rows, [&](ViewRow row) { return !missing[row.value]; });
    sorted.complete = left_out.empty();
    // Stable sorts from the last column to the first leave the first one deciding.
    for (std::size_t i = columns.size(); i-- > 0;)
        sort_by_values({sorted.rows.begin(), left_out.begin()}, read[i], columns[i].direction);
    return sorted;
}

} // namespace grid
