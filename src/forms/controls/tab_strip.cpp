#include "forms/controls/tab_strip.hpp"

#include "forms/backgrounds.hpp"
#include "forms/layout/options.hpp"

namespace forms {

namespace {

constexpr int button_size = scroll_bar_thickness;
constexpr int button_count = 4;
constexpr int tabs_left = button_count * button_size;
constexpr int grip_width = 6;
constexpr int slope = 4; // by which neighbours overlap
constexpr int tab_padding = 10;
constexpr int scroll_bar_id = 0xFFFF;

canvas::Font tab_font()
{
    return {.face = "Arial", .height = -11};
}

} // namespace

CvenTAB::CvenTAB(Cvencon& parent, int id, std::string_view, std::string_view)
    : Cvencon(parent, id, 'Y')
{
    create_window().wants_double_clicks = false;
    children.push_back(std::make_unique<CvenO>(*this, scroll_bar_id, "b0"));
}

void CvenTAB::set_tabs(std::vector<std::string> captions)
{
    if (captions.size() != captions_.size())
        first_ = current_ = 0;
    captions_ = std::move(captions);
    starts_ = {0};
    for (const std::string& caption : captions_)
        starts_.push_back(starts_.back() + text_width(tab_font(), caption) + tab_padding);
    invalidate();
}

void CvenTAB::select_tab(int index)
{
    if (index < 0 || index >= count() || index == current_)
        return;
    current_ = index;
    scroll_until_seen(index);
}

void CvenTAB::scroll_until_seen(int index)
{
    first_ = std::min(first_, index);
    while (first_ < index && tab_area(index).right > grip() && !window().rect().empty())
        ++first_;
    invalidate();
}

int CvenTAB::grip() const
{
    const int width = window().client().width();
    const int rightmost = std::max(width - grip_width, 0);
    return scroll_bar().window().is_shown() ? std::clamp(grip_.value_or(width * 2 / 5), 0, rightmost)
                                            : rightmost;
}

void CvenTAB::update_scroll_bar()
{
    Window& bar = scroll_bar().window();
    bar.show(scroll_bar().range().page < scroll_bar().range().maximum);
    bar.move({grip() + grip_width, 0, window().client().right, button_size});
    invalidate();
}

Rect CvenTAB::tab_area(int index) const
{
    const int origin = tabs_left - starts_[first_];
    return {origin + starts_[index], 0, origin + starts_[index + 1] + slope, button_size};
}

// A tab narrows downwards.
bool CvenTAB::is_on_tab(int index, Point point) const
{
    return tab_area(index).grown(-slope * point.y / button_size, 0).contains(point);
}

std::optional<CvenTAB::Button> CvenTAB::button_at(Point point)
{
    if (!Rect{0, 0, tabs_left, button_size}.contains(point))
        return std::nullopt;
    return static_cast<Button>(point.x / button_size);
}

bool CvenTAB::is_on_grip(Point point) const
{
    return scroll_bar().window().is_shown() && point.x >= grip() && point.x < grip() + grip_width;
}

int CvenTAB::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::size:
        update_scroll_bar();
        return 0;
    case message::paint:
        paint();
        return 0;
    case message::set_cursor:
        this_desktop().set_cursor(is_on_grip(event.point) ? Cursor::split_horizontal : Cursor::arrow);
        return 0;
    case message::left_down:
        pressed_ = button_at(event.point);
        invalidate();
        press(event.point);
        return 0;
    case message::left_up:
        if (const std::optional<Button> button = button_at(event.point))
            press_button(*button);
        [[fallthrough]];
    case message::mouse_leave:
        if (std::exchange(pressed_, std::nullopt))
            invalidate();
        return 0;
    case message::horizontal_scroll:
        return window().parent() ? window().parent()->send(event) : 0;
    default:
        return default_processing(event);
    }
}

void CvenTAB::press(Point point)
{
    if (is_on_grip(point)) {
        this_desktop().track_mouse(window(), [this](EventMessage& event) {
            if (event.message == message::mouse_move)
                grip_ = event.point.x;
            update_scroll_bar();
            return event.message != message::left_up;
        });
        return;
    }
    if (point.x < tabs_left || point.x >= grip() || count() == 0 || is_on_tab(current_, point) ||
        !end_focused_entry())
        return;
    for (int index = count() - 1; index >= 0; --index)
        if (is_on_tab(index, point)) {
            select_tab(index);
            window().notify_parent(tab_chosen);
            return;
        }
}

void CvenTAB::press_button(Button button)
{
    if (count() == 0)
        return;
    if (button == first || button == previous)
        scroll_until_seen(button == first ? 0 : std::max(first_ - 1, 0));
    else if (button == last)
        scroll_until_seen(count() - 1);
    else if (first_ < count() - 1 && tab_area(count() - 1).right > grip())
        ++first_;
    invalidate();
}

void CvenTAB::paint()
{
    canvas::Canvas& target = window().canvas();
    target.fill(window().client(), system_colour::button_face);
    paint_buttons();
    target.shape({.box = Rect::at({grip(), 0}, {grip_width, button_size})}, {.colour = look::outline},
                 {system_colour::button_light});
    target.clip({tabs_left, 0, grip(), button_size});
    target.fill({0, 0, grip(), 1}, look::outline);
    for (int index = std::max(first_ - 1, 0); index < count() && tab_area(index).left < grip(); ++index)
        paint_tab(index);
    if (count() > 0)
        paint_tab(current_);
}

void CvenTAB::paint_buttons()
{
    Cdibdc context{window()};
    const Size cell{arrows_.size().width / button_count, arrows_.size().height};
    const Point inset{(button_size - cell.width) / 2, (button_size - cell.height) / 2};
    for (int button = 0; button < button_count; ++button)
        arrows_.draw(context, Rect::at(inset + Point{button * button_size, 0}, cell), button * cell.width);
    if (!pressed_)
        return;
    canvas::SavedState saved{window().canvas()};
    window().canvas().set_inverting(true);
    window().canvas().fill(Rect::at({*pressed_ * button_size, 0}, {button_size, button_size}), canvas::white);
}

// The current one joins the page above it.
void CvenTAB::paint_tab(int index)
{
    canvas::Canvas& target = window().canvas();
    const Rect area = tab_area(index);
    const Colour face = index == current_ ? canvas::white : system_colour::button_face;
    const Point corners[] = {{area.left, 0},
                             {area.left + slope, area.bottom - 1},
                             {area.right - slope - 1, area.bottom - 1},
                             {area.right, 0}};
    target.shape({.kind = canvas::Shape::Kind::polygon, .points = corners}, {.colour = look::outline},
                 {face});
    if (index == current_)
        target.fill({area.left + 1, 0, area.right, 1}, face);
    target.text({area.left + 7, 1}, captions_[index], tab_font(),
                window().is_enabled() ? canvas::black : system_colour::grey_text);
}

ControlType tab_strip_type()
{
    return {make_control<CvenTAB>, "tabs that scroll, as below a sheet"};
}

} // namespace forms
