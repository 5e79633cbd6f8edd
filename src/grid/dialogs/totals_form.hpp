#pragma once

#include "grid/framework.hpp"
#include "grid/rules/totals.hpp"

namespace grid {

// The sums of a grid's columns, one of which stands out.
void open_totals_form(WindowRef owner, std::span<const Total> totals, Position highlighted,
                      int selected_rows);

} // namespace grid
