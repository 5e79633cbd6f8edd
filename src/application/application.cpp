#include "application/application.hpp"

#include "cube/cube_control.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/printer_chooser.hpp"
#include "editor/start.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/user_interface.hpp"
#include "forms/upper_rooms.hpp"
#include "grid/controls.hpp"
#include "print/configuration_form.hpp"
#include "script/host.hpp"
#include "window/desktop.hpp"

namespace application {

void start_application(window::Presenter& presenter)
{
    window::this_desktop().set_presenter(&presenter);
    core::set_user_interface(forms::dialog_interface());
    drawing::read_interface_style();
    drawing::set_printer_chooser(forms::choose_printer);
    cube::register_controls(forms::upper_rooms());
    grid::register_controls(forms::upper_rooms());
    editor::start_editors();
    forms::upper_rooms().evaluate_script = script::evaluate_number;
    forms::upper_rooms().edit_print_configuration = print::edit_print_configuration;
    forms::upper_rooms().print_page = print::print_single_page;
}

void end_application()
{
    window::Desktop& desktop = window::this_desktop();
    desktop.close_all();
    desktop.forget_quit();
    desktop.set_presenter(nullptr);
    core::set_user_interface({});
    drawing::set_printer_chooser({});
}

} // namespace application
