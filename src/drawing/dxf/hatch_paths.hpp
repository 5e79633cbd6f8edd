#pragma once

#include "drawing/dxf/model.hpp"

namespace drawing {

void add_path(DxfHatch& hatch, std::span<const Vertex> corners);

// The hatch leaves room for its texts, each in a box.
void leave_room(DxfHatch& hatch, const std::vector<std::vector<Vertex>>& text_boxes);

} // namespace drawing
