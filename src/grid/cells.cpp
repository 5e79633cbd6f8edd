#include "grid/cells.hpp"

#include "core/progress.hpp"

namespace grid {

Cell Cells::cell(ViewRow row, const Column& column)
{
    return value(row, column, Purpose::showing).value_or(Cell{});
}

bool is_interrupted(int done, int total, int interval)
{
    return done % interval == 0 && core::progress_printf("%d / %d", done, total) != 0;
}

} // namespace grid
