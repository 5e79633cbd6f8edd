#pragma once

#include "window/window.hpp"

namespace window {

// The pixels of a top-level window and of all inside it.
class Picture {
public:
    explicit Picture(Window& top)
        : top_(top)
    {
    }

    const canvas::Bitmap& bitmap();
    canvas::Canvas& canvas_for(Rect area); // which then counts as changed
    void note_invalid() { has_invalid_ = true; }
    void paint();
    void present();

private:
    void paint_family(Window& window, Point origin, Rect clip, std::vector<Rect>& painted);
    void paint_one(Window& window, Point origin, Rect area);

    Window& top_;
    canvas::Bitmap bitmap_;
    std::unique_ptr<canvas::Canvas> canvas_;
    Rect changed_;
    bool has_invalid_ = false;
};

} // namespace window
