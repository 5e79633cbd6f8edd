#pragma once

#include "grid/cells.hpp"

namespace grid {

// What an entry stands for: the decimal sign alone repeats the cell above, and "+" counts on from the nearest
// filled cell above, a date by a day. Any other entry, and these where nothing is above, stay as typed.
std::string expand_shortcut(Cells& cells, ViewRow row, const Column& column, std::string_view entry);

} // namespace grid
