#include "application/application.hpp"

#include "editor/start.hpp"
#include "forms/upper_rooms.hpp"
#include "grid/controls.hpp"
#include "script/host.hpp"
#include "window/desktop.hpp"

namespace application {

void start_application(window::Presenter& presenter)
{
    window::this_desktop().set_presenter(&presenter);
    grid::register_controls(forms::upper_rooms());
    editor::start_editors();
    forms::upper_rooms().evaluate_script = script::evaluate_number;
}

void end_application()
{
    window::Desktop& desktop = window::this_desktop();
    desktop.close_all();
    desktop.forget_quit();
    desktop.set_presenter(nullptr);
}

} // namespace application
