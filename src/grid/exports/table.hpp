#pragma once

#include "grid/cells.hpp"

namespace grid {

// What of a list is exported.
struct ExportTable {
    explicit ExportTable(Cells& list); // every row of the columns that have a width

    Cells& cells;
    int rows_at_start = cells.rows();
    std::vector<Column> columns;
    std::vector<ViewRow> rows;
    bool has_groups = false; // their captions make a line of their own

    Cell cell(ViewRow row, const Column& column) const; // as the user reads it
    bool is_interrupted_at(std::size_t row) const;
    // False once its window has closed or taken rows away: what was read since is blank.
    bool is_intact() const { return cells.rows() >= rows_at_start; }
    // A column whose first cell holds this mark fills two, and so does every cell that holds it.
    static constexpr char second_part_mark = '\b';
    bool has_two_parts(const Column& column) const;
};

// What exports answer besides 0 and an error.
constexpr int export_interrupted = 1;

// A window may force a cell's type in a workbook by ending its text with "(#INT#)" or the like.
std::string_view before_type_marker(std::string_view text);

struct Substitution {
    std::string_view from, to;
};

// In one pass: what a substitution brings in stays.
std::string substituted(std::string_view text, std::initializer_list<Substitution> substitutions);

} // namespace grid
