#pragma once

#include "desktop/toolkit.hpp"

namespace desktop {

// Moves what a window of the toolkit shows, and cuts the window to it. It runs on the toolkit's timer and
// ends with the window; one that slides out is destroyed at the end.
void start_slide(GtkWidget* window, canvas::Size size, window::Slide slide);

// Draws a window's picture where its slide, if it has one, has brought it.
void draw_picture(GtkWidget* window, cairo_t* cairo, const canvas::Bitmap& picture);

// A likeness of the window slides out in its place, so that the window itself can be closed at once.
void slide_likeness_out(window::Window& top, window::Slide slide);

} // namespace desktop
