#pragma once

#include "forms/menu.hpp"

namespace forms {

// A child of a top-level window, to which it posts the commands chosen. The menu must outlive it.
std::shared_ptr<Window> add_menu_bar(Window& top, Cmenu& menu);
int menu_bar_height();

} // namespace forms
