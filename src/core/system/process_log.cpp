#include "core/system/process_log.hpp"

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/processes.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"

#include <algorithm>
#include <utility>

namespace core {

namespace {

thread_local bool has_log = false;

} // namespace

Cprocess_log::Cprocess_log(std::string_view title, std::string_view name, Window window,
                           std::string_view further_file)
    : further_file_(further_file)
    , is_outermost_(!std::exchange(has_log, true))
{
    if (window == Window::progress)
        progress_.emplace(title);
    if (is_outermost_)
        open(name);
}

Cprocess_log::~Cprocess_log()
{
    if (!is_outermost_)
        return;
    if (is_running_)
        trace_printf("%s. (%s)\n", translate("Proceso interrumpido"), stopwatch_.elapsed_text(false, true));
    close();
    has_log = false;
}

// Without a file the traces go where they went before.
int Cprocess_log::open(std::string_view name)
{
    for (std::string_view number : {"", "1", "2"}) {
        std::string path = temp_path(text_printf("%s%s.log", name, number));
        if (path.empty() || file_.open_append(path) != 0)
            continue;
        beginning_ = file_.length();
        previous_output_ = set_trace_output([this](std::string_view text) {
            Cerror_mute mute;
            file_.write(text);
            lines_ += std::ranges::count(text, '\n');
        });
        return 0;
    }
    return -1;
}

void Cprocess_log::close()
{
    if (file_.is_open())
        set_trace_output(std::move(previous_output_));
    file_.close();
}

void Cprocess_log::finish(std::string_view heading, Summary summary)
{
    if (!std::exchange(is_running_, false) || !is_outermost_)
        return;
    std::string elapsed = stopwatch_.elapsed_text(false, true);
    trace_printf("---------------------\n[%s %s]  -->  %s : %s\n", date_to_text(date_current()),
                 time_to_text(time_now()), translate("Tiempo total empleado"), elapsed);
    close();
    progress_.reset();
    if (summary == Summary::show)
        show_summary(heading, elapsed);
}

void Cprocess_log::show_summary(std::string_view heading, const std::string& elapsed)
{
    constexpr int own_lines = 2;
    bool has_warnings = lines_ > own_lines;
    std::string result = translate("El proceso terminó sin avisos");
    std::vector<std::string> buttons{"#PC"};
    if (has_warnings) {
        result = text_printf("%s: %s\n(%s)", translate("Avisos en archivo de log"),
                             int_to_text_grouped(lines_), path());
        buttons.push_back(text_printf("#B,'%s':¡¡09011616ARCHIVOS", translate("Ver Avisos")));
    }
    int chosen = show_information(
        "", text_printf("%s\n%s\n\n%s: %s", heading, result, translate("TIEMPO"), elapsed), buttons);
    if (!further_file_.empty())
        notepad_open(further_file_);
    if (chosen == 1)
        notepad_open(path());
}

} // namespace core
