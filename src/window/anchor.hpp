#pragma once

#include "window/window.hpp"

namespace window {

enum class Corner { top_left, top_right, bottom_left };

// Sizing leaves this corner of a top-level window where it is now, until the window is moved as a whole.
void anchor_corner(Window& top, Corner corner);

} // namespace window
