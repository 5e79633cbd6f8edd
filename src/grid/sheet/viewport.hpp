#pragma once

#include "grid/sheet/column_set.hpp"
#include "window/scroll_bar.hpp"

namespace grid {

// What of a sheet is in view, and where, in pixels of its window: numbers only. The sheet says how much room
// and how many rows there are.
class SheetViewport {
public:
    static constexpr int margin = 2; // around the text of a cell

    std::shared_ptr<SheetColumnSet> columns;
    Rect area; // of headings and cells
    bool has_headings = true;
    bool has_row_header = true;
    int row_height = 0; // also the height of the headings and the width of the row header
    int rows = 0;

    bool has_row(int row) const { return row >= 0 && row < rows; }
    int first_row() const { return first_row_; }
    int first_column() const { return first_column_; }
    int whole_rows() const;
    bool is_whole(int row) const { return row >= first_row_ && row - first_row_ < whole_rows(); }

    int cells_top() const { return has_headings ? row_height : 0; }
    Rect row_band(int row) const; // that of a row which is out of view lies just outside
    Rect cell(int row, const SheetColumn& column) const;
    SheetHit hit_test(Point point) const;

    // Scrolling; all of it goes no further than there are rows and columns.
    void start_at_row(int row);
    void start_at_column(int position);
    void scroll_columns(int code, int thumb);
    void reveal_column(int position);
    window::ScrollBar bar(Axis axis) const;

private:
    int room_for_columns() const { return area.width() - row_height; }

    int first_row_ = 0;
    int first_column_ = 0;
};

} // namespace grid
