#include "window/messages.hpp"

#include "window/window.hpp"

namespace window {

WindowRef::WindowRef(Window* window)
{
    if (window)
        window_ = window->weak_from_this();
}

Window* WindowRef::get() const
{
    const std::shared_ptr<Window> window = window_.lock();
    return window && window->is_alive() ? window.get() : nullptr;
}

bool EventMessage::has_text() const
{
    return std::any_cast<std::string>(&data) || text().data() != nullptr;
}

std::string_view EventMessage::text() const
{
    if (auto* owned = std::any_cast<std::string>(&data))
        return *owned;
    if (auto* view = std::any_cast<std::string_view>(&data))
        return *view;
    const char* literal = record<const char>();
    return literal ? literal : std::string_view{};
}

EventMessage command_event(int code, int id, int lparam, std::any data)
{
    return {.message = message::command,
            .wparam = code << 16 | (id & 0xFFFF),
            .lparam = lparam,
            .id = id,
            .data = std::move(data)};
}

} // namespace window
