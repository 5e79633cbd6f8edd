#pragma once

#include "grid/cells.hpp"

#include <functional>
#include <span>

namespace grid {

struct Total {
    Position position;
    std::string caption; // behind that of its group
    double all_rows = 0;
    double selection = 0;
    bool is_numeric = false;
};

// What is added, and which columns count as numeric.
enum class Summands {
    values,        // a grid's: those with a cell that the window aligns to the right
    numeric_texts, // a sheet's, as they are shown: those that hold nothing but numbers
};

// Shows how many rows are done, and answers whether the user interrupts.
using TotalsProgress = std::function<bool(int done, int rows)>;

// One for each shown column. Nothing when the user interrupts.
std::optional<std::vector<Total>> column_totals(Cells& cells, std::span<const ViewRow> selection,
                                                Summands summands, const TotalsProgress& is_interrupted);

} // namespace grid
