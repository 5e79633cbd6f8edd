#pragma once

#include "drawing/context.hpp"

namespace drawing {

// A ".bmp" file with one of the two plain kinds of header: strips of icons and textures of windows.
class Cmapdib {
public:
    // 0, also for an empty file, which gives no picture; or -1 with the reason.
    int load(std::string_view path);
    int parse(std::string_view bytes);
    void from_bitmap(Bitmap bitmap);
    void clear() { *this = {}; }

    // The part of a source that lies inside the picture, into its share of the destination.
    void draw(Cdibdc& context, Rect source, Rect destination) const;
    void draw_whole(Cdibdc& context) const { draw(context, bitmap_.bounds(), bitmap_.bounds()); }

    const Bitmap& to_bitmap() const { return bitmap_; }
    std::size_t colour_count() const { return colour_count_; }
    std::size_t image_size() const { return image_size_; }

private:
    Bitmap bitmap_;
    std::size_t colour_count_ = 0;
    std::size_t image_size_ = 0;
};

} // namespace drawing
