#pragma once

#include "drawing/context.hpp"
#include "window/desktop.hpp"

namespace forms {

using canvas::Colour;
using canvas::Point;
using canvas::Rect;
using canvas::Size;
using drawing::Cdibdc;
namespace system_colour = canvas::system_colour;

using window::alt_held;
using window::Axis;
using window::command_event;
using window::control_held;
using window::Cursor;
using window::EventMessage;
using window::scroll_bar_thickness;
using window::shift_held;
using window::this_desktop;
using window::Window;
using window::WindowRef;
namespace key = window::key;
namespace message = window::message;
namespace scroll = window::scroll;

// What a handler of events answers.
constexpr int handled = 0;
constexpr int pass_on = 1;

} // namespace forms
