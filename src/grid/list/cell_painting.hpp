#pragma once

#include "forms/requests.hpp"
#include "grid/framework.hpp"

namespace grid {

// Under a cell, by the number of option L: 1 lines, 2 and 4 bands, 3 two tones, 99 the usual one.
void paint_row_style(Cdibdc& context, Rect cell, int style, int row, bool selected);

// "text", "text\1icon" or "left\1icon\1right", aligned and coloured as the window has asked in the request.
void paint_cell_text(Cdibdc& context, const forms::CellRequest& request, std::string_view text, int alignment,
                     Colour usual_colour, bool highlighted);

} // namespace grid
