#pragma once

#include "cube/pivot.hpp"

// A ".cnfcube" file holds the arrangement of a cube: where its dimensions stand and which facts are shown.
namespace cube {

std::string configuration_text(const Pivot& pivot);

// 0, or the step that met a name which the pivot lacks. What was done until then stays.
[[nodiscard]] int apply_configuration_text(Pivot& pivot, std::string_view text);

} // namespace cube
