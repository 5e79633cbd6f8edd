#include "window/stock/stock_window.hpp"

#include "core/text/text.hpp"
#include "window/desktop.hpp"

namespace window {

int StockWindow::handle(EventMessage& event)
{
    if (event.message == message::paint)
        paint();
    else if (core::is_one_of(event.message, message::set_focus, message::kill_focus, message::enable))
        invalidate();
    else
        return Window::handle(event);
    return 0;
}

int editing_message_of(int pressed)
{
    constexpr std::pair<int, int> with_control[] = {{'X', message::cut},
                                                    {'C', message::copy},
                                                    {key::insert, message::copy},
                                                    {'V', message::paste},
                                                    {'Z', message::undo}};
    for (auto [one, meaning] : with_control)
        if (one == pressed && control_held() && !alt_held())
            return meaning;
    if (shift_held() && (pressed == key::del || pressed == key::insert))
        return pressed == key::del ? message::cut : message::paste;
    return 0;
}

} // namespace window
