#pragma once

#include "drawing/context.hpp"

#include <functional>

namespace drawing {

// Has something drawn on a white sheet of the screen's pixels, and saves that in the format of the
// path's extension: ".pdf", ".emf", ".wmf" or a raster format. No file appears when the drawing answers -1.
[[nodiscard]] int save_picture(std::string_view path, Size size, const std::function<int(Cdibdc&)>& draw);

} // namespace drawing
