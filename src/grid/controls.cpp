#include "grid/controls.hpp"

#include "grid/list/grid.hpp"
#include "grid/tree/tree.hpp"

namespace grid {

void register_controls(forms::UpperRooms& rooms)
{
    rooms.grid = create_grid;
    rooms.sheet = forms::make_control<Csheet>;
    rooms.tree = forms::make_control<Carbol>;
    rooms.header_list = forms::make_control<CvenH>;
}

std::function<bool(std::string_view, char)> is_permitted = [](std::string_view, char) { return true; };

} // namespace grid
