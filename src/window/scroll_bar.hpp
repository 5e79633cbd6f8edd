#pragma once

#include "canvas/canvas.hpp"
#include "window/messages.hpp"

#include <functional>

namespace window {

enum class Axis { horizontal, vertical };

constexpr int scroll_bar_thickness = 17;

// What a scroll bar shows. It never moves by itself: whoever gets its messages sets the position.
struct ScrollBar {
    enum class Shown { never, when_needed, always };

    Shown shown = Shown::when_needed;
    int minimum = 0;
    int maximum = 0; // the last unit of the content
    int page = 0;    // how many units are in view
    int position = 0;

    bool operator==(const ScrollBar&) const = default;
    int last_position() const;
    int clamped(std::int64_t wanted) const;
    bool can_scroll() const { return last_position() > minimum; }
    bool is_visible() const
    {
        return shown == Shown::always || (shown == Shown::when_needed && can_scroll());
    }

    // Where a scroll message asks to go, when a line is so many units.
    int position_after(const EventMessage& event, int line = 1) const;
};

void paint_scroll_bar(canvas::Canvas& canvas, Rect area, Axis axis, const ScrollBar& bar,
                      bool enabled = true);

// Follows a press on a bar until the button goes up, telling each `scroll` code and the thumb's position.
// The area and the point are in the window's client coordinates.
void track_scroll_bar(Window& window, Rect area, Axis axis, Point pressed,
                      const std::function<ScrollBar()>& bar,
                      const std::function<void(int code, int position)>& tell);

} // namespace window
