#pragma once

#include "grid/row_view.hpp"

namespace grid {

// The lines of a grid: the rows that it shows and, behind them, the one that appends. Numbers only.
struct GridLines {
    RowView rows;
    bool filtered = false;
    bool may_append = true;
    ViewRow current{-1};

    bool has_appending_line() const { return may_append && !filtered; }
    int count() const { return rows.rows() + has_appending_line(); }
    int reported(ViewRow row) const; // the source row that the window hears of; -1 is none
    void set_source_rows(int count); // a filter goes on hiding its rows
};

} // namespace grid
