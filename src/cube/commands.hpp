#pragma once

#include "chart/chart_window.hpp"
#include "cube/site.hpp"

// What the cube's menu and the dashboard's buttons do in dialogs. They show their own errors.
namespace cube {

using forms::WindowRef;

enum class Export { microcube, excel, word, html, pdf };

void export_cube(Export kind, const CubeSite& site, WindowRef owner, chart::Cchart* chart = nullptr);
void import_cube_microcube(CubeSite& site, WindowRef owner);
void print_cube(const CubeSite& site, WindowRef owner);
void show_properties(CubeSite& site, WindowRef owner); // with Ctrl and Shift, the version

} // namespace cube
