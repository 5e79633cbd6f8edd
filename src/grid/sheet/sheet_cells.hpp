#pragma once

#include "grid/cells.hpp"
#include "grid/sheet/sheet.hpp"

namespace grid {

// A sheet as the rules see it: the rows of its current tab.
class SheetCells : public Cells {
public:
    explicit SheetCells(Csheet& sheet)
        : sheet_(sheet)
    {
    }

    int rows() const override { return sheet_.window().is_alive() ? sheet_.count() : 0; }
    std::vector<Column> columns() const override;
    std::optional<Cell> value(ViewRow row, const Column& column, Purpose) override;
    int report(ViewRow row, const Column& column, std::string_view text) override;

    static Column column_of(const SheetColumn& column);

private:
    Csheet& sheet_;
};

} // namespace grid
