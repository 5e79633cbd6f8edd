// Runs a script file without windows, as a program in the folder HOME would: for developers and tests.
// It prints what the script traces, then "= " and its value.

#include "application/application.hpp"
#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "platform/file.hpp"
#include "platform/path.hpp"
#include "report/host.hpp"
#include "script/files/script_files.hpp"
#include "script/host.hpp"
#include "window/headless_presenter.hpp"

#include <cstdio>

namespace {

// A caller can tell a script that failed, 1, from a wrong command line, 2.
constexpr int failure = 1;
constexpr int wrong_usage = 2;

// Whether the last output stopped in the middle of a line. main needs it to start the value on a
// line of its own.
bool line_is_open = false;

// The trace ends its lines in CR LF.
void print(std::string_view text)
{
    for (char character : text)
        if (character != '\r')
            std::putchar(character);
    // An empty text changes nothing, so the state stays as it was.
    line_is_open = text.empty() ? line_is_open : text.back() != '\n';
}

// Gives 0 when the script has run to its end or is suspended. The steps depend on each other, and
// the first that fails skips the rest.
int run_plain(const std::string& path, std::string& value)
{
    std::string text;
    script::Corbex host;
    if (script::read_script(path, text) != 0 || host.create_script_engine() != 0 ||
        host.run_script_text(text, path) != 0)
        return -1;
    // The result is taken before finish is called. A suspended script is not finished; it counts
    // as a success with the value it has so far.
    value = host.result.to_text();
    return host.end_state == script::EndState::suspended ? 0 : host.finish();
}

// Its value is the number of pages.
int run_report(const std::string& path, std::string_view declarations, std::string& value)
{
    std::string text;
    int pages = 0;
    // Runs the script with the declarations from the command line; pages is filled by the run and
    // means something only when that succeeds.
    if (script::read_script(path, text) != 0 ||
        report::run_report_script(text, declarations, &pages, path) != 0)
        return -1;
    value = std::to_string(pages);
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    // The program's own name counts too, so the report form has five arguments. The count is
    // tested first because arguments[3] may not exist otherwise.
    const bool is_report = count == 5 && std::string_view{arguments[3]} == "--report";
    if (count != 3 && !is_report) {
        std::fputs("run-script HOME FILE [--report DECLARATIONS]\n", stderr);
        return wrong_usage;
    }
    // Refuses a missing path as well as one that is not a folder, before anything is started with
    // it.
    if (const auto home = platform::file_status(arguments[1]);
        !home || home->kind != platform::FileKind::folder) {
        std::fprintf(stderr, "There is no folder %s\n", arguments[1]);
        return failure;
    }
    core::set_no_window_mode(true);
    core::library_start(core::path_inside(platform::whole_path(arguments[1]), "run-script"));
    core::set_trace_output(print);
    // Declared here so that it outlives the application, which is given a reference to it and ends
    // further down.
    window::HeadlessPresenter presenter;
    application::start_application(presenter);
    std::string value;
    const std::string path = platform::whole_path(arguments[2]);
    const int result = is_report ? run_report(path, arguments[4], value) : run_plain(path, value);
    // After a trace of "abc" without a line end this prints a line feed first, so the value still
    // begins its line. Errors go to standard error and leave the output to the script.
    if (result == 0)
        print((line_is_open ? "\n= " : "= ") + value + "\n");
    else
        std::fprintf(stderr, "%s\n", core::last_error().message.c_str());
    // Runs after a failed script too, and after the error has been printed, so that ending can't
    // replace the message.
    application::end_application();
    return result == 0 ? 0 : failure;
}
