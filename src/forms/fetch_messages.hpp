#pragma once

#include "database/ado_cursors.hpp"
#include "window/window.hpp"

namespace forms {

// Tells a window how the rows of a cursor arrive, with their number in `lparam`: a sheet counts them anew.
inline database::FetchListener fetch_messages_to(window::WindowRef window)
{
    return [window](database::FetchEvent event, int rows) {
        if (window)
            window->send(static_cast<int>(event), 0, rows);
    };
}

} // namespace forms
