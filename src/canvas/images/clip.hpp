#pragma once

#include "canvas/bitmap.hpp"

#include <optional>
#include <vector>

namespace canvas {

// The pictures of an ".avi" file whose frames are plain bitmaps or runs of 8-bit pixels. Sound is ignored.
class Clip {
public:
    static std::optional<Clip> read(std::string_view bytes); // nothing for any other file

    int frame_milliseconds() const { return frame_milliseconds_; }
    const Bitmap& picture() const { return picture_; }
    void advance(); // after the last frame comes the first

private:
    void read_chunks(std::string_view bytes);
    void show_frame();

    int frame_milliseconds_ = 0;
    std::string format_; // the header and the colours of every frame
    std::vector<std::string> frames_;
    std::size_t current_ = 0;
    bool has_runs_ = false;
    std::string rows_; // what runs leave out stays as in the frame before
    Bitmap picture_;
};

} // namespace canvas
