#pragma once

#include "forms/control.hpp"
#include "forms/requests.hpp"

// The names of the window framework that every control of this room uses.
namespace grid {

using forms::Axis;
using forms::Cdibdc;
using forms::Colour;
using forms::Cursor;
using forms::Cvencon;
using forms::Cveni;
using forms::EventMessage;
using forms::handled;
using forms::pass_on;
using forms::Point;
using forms::Rect;
using forms::this_desktop;
using forms::Window;
using forms::WindowRef;
namespace header_code = forms::header_code;
namespace key = forms::key;
namespace message = forms::message;
namespace notification = forms::notification;
namespace row_event = forms::row_event;
namespace system_colour = forms::system_colour;

} // namespace grid
