#include "window/scroll_bar.hpp"

#include "window/desktop.hpp"

namespace window {

using canvas::rgb;
using canvas::saturated;

namespace {

constexpr int shortest_thumb = 18;
constexpr int repeat_timer = -1;
constexpr int first_repeat_milliseconds = 350;
constexpr int repeat_milliseconds = 50;

// The parts of a bar, measured along it from its beginning.
class BarLayout {
public:
    BarLayout(Rect area, Axis axis, const ScrollBar& bar)
        : area_(area)
        , is_vertical_(axis == Axis::vertical)
        , bar_(bar)
        , length_(is_vertical_ ? area.height() : area.width())
        , arrow_(std::min(scroll_bar_thickness, length_ / 2))
    {
        const int track = length_ - 2 * arrow_;
        if (!bar.can_scroll() || track < shortest_thumb)
            return;
        const std::int64_t share =
            std::int64_t{track} * bar.page / (std::int64_t{bar.maximum} - bar.minimum + 1);
        thumb_length_ = static_cast<int>(std::clamp<std::int64_t>(share, shortest_thumb, track));
        travel_ = track - thumb_length_;
        thumb_ =
            arrow_ + saturated((std::int64_t{bar.clamped(bar.position)} - bar.minimum) * travel_ / range());
    }

    int along(Point point) const
    {
        return saturated(is_vertical_ ? std::int64_t{point.y} - area_.top
                                      : std::int64_t{point.x} - area_.left);
    }
    int thumb_start() const { return thumb_; }
    Rect thumb() const { return part(thumb_, thumb_length_); }
    Rect arrow(int code) const { return part(code == scroll::line_back ? 0 : length_ - arrow_, arrow_); }

    int code_at(Point point) const
    {
        const int at = along(point);
        if (at < arrow_ || at >= length_ - arrow_)
            return at < arrow_ ? scroll::line_back : scroll::line_forward;
        if (thumb_length_ == 0)
            return at < length_ / 2 ? scroll::page_back : scroll::page_forward;
        return at < thumb_                   ? scroll::page_back
               : at < thumb_ + thumb_length_ ? scroll::thumb_track
                                             : scroll::page_forward;
    }

    int position_of_thumb_at(std::int64_t start) const
    {
        if (travel_ == 0)
            return bar_.position;
        const std::int64_t travelled = std::clamp<std::int64_t>(start - arrow_, 0, travel_);
        return bar_.clamped(bar_.minimum + (travelled * range() + travel_ / 2) / travel_);
    }

private:
    std::int64_t range() const { return std::int64_t{bar_.last_position()} - bar_.minimum; }
    Rect part(int start, int length) const
    {
        return is_vertical_ ? Rect::at({0, start}, {area_.width(), length}).moved(area_.corner())
                            : Rect::at({start, 0}, {length, area_.height()}).moved(area_.corner());
    }

    Rect area_;
    bool is_vertical_;
    ScrollBar bar_;
    int length_;
    int arrow_;
    int thumb_ = 0;
    int thumb_length_ = 0;
    int travel_ = 0;
};

void paint_arrow(canvas::Canvas& canvas, Rect area, Axis axis, int direction, Colour colour)
{
    for (int row = 0; row < 4; ++row) {
        const int along = direction * (2 - row) - (direction > 0);
        const Rect line = axis == Axis::vertical ? Rect{-row, along, row + 1, along + 1}
                                                 : Rect{along, -row, along + 1, row + 1};
        canvas.fill(line.moved(area.centre()), colour);
    }
}

void drag_thumb(Window& window, const BarLayout& layout, Point pressed, int position,
                const std::function<void(int, int)>& tell)
{
    const std::int64_t grip = layout.along(pressed) - layout.thumb_start();
    tell(scroll::thumb_track, position);
    this_desktop().track_mouse(window, [&](EventMessage& event) {
        if (event.message == message::mouse_move) {
            const int wanted = layout.position_of_thumb_at(layout.along(event.point) - grip);
            if (std::exchange(position, wanted) != wanted)
                tell(scroll::thumb_track, position);
        }
        return event.message != message::left_up;
    });
    tell(scroll::thumb_position, position);
}

} // namespace

int ScrollBar::last_position() const
{
    return std::max(minimum, saturated(std::int64_t{maximum} - std::max(page, 1) + 1));
}

int ScrollBar::clamped(std::int64_t wanted) const
{
    return static_cast<int>(std::clamp<std::int64_t>(wanted, minimum, last_position()));
}

int ScrollBar::position_after(const EventMessage& event, int line) const
{
    const std::int64_t now = position;
    switch (event.wparam) {
    case scroll::line_back:
        return clamped(now - line);
    case scroll::line_forward:
        return clamped(now + line);
    case scroll::page_back:
        return clamped(now - std::max(page, 1));
    case scroll::page_forward:
        return clamped(now + std::max(page, 1));
    case scroll::thumb_position:
    case scroll::thumb_track:
    case scroll::to_position:
        return clamped(event.lparam);
    case scroll::to_start:
        return minimum;
    case scroll::to_end:
        return last_position();
    default:
        return position;
    }
}

// On the ground that the caller has painted.
void paint_scroll_bar(canvas::Canvas& canvas, Rect area, Axis axis, const ScrollBar& bar, bool enabled)
{
    if (area.empty())
        return;
    const BarLayout layout{area, axis, bar};
    enabled = enabled && bar.can_scroll();
    const Colour ink = enabled ? rgb(96, 100, 106) : rgb(196, 198, 202);
    paint_arrow(canvas, layout.arrow(scroll::line_back), axis, -1, ink);
    paint_arrow(canvas, layout.arrow(scroll::line_forward), axis, 1, ink);
    const Rect thumb = axis == Axis::vertical ? layout.thumb().grown(-4, 0) : layout.thumb().grown(0, -4);
    constexpr Colour thumb_colour = rgb(190, 194, 200);
    if (enabled && !thumb.empty())
        canvas.shape({.kind = canvas::Shape::Kind::round_box, .box = thumb, .corner = {5, 5}},
                     {.colour = thumb_colour}, {thumb_colour});
}

// An arrow or the track repeats while the pointer stays on it.
void track_scroll_bar(Window& window, Rect area, Axis axis, Point pressed,
                      const std::function<ScrollBar()>& bar, const std::function<void(int, int)>& tell)
{
    HandlerRunning running{window};
    if (!bar().can_scroll())
        return;
    const BarLayout layout{area, axis, bar()};
    const int code = layout.code_at(pressed);
    if (code == scroll::thumb_track) {
        drag_thumb(window, layout, pressed, bar().position, tell);
    } else {
        std::function<void()> repeat = [&] {
            window.set_timer(repeat_timer, repeat_milliseconds, repeat);
            if (area.contains(pressed) && BarLayout{area, axis, bar()}.code_at(pressed) == code)
                tell(code, bar().position);
        };
        tell(code, bar().position);
        window.set_timer(repeat_timer, first_repeat_milliseconds, repeat);
        this_desktop().track_mouse(window, [&](EventMessage& event) {
            if (event.message == message::mouse_move)
                pressed = event.point;
            return event.message != message::left_up;
        });
        window.kill_timer(repeat_timer);
    }
    tell(scroll::finished, bar().position);
}

} // namespace window
