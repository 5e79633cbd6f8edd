#include "grid/rules/sorting.hpp"

#include "core/progress.hpp"
#include "core/translation/translation.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int rows_worth_a_progress = 5000;

struct ColumnTexts {
    std::vector<std::string> texts; // by row
    TextKind kind = TextKind::number;
};

std::optional<ColumnTexts> read_column(Cells& cells, const Column& column, std::vector<bool>& missing)
{
    int rows = static_cast<int>(missing.size());
    ColumnTexts read{std::vector<std::string>(rows)};
    for (ViewRow row; row.value < rows; ++row) {
        if (is_interrupted(row.value, rows))
            return {};
        if (std::optional<Cell> cell = cells.value(row, column, Purpose::showing)) {
            std::string& text = read.texts[row.value] = cell->value.format();
            read.kind = text_kind(text, read.kind, cell->alignment);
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

void sort_by_texts(std::span<ViewRow> rows, const ColumnTexts& column, Direction direction)
{
    if (column.kind == TextKind::text)
        sort_by_key(rows, direction, [&](ViewRow row) { return collation_key(column.texts[row.value]); });
    else
        sort_by_key(rows, direction,
                    [&](ViewRow row) { return magnitude(column.texts[row.value], column.kind); });
}

} // namespace

std::optional<SortedRows> sorted_rows(Cells& cells, std::span<const SortColumn> columns)
{
    std::vector<bool> missing(cells.rows());
    std::optional<core::ProgressScope> progress;
    if (cells.rows() >= rows_worth_a_progress)
        progress.emplace(core::translate("Ordenando", "..."));

    std::vector<ColumnTexts> read;
    for (const SortColumn& each : columns) {
        std::optional<ColumnTexts> texts = read_column(cells, each.column, missing);
        if (!texts)
            return {};
        read.push_back(std::move(*texts));
    }

    SortedRows sorted{std::vector<ViewRow>(missing.size())};
    for (int number = 0; ViewRow & row : sorted.rows)
        row = ViewRow{number++};
    auto left_out =
        std::ranges::stable_partition(sorted.rows, [&](ViewRow row) { return !missing[row.value]; });
    sorted.complete = left_out.empty();
    // Stable sorts from the last column to the first leave the first one deciding.
    for (std::size_t i = columns.size(); i-- > 0;)
        sort_by_texts({sorted.rows.begin(), left_out.begin()}, read[i], columns[i].direction);
    return sorted;
}

} // namespace grid
