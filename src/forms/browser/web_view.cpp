#include "forms/browser/web_view.hpp"

#include "forms/dialogs.hpp"
#include "forms/layout/options.hpp"

namespace forms {

CvenWebV2::CvenWebV2(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'W', take_kind(options, "012", '0'))
    , site_(create_window())
{
}

void CvenWebV2::measure()
{
    set_inner_size(-1, -1);
    tab_stop = TabStop::always;
}

int CvenWebV2::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::application:
        if (event.wparam >= first_event)
            return tell_parent(event);
        if (event.has_text() && (site_.view() || site_.create_object()))
            site_.view()->navigate(event.text());
        return 0;
    case show_error_text:
        show_error(window(), event.text());
        return 1;
    case message::size:
        site_.set_object_rects();
        return 0;
    case message::set_focus:
    case message::kill_focus:
        site_.focus(event.message == message::set_focus);
        invalidate();
        return 0;
    case message::key_down:
        return tell_parent(event);
    case message::destroy:
        site_.close_object();
        return 0;
    case message::paint:
        default_processing(event);
        if (window().has_focus())
            Cdibdc{window()}.focus_frame(window().client());
        return 0;
    default:
        return default_processing(event);
    }
}

ControlType web_page_type()
{
    return {make_control<CvenWebV2>, "a web page"};
}

} // namespace forms
