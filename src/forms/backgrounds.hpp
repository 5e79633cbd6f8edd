#pragma once

#include "forms/control.hpp"

namespace forms {

// With colour 0, the texture or colour that the user has chosen for that style. Textures run on from one
// window to the next.
void paint_control_background(int style, const Window& window, Cdibdc& context, Rect area, Colour colour = 0);
void paint_control_background(Cveni& control, Cdibdc& context); // its client area, in its own colour
void paint_background_rect(const Window& window, Cdibdc& context, Rect area, Colour colour = 0);
void tile_image(Cdibdc& context, Rect area, std::string_view reference);

// The frame of a border style, in the outermost pixels of an area.
void paint_border(Cdibdc& context, Rect area, int style);

canvas::Bitmap smooth_disc(int diameter, Colour colour); // on a transparent ground

// The colours of what forms draw themselves.
namespace look {
constexpr Colour outline = canvas::rgb(173, 178, 184);
constexpr Colour faint_outline = canvas::rgb(208, 212, 216);
constexpr Colour face = canvas::rgb(253, 253, 253);
constexpr Colour hovered_face = canvas::rgb(229, 241, 251);
constexpr Colour pressed_face = canvas::rgb(204, 228, 247);
constexpr Colour accent = system_colour::highlight;
} // namespace look

} // namespace forms
