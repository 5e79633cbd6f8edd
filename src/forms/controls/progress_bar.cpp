#include "forms/controls/progress_bar.hpp"

#include "drawing/geometry.hpp"
#include "forms/layout/options.hpp"

namespace forms {

namespace {

constexpr int lowest = 1;
constexpr int highest = 100;
constexpr Colour cell_colour = 0x800000;

constexpr OptionLetter letters[] = {
    {'b', 2, 2, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
};

} // namespace

CvenW::CvenW(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'W')
{
    border = OptionReader{letters, options}('b');
    create_window();
}

void CvenW::reset()
{
    has_range_ = true;
    position_ = lowest;
    invalidate();
}

void CvenW::set_position(int position)
{
    if (std::exchange(position_, position) != position)
        invalidate();
}

// A cell with its gap is as wide as the bar is high.
int CvenW::cell_count() const
{
    const Size bar = window().client().size();
    if (!has_range_ || bar.height < 2)
        return 0;
    const int filled =
        drawing::mul_div(std::clamp(position_, lowest, highest) - lowest, bar.width, highest - lowest);
    return (filled + bar.height - 1) / bar.height;
}

int CvenW::handle_message(EventMessage& event)
{
    const int result = default_processing(event);
    const int height = window().client().height();
    for (int cell = 0; event.message == message::paint && cell < cell_count(); ++cell)
        window().canvas().fill(Rect::at({1 + cell * height, 1}, {height - 1, height - 2}), cell_colour);
    return result;
}

ControlType progress_type()
{
    return {make_control<CvenW>, "a progress bar", letters};
}

} // namespace forms
