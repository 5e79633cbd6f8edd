#include "grid/list/grid_lines.hpp"

namespace grid {

// The appending line is the row behind the last, as long as the rows are in their own order.
int GridLines::reported(ViewRow row) const
{
    if (std::optional<SourceRow> source = rows.source(row))
        return source->value;
    return !rows.has_index() && row.value == rows.rows() ? row.value : -1;
}

void GridLines::set_source_rows(int count)
{
    if (filtered)
        rows.resize(count);
    else
        rows = RowView{count};
}

} // namespace grid
