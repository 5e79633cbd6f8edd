#include "grid/rules/filtering.hpp"

#include "core/progress.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <unordered_map>

namespace grid {

namespace {

constexpr int rows_without_a_progress = 5000;

struct DistinctText {
    std::string_view text;
    int rows = 0;
    std::size_t last_row = 0;
    double magnitude = 0;
};

std::vector<DistinctText> distinct_texts(std::span<const std::optional<std::string>> texts)
{
    std::vector<DistinctText> distinct;
    std::unordered_map<std::string_view, std::size_t> places;
    for (std::size_t row = 0; row < texts.size(); ++row) {
        if (!texts[row])
            continue;
        auto [place, is_new] = places.try_emplace(*texts[row], distinct.size());
        if (is_new)
            distinct.push_back({*texts[row]});
        ++distinct[place->second].rows;
        distinct[place->second].last_row = row;
    }
    return distinct;
}

} // namespace

std::optional<FilterColumn> FilterColumn::read(Cells& cells, const Column& column,
                                               std::span<const Filter> others)
{
    std::optional<std::vector<ViewRow>> rows = rows_passing(cells, others);
    return rows ? read_among(std::move(*rows), cells, column) : std::nullopt;
}

std::optional<FilterColumn> FilterColumn::read_among(std::vector<ViewRow> rows, Cells& cells,
                                                     const Column& column)
{
    FilterColumn read;
    read.rows_ = std::move(rows);
    int count = cells.rows();
    read.texts_.reserve(read.rows_.size());
    std::optional<core::ProgressScope> progress;
    if (count > rows_without_a_progress)
        progress.emplace(core::translate("Filtrando", "..."));
    // The kind is that of all rows: else one more filter could bring back what another has hidden.
    for (ViewRow row; row.value < count; ++row) {
        bool passes = read.texts_.size() < read.rows_.size() && read.rows_[read.texts_.size()] == row;
        if (is_interrupted(row.value, count))
            return {};
        std::optional<std::string> text;
        if (std::optional<Cell> cell = cells.value(row, column, Purpose::showing)) {
            if (!column.items.empty())
                cell->value = column.items.text_of(cell->value);
            text = cell->value.format();
            text->resize(before_icon(*text).size());
            read.kind_.add(*cell, *text);
        }
        if (passes)
            read.texts_.push_back(std::move(text));
    }
    read.texts_.resize(read.rows_.size()); // the window may have taken rows away
    return read;
}

std::vector<CountedValue> FilterColumn::values() const
{
    std::vector<DistinctText> distinct = distinct_texts(texts_);
    const TextKind comparison = kind_.comparison();
    if (comparison != TextKind::word) {
        for (DistinctText& each : distinct)
            each.magnitude = magnitude(each.text, comparison);
    }
    auto is_before = [comparison](const DistinctText& a, const DistinctText& b) {
        bool are_words = comparison == TextKind::word ||
                         (comparison == TextKind::moment && a.magnitude == 0 && b.magnitude == 0);
        if (are_words)
            return core::str_compare(a.text, b.text, core::CompareMode::ignore_case) < 0;
        return std::pair{!a.text.empty(), a.magnitude} < std::pair{!b.text.empty(), b.magnitude};
    };
    std::ranges::sort(distinct, is_before);

    // Of the spellings of one value, that of the last row is shown.
    std::vector<CountedValue> values;
    for (auto first = distinct.begin(); first != distinct.end();) {
        auto end =
            std::find_if(first, distinct.end(), [&](const auto& each) { return is_before(*first, each); });
        values.push_back(
            {std::string{std::ranges::max_element(first, end, {}, &DistinctText::last_row)->text}});
        for (; first != end; ++first)
            values.back().rows += first->rows;
    }
    return values;
}

std::vector<ViewRow> FilterColumn::rows_matching(const Condition& condition) const
{
    std::vector<ViewRow> kept;
    const TextKind comparison = kind_.comparison();
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        if (condition.matches(texts_[i] ? std::string_view{*texts_[i]} : "", comparison))
            kept.push_back(rows_[i]);
    }
    return kept;
}

std::optional<std::vector<ViewRow>> rows_passing(Cells& cells, std::span<const Filter> filters)
{
    std::vector<ViewRow> rows(cells.rows());
    for (int number = 0; ViewRow & row : rows)
        row = ViewRow{number++};
    for (const Filter& filter : filters) {
        std::optional<FilterColumn> column = FilterColumn::read_among(std::move(rows), cells, filter.column);
        if (!column)
            return {};
        rows = column->rows_matching(filter.condition);
    }
    return rows;
}

} // namespace grid
