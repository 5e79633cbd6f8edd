/*
 * Posts a dropped file's path to the window under the point, unless the top-level window is
 * disabled.
 */
#include "window/file_drop.hpp"

namespace window {

void drop_file(Window& top, Point point, std::string path)
{
    if (!top.is_enabled())
        return;
    Window& under = top.window_at(point);
    under.post({.message = message::drop_file,
                .point = under.from_screen(top.to_screen(point)),
                .data = std::move(path)});
}

} // namespace window
