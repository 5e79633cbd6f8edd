#pragma once

#include "drawing/context.hpp"

namespace print {

// The tiny dots with which an installation marks its pages: the setting "imp_marca_agua" gives their places
// in millimetres, "x,y|x,y".
void draw_page_watermark(drawing::Cdibdc& page);

} // namespace print
