#pragma once

#include "grid/rules/sorting.hpp"

namespace grid {

// In the order of the buttons that ask for it.
enum class SearchRange { all_rows, below, above };

// Whether "1234,5" also finds "1.234,5".
enum class Numbers { as_typed, also_grouped };

// The first row whose cell holds the text, in any letter case and with any accents. A current row of -1
// stands before the first.
std::optional<ViewRow> find_text(Cells& cells, const Column& column, std::string_view text, SearchRange range,
                                 ViewRow current, Numbers numbers);

// The first row from one on, round the end, whose cell begins with the text.
std::optional<ViewRow> find_beginning(Cells& cells, const Column& column, std::string_view text,
                                      ViewRow from);

// The next row but the current one, round the end, whose cell begins with exactly this character.
std::optional<ViewRow> find_first_letter(Cells& cells, const SortColumn& sorted, char letter,
                                         ViewRow current);

} // namespace grid
