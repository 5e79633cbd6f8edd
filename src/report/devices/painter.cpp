#include "report/devices/painter.hpp"

#include "chart/chart_data.hpp"
#include "report/devices/lines.hpp"
#include "report/layout/rich_part.hpp"

namespace report {

using namespace drawing;

namespace {

constexpr int rich_text_drop = 5;

Rect narrowed(Rect area, int left, int top, int right, int bottom)
{
    return {bounded(1LL * area.left + left), bounded(1LL * area.top + top), bounded(1LL * area.right - right),
            bounded(1LL * area.bottom - bottom)};
}

// A cell that is lower than its row lies at the top, in the middle or at the bottom of it.
Rect aligned(Rect content, const BoxModifiers& cell)
{
    const int spare = bounded(1LL * content.height() - (cell.height - cell.vertical_insets()));
    const int above = spare * cell.vertical / 2;
    return spare > 0 ? narrowed(content, 0, above, 0, spare - above) : content;
}

} // namespace

int Painter::draw_row(Point at, BandRow& row)
{
    if (row.box.width == 0)
        return 0;
    const Point corner{row.box.x.value_or(at.x), row.box.y.value_or(at.y)};
    if (row.kind == BandRow::Kind::horizontal_lines)
        draw_horizontal_lines(page_, at, row);
    else if (row.kind == BandRow::Kind::vertical_lines)
        draw_vertical_lines(page_, {corner.x, at.y}, row, body_bottom_);
    if (row.kind != BandRow::Kind::cells)
        return 0;
    Point next = corner + Point{0, row.box.frame_width};
    for (BandCell& cell : row.cells) {
        if (draw_cell(next, cell, row.box.height - 2 * row.box.frame_width) != 0)
            return -1;
        next.x = bounded(1LL * next.x + cell.box.width);
    }
    draw_frame(page_, corner, row);
    return 0;
}

int Painter::draw_cell(Point at, BandCell& cell, int row_height)
{
    BoxModifiers& box = cell.box;
    const int height = std::max<int>(row_height, box.height);
    if (cell.chart)
        box.height = height;
    const Point corner{box.x.value_or(at.x), box.y.value_or(at.y)};
    const Rect whole = Rect::at(corner, {box.width, height});
    const Rect border = narrowed(whole, box.outer_left, box.outer_top, box.outer_right, box.outer_bottom);
    const Rect inner = border.grown(-box.border_width, -box.border_width);
    const Rect content =
        aligned(narrowed(inner, box.inner_left, box.inner_top, box.inner_right, box.inner_bottom), box);
    fill_box(page_, whole, box.outer_fill, box.radius);
    fill_box(page_, inner, box.inner_fill, box.radius);
    const bool shows = (box.width != 0 && box.height != 0) || box.x.is_set() || box.y.is_set();
    if (shows && draw_content(content, cell) != 0)
        return -1;
    draw_borders(page_, border, box);
    if (cell.chart) {
        select_cell_font(box, page_);
        cell.chart->draw(page_, content);
    }
    return cell.table ? draw_table(corner, *cell.table) : 0;
}

int Painter::draw_content(Rect area, BandCell& cell)
{
    const BoxModifiers& box = cell.box;
    if (cell.kind == BandCell::Kind::picture)
        return measurer_.pictures.load(cell) == 0 ? draw_picture(page_, cell, area) : -1;
    if (!cell.has_value())
        return 0;
    select_cell_font(box, page_);
    if (box.angle != 0) {
        page_.font.text_out(area.left, area.top, cell.text);
    } else if (cell.rich || (cell.lines == 0 && richtext::is_rtf(cell.text))) {
        measurer_.set_in_lines(cell);
        const auto& [value, from, to] = *cell.rich;
        const bool is_cut_to_its_height =
            to == value->layout.end() && value->layout.height(from) > area.height();
        value->layout.draw(page_, area.corner() + Point{0, rich_text_drop}, from,
                           is_cut_to_its_height ? value->layout.fit(from, area.height(),
                                                                    richtext::RichLayout::Progress::forced)
                                                : to);
    } else {
        page_.font.text_block(area, cell.remaining_text(), Alignment{int{box.horizontal}},
                              VerticalAlignment{int{box.vertical}}, Justify{int{box.justification}},
                              static_cast<char32_t>(int{box.fill_character}));
    }
    return 0;
}

int Painter::draw_table(Point at, Cbanda& table)
{
    for (BandRow& row : table.rows) {
        if (draw_row(at, row) != 0)
            return -1;
        at.y = bounded(1LL * at.y + row.box.height);
    }
    table.release();
    return 0;
}

} // namespace report
