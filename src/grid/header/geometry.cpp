/*
 * Answers questions about the place and width of columns in pixels. Callers name columns by their
 * defined number, while the headings are kept by position as shown, so the methods translate with
 * position_of and index_at before they read a span. The spans are those of the last layout; only a
 * request for column -1 makes a new one.
 */
#include "grid/header/header_list.hpp"

namespace grid {

namespace {

// The kinds of `column_geometry`, by their numbers.
enum class Geometry {
    width,
    visible_width,
    unscrolled_right,
    origin,
    left,
    right,
    column,
    position_of_column,
    stored_width,
    unscrolled_right_if_shown,
    left_in_control,
};

int geometry_at(const Headings& headings, Position position, Geometry kind)
{
    const HeaderColumn& column = headings[position];
    // A fixed heading gives its raw span here, scrolling included, while the others are clipped
    // where the fixed ones end.
    Span edges = headings.is_fixed(position) ? column.span : headings.visible(position);
    switch (kind) {
    case Geometry::width:
    case Geometry::visible_width:
        return edges.width();
    case Geometry::unscrolled_right:
        // The origin is zero or negative: with -50, a right edge at 150 gives 200.
        return column.span.right - headings.origin();
    case Geometry::origin:
        return position == Position{0} ? headings.origin() : 0;
    case Geometry::left:
        return edges.left;
    case Geometry::right:
        return edges.right;
    case Geometry::column:
        return headings.index_at(position);
    case Geometry::position_of_column:
        return headings.position_of(position.value).value;
    case Geometry::stored_width:
        return column.width;
    case Geometry::unscrolled_right_if_shown:
        return column.is_shown() ? column.span.right - headings.origin() : 0;
    case Geometry::left_in_control:
        return headings.visible(position).left;
    }
    return 0;
}

} // namespace

std::vector<int> CvenH::column_geometry(int kind)
{
    std::vector<int> values;
    for (Position position : headings_.positions())
        values.push_back(geometry_at(headings_, position, static_cast<Geometry>(kind)));
    return values;
}

int CvenH::column_offset(int column, int kind)
{
    // Column -1 asks for a new layout; it matches no heading, so the answer is then 0.
    if (column == -1)
        relayout();
    Position position = headings_.position_of(column - 1);
    if (!headings_.has(position))
        return 0;
    return kind == 0 ? headings_[position].span.width() : geometry_at(headings_, position, Geometry::left);
}

int CvenH::column_at_x(int x) const
{
    std::optional<Position> position = headings_.position_at(x);
    return position ? headings_.index_at(*position) : -1;
}

Span CvenH::column_span(int column) const
{
    return headings_.placed(headings_.position_of(column - 1));
}

bool CvenH::hit_column_part(int column, int x, Part part, int margin) const
{
    Span span = column_span(column);
    // With a width of 100 and a margin of 20 the parts are 0 to 20, 40 to 60 and 80 to 100, both
    // ends included; Part::whole leaves the span as it is.
    int beside_the_middle = (span.width() - margin) / 2;
    if (part == Part::left)
        span.right = span.left + margin;
    else if (part == Part::middle)
        span = {span.left + beside_the_middle, span.right - beside_the_middle};
    else if (part == Part::right)
        span.left = span.right - margin;
    return x >= span.left && x <= span.right;
}

} // namespace grid
