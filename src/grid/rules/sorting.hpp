#pragma once

#include "grid/cells.hpp"

#include <span>

namespace grid {

enum class Direction { ascending, descending };

struct SortColumn {
    Column column;
    Direction direction = Direction::ascending;
};

struct SortedRows {
    std::vector<ViewRow> rows;
    bool complete = true; // else the window did not give every cell, and those rows stand last
};

// Each cell is read once, and equal rows keep their order. Nothing when the user interrupts.
std::optional<SortedRows> sorted_rows(Cells& cells, std::span<const SortColumn> columns);

} // namespace grid
