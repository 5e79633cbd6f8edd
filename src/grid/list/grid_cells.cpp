#include "grid/list/grid_cells.hpp"

namespace grid {

GridCells::GridCells(CvenVCAM& grid, RowView view)
    : grid_(grid)
    , running_(grid.window())
    , view_(std::move(view))
{
}

bool GridCells::is_current() const
{
    return grid_.window().is_alive() && grid_.view().source_rows() == view_.source_rows();
}

Column GridCells::column(Position position) const
{
    const Headings& headings = grid_.headings();
    if (!headings.has(position))
        return {.field = FieldId{-1}, .width = 0};
    const HeaderColumn& heading = headings[position];
    const GridColumn& defined = grid_.column(headings.index_at(position));
    return {.field = defined.field,
            .caption = heading.caption,
            .width = heading.is_shown() ? std::max(heading.span.width(), 1) : 0,
            .group = grid_.header()->group_of(position),
            .name = defined.name,
            .items = defined.items};
}

std::vector<Column> GridCells::columns() const
{
    std::vector<Column> columns;
    for (Position position : grid_.headings().positions())
        columns.push_back(column(position));
    return columns;
}

std::optional<Cell> GridCells::value(ViewRow row, const Column& column, Purpose purpose)
{
    std::optional<SourceRow> source = view_.source(row);
    forms::CellRequest request{.for_totals = purpose == Purpose::totals};
    if (!source || !is_current() || grid_.request_cell(*source, {column.field, column.name}, request) < 0)
        return {};
    return Cell{std::move(request.value), static_cast<CellAlignment>(std::clamp(request.alignment, -1, 2))};
}

int GridCells::report(ViewRow row, const Column& column, std::string_view text)
{
    std::optional<SourceRow> source = view_.source(row);
    return source && is_current() ? grid_.report_cell(*source, column.field, text) : 0;
}

RowView GridCells::view_of(std::span<const ViewRow> rows) const
{
    RowView view = view_;
    view.arrange(rows);
    return view;
}

} // namespace grid
