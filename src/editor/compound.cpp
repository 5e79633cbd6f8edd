/*
 * Lets a form treat a column of controls as one control that stands for its main part. The
 * constructor makes only the window; the content comes later, and until then main_part answers
 * null. The window's text is that of the main part, and keys that reach this control go on to the
 * parent as its own.
 */
#include "editor/compound.hpp"

namespace editor {

using namespace forms;

class Compound::Frame : public Window {
public:
    std::string text() const override
    {
        auto* owner = dynamic_cast<const Compound*>(control_of(this));
        return owner ? owner->shown_text() : "";
    }
};

Compound::Compound(Cvencon& parent, int id, char kind, int main_id)
    : Cvencom(parent, id, 'V', kind)
    , main_id_(main_id)
{
    create_window<Frame>();
}

std::string Compound::shown_text() const
{
    return main_part() ? main_part()->window().text() : "";
}

// The size asked for goes to the main part before the column is measured around it; the column's
// total then replaces it.
void Compound::measure()
{
    if (Cveni* part = main_part()) {
        part->inner_w = inner_w == unset ? part->inner_w : inner_w;
        part->inner_h = inner_h == unset ? part->inner_h : inner_h;
    }
    content->inner_w = content->inner_h = unset;
    content->measure();
    inner_w = content->inner_w;
    inner_h = content->inner_h;
    tab_stop = TabStop::always;
}

Cveni* Compound::find_by_hwnd(const Window* wanted)
{
    return wanted == &window() ? this : content->find_by_hwnd(wanted);
}

// A nonzero after means that the focus leaves this control, so the parent goes on from this
// control's id.
bool Compound::focus_next(int after, forms::TabOrder order)
{
    if (after != 0 || !main_part())
        return after != 0 && parent && parent->focus_next(id, order);
    main_part()->window().set_focus();
    return true;
}

int Compound::handle_event(EventMessage& event)
{
    return event.message == message::key_down ? tell_as_own(event) : pass_on;
}

int Compound::handle_message(EventMessage& event)
{
    // The constructor makes the window before there is any content, so a size message may find
    // nothing to fit.
    if (event.message == message::size && content)
        fit_content();
    else if (event.message == message::set_focus)
        focus_next(0, forms::TabOrder::forwards);
    else if (event.message == message::key_down) // the Tab that a form makes of Enter
        tell_as_own(event);
    else
        return Cvencom::handle_message(event);
    return 0;
}

} // namespace editor
