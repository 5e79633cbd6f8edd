#pragma once

#include "window/window.hpp"

namespace window {

namespace message {
constexpr int drop_file = 563; // text: its path; point
}

// For presenters: another program has dropped a file at a point of a top-level window. The window under it
// is told.
void drop_file(Window& top, Point point, std::string path);

} // namespace window
