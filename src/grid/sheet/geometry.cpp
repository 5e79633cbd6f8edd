/*
 * Works out where rows, columns and the open editor lie in the window, and what a point hits. Its
 * unit is row_height_, which is also the width of the strip left of the columns. A new row count
 * drops the open edit, pulls the current row back into range and scrolls again. A new column
 * layout gives each column its x, which the editor's place and hit_test() then rely on.
 */
#include "grid/sheet/sheet.hpp"

#include "grid/sheet/cell_editors.hpp"

#include <algorithm>

namespace grid {

void Csheet::set_font(const drawing::Cdibfon& font)
{
    constexpr int lowest_row = 4;
    look_.font = font;
    canvas::FontMetrics metrics = font.read_metrics();
    // The height is a divisor in whole_rows() and hit_test(), so it must not reach zero. The next
    // line rounds it up to even: 16 + 3 gives 19, and so 20.
    row_height_ = std::max(metrics.height() + metrics.internal_leading, lowest_row);
    row_height_ += row_height_ % 2;
}

Rect Csheet::area() const
{
    Rect area = window().client();
    if (tab_strip_) {
        // Taking the smaller value keeps a window narrower than a scroll bar from ending up with a
        // negative size.
        area.right -=
            bar(Axis::vertical).can_scroll() ? std::min(window::scroll_bar_thickness, area.right) : 0;
        area.bottom -= std::min(window::scroll_bar_thickness, area.bottom);
    }
    return area;
}

int Csheet::whole_rows() const
{
    return std::max((area().height() - cells_top()) / row_height_, 1);
}

// That of a row which is out of view lies just outside.
Rect Csheet::row_band(int row) const
{
    int line =
        static_cast<int>(std::clamp<std::int64_t>(std::int64_t{row} - first_row_, -2, whole_rows() + 1));
    return Rect::at({0, cells_top() + line * row_height_}, {area().width(), row_height_});
}

void Csheet::recount()
{
    end_edit(Entry::drop); // its row may be another by now
    count_rows();
}

void Csheet::count_rows()
{
    clear_selection();
    rows_ = std::max(ask_row_count(), 0);
    if (edit_ && !has_row(edit_->row))
        end_edit(Entry::drop);
    if (int last = std::max(rows_ - 1, 0); current_row_ > last) {
        current_row_ = last;
        current_row_fell_ = true;
    }
    scroll_to_row(first_row_);
}

void Csheet::refresh(Refresh how)
{
    constexpr int slide_timer = 1, slide_interval = 50;
    window::HandlerRunning running{window()};
    if (how == Refresh::sliding && window().is_visible()) {
        // The picture has to be taken before recount(), while the old rows are still on the
        // screen. It shows the top window, so the rectangle of the cells is moved into that
        // window's coordinates.
        Point corner = window().top().from_screen(window().to_screen({}));
        slide_ = {window().top().picture(), Rect{0, cells_top(), area().right, area().bottom}.moved(corner)};
        window().set_timer(slide_timer, slide_interval, [this] {
            slide_on();
            if (!slide_)
                window().kill_timer(slide_timer);
        });
    }
    recount();
}

// The old rows leave at the top, ever faster.
void Csheet::slide_on()
{
    // From a step of 0 the ticks cut off 1, 2, 3 and 4 rows, so 1, 3, 6 and then 10 are gone.
    slide_->rows.top += ++slide_->step * row_height_;
    if (slide_->rows.top >= slide_->rows.bottom)
        slide_.reset();
    window().invalidate();
}

void Csheet::layout_columns()
{
    first_column_ = columns_->first_visible();
    if (fills_width() && columns_->has(first_column_))
        columns_->all[first_column_].width = std::max(area().width() - row_height_, 0);
    // Looked up by key, since a position may belong to another column by now.
    int edited = edit_ ? columns_->find_key(edit_->column.key) : -1;
    if (edited >= 0) // the user is not to type blindly
        return bring_column_into_view(edited);
    place_columns();
}

// Those that are scrolled out lie left of the window.
void Csheet::place_columns()
{
    int scrolled = columns_->visible_offset(first_column_);
    // With a row height of 20 and 50 scrolled out, x starts at -30 and the first shown column
    // lands at 20. Hidden columns get an x too, but take no width.
    int x = row_height_ - scrolled;
    for (SheetColumn& column : columns_->all) {
        column.x = x;
        x += column.visible ? column.width : 0;
    }
    int total = columns_->visible_offset(columns_->column_count());
    set_bar(Axis::horizontal, {.maximum = std::max(total - 1, 0),
                               .page = std::max(area().width() - row_height_, 1),
                               .position = scrolled});
    place_open_editor();
    window().invalidate();
}

void Csheet::place_editor(Window& editor, int row, const SheetColumn& column) const
{
    Rect cells = area();
    cells.top = cells_top();
    editor.move(editor_rect(column, cell_area(row, column)).intersected(cells));
}

void Csheet::place_open_editor() const
{
    if (int position = edit_ && edit_->editor ? columns_->find_key(edit_->column.key) : -1; position >= 0)
        place_editor(*edit_->editor, edit_->row, columns_->all[position]);
}

SheetHit Csheet::hit_test(Point point) const
{
    using enum SheetHit::Kind;
    constexpr int border_reach = 9;
    // During a drag the pointer may pass over the tabs and must still hit rows and columns.
    if (tab_strip_ && drag_ == Drag::none && (point.x >= area().right || point.y >= area().bottom))
        return {tabs, -1, -1, point};
    bool in_headings = look_.headings && point.y < cells_top();
    // Counted from the first shown row, not from row 0, and it may lie past the last row: callers
    // add the first row and check the sum.
    int row = in_headings ? -1 : (point.y - cells_top()) / row_height_;
    if (point.x <= row_height_) {
        if (in_headings)
            return {corner, -1, row, point};
        if (look_.row_header)
            return {row_header, -1, row, point};
        return {columns_->has(first_column_) ? cell : beyond_columns, first_column_, row, point};
    }
    for (int position = first_column_; columns_->has(position); ++position) {
        const SheetColumn& column = columns_->all[position];
        if (!column.visible)
            continue;
        // Tested before the heading itself, and from left to right: with a right edge at 100,
        // points from 91 to 109 resize this column, even those already over the next one.
        if (in_headings && std::abs(point.x - column.right()) <= border_reach)
            return {border, position, row, point};
        if (point.x <= column.right())
            return {in_headings                        ? heading
                    : point.x <= column.x + 2 * margin ? cell_edge
                                                       : cell,
                    position, row, point, !in_headings && column.is_choice()};
    }
    return {beyond_columns, -1, row, point};
}

} // namespace grid
