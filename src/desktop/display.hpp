#pragma once

#include "window/presenter.hpp"

namespace desktop {

// The presenter of the real screen and its clipboard, for the thread that calls; or null with the reason.
std::unique_ptr<window::Presenter> open_display();

} // namespace desktop
