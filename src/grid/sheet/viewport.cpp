#include "grid/sheet/viewport.hpp"

#include <algorithm>

namespace grid {

int SheetViewport::whole_rows() const
{
    return std::max((area.height() - cells_top()) / row_height, 1);
}

Rect SheetViewport::row_band(int row) const
{
    int line =
        static_cast<int>(std::clamp<std::int64_t>(std::int64_t{row} - first_row_, -2, whole_rows() + 1));
    return Rect::at({0, cells_top() + line * row_height}, {area.width(), row_height});
}

Rect SheetViewport::cell(int row, const SheetColumn& column) const
{
    Rect band = row_band(row);
    return {column.x, band.top, column.right() - 1, band.bottom - 1};
}

SheetHit SheetViewport::hit_test(Point point) const
{
    using enum SheetHit::Kind;
    constexpr int border_reach = 9;
    bool in_headings = has_headings && point.y < cells_top();
    int row = in_headings ? -1 : (point.y - cells_top()) / row_height;
    if (point.x <= row_height) {
        if (in_headings)
            return {corner, -1, row, point};
        if (has_row_header)
            return {row_header, -1, row, point};
        return {columns->has(first_column_) ? SheetHit::Kind::cell : beyond_columns, first_column_, row,
                point};
    }
    for (int position = first_column_; columns->has(position); ++position) {
        const SheetColumn& column = columns->all[position];
        if (!column.visible)
            continue;
        if (in_headings && std::abs(point.x - column.right()) <= border_reach)
            return {border, position, row, point};
        if (point.x <= column.right())
            return {in_headings                        ? heading
                    : point.x <= column.x + 2 * margin ? cell_edge
                                                       : SheetHit::Kind::cell,
                    position, row, point, !in_headings && column.is_choice()};
    }
    return {beyond_columns, -1, row, point};
}

void SheetViewport::start_at_row(int row)
{
    first_row_ = std::clamp(row, 0, std::max(rows - whole_rows(), 0));
}

// The columns that are scrolled out lie left of the window.
void SheetViewport::start_at_column(int position)
{
    first_column_ = position;
    int x = row_height - columns->visible_offset(first_column_);
    for (SheetColumn& column : columns->all) {
        column.x = x;
        x += column.visible ? column.width : 0;
    }
}

void SheetViewport::scroll_columns(int code, int thumb)
{
    namespace scroll = window::scroll;
    int last_start = columns->column_at_offset(bar(Axis::horizontal).last_position());
    int previous = columns->previous_visible(first_column_);
    if (code == scroll::line_back)
        start_at_column(previous);
    else if (code == scroll::page_back)
        start_at_column(std::min(previous, columns->column_at_offset(columns->visible_offset(first_column_) -
                                                                     room_for_columns())));
    else if (code == scroll::line_forward || code == scroll::page_forward)
        start_at_column(std::min(columns->next_visible(first_column_), std::max(last_start, first_column_)));
    else if (code == scroll::thumb_track || code == scroll::thumb_position)
        start_at_column(columns->column_at_offset(thumb));
    else if (code == scroll::to_start)
        start_at_column(columns->first_visible());
    else if (code == scroll::to_end)
        start_at_column(last_start);
}

void SheetViewport::reveal_column(int position)
{
    int right = columns->visible_offset(position + 1);
    int first = std::max(first_column_, columns->column_at_offset(right - room_for_columns()));
    start_at_column(std::min(first, position));
}

window::ScrollBar SheetViewport::bar(Axis axis) const
{
    if (axis == Axis::vertical)
        return {.maximum = std::max(rows - 1, 0), .page = whole_rows(), .position = first_row_};
    int total = columns->visible_offset(columns->column_count());
    return {.maximum = std::max(total - 1, 0),
            .page = std::max(room_for_columns(), 1),
            .position = columns->visible_offset(first_column_)};
}

} // namespace grid
