#pragma once

#include "forms/control.hpp"

namespace editor {

// A control that is a column of others around a main one, which gets its size and the focus. The ids inside
// are its own affair.
class Compound : public forms::Cvencom {
public:
    void measure() override;
    forms::Cveni* find_by_hwnd(const forms::Window* wanted) override;
    forms::Cveni* find_first_focus(forms::FocusCandidates& found) override
    {
        return content->find_first_focus(found);
    }
    bool focus_next(int after, forms::TabOrder order) override;
    int handle_event(forms::EventMessage& event) override; // the form sees the keys

protected:
    Compound(forms::Cvencon& parent, int id, char kind, int main_id);

    forms::Cveni* main_part() const { return content ? content->find_by_id(main_id_) : nullptr; }
    virtual std::string shown_text() const; // the text of its window: that of the main part
    int tell_as_own(forms::EventMessage event) { return tell_parent(event); }
    int handle_message(forms::EventMessage& event) override;

private:
    class Frame;

    const int main_id_;
};

} // namespace editor
