#pragma once

#include "forms/dialogs.hpp"
#include "grid/framework.hpp"

// What comes between a user and a list.
namespace grid {

// A message that is closed at once.
inline void show_message(Window& owner)
{
    this_desktop().press_key(key::enter);
    forms::show_information(owner, "Aviso", "Un momento");
}

// The user turns to another program and comes back.
inline void leave_the_program(Window& top)
{
    this_desktop().activate(nullptr);
    this_desktop().activate(&top);
}

} // namespace grid
