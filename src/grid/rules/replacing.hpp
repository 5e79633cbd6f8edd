#pragma once

#include "grid/cells.hpp"

namespace grid {

struct Replacement {
    std::string origin;                     // with "*" or "?" a pattern for the whole text,
    std::optional<std::string> destination; // whose matches fill those of this one
    bool whole_cells = false;               // as in a column of numbers

    // From what the user typed: the origin, a blank and the destination, in quotes when they hold blanks.
    static Replacement parse(std::string_view entry);
    std::optional<std::string> applied_to(std::string_view text) const;
};

// By its first rows: whether the window aligns one of them to the right.
bool holds_numbers(Cells& cells, const Column& column);

// Reports every changed cell. Stops with an error at the first that the window refuses.
[[nodiscard]] int replace_in_column(Cells& cells, const Column& column, const Replacement& replacement);

} // namespace grid
