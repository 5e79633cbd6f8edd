#include "grid/sheet/sheet_cells.hpp"

#include <algorithm>

namespace grid {

Column SheetCells::column_of(const SheetColumn& column)
{
    return {FieldId{column.control_id}, column.caption, column.visible ? column.width : 0};
}

std::vector<Column> SheetCells::columns() const
{
    std::vector<Column> columns;
    for (const SheetColumn& column : sheet_.columns().all)
        columns.push_back(column_of(column));
    return columns;
}

std::optional<Cell> SheetCells::value(ViewRow row, const Column& column, Purpose)
{
    std::shared_ptr<SheetRowSource> source = sheet_.row_source();
    if (!source || !has(row))
        return {};
    int field = column.field.value;
    core::Cvar value = source->shown_source().cell_value(field, sheet_.row_for_window(row.value, field));
    const std::vector<SheetColumn>& shown = sheet_.columns().all;
    auto own = std::ranges::find(shown, field, &SheetColumn::control_id);
    bool of_numbers = own != shown.end() && own->kind == SheetColumn::Kind::number;
    return Cell{sheet_.shown_value(std::move(value), field),
                of_numbers ? CellAlignment::right : CellAlignment::by_value};
}

int SheetCells::report(ViewRow row, const Column& column, std::string_view text)
{
    return has(row) ? sheet_.report_entry(row.value, column.field.value, text) : 0;
}

} // namespace grid
