#include "forms/controls/scroll_bar.hpp"

#include "forms/layout/options.hpp"

namespace forms {

namespace {

constexpr int shortest = 16;

constexpr std::pair<int, int> codes_of_keys[] = {
    {key::left, scroll::line_back},     {key::up, scroll::line_back},
    {key::right, scroll::line_forward}, {key::down, scroll::line_forward},
    {key::page_up, scroll::page_back},  {key::page_down, scroll::page_forward},
    {key::home, scroll::to_start},      {key::end, scroll::to_end}};

constexpr OptionLetter letters[] = {
    {'b', 3, 3, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'n', 0, 0, 0, INT32_MAX, "minimum"},
    {'m', 99, 99, 0, INT32_MAX, "maximum"},
    {'a', 10, 10, 0, INT32_MAX, "page"},
    {'o', 0, 0, 0, INT32_MAX, "position"},
};

} // namespace

CvenO::CvenO(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'O')
{
    kind = take_kind(options, "HV", 'H');
    const OptionReader option{letters, options};
    border = option('b');
    create_window().wants_double_clicks = false;
    set_range({.minimum = option('n'), .maximum = option('m'), .page = option('a'), .position = option('o')});
}

void CvenO::set_range(window::ScrollBar range)
{
    range_ = range;
    range_.position = range.clamped(range.position);
    invalidate();
}

void CvenO::measure()
{
    if (kind == 'V')
        set_inner_size(scroll_bar_thickness, -shortest);
    else
        set_inner_size(-shortest, scroll_bar_thickness);
    tab_stop = TabStop::always;
}

int CvenO::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        window().canvas().fill(window().client(), back_colour != 0   ? back_colour
                                                  : text_colour != 0 ? system_colour::window
                                                                     : system_colour::button_face);
        paint_scroll_bar(window().canvas(), window().client(), axis(), range_, window().is_enabled());
        return 0;
    case message::set_value:
        range_.position = range_.clamped(event.wparam);
        invalidate();
        [[fallthrough]];
    case message::get_value:
        return range_.position;
    case message::left_down:
        track_scroll_bar(
            window(), window().client(), axis(), event.point, [this] { return range_; },
            [this](int code, int position) { ask_to_scroll(code, position); });
        return 0;
    case message::key_down:
        if (tell_parent(event) != handled)
            for (auto [pressed, code] : codes_of_keys)
                if (pressed == event.wparam)
                    ask_to_scroll(code, range_.position);
        return 0;
    default:
        return default_processing(event);
    }
}

void CvenO::ask_to_scroll(int code, int position)
{
    if (Window* container = window().parent())
        container->send({.message = kind == 'V' ? message::vertical_scroll : message::horizontal_scroll,
                         .wparam = code,
                         .lparam = position,
                         .other = window()});
}

ControlType scroll_bar_type()
{
    return {make_control<CvenO>, "a scroll bar, horizontal (H) or vertical (V)", letters};
}

} // namespace forms
