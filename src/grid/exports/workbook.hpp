#pragma once

#include "grid/exports/table.hpp"

namespace grid {

// Typed cells under a row of captions, in columns as wide as their texts. The file is written whole or not at
// all; more rows or columns than a sheet holds are an error.
[[nodiscard]] int write_workbook(const ExportTable& table, std::string_view path);

// Writes the first free one of "defecto.xls", "defecto1.xls"... among the temporary files and, unless there
// are no windows, opens it.
[[nodiscard]] int export_grid_workbook(const ExportTable& table);

} // namespace grid
