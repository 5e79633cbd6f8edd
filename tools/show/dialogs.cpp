/*
 * Runs one dialog or explains option codes. message and date open their dialog inside with_windows
 * and print the answer as JSON, while explain prints plain text.
 */
#include "forms/dialogs.hpp"

#include "application/application.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "forms/dialogs/date_selection.hpp"
#include "forms/layout/options.hpp"
#include "options.hpp"
#include "window/headless_presenter.hpp"

#include <cstdio>

namespace show {

namespace {

// Returns 0 whatever the answer is, since with_windows takes any other result as a failure.
int print_answer(int answer)
{
    print_line(core::text_printf(R"({"answer":%d})", answer));
    return 0;
}

} // namespace

int message(const Options& options)
{
    return with_windows(options, [&] {
        return print_answer(forms::message_dialog(
            {.options = options.words[0], .title = options.words[1], .text = options.words[2]}));
    });
}

int explain(const Options& options)
{
    // Starts and ends the application itself instead of using with_windows, so no state line
    // follows the text.
    window::HeadlessPresenter headless;
    application::start_application(headless);
    const std::string& code = options.words[0];
    const std::string text = forms::explain_options(code == "all" ? "" : code);
    application::end_application();
    std::fputs(text.c_str(), stdout);
    return text.empty() ? core::error_printf("no such type code: %s", code) : 0;
}

int date(const Options& options)
{
    // Set beforehand because choose_date takes no argument.
    forms::last_chosen_date() = core::text_to_int_plain(options.words[0]);
    return with_windows(options, [] { return print_answer(forms::choose_date()); });
}

} // namespace show
