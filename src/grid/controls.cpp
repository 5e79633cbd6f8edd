/*
 * Fills in the grid's entries in the table of rooms, through which the layout language creates its
 * controls.
 */
#include "grid/controls.hpp"

#include "grid/list/grid.hpp"
#include "grid/tree/tree.hpp"

namespace grid {

void register_controls(forms::UpperRooms& rooms)
{
    rooms.grid = {create_grid, "a list with headings, sorting, filters and fields under its columns",
                  GridOptions::option_letters()};
    rooms.column_letters = column_letters();
    rooms.sheet = sheet_type();
    rooms.tree = tree_type();
    rooms.header_list = header_type();
}

// Permits everything at first, so it can be called before anyone replaces it.
std::function<bool(std::string_view, char)> is_permitted = [](std::string_view, char) { return true; };

} // namespace grid
