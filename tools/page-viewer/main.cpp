// Shows the pages that have been appended to its own file. An installation puts it into the folder of macros
// as "emf.exe", and a report that is exported as a program is a copy of that with its bundle behind it.

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "desktop/display.hpp"
#include "print/bundle_viewer.hpp"
#include "window/desktop.hpp"

#include <cstdio>

int main()
{
    const std::unique_ptr<window::Presenter> display = desktop::open_display();
    if (!display) {
        std::fprintf(stderr, "%s\n", core::last_error().message.c_str());
        return 1;
    }
    core::state_store().keep_in_memory(); // it leaves nothing on the machine of whoever received it
    window::this_desktop().set_presenter(display.get());
    const int result = print::show_bundle("/proc/self/exe");
    window::this_desktop().close_all();
    window::this_desktop().set_presenter(nullptr);
    return result == 0 ? 0 : 1;
}
