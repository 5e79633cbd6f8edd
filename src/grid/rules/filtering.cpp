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
    ViewRow last_row = {};
    double magnitude = 0;
};

std::vector<DistinctText> distinct_texts(std::span<const std::optional<std::string>> texts,
                                         std::span<const ViewRow> rows)
{
    std::vector<DistinctText> distinct;
    std::unordered_map<std::string_view, std::size_t> places;
    for (ViewRow row : rows) {
        const std::optional<std::string>& text = texts[row.value];
        if (!text)
            continue;
        auto [place, is_new] = places.try_emplace(*text, distinct.size());
        if (is_new)
            distinct.push_back({*text});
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
    std::erase_if(read.rows_, [&](ViewRow row) { return !row.is_among(count); }); // meanwhile taken away
    read.texts_.reserve(count);
    std::optional<core::ProgressScope> progress;
    if (count > rows_without_a_progress)
        progress.emplace(core::translate("Filtrando", "..."));
    // The kind is that of all rows: else one more filter could bring back what another has hidden.
    for (ViewRow row; row.value < count; ++row) {
        if (is_interrupted(row.value, count))
            return {};
        std::optional<std::string>& text = read.texts_.emplace_back();
        if (std::optional<Cell> cell = cells.value(row, column, Purpose::showing)) {
            if (!column.items.empty())
                cell->value = column.items.text_of(cell->value);
            text = cell->value.format();
            text->resize(before_icon(*text).size());
            read.kind_.add(*cell, *text);
        }
    }
    return read;
}

std::vector<CountedValue> FilterColumn::values() const
{
    std::vector<DistinctText> distinct = distinct_texts(texts_, rows_);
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
        for (; first != end; ++first) {
            values.back().rows += first->rows;
            if (!core::same_in_any_case(first->text, values.back().text))
                values.back().other_spellings.emplace_back(first->text);
        }
    }
    return values;
}

std::vector<ViewRow> FilterColumn::rows_matching(const FilterSetting& filter) const
{
    std::vector<ViewRow> kept;
    const TextKind comparison = kind_.comparison();
    filter.condition->settle(texts_);
    for (ViewRow row : rows_) {
        const std::optional<std::string>& text = texts_[row.value];
        if (filter.condition->matches(text ? std::string_view{*text} : "", comparison))
            kept.push_back(row);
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
        rows = column->rows_matching(filter.setting);
    }
    return rows;
}

} // namespace grid
