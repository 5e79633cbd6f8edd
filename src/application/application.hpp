#pragma once

#include "window/presenter.hpp"

namespace application {

// Joins the rooms, and gives the windows of this thread a presenter, which must outlive them.
void start_application(window::Presenter& presenter);

// Closes every window and lets go of the presenter.
void end_application();

} // namespace application
