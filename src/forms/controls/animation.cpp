#include "forms/controls/animation.hpp"

#include "core/files/file.hpp"
#include "forms/backgrounds.hpp"
#include "forms/layout/options.hpp"

namespace forms {

namespace {

constexpr int frame_timer = 1;

} // namespace

CAvi::CAvi(Cvencon& parent, int id, std::string_view, std::string_view)
    : Cveni(parent, id, 0)
{
    create_window();
}

void CAvi::measure()
{
    set_inner_size(-1, -1);
    tab_stop = TabStop::always;
}

int CAvi::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        paint();
        return 1;
    case message::key_down:
        return tell_parent(event);
    case open_clip:
        open(event.text());
        [[fallthrough]];
    case play_clip:
        play();
        return clip_.has_value();
    case stop_clip:
        window().kill_timer(frame_timer);
        return clip_.has_value();
    default:
        return default_processing(event);
    }
}

void CAvi::open(std::string_view path)
{
    window().kill_timer(frame_timer);
    std::string bytes;
    clip_ = !path.empty() && core::file_read(path, bytes) == 0 ? canvas::Clip::read(bytes) : std::nullopt;
    invalidate();
}

void CAvi::play()
{
    if (clip_)
        window().set_timer(frame_timer, clip_->frame_milliseconds(), [this] {
            clip_->advance();
            invalidate();
        });
}

void CAvi::paint()
{
    Cdibdc context{window()};
    paint_control_background(*this, context);
    if (!clip_)
        return;
    const canvas::Bitmap& picture = clip_->picture();
    const Size room = window().client().size();
    context.draw_bitmap(without_colour(picture, picture.colour_at(0, 0)),
                        {(room.width - picture.width()) / 2, (room.height - picture.height()) / 2});
}

ControlType animation_type()
{
    return {make_control<CAvi>, "a moving picture"};
}

} // namespace forms
