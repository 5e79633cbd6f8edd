#include "forms/dialogs.hpp"

#include "core/text/numbers.hpp"
#include "forms/dialogs/date_selection.hpp"
#include "options.hpp"

namespace show {

namespace {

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

int date(const Options& options)
{
    forms::last_chosen_date() = core::text_to_int_plain(options.words[0]);
    return with_windows(options, [] { return print_answer(forms::choose_date()); });
}

} // namespace show
