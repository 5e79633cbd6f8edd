#pragma once

#include "grid/list/grid.hpp"

namespace grid {

// A grid's rows as they were shown when a command began, whatever becomes of its view meanwhile. Once the
// window has another number of rows there are none, since no row is known to be the same any more.
class GridCells : public Cells {
public:
    explicit GridCells(CvenVCAM& grid)
        : GridCells(grid, grid.view())
    {
    }
    GridCells(CvenVCAM& grid, RowView view);

    int rows() const override { return is_current() ? view_.rows() : 0; }
    std::vector<Column> columns() const override;
    std::optional<Cell> value(ViewRow row, const Column& column, Purpose purpose) override;
    int report(ViewRow row, const Column& column, std::string_view text) override;

    Column column(Position position) const;
    bool is_current() const;
    RowView view_of(std::span<const ViewRow> rows) const;

private:
    CvenVCAM& grid_;
    window::HandlerRunning running_;
    RowView view_;
};

} // namespace grid
