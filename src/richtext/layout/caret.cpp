/*
 * Finds the text position for a point and the place of the caret for a position. A point is
 * narrowed down step by step: paragraph_at gives the block, position_at the cell, paragraph and
 * line, and position_in the character. Moves up and down step straight to a neighbouring line
 * where there is one in the same paragraph or cell, and otherwise look up a point just outside the
 * block.
 */
#include "richtext/layout.hpp"

#include <numeric>

namespace richtext {

using canvas::saturated;

// The first paragraph of the block at a height, or of the nearest.
int RichLayout::paragraph_at(int y) const
{
    // Block bottoms do not decrease down the document, so halving works. With blocks at 0 to 50
    // and 50 to 80, a height of 50 finds the second.
    auto found = std::ranges::partition_point(
        placed_, [&](const Placed& placed) { return placed.block_top + placed.block_height <= y; });
    // Below the document this is the last paragraph, perhaps inside a row, so callers go through
    // block_of.
    return std::min(static_cast<int>(found - placed_.begin()), document_.count() - 1);
}

Range RichLayout::lines_between(int top, int bottom) const
{
    Range lines{end(), end()};
    visit_stretches(start_of(block_of(paragraph_at(top))), [&](std::span<const Strip> strips) {
        for (const Strip& strip : strips) {
            // A row is taken whole, for the sake of its borders.
            const bool is_row = document_.paragraphs[strip.paragraph].row != nullptr;
            if (lines.from == end() && (is_row || strip.bottom > top))
                lines.from = strip.start();
            // Only a row's first strip can stop the walk; once begun, a row is taken to its end.
            if (strip.top >= bottom && (!is_row || &strip == &strips.front())) {
                lines.to = strip.start();
                return false;
            }
        }
        return true;
    });
    return lines;
}

canvas::Rect RichLayout::caret_at(Position position) const
{
    const Placed& placed = placed_[position.paragraph];
    const Line& line = line_of(position);
    const int x = saturated(std::accumulate(placed.advances.begin() + line.first,
                                            placed.advances.begin() + position.character, Length{line.left}));
    return {x, saturated(placed.block_top + line.top), x, saturated(placed.block_top + line.bottom())};
}

Range RichLayout::line_at(Position position) const
{
    const Line& line = line_of(position);
    const bool is_last = &line == &placed_[position.paragraph].lines.back();
    // The position at line.end already belongs to the next line, see line_of. A line of characters
    // 0 to 39 with another below it lets the caret stand at 0 to 39; the last line also allows its
    // end.
    return {{position.paragraph, line.first}, {position.paragraph, is_last ? line.end : line.end - 1}};
}

int RichLayout::line_number(Position position) const
{
    auto number = &line_of(position) - placed_[position.paragraph].lines.data();
    for (const Placed& before : std::span{placed_}.first(position.paragraph))
        number += std::ssize(before.lines);
    return static_cast<int>(number);
}

Position RichLayout::position_in(int paragraph, const Line& line, int x) const
{
    const std::vector<int>& advances = placed_[paragraph].advances;
    // The nearer side of a character wins: for one 10 wide at 100, an x of 104 stays before it and
    // 105 goes behind it.
    auto [position, last] = line_at({paragraph, line.first});
    // What has no width, an accent say, stays with the character before it.
    for (Length left = line.left; position < last; left += advances[position.character++])
        if (int advance = advances[position.character]; advance > 0 && x < left + (advance + 1) / 2)
            break;
    return position;
}

Position RichLayout::position_at(canvas::Point point) const
{
    const Block block = block_of(paragraph_at(point.y));
    int paragraph = block.first;
    if (const Shared<TableRow>& row = document_.paragraphs[paragraph].row) {
        const std::vector<int> edges = edges_of(*row);
        // Here edges[cell] is the right edge of the cell that paragraph is in. With edges 0, 100
        // and 200, an x of 150 goes on to the second cell; anything further right stays in the
        // last.
        for (std::size_t cell = 1; cell < row->cells.size() && edges[cell] <= point.x; ++paragraph)
            cell += document_.paragraphs[paragraph].ending == Ending::cell;
    }
    const Length y = point.y - placed_[paragraph].block_top;
    while (paragraph + 1 < block.end && document_.paragraphs[paragraph].ending == Ending::paragraph &&
           placed_[paragraph].lines.back().bottom() <= y)
        ++paragraph;
    const std::vector<Line>& lines = placed_[paragraph].lines;
    auto line = std::ranges::upper_bound(lines, y, {}, &Line::bottom);
    return position_in(paragraph, line == lines.end() ? lines.back() : *line, point.x);
}

Position RichLayout::line_above(Position position, int x) const
{
    const int paragraph = position.paragraph;
    const Placed& placed = placed_[paragraph];
    if (const Line* line = &line_of(position); line != &placed.lines.front())
        return position_in(paragraph, line[-1], x);
    if (paragraph > 0 && document_.paragraphs[paragraph - 1].ending == Ending::paragraph)
        return position_in(paragraph - 1, placed_[paragraph - 1].lines.back(), x);
    // From the top of a cell the way up leads out of the row, not into the cell before it in the
    // text.
    return placed.block_top == 0 ? position : position_at({x, saturated(placed.block_top - 1)});
}

Position RichLayout::line_below(Position position, int x) const
{
    const int paragraph = position.paragraph;
    const Placed& placed = placed_[paragraph];
    if (const Line* line = &line_of(position); line != &placed.lines.back())
        return position_in(paragraph, line[1], x);
    if (paragraph + 1 == document_.count())
        return position;
    // Only inside a cell is the next paragraph known to be straight below. Elsewhere the next
    // block may be a row, where x has to choose the cell.
    if (document_.paragraphs[paragraph].row && document_.paragraphs[paragraph].ending == Ending::paragraph)
        return position_in(paragraph + 1, placed_[paragraph + 1].lines.front(), x);
    return position_at({x, saturated(placed.block_top + placed.block_height)});
}

} // namespace richtext
