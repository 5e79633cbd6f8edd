/*
 * Measures a Table once and then paints the part of it that fits an area. The constructor settles
 * the fonts, widths and heights, and room_in, cell_at and draw rely on them, so they need the
 * table that was measured or one of the same shape. On a screen all rows are equally high, while
 * on paper wrap_headings gives each row its own height. draw takes the number of cells from
 * room_in and hands them to draw_cell from left to right and from top to bottom.
 */
#include "cube/table_drawing.hpp"

#include "core/text/text.hpp"
#include "drawing/text_measures.hpp"

#include <numeric>

namespace cube {

using canvas::rgb;

namespace {

constexpr int measured_at_the_start = 30, measured_at_the_end = 4; // where the totals are
constexpr int most_lines = 4;                                      // of a heading
constexpr int widest_column_heading = 12;                          // in heights of a row
constexpr canvas::Colour heading_colour = rgb(232, 237, 244), total_colour = rgb(246, 247, 250),
                         rule_colour = rgb(196, 202, 210), ink = rgb(70, 80, 95);

// The widest columns get the same width, so that all fit.
void share_room(std::vector<int>& widths, int room)
{
    // Going up from the narrowest, each width that is below an equal share leaves more for the
    // rest. Widths 10, 50 and 90 in a room of 100: 10 is under 33, then 50 is over 90 / 2, so the
    // limit is 45 and the result 10, 45 and 45. If all fit, nothing changes.
    std::vector<int> sorted = widths;
    std::ranges::sort(sorted);
    auto left = static_cast<int>(sorted.size());
    for (int width : sorted) {
        if (const int share = room / left; width > share) {
            for (int& own : widths)
                own = std::min(own, share);
            return;
        }
        room -= width;
        --left;
    }
}

// Not more than so many lines; what is cut ends in "...".
std::string wrapped(const Cdibdc& context, const std::string& text, int width, int lines)
{
    const drawing::WrappedText all =
        wrap_text(&context, drawing::Wrapping::at_blanks, core::str_flatten_lines(text), width, lines);
    std::string shown = all.text;
    if (all.lines > lines) {
        shown = core::str_left(all.text, all.position);
        // What lies beyond the allowed lines is flattened and joined to the last kept line, with a
        // blank in place of the break, so that no further line arises before the text is cut to
        // the width.
        const std::string rest = core::str_flatten_lines(all.text.substr(shown.size()));
        // If there is nothing but breaks, npos + 1 wraps round to 0 and all of it is erased.
        shown.erase(shown.find_last_not_of("\r\n") + 1);
        shown += " " + rest;
    }
    return text_fit_width(context, shown, width);
}

} // namespace

// A line height of 15 gives rows of 20, heading columns of at least 40 and value columns of at
// least 60. The minimum of 4 for a row keeps the widths and gaps derived from it above zero, and
// room_in divides by one of them.
TableDrawing::TableDrawing(const Table& table, const Cdibdc& context, Medium medium, int width)
    : medium_(medium)
    , plain_(context.font)
    , bold_(context.font)
    , row_height_(std::max(context.font.line_height() * 4 / 3, 4))
    , heading_rows_(table.heading_rows)
    , heading_widths_(table.heading_columns, 2 * row_height_)
    , value_width_(3 * row_height_)
{
    bold_.modify("n");
    // Of 1000 rows on a screen, 0 to 30 and 996 to 999 are measured; with 33 rows the step from 30
    // goes to 31 and none is left out. The cost thus doesn't grow with the table, but a wider
    // number in between may not fit its column.
    auto after = [&](int index, int count) {
        return medium == Medium::screen && index == measured_at_the_start
                   ? std::max(index + 1, count - measured_at_the_end)
                   : index + 1;
    };
    for (int row = 0; row < table.rows; row = after(row, table.rows))
        for (int column = 0; column < table.columns; column = after(column, table.columns)) {
            const TableCell cell = table.at(row, column);
            const bool is_at_the_side = column < table.heading_columns;
            // All value columns share one width, so a single long heading above them would widen
            // every one. It is therefore held to a lower limit than the numbers are.
            const int most =
                is_at_the_side || !cell.is_heading ? width / 2 : widest_column_heading * row_height_;
            int& widest = is_at_the_side ? heading_widths_[column] : value_width_;
            widest = std::max(widest, std::min(needed_width(cell), most));
        }
    // Each heading column was limited to half the width, but several together can still exceed it.
    // Wrapping has to come after this, as it depends on the final widths, and the heading height
    // last, as it adds up the wrapped rows.
    share_room(heading_widths_, width / 2);
    if (medium == Medium::paper)
        wrap_headings(table);
    for (int row = 0; row < table.heading_rows; ++row)
        heading_height_ += height_of(row);
}

void TableDrawing::wrap_headings(const Table& table)
{
    Cdibdc context;
    context.font = bold_;
    row_heights_.assign(table.rows, row_height_);
    // Values are not wrapped, so below the heading rows only the heading columns count.
    for (int row = 0; row < table.rows; ++row)
        for (int column = 0; column < (row < table.heading_rows ? table.columns : table.heading_columns);
             ++column)
            if (const TableCell cell = table.at(row, column); !cell.repeats && cuts(cell, column)) {
                // This must equal the room that draw_cell leaves: two gaps of a quarter row and
                // the indent. A width of 100 with rows of 20 and an indent of 1 leaves 70.
                const int room = width_of(column) - row_height_ / 2 - cell.indent * row_height_;
                const int lines = wrap_text(&context, drawing::Wrapping::at_blanks,
                                            core::str_flatten_lines(cell.text), room)
                                      .lines;
                // The tallest heading decides the row. Four lines of 15 in rows of 20 give 20 + 3
                // * 15 = 65, from which draw_cell works back to 1 + 45 / 15 = 4 lines.
                row_heights_[row] =
                    std::max(row_heights_[row],
                             row_height_ + (std::min(lines, most_lines) - 1) * context.font.line_height());
            }
}

int TableDrawing::height_of(int row) const
{
    // The vector is empty on a screen, and room_in also asks for rows past the end of the table.
    return row < std::ssize(row_heights_) ? row_heights_[row] : row_height_;
}

int TableDrawing::needed_width(const TableCell& cell) const
{
    const bool has_opener = medium_ == Medium::screen && cell.opener != TableCell::Opener::none;
    // Empty cells ask for nothing. The others are measured in bold, whether or not they are
    // totals, with a row height for the margins and one more for each indent and for the opener.
    return cell.text.empty() ? 0
                             : bold_.text_width(core::str_flatten_lines(cell.text)) +
                                   (1 + cell.indent + has_opener) * row_height_;
}

int TableDrawing::width_of(int column) const
{
    return column < std::ssize(heading_widths_) ? heading_widths_[column] : value_width_;
}

Size TableDrawing::room_in(Rect area, int first_row) const
{
    const int headings = std::reduce(heading_widths_.begin(), heading_widths_.end());
    // A row counts only if it still fits whole: 105 high with 40 of headings leaves 65, which
    // holds three rows of 20. The end of the table is not considered here; draw stops there
    // itself.
    int rows = 0, left = area.height() - heading_height_;
    while ((left -= height_of(heading_rows_ + first_row + rows)) >= 0)
        ++rows;
    return {std::max((area.width() - headings) / value_width_, 1), std::max(rows, 1)};
}

std::optional<Point> TableDrawing::cell_at(const Table& table, Rect area, Point first, Point point) const
{
    // The division relies on equal row heights, as on a screen.
    Point cell{0, (point.y - area.top) / row_height_};
    // With widths of 40, 60 and 60, an x of 110 passes the right edges 40 and 100 and so lies in
    // column 2. A point on an edge belongs to the next column.
    for (int right = area.left + width_of(0); right <= point.x; right += width_of(cell.x))
        ++cell.x;
    // Headings stay in place when the values scroll, so only places beyond them are shifted by
    // first.
    cell =
        cell + Point{cell.x < table.heading_columns ? 0 : first.x, cell.y < table.heading_rows ? 0 : first.y};
    return area.contains(point) && cell.x < table.columns && cell.y < table.rows ? std::optional{cell}
                                                                                 : std::nullopt;
}

void TableDrawing::draw(const Table& table, Cdibdc& context, Rect area, Point first) const
{
    // A window also shows what is cut by its edge.
    const Size room = room_in(area, first.y);
    const int more = medium_ == Medium::screen;
    const canvas::SavedState saved{*context.canvas()};
    context.canvas()->clip(area);
    for (int down = 0, y = area.top; down < table.heading_rows + room.height + more; ++down) {
        const int row = down < table.heading_rows ? down : down + first.y, height = height_of(row);
        for (int across = 0, x = area.left; across < table.heading_columns + room.width + more;
             x += width_of(across++))
        {
            const int column = across < table.heading_columns ? across : across + first.x;
            if (row >= table.rows || column >= table.columns)
                break;
            TableCell cell = table.at(row, column);
            // The first row and column of values show their headings even if these repeat, since
            // the cell with the text may have scrolled away.
            cell.repeats &= down != table.heading_rows && across != table.heading_columns;
            draw_cell(context, Rect::at({x, y}, {width_of(across), height}), cell, down < table.heading_rows);
        }
        y += height;
    }
}

void TableDrawing::draw_cell(Cdibdc& context, Rect area, const TableCell& cell, bool is_in_column) const
{
    const int rule = std::max(row_height_ / 40, 1), gap = row_height_ / 4;
    // The neighbour was painted earlier, so its rule is there to be covered, and a repeated
    // heading looks like one large cell.
    if (cell.is_heading || cell.is_total) // over the rule to the cell that it repeats
        context.fill({area.left - (cell.repeats && is_in_column ? rule : 0),
                      area.top - (cell.repeats && !is_in_column ? rule : 0), area.right, area.bottom},
                     cell.is_heading ? heading_colour : total_colour);
    context.fill({area.left - rule, area.bottom - rule, area.right, area.bottom}, rule_colour);
    context.fill({area.right - rule, area.top - rule, area.right, area.bottom}, rule_colour);
    if (cell.repeats)
        return;
    const int y = area.centre().y;
    int x = area.left + gap + cell.indent * row_height_;
    if (medium_ == Medium::screen && cell.opener != TableCell::Opener::none) {
        // A minus of 9 by 1 for an open member; the upright stroke through its middle makes it a
        // plus for a closed one.
        context.fill({x, y - 1, x + 9, y}, ink);
        if (cell.opener == TableCell::Opener::closed)
            context.fill({x + 4, y - 5, x + 5, y + 4}, ink);
        x += row_height_ - gap;
    }
    if (cell.text.empty())
        return;
    context.font = cell.is_total ? bold_ : plain_;
    const int room = area.right - gap - x;
    if (cell.is_heading)
        context.text(
            x, y,
            wrapped(context, cell.text, room, 1 + (area.height() - row_height_) / context.font.line_height()),
            "v1");
    else // a part of a number would be another number
        context.text(area.right - gap, y, context.font.text_width(cell.text) <= room ? cell.text : "###",
                     "h2v1");
}

} // namespace cube
