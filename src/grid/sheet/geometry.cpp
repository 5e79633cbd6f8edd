#include "grid/sheet/sheet.hpp"

#include <algorithm>

namespace grid {

void Csheet::set_font(const drawing::Cdibfon& font)
{
    constexpr int lowest_row = 4;
    look_.font = font;
    canvas::FontMetrics metrics = font.read_metrics();
    row_height_ = std::max(metrics.height() + metrics.internal_leading, lowest_row);
    row_height_ += row_height_ % 2;
}

int Csheet::whole_rows() const
{
    return std::max((window().client().height() - cells_top()) / row_height_, 1);
}

Rect Csheet::row_band(int row) const
{
    int top = cells_top() +
              (std::clamp(row, first_row_ - 2, first_row_ + whole_rows() + 1) - first_row_) * row_height_;
    return {0, top, window().client().right, top + row_height_};
}

void Csheet::recount()
{
    end_edit(Entry::drop); // its row may be another by now
    clear_selection();
    rows_ = std::max(ask_row_count(), 0);
    current_row_ = std::clamp(current_row_, 0, std::max(rows_ - 1, 0));
    scroll_to_row(first_row_);
}

void Csheet::scroll_to_row(int row)
{
    first_row_ = std::clamp(row, 0, std::max(rows_ - whole_rows(), 0));
    window().set_bar(Axis::vertical,
                     {.maximum = std::max(rows_ - 1, 0), .page = whole_rows(), .position = first_row_});
    invalidate();
}

void Csheet::show_row(int row)
{
    if (row < first_row_ || row >= first_row_ + whole_rows())
        scroll_to_row(row - whole_rows() / 2);
    set_current_row(row);
}

void Csheet::show_column(int position, bool visible)
{
    if (!columns_.has(position))
        return;
    columns_.all[position].visible = visible;
    layout_columns();
}

void Csheet::layout_columns()
{
    first_column_ = columns_.first_visible();
    if (fills_width() && columns_.has(first_column_))
        columns_.all[first_column_].width = std::max(window().client().width() - row_height_, 0);
    place_columns();
}

// Those that are scrolled out lie left of the window.
void Csheet::place_columns()
{
    int scrolled = columns_.visible_offset(first_column_);
    int x = row_height_ - scrolled;
    for (SheetColumn& column : columns_.all) {
        column.x = x;
        x += column.visible ? column.width : 0;
    }
    int total = columns_.visible_offset(columns_.column_count());
    window().set_bar(Axis::horizontal, {.maximum = std::max(total - 1, 0),
                                        .page = std::max(window().client().width() - row_height_, 1),
                                        .position = scrolled});
    invalidate();
}

void Csheet::scroll_columns(int code, int thumb)
{
    namespace scroll = forms::scroll;
    int last_start = columns_.column_at_offset(window().bar(Axis::horizontal).last_position());
    if (code == scroll::line_back || code == scroll::page_back)
        first_column_ = columns_.previous_visible(first_column_);
    else if (code == scroll::line_forward || code == scroll::page_forward)
        first_column_ = std::min(columns_.next_visible(first_column_), last_start);
    else if (code == scroll::thumb_track || code == scroll::thumb_position)
        first_column_ = columns_.column_at_offset(thumb);
    else if (code == scroll::to_start)
        first_column_ = columns_.first_visible();
    else if (code == scroll::to_end)
        first_column_ = last_start;
    place_columns();
}

SheetHit Csheet::hit_test(Point point) const
{
    using enum SheetHit::Kind;
    constexpr int border_reach = 9;
    bool in_headings = look_.headings && point.y < cells_top();
    int row = in_headings ? -1 : (point.y - cells_top()) / row_height_;
    if (point.x <= row_height_) {
        if (in_headings)
            return {corner, -1, row, point};
        if (look_.row_header)
            return {row_header, -1, row, point};
        return {columns_.has(first_column_) ? cell : beyond_columns, first_column_, row, point};
    }
    for (int position = first_column_; columns_.has(position); ++position) {
        const SheetColumn& column = columns_.all[position];
        if (!column.visible)
            continue;
        if (in_headings && std::abs(point.x - column.right()) <= border_reach)
            return {border, position, row, point};
        if (point.x <= column.right())
            return {in_headings                        ? heading
                    : point.x <= column.x + 2 * margin ? cell_edge
                                                       : cell,
                    position, row, point};
    }
    return {beyond_columns, -1, row, point};
}

} // namespace grid
