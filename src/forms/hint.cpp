#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"
#include "forms/utilities.hpp"

namespace forms {

namespace {

constexpr int below_the_pointer = 22;

thread_local WindowRef current_hint;

class HintWindow : public Window {
public:
    int handle(EventMessage& event) override
    {
        if (event.message != message::paint)
            return Window::handle(event);
        Cdibdc context{*this};
        canvas().shape({.box = client()}, {.colour = look::outline}, {system_colour::info});
        context.font = drawing::interface_font(0);
        context.text_colour = system_colour::info_text;
        context.text_in_rect(client().moved({0, 2}), text(), "h1", drawing::text_format::plain);
        return 0;
    }
};

int kept_inside(int start, int length, int room)
{
    start = std::max(start, 0);
    return start + length > room ? room - 1 - length : start;
}

} // namespace

int show_hint(Window& window, std::string_view text, int x, int y)
{
    hide_hint();
    if (!window.is_alive())
        return 1;
    Window& host = window.top();
    const std::string shown = caption_text(text);
    const Size extent = drawing::text_block_size_font(drawing::interface_font(0), shown);
    const Point corner = host.from_screen(window.screen_rect().corner());
    const Rect room = host.client();
    Size size{extent.width + 8, extent.height + 4};
    int top = corner.y + y + below_the_pointer;
    if (top + size.height > room.bottom) {
        size.height = extent.height + 2;
        top = corner.y - size.height - 1;
    }
    const std::shared_ptr<Window> hint = host.add_child<HintWindow>(0);
    hint->store_text(shown);
    hint->enable(false); // the mouse reaches what lies under it
    hint->move(Rect::at(
        {kept_inside(corner.x + x, size.width, room.right), kept_inside(top, size.height, room.bottom)},
        size));
    current_hint = *hint;
    return 0;
}

void hide_hint()
{
    if (current_hint)
        current_hint->destroy();
}

} // namespace forms
