#pragma once

#include "grid/cells.hpp"

namespace grid {

// A grid counts on from the nearest filled cell above, a date by a day; a sheet raises the number at the end
// of the cell right above.
enum class CountingOn { from_last_value, from_text_above };

// What an entry stands for: the decimal sign alone repeats the cell above, and "+" counts on. Any other
// entry, and these where nothing is above, stay as typed.
std::string expand_shortcut(Cells& cells, ViewRow row, const Column& column, std::string_view entry,
                            CountingOn counting = CountingOn::from_last_value);

} // namespace grid
