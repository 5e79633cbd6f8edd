#include "forms/controls/splitter.hpp"

#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "forms/backgrounds.hpp"
#include "forms/layout/axes.hpp"
#include "forms/layout/options.hpp"

namespace forms {

using namespace core;

namespace {

using Controls = std::span<const std::unique_ptr<Cveni>>;

constexpr std::string_view section = "venD";
constexpr int band_thickness = 4;

struct Side {
    std::int64_t fixed = 0, weights = 0;
};

Side sum_of(Controls controls, const AxisFields& axis)
{
    Side side;
    for (const auto& control : controls)
        (*control.*axis.size < 0 ? side.weights : side.fixed) += std::abs(*control.*axis.size);
    return side;
}

void share_among(Controls controls, const AxisFields& axis, int share)
{
    const std::int64_t weights = sum_of(controls, axis).weights;
    for (const auto& control : controls)
        if (int& size = *control.*axis.size; size < 0)
            size = std::min(limited_size(std::int64_t{size} * share / weights), -1);
}

constexpr OptionLetter letters[] = {
    {'t', 4, 4, 2, 12, "thickness in pixels"},
    {'s', 0, 1, 0, 2, "look: 0 grooved, 1 plain, 2 raised"},
    {'p', 50, 50, 1, 100, "percent before it, until the user moves it"},
};

constexpr OptionLetter strip_letters[] = {
    {'a', 1, 1, 0, 1, "is disabled with its container"},
    {'o', 1, 1, 0, 1, "pointer: 1 as of a horizontal splitter, 0 of a vertical one"},
};

} // namespace

CvenD::CvenD(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'D')
{
    kind = take_kind(options, "HV", 'H');
    const OptionReader option{letters, options};
    thickness_ = option('t');
    style_ = Style{option('s')};
    position_ = std::clamp(state_get_int(section, get_name(), option('p') * 100), 0, whole);
    create_window().cursor = kind == 'H' ? Cursor::split_vertical : Cursor::split_horizontal;
    window().wants_double_clicks = false;
}

void CvenD::measure()
{
    set_inner_size(kind == 'H' ? -1 : thickness_, kind == 'H' ? thickness_ : -1);
}

int CvenD::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::size:
        if (!std::exchange(has_size_, true))
            window().post(message::set_value, whole);
        return 0;
    case message::paint:
        paint();
        return 0;
    case message::get_value:
        return position_;
    case message::set_value:
        if (event.wparam < whole)
            set_position(event.wparam);
        apply_position();
        return 0;
    case message::left_down:
        drag();
        return 0;
    default:
        return default_processing(event);
    }
}

void CvenD::set_position(int position)
{
    position_ = std::clamp(position, 0, whole);
    state_set_int(section, get_name(), position_);
}

// Until the container has a size, the weights of the layout text stay.
void CvenD::apply_position()
{
    if (!parent || parent->window().client().empty())
        return;
    const Controls all = parent->children;
    const auto own = std::ranges::find(all, this, &std::unique_ptr<Cveni>::get);
    if (own == all.end())
        return;
    const Controls first{all.begin(), own}, second{own + 1, all.end()};
    const AxisFields& axis = parent->kind == 'H' ? widths : heights;
    const Side before = sum_of(first, axis), after = sum_of(second, axis);
    const double extent = *parent.*axis.length;
    const double room = extent - before.fixed - after.fixed;
    const double reach = position_ * extent - 1.0 * whole * before.fixed;
    const int share = std::clamp(double_to_int(room == 0 ? reach : reach / room), 0, whole);
    if (before.weights > 0 && after.weights > 0) {
        share_among(first, axis, share);
        share_among(second, axis, whole - share);
    }
    parent->arrange();
    EventMessage event{.message = moved};
    tell_parent(event);
}

// The band is a window of its own, since it must lie over the neighbours.
void CvenD::drag()
{
    Window& container = *window().parent();
    window::HandlerRunning running{container};
    const Size room = container.client().size();
    const int extent = std::max(kind == 'H' ? room.height : room.width, 1);
    const std::shared_ptr<Window> band = container.add_child(0);
    band->procedure = [&](EventMessage& event) {
        if (event.message == message::paint)
            band->canvas().fill(band->client(), system_colour::button_shadow);
        return 0;
    };
    int at = 0;
    const bool is_released = this_desktop().track_mouse(window(), [&](EventMessage& event) {
        const Point point = container.from_screen(this_desktop().pointer());
        at = std::clamp(kind == 'H' ? point.y : point.x, 0, extent);
        const int edge = std::max(std::min(at - band_thickness / 2, extent - band_thickness), 0);
        band->move(kind == 'H' ? Rect::at({0, edge}, {room.width, band_thickness})
                               : Rect::at({edge, 0}, {band_thickness, room.height}));
        return event.message != message::left_up;
    });
    band->destroy();
    if (!is_released)
        return;
    set_position(static_cast<int>(std::int64_t{at} * whole / extent));
    apply_position();
}

void CvenD::paint()
{
    Cdibdc context{window()};
    const Rect client = window().client();
    if (style_ == Style::raised) {
        context.fill(client, back_colour != 0 ? back_colour : system_colour::button_face);
        context.frame_3d(0, 0, client.right, client.bottom, 2);
        return;
    }
    paint_control_background(*this, context);
    if (style_ == Style::plain)
        return;
    const Point middle = client.centre();
    for (auto [colour, shift] :
         {std::pair{system_colour::button_highlight, 0}, {system_colour::button_shadow, 1}})
    {
        context.pen.alta(canvas::PenStyle::dot, 1, colour, -4);
        if (kind == 'H')
            context.line(shift, middle.y - 1 + shift, client.right, middle.y - 1 + shift);
        else
            context.line(middle.x - 1 + shift, shift, middle.x - 1 + shift, client.bottom);
    }
}

CvenN::CvenN(Cvencon& parent, int id, std::string_view, std::string_view)
    : Cveni(parent, id, 'N', 'S')
{
}

CvenHOT::CvenHOT(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'Z')
    , can_be_disabled_(OptionReader{strip_letters, options}('a'))
{
    create_window().cursor =
        OptionReader{strip_letters, options}('o') ? Cursor::split_vertical : Cursor::split_horizontal;
    window().wants_double_clicks = false;
}

void CvenHOT::enable(bool enabled)
{
    if (can_be_disabled_)
        window().enable(enabled);
}

int CvenHOT::handle_message(EventMessage& event)
{
    if (event.message == message::paint) {
        window().canvas().shape({.box = window().client()}, {.colour = look::outline},
                                {system_colour::button_light});
    } else if (event.message == message::left_down) {
        const WindowRef focus = this_desktop().focus();
        window().set_focus();
        if (focus)
            focus->set_focus();
        if (Window* container = window().parent())
            container->send({.message = message::notify, .wparam = id, .other = window()});
    } else {
        return default_processing(event);
    }
    return 0;
}

ControlType splitter_type()
{
    return {make_control<CvenD>,
            "a bar that moves the border between what is above and below (H) or left and right (V) of it",
            letters};
}

ControlType placeholder_type()
{
    return {make_control<CvenN>, "takes room and shows nothing"};
}

ControlType focus_strip_type()
{
    return {make_control<CvenHOT>, "a strip whose click has the current field report its text",
            strip_letters};
}

} // namespace forms
