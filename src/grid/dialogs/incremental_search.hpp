#pragma once

#include "grid/numbering.hpp"

namespace grid {

class CvenVCAM;

// A field whose text moves the grid to the first row that begins with it.
void search_incrementally(CvenVCAM& grid, Position position);

} // namespace grid
