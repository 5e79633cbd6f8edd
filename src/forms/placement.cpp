#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/text_printf.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"
#include "forms/menu_bar.hpp"
#include "forms/utilities.hpp"
#include "window/presenter.hpp"

namespace forms {

using namespace core;

namespace {

constexpr std::string_view section = "ven";
constexpr int sizing_border = 2;
constexpr int shown_normal = 1;
constexpr int shown_maximised = 3;
constexpr int grip_reach = 16;
constexpr int highest_title_bar = 48;

Rect screen_area(bool primary_only)
{
    window::Presenter& presenter = this_desktop().presenter();
    return primary_only ? presenter.primary_screen() : presenter.screen();
}

Rect pulled_into(Rect area, Rect place)
{
    const Size size{std::min(place.width(), area.width()), std::min(place.height(), area.height())};
    return Rect::at({std::clamp(place.left, area.left, area.right - size.width),
                     std::clamp(place.top, area.top, area.bottom - size.height)},
                    size);
}

// The content, or the letters, may have grown since, and are then shown whole. Otherwise the form may be
// smaller than they are: the user has made it so.
int restored_length(int saved, int fixed, int content_then, int content)
{
    if (fixed > 0)
        return fixed;
    return content > content_then ? std::max(saved, content) : saved;
}

} // namespace

void Cven::show(bool now)
{
    if (!is_open() || !content)
        return;
    window::HandlerRunning running{window()};
    if (!std::exchange(listed_, true)) {
        const int edges = window().frame().caption || border_kind_ == 0 ? 0 : 2;
        Size natural{std::abs(inner_w) + edges,
                     std::abs(inner_h) + edges + (menu_bar_ ? menu_bar_height() : 0)};
        // Its last buttons would lie below the screen.
        if (natural.height > screen_height() - highest_title_bar) {
            static_cast<CvenT&>(*content).scroll_when_needed();
            natural.width += scroll_bar_thickness;
        }
        natural_size_ = {std::min(natural.width, screen_width()), std::min(natural.height, screen_height())};
        window::Frame frame = window().frame();
        frame.fixed_size = {inner_w > 0 ? natural.width : 0, inner_h > 0 ? natural.height : 0};
        window().set_frame(frame);
        if (kind == 'P')
            enable_application_windows(false, &window());
        if (!restore_placement()) {
            position_window(Rect::at({}, {std::max(natural.width, 1), std::max(natural.height, 1)}));
            window_fit_to_screen(window(), window().owner());
        }
    }
    if (now) {
        window().show();
        window().update();
    }
}

bool Cven::keeps_placement() const
{
    return border_kind_ == sizing_border && (kind == 'O' ? placement_option_ != 2 : placement_option_ == 1);
}

// Answers whether there was a rectangle.
bool Cven::restore_placement()
{
    if (!keeps_placement() || !library_environment().windows_restore_place)
        return false;
    WindowRect saved{};
    state_get_window_rect(name_, saved);
    const Rect place{saved[0], saved[1], saved[2], saved[3]};
    if (!place.empty()) {
        WindowRect content_then{};
        state_get_window_rect(name_ + "_content", content_then);
        const Size fixed = window().frame().fixed_size;
        const int width = restored_length(place.width(), fixed.width, content_then[2], natural_size_.width);
        const int height =
            restored_length(place.height(), fixed.height, content_then[3], natural_size_.height);
        position_window(Rect::at(place.corner(), {width, height}));
    }

    opacity = std::clamp(state_get_int(section, name_ + "_trans"), 0, 100);
    window::Frame frame = window().frame();
    frame.opacity = opacity == 0 ? 255 : opacity * 255 / 100;
    frame.maximised = !place.empty() && state_get_int(section, name_ + "_sw") == shown_maximised;
    window().set_frame(frame);
    return !place.empty();
}

void Cven::save_placement()
{
    const bool is_maximised = window().frame().maximised;
    const Rect place = is_maximised ? normal_place_ : window().rect();
    state_set_window_rect(name_, {place.left, place.top, place.right, place.bottom});
    state_set_window_rect(name_ + "_content", {0, 0, natural_size_.width, natural_size_.height});
    state_set_int(section, name_ + "_sw", is_maximised ? shown_maximised : shown_normal);
    state_set_int(section, name_ + "_trans", opacity);
}

void Cven::position_window(Rect place)
{
    if (window().frame().maximised)
        return;
    if (place.empty()) {
        if (inner_w != 0 && inner_h != 0)
            window().move(Rect::at(window().rect().corner(), {std::abs(inner_w), std::abs(inner_h)}));
        window_fit_to_screen(window(), window().owner());
        return;
    }
    // A place on a monitor that is gone.
    const Rect screen = screen_area(false);
    const Point corner{place.left >= screen.right ? 0 : place.left,
                       place.top >= screen.bottom ? 0 : place.top};
    window().move(pulled_into(screen, Rect::at(corner, place.size())));
}

std::string Cven::placement_text()
{
    const Rect place = window().rect();
    return text_printf("%d %d %d %d", place.left, place.top, place.width(), place.height());
}

int screen_width(bool primary_only)
{
    return screen_area(primary_only).width();
}

int screen_height(bool primary_only)
{
    return screen_area(primary_only).height();
}

void move_window(Window& window, int x, int y, int width, int height)
{
    window::HandlerRunning running{window};
    window.move(Rect::at({x, y}, {width, height}));
    if (library_environment().size_with_moves)
        window.send({.message = message::size, .point = {window.client().right, window.client().bottom}});
}

void window_fit_to_screen(Window& top, Window* owner)
{
    const Rect screen = screen_area(owner == nullptr);
    const Rect area = owner && !owner->rect().empty() ? owner->top().rect() : screen;
    const Size size = top.rect().size();
    const Point inset{(area.width() - size.width) / 2, (area.height() - size.height) / 2};
    top.move(Rect::at(pulled_into(screen, Rect::at(inset, size).moved(area.corner())).corner(), size));
}

void drag_window(Window& grip, const EventMessage& event)
{
    if (event.message != message::left_down)
        return;
    this_desktop().set_cursor(Cursor::size_diagonal);
    this_desktop().track_mouse(grip, [&](EventMessage& step) {
        Window& top = grip.top();
        const Point pointer = top.from_screen(this_desktop().pointer());
        auto length = [](int reach, int most) {
            return std::clamp(reach, 0, most - grip_reach) + grip_reach;
        };
        if (step.message == message::mouse_move)
            top.move(Rect::at(top.rect().corner(),
                              {length(pointer.x, screen_width()), length(pointer.y, screen_height())}));
        return step.message != message::left_up;
    });
}

void set_window_opacity(Window& top, int alpha)
{
    window::Frame frame = top.frame();
    frame.opacity = std::clamp(alpha, 0, 255);
    top.set_frame(frame);
}

} // namespace forms
