#include "forms/lists/list_control.hpp"

namespace forms {

void ListControl::set_activity(int activity)
{
    enum Activity { never, always, as_container };
    follows_container_ = activity == as_container;
    window().enable(activity != never);
}

void ListControl::enable(bool enabled)
{
    if (follows_container_)
        window().enable(enabled);
}

int ListControl::handle_message(EventMessage& event)
{
    if (event.message == message::get_value)
        return get_selection();
    if (event.message == message::set_value)
        return select(event.wparam);
    if (event.message == message::paint)
        apply_style(); // the colours are plain members
    return default_processing(event);
}

} // namespace forms
