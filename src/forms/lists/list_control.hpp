#pragma once

#include "forms/control.hpp"

namespace forms {

// What a list and a combo box have in common. Their value is the current row, and option a says whether
// they are enabled: 0 never, 1 always, 2 as their container is.
class ListControl : public Cveni, public ListInterface {
public:
    Cveni& owner() override { return *this; }
    void enable(bool enabled) override;

protected:
    using Cveni::Cveni;

    void set_activity(int activity); // once it has its window
    int handle_message(EventMessage& event) override;

private:
    virtual void apply_style() = 0;

    bool follows_container_ = true;
};

} // namespace forms
