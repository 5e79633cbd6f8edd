#pragma once

#include "cube/pivot.hpp"

#include <optional>

// A ".cube" file holds a whole pivot: its members, its finest cells and its arrangement.
namespace cube {

std::string cube_file_bytes(const Pivot& pivot);
std::optional<Pivot> read_cube_bytes(std::string_view bytes); // nothing, with the reason

} // namespace cube
