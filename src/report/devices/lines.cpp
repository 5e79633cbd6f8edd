#include "report/devices/lines.hpp"

#include <array>

namespace report {

using namespace drawing;

namespace {

enum class Direction { across, down };

// Which end of a line each bit of its mask rounds, and where the centre of the curve lies from there.
struct Corner {
    int bit;
    bool is_at_start;
    Point towards;
};
constexpr Corner corners_across[] = {
    {1, true, {1, -1}}, {2, false, {-1, -1}}, {4, true, {1, 1}}, {8, false, {-1, 1}}};
constexpr Corner corners_down[] = {
    {1, true, {-1, 1}}, {2, true, {1, 1}}, {4, false, {-1, -1}}, {8, false, {1, -1}}};

void select_pen(Cdibdc& page, int style, int width, int colour)
{
    page.pen.alta(style == 2 ? PenStyle::dot : style == 3 ? PenStyle::dash : PenStyle::solid, width, colour);
}

void draw_box(Cdibdc& page, Rect area, int radius)
{
    if (radius > 0)
        page.round_rect(area.left, area.top, area.right, area.bottom, 2 * radius);
    else
        page.rectangle(area.left, area.top, area.right, area.bottom);
}

void draw_outline(Cdibdc& page, Rect area, const BoxModifiers& box)
{
    select_pen(page, box.border_left, box.border_width, box.border_colour);
    page.brush.alta_stock(StockBrush::none);
    draw_box(page, area, box.radius);
}

void draw_corner_arc(Cdibdc& page, Point end, Point towards, int radius)
{
    const Point centre = end + Point{towards.x * radius, towards.y * radius};
    Point from{end.x, centre.y}, to{centre.x, end.y};
    if (towards.x == towards.y)
        std::swap(from, to);
    page.arc(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius, from, to);
}

enum class Arcs { drawn, left_out };

void draw_line(Cdibdc& page, Direction direction, Point start, Point end, int mask, int radius,
               Arcs arcs = Arcs::drawn)
{
    const Point inset = direction == Direction::across ? Point{radius, 0} : Point{0, radius};
    Point from = start, to = end;
    for (const Corner& corner : direction == Direction::across ? corners_across : corners_down) {
        if (radius <= 0 || (mask & corner.bit) == 0)
            continue;
        (corner.is_at_start ? from : to) = corner.is_at_start ? start + inset : end - inset;
        if (arcs == Arcs::drawn)
            draw_corner_arc(page, corner.is_at_start ? start : end, corner.towards, radius);
    }
    page.line(from.x, from.y, to.x, to.y);
}

struct Side {
    int style;
    int mask = 0;
};

// Left, right, top and bottom.
void draw_sides(Cdibdc& page, Rect area, std::array<Side, 4> sides, int width, int colour, int radius = 0)
{
    const auto [left, top, right, bottom] = area;
    const Point ends[4][2] = {{{left, top}, {left, bottom}},
                              {{right, top}, {right, bottom}},
                              {{left, top}, {right, top}},
                              {{left, bottom}, {right, bottom}}};
    for (std::size_t side = 0; side < sides.size(); ++side) {
        if (sides[side].style == 0)
            continue;
        select_pen(page, sides[side].style, width, colour);
        draw_line(page, side < 2 ? Direction::down : Direction::across, ends[side][0], ends[side][1],
                  sides[side].mask, radius);
    }
}

int position_at(const BandRow& row, std::size_t index)
{
    return index < row.positions.size() ? row.positions[index] : 0;
}

} // namespace

void fill_box(Cdibdc& page, Rect area, Setting colour, int radius)
{
    if (!colour.is_set())
        return;
    page.pen.alta_stock(StockPen::none);
    page.brush.alta(colour);
    draw_box(page, area, radius);
}

void draw_borders(Cdibdc& page, Rect border_box, const BoxModifiers& cell)
{
    const std::array<Side, 4> sides{{{cell.border_left, cell.corners_left},
                                     {cell.border_right, cell.corners_right},
                                     {cell.border_top, cell.corners_top},
                                     {cell.border_bottom, cell.corners_bottom}}};
    if (cell.radius > 0 &&
        std::ranges::all_of(sides, [](Side side) { return side.style != 0 && side.mask == 0; }))
        draw_outline(page, border_box.grown(-cell.border_width / 2, -cell.border_width / 2), cell);
    else
        draw_sides(page, border_box, sides, cell.border_width, cell.border_colour, cell.radius);
}

void draw_frame(Cdibdc& page, Point corner, const BandRow& row)
{
    const BoxModifiers& box = row.box;
    Rect area = Rect::at(corner, {box.width, box.height}).grown(-box.frame_width / 2, -box.frame_width / 2);
    area.left = bounded(1LL * area.left + row.frame_indent_left);
    area.right = bounded(1LL * area.right - row.frame_indent_right);
    draw_sides(page, area, {{{box.frame_left}, {box.frame_right}, {box.frame_top}, {box.frame_bottom}}},
               box.frame_width, box.frame_colour);
}

// The positions are the start and the end, from the right when negative, and then the y of each line.
std::pair<int, int> ends_of_horizontal_lines(const BandRow& row)
{
    const int start = position_at(row, 0), end = position_at(row, 1);
    return {start < 0 ? row.box.width + start : start, end <= 0 ? row.box.width + end : end};
}

void draw_horizontal_lines(Cdibdc& page, Point at, const BandRow& row)
{
    const BoxModifiers& box = row.box;
    const auto [start, end] = ends_of_horizontal_lines(row);
    const int left = at.x + start, right = at.x + end;
    const int y = position_at(row, 2) != 0 ? position_at(row, 2) : at.y;
    select_pen(page, box.border_left, box.border_width, box.border_colour);
    draw_line(page, Direction::across, {left, y}, {right, y},
              box.corners_top != 0 ? box.corners_top : box.corners_bottom, box.radius);
    for (std::size_t more = 3; more < row.positions.size(); ++more)
        page.line(left, row.positions[more], right, row.positions[more]);
}

// The positions are the top, and then the step to each line: from the left, or when negative from the right.
void draw_vertical_lines(Cdibdc& page, Point at, const BandRow& row, int body_bottom)
{
    const BoxModifiers& box = row.box;
    const int first = position_at(row, 0);
    const int top = box.y.value_or(first < 0 ? body_bottom : first);
    const int bottom = box.y.is_set() ? box.y + first : at.y;
    const std::span<const int> steps = std::span{row.positions}.subspan(row.positions.empty() ? 0 : 1);
    std::vector<int> places;
    int x = at.x;
    for (int step : steps)
        if (step >= 0)
            places.push_back(x = bounded(1LL * x + step));
    x = at.x + box.width + to_pixels(1, page.pixels_per_millimetre());
    for (auto step = steps.rbegin(); step != steps.rend(); ++step)
        if (*step < 0)
            places.push_back(x = bounded(1LL * x + *step));
    select_pen(page, box.border_left, box.border_width, box.border_colour);
    for (const int& place : places)
        draw_line(page, Direction::down, {place, top}, {place, bottom},
                  box.corners_left != 0 ? box.corners_left : box.corners_right, box.radius,
                  &place == &places.back() ? Arcs::drawn : Arcs::left_out);
}

void draw_rectangle(Cdibdc& page, const BoxModifiers& box)
{
    const Rect area = Rect::at({box.x, box.y}, {box.width, box.height});
    fill_box(page, area, box.inner_fill, box.radius);
    if (box.border_left != 0)
        draw_outline(page, area, box);
}

} // namespace report
