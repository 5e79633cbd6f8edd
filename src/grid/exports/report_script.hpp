#pragma once

#include "grid/exports/table.hpp"

#include <functional>

namespace grid {

// Where the folder of reports holds a "campos.xjs", lists are exported by that script.
bool has_export_script();

// Runs it with the table in its variable `campos`.
[[nodiscard]] int run_export_script(
    const ExportTable& table, char separator = '|', const std::function<void()>& before_it_runs = [] {});

} // namespace grid
