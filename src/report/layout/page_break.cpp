/*
 * Counts the leading rows that fit in the free room and chooses how the rest goes on.
 */
#include "report/layout/page_break.hpp"

#include "report/layout/band.hpp"

namespace report {

PageBreak plan_page_break(std::span<const int> heights, int free, int full)
{
    using enum PageBreak::Then;
    int fitting = 0;
    int room = free;
    for (; fitting < std::ssize(heights) && heights[fitting] <= room; ++fitting)
        room = bounded(1LL * room - heights[fitting]);
    if (fitting == std::ssize(heights))
        return {fitting, room, stay};
    if (free < full)
        return {0, free, move_on};
    // With `full` at 900, a row of 700 moves on when 599 is left and is split when 600 is.
    const bool is_well_filled = room < 2LL * full / 3;
    return {fitting, room, heights[fitting] < full && is_well_filled ? move_on : split_and_move_on};
}

} // namespace report
