#pragma once

#include "drawing/types.hpp"

namespace drawing {

// Whether the folder of graphics has both strips of icons for the types of concept, in the user's language.
// It is looked at once.
bool type_icon_bitmaps_available();

// The small one of those strips; empty when they are not available.
Bitmap installed_type_icons();

// The icon that stands for the type in a cell of the strip otherwise.
const char* type_icon_name(int cell);

} // namespace drawing
