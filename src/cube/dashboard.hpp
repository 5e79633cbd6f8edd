#pragma once

#include "chart/chart_data.hpp"
#include "cube/definition.hpp"

namespace cube {

class PivotView;

constexpr int dashboard_cube = 700; // the id of its CvenCUBO

// Opens the window of a cube, which stays until the user closes it and shows its failures. With a file name
// it needs no window: the cube is saved there. Answers 0, or -1 with the reason.
int open_cube_dashboard(const Ccubo& definition, std::string_view file_name = {});

// A series for each member of the first dimension across, over those of the first one down: the amounts
// of the first measure, without their sign.
chart::Cdibgrf build_chart_series(const PivotView& view);

} // namespace cube
