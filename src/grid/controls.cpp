#include "grid/controls.hpp"

#include "grid/list/grid.hpp"

namespace grid {

void register_controls(forms::UpperRooms& rooms)
{
    rooms.grid = create_grid;
    rooms.header_list = forms::make_control<CvenH>;
}

std::function<bool(std::string_view, char)> is_permitted = [](std::string_view, char) { return true; };

} // namespace grid
