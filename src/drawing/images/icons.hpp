#pragma once

#include "drawing/types.hpp"

namespace drawing {

// The strip of icons that references name so; empty when there is none.
Bitmap make_icon_strip(std::string_view name);

} // namespace drawing
