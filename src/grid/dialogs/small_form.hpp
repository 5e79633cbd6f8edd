#pragma once

#include "forms/dialogs/dialog.hpp"
#include "forms/form.hpp"
#include "forms/requests.hpp"
#include "grid/framework.hpp"

namespace grid {

using forms::answer_with;
using forms::first_button;
using forms::label;

// What the modal forms of this room have in common.
class SmallForm : public forms::Cven {
public:
    int handle_event(EventMessage& event) override;

protected:
    // False when there is no window.
    bool open(WindowRef owner, std::string_view options, std::string_view name, std::string_view title,
              std::string_view layout);

    virtual void control_used(int /*id*/) {} // a button, a check box, a field
    virtual void fill_cell(int /*list*/, forms::CellRequest&) {}
    virtual void row_reported(int /*list*/, const forms::CellReport&) {}
};

} // namespace grid
