#pragma once

#include "grid/rules/condition.hpp"

#include <span>

namespace grid {

struct Filter {
    Column column;
    FilterSetting setting;
};

struct CountedValue {
    std::string text;
    int rows = 0;
    std::vector<std::string> other_spellings = {}; // of the same number, day or hour

    bool operator==(const CountedValue&) const = default;
};

// A column that is about to be filtered, in the rows that the other filters let pass. It is read once: the
// user chooses among its values, and the choice is applied to the same texts.
class FilterColumn {
public:
    // Nothing when the user interrupts.
    static std::optional<FilterColumn> read(Cells& cells, const Column& column,
                                            std::span<const Filter> others);
    static std::optional<FilterColumn> read_among(std::vector<ViewRow> rows, Cells& cells,
                                                  const Column& column);

    TextKind comparison() const { return kind_.comparison(); }
    std::vector<CountedValue> values() const; // in their order, equal ones as one
    const std::vector<ViewRow>& rows() const { return rows_; }
    std::vector<ViewRow> rows_matching(const FilterSetting& filter) const;

private:
    std::vector<ViewRow> rows_;
    std::vector<std::optional<std::string>> texts_; // of all rows; none where the window gave no cell
    ColumnKind kind_;
};

// The rows that pass every filter, each by the kind of its column. Nothing when the user interrupts.
std::optional<std::vector<ViewRow>> rows_passing(Cells& cells, std::span<const Filter> filters);

} // namespace grid
