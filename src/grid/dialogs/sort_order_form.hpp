#pragma once

#include "grid/framework.hpp"
#include "grid/sort_order.hpp"

namespace grid {

// Two lists between which the user moves columns: those of the order, and the others. Answers whether the
// order was accepted; only then has it changed.
bool edit_sort_order(WindowRef owner, SortOrder& order);

// The text of a cell that shows a check box.
std::string check_cell(bool checked);

} // namespace grid
