// What needs a user: dialogs, keys and the console. Without windows, a dialog has the answer 0.

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "forms/dialogs.hpp"
#include "forms/form.hpp"
#include "script/components/console.hpp"
#include "script/functions/functions.hpp"

#include <thread>

namespace script {

namespace {

constexpr std::string_view title_and_texts = "t|tt|ttt";
// The two arguments before it go to the dialog as its own texts.
constexpr std::size_t first_caption = 2;
// Counts the entry that ask adds itself, so three captions leave room for it.
constexpr std::size_t most_buttons = 4;
constexpr std::chrono::milliseconds pause_before_key{10};

constexpr std::pair<std::string_view, int> named_keys[] = {
    {"CONTROL", window::key::control},
    {"CAMBIO", window::key::shift},
    {"SHIFT", window::key::shift},
    {"ESC", window::key::escape},
};

Outcome ask_for_text(Call& call)
{
    // The form "t*" vouches for the first argument alone, so the rest are checked here. Missing
    // ones pass, as there is nothing to check.
    if (!std::ranges::all_of(call.arguments, &Value::is_text))
        return Outcome::wrong_arguments;
    std::string entry = call.text(2);
    // The third text goes in as the entry, and the entry is answered when the dialog gives 0. With
    // another result the call succeeds without an answer, so the script gets an empty value.
    return forms::ask_text({}, call.text(0), call.text(1), entry) == 0 ? call.answer(entry) : Outcome::done;
}

Outcome ask(Call& call)
{
    if (!std::ranges::all_of(call.arguments, &Value::is_text))
        return Outcome::wrong_arguments;
    forms::Buttons buttons;
    for (std::size_t i = first_caption; i < call.count(); ++i)
        buttons.push_back(call.text(i));
    // Without captions the list stays empty. Captions A, B and C give A, B, C and #PCA; with a
    // fourth caption, #PCA is the fifth entry and falls to the cut below.
    if (!buttons.empty())
        buttons.emplace_back("#PCA");
    // The minimum makes this a cut only: a plain resize to four would add empty captions to a
    // shorter list.
    buttons.resize(std::min(buttons.size(), most_buttons));
    return call.answer(forms::ask_question({}, call.text(0), call.text(1), buttons));
}

Outcome inform(Call& call)
{
    forms::show_information({}, call.text(0), call.text(1));
    return Outcome::done;
}

Outcome warn(Call& call)
{
    forms::show_warning({}, call.text(0), call.text(1));
    return Outcome::done;
}

// The text comes from a script, and so is no format.
Outcome show_error(Call& call)
{
    constexpr std::string_view place = "%s";
    std::string text = call.text(0);
    // Replaces the first place alone, and the inserted text is not searched again: "%s and %s"
    // with "a" becomes "a and %s".
    if (std::size_t position = text.find(place); position != text.npos)
        text.replace(position, place.size(), call.text(1));
    forms::show_error({}, text);
    return Outcome::done;
}

Outcome wait(Call& call)
{
    std::this_thread::sleep_for(std::chrono::milliseconds{call.integer(0)});
    // The messages are handled once, after the sleep, so the thread does not react to its windows
    // while it sleeps.
    if (call.integer(1) == 1)
        forms::pump_messages();
    return Outcome::done;
}

// Names are tried first, then a number of two or more digits as a key code, then the first
// character. So "13" is key 13, but "5" is the character 5, with code 53. An empty text gives 0.
int key_named(std::string_view text)
{
    for (const auto& [name, key] : named_keys)
        if (core::same_in_any_case(name, text))
            return key;
    if (text.size() > 1 && core::str_is_digits(text))
        return core::text_to_int_plain(text);
    std::size_t start = 0;
    return text.empty() ? 0 : static_cast<int>(core::next_character(text, start));
}

Outcome is_key_down(Call& call)
{
    // A script that asks in a loop gives up the processor for this time at each call.
    std::this_thread::sleep_for(pause_before_key);
    return call.answer(window::this_desktop().is_key_down(key_named(call.text(0))) ? 1 : 0);
}

Outcome open_console(Call& call)
{
    show_script_console(call.host);
    return Outcome::done;
}

// The dialogs with "t*" check their further arguments themselves; those with title_and_texts leave
// that to the form.
constexpr Function functions[] = {
    {"diaedita", "t*", ask_for_text},          {"diapregunta", "t*", ask},
    {"diainforma", title_and_texts, inform},   {"diaavisa", title_and_texts, warn},
    {"diaerror", title_and_texts, show_error}, {"espera", "*", wait},
    {"tecla_pulsada", "*", is_key_down},       {"DEBUG", "*", open_console},
};

} // namespace

Functions window_functions()
{
    return functions;
}

} // namespace script
