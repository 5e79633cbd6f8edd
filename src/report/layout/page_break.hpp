#pragma once

#include <span>

namespace report {

// What to do with the rows that wait for a column.
struct PageBreak {
    enum class Then { stay, move_on, split_and_move_on }; // the row that is split is the next one

    int whole_rows; // to draw here
    int room_left;  // below them
    Then then;

    bool operator==(const PageBreak&) const = default;
};

// The rows want to stay together. `full` is the room of an empty column, which always takes something.
PageBreak plan_page_break(std::span<const int> heights, int free, int full);

} // namespace report
