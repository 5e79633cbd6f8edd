#pragma once

#include "cube/table.hpp"
#include "drawing/context.hpp"

namespace cube {

using drawing::Cdibdc;
using drawing::Point;
using drawing::Rect;
using drawing::Size;

// Draws the part of a table that fits a window or a page, under and beside all its headings. Places of
// cells are points: x the column and y the row.
class TableDrawing {
public:
    enum class Medium { screen, paper }; // on a screen members can be opened, and few cells are measured

    // In the context's font. The headings take at most half of that width.
    TableDrawing(const Table& table, const Cdibdc& context, Medium medium, int width);

    Size room_in(Rect area) const; // whole columns and rows of values, at least one of each

    // From the column and row of values that `first` names.
    void draw(const Table& table, Cdibdc& context, Rect area, Point first) const;
    std::optional<Point> cell_at(const Table& table, Rect area, Point first, Point point) const;

private:
    int width_of(int column) const;
    int needed_width(const TableCell& cell) const;
    void draw_cell(Cdibdc& context, Rect area, const TableCell& cell, bool is_in_column) const;

    Medium medium_;
    drawing::Cdibfon plain_, bold_;
    int row_height_;
    int heading_height_;
    std::vector<int> heading_widths_;
    int value_width_;
};

} // namespace cube
