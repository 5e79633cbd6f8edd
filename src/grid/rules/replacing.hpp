#pragma once

#include "grid/cells.hpp"

namespace grid {

struct Replacement {
    std::string origin;
    std::optional<std::string> destination;
    bool is_pattern = false;  // for whole texts: what its "*" and "?" match fills those of the destination
    bool whole_cells = false; // as in a column of numbers

    // From what the user typed: the origin, a blank and the destination, in quotes when they hold blanks.
    static Replacement parse(std::string_view entry);
    std::optional<std::string> applied_to(std::string_view text) const;
};

// An origin with "*" or "?" is a pattern, unless some cell holds it as it is written. Answers how many texts
// match.
int settle_pattern(Replacement& replacement, Cells& cells, const Column& column);

// By its first rows: whether the window aligns one of them to the right.
bool holds_numbers(Cells& cells, const Column& column);

// Reports every changed cell. Stops with an error at the first that the window refuses.
[[nodiscard]] int replace_in_column(Cells& cells, const Column& column, const Replacement& replacement);

} // namespace grid
