#include "grid/tree/tree.hpp"

#include "grid/tree/node_text.hpp"

#include <algorithm>

namespace grid {

namespace {

void paint_dots(Cdibdc& context, Rect line)
{
    for (int y = line.top; y < line.bottom; y += 2) {
        for (int x = line.left; x < line.right; x += 2)
            context.pixel(x, y, context.text_colour);
    }
}

} // namespace

int Carbol::branch_x(Rect cell, int level)
{
    return cell.left + indent * std::clamp(level, 0, INT16_MAX) - 6;
}

// The nodes take the room of a row header that is not shown.
Rect Carbol::cell_area(int row, const SheetColumn& column) const
{
    Rect cell = Csheet::cell_area(row, column);
    if (is_node_column(column))
        cell.left = !view().has_row_header && cell.left == row_height() ? 1 : cell.left + 1;
    return cell;
}

void Carbol::paint_cell(Cdibdc& context, int row, const SheetColumn& column)
{
    if (!is_node_column(column))
        return Csheet::paint_cell(context, row, column);
    if (!has_node(row))
        return;
    forms::TreeNode node = nodes_[row];
    NodeText text{ask_to_paint(context, row, column, node.highlighted).text};

    Rect cell = cell_area(row, column);
    int x = branch_x(cell, node.level), icon_top = cell.centre().y - 8;
    if (node.level > 0 && has_node(row)) {
        paint_lines(context, row, cell);
        if (has_children(row))
            context.draw_icon(node.expanded ? "¡11EXPLORER" : "¡01EXPLORER", x - indent / 2, icon_top);
    }
    if (!text.image.empty())
        context.draw_icon(text.image, x + 10, icon_top);
    cell.left = x + (text.image.empty() ? indent : 2 * indent);
    paint_text(context, cell, text.caption, column.alignment);
}

void Carbol::paint_lines(Cdibdc& context, int row, Rect cell) const
{
    int level = nodes_[row].level, x = branch_x(cell, level), middle = cell.centre().y;
    paint_dots(context, {x, cell.top, x + 1, middle});
    paint_dots(context, {x, middle, x + 12, middle + 1});

    // The line of a level goes on when a node of that level comes before any of a lower one.
    for (int later = row + 1, open = level; has_node(later) && open > 0; ++later) {
        if (nodes_[later].level > open)
            continue;
        if (int found = nodes_[later].level; found > 0)
            paint_dots(context,
                       {branch_x(cell, found), cell.top, branch_x(cell, found) + 1, cell.bottom + 1});
        open = std::max(nodes_[later].level, 0) - 1;
    }
}

} // namespace grid
