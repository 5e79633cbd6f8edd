#include "grid/dialogs/small_form.hpp"

#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"

namespace grid {

bool SmallForm::open(WindowRef owner, std::string_view options, std::string_view name, std::string_view title,
                     std::string_view layout)
{
    if (create(forms::owner_window(owner), options, name, layout) != 0)
        return false;
    set_title(core::translate(title));
    return true;
}

int SmallForm::handle_event(EventMessage& event)
{
    if (event.message == message::value) {
        control_used(event.id);
        return pass_on; // the key that ended an entry has its own work to do
    }
    if (auto* request = event.record<forms::CellRequest>())
        fill_cell(event.id, *request);
    else if (auto* report = event.record<forms::CellReport>())
        row_reported(event.id, *report);
    else
        return pass_on;
    return handled;
}

} // namespace grid
