#pragma once

#include "forms/upper_rooms.hpp"

namespace grid {

// Makes the type codes of this room known to the layout language.
void register_controls(forms::UpperRooms& rooms);

// Whether the user may do something, such as to export lists. Whoever keeps rights fills it in before other
// threads run.
extern std::function<bool(std::string_view object, char action)> is_permitted;

} // namespace grid
