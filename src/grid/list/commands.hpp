#pragma once

#include "grid/numbering.hpp"

// What the menu of a grid's headings, its keys and its export button do with its rows.
namespace grid {

class CvenVCAM;

void find_text(CvenVCAM& grid, Position position);
void find_by_first_letter(CvenVCAM& grid, int pressed);
void start_incremental_search(CvenVCAM& grid);
void replace_in_column(CvenVCAM& grid, Position position);
void show_totals(CvenVCAM& grid, Position position);
void field_calculator(CvenVCAM& grid, Position position);
[[nodiscard]] int export_grid(CvenVCAM& grid); // 0, 1 when interrupted, or an error

} // namespace grid
