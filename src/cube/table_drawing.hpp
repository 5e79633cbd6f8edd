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
    // On a screen members can be opened, and few cells are measured. On paper long headings are wrapped.
    enum class Medium { screen, paper };

    // In the context's font. The headings take at most half of that width.
    TableDrawing(const Table& table, const Cdibdc& context, Medium medium, int width);

    // Whole columns and rows of values, from that row of values on; at least one of each.
    Size room_in(Rect area, int first_row = 0) const;
    int width_of(int column) const;
    bool cuts(const TableCell& cell, int column) const { return needed_width(cell) > width_of(column); }

    // From the column and row of values that `first` names.
    void draw(const Table& table, Cdibdc& context, Rect area, Point first) const;
    std::optional<Point> cell_at(const Table& table, Rect area, Point first, Point point) const;

private:
    void wrap_headings(const Table& table);
    int height_of(int row) const;
    int needed_width(const TableCell& cell) const;
    void draw_cell(Cdibdc& context, Rect area, const TableCell& cell, bool is_in_column) const;

    Medium medium_;
    drawing::Cdibfon plain_, bold_;
    int row_height_;               // of one line
    std::vector<int> row_heights_; // on paper
    int heading_rows_;
    int heading_height_ = 0;
    std::vector<int> heading_widths_;
    int value_width_;
};

} // namespace cube
