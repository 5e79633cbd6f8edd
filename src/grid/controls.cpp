#include "grid/controls.hpp"

#include "grid/list/grid.hpp"
#include "grid/tree/tree.hpp"

namespace grid {

void register_controls(forms::UpperRooms& rooms)
{
    rooms.grid = {create_grid, "a list with headings, sorting, filters and fields under its columns",
                  GridOptions::option_letters()};
    rooms.sheet = {forms::make_control<Csheet>, "a sheet whose cells are edited in place"};
    rooms.tree = {forms::make_control<Carbol>, "a sheet whose first column is a tree"};
    rooms.header_list = header_type();
}

std::function<bool(std::string_view, char)> is_permitted = [](std::string_view, char) { return true; };

} // namespace grid
