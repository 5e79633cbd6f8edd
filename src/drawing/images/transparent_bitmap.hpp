#pragma once

#include "drawing/context.hpp"

namespace drawing {

// A strip of cells that are drawn without their magenta.
class TransparentBitmap {
public:
    explicit TransparentBitmap(std::string_view resource);

    Size size() const { return bitmap_.size(); } // none when there is no such strip

    // The cell that begins at `source_x`; an area without a size takes the whole strip. A colour turns
    // the cell into its silhouette, for later drawings too.
    void draw(Cdibdc& context, Rect area, int source_x = 0, Colour colour = 0);

private:
    Bitmap bitmap_;
};

} // namespace drawing
