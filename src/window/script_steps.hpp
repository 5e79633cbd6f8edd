#pragma once

#include <string_view>

namespace window {

// Puts the keys, clicks or message of a step into the desktop's queue; false when it cannot be taken.
bool play_input_step(std::string_view step);

} // namespace window
