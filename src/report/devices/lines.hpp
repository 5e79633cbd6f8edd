#pragma once

#include "drawing/context.hpp"
#include "report/layout/band.hpp"

// The borders, frames, rules and fills of a page.
namespace report {

void fill_box(drawing::Cdibdc& page, canvas::Rect area, Setting colour,
              int radius); // unless the colour is open
void draw_borders(drawing::Cdibdc& page, canvas::Rect border_box, const BoxModifiers& cell);
void draw_frame(drawing::Cdibdc& page, canvas::Point corner, const BandRow& row);
std::pair<int, int> ends_of_horizontal_lines(const BandRow& row); // from the left of the row
void draw_horizontal_lines(drawing::Cdibdc& page, canvas::Point at, const BandRow& row);
void draw_vertical_lines(drawing::Cdibdc& page, canvas::Point at, const BandRow& row, int body_bottom);
void draw_rectangle(drawing::Cdibdc& page, const BoxModifiers& box);

} // namespace report
