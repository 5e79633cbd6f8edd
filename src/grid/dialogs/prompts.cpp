#include "grid/dialogs/prompts.hpp"

#include "core/settings/state.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

namespace grid {

namespace {

using core::translate;

// The entry is kept, trimmed, from one run of the program to the next.
int ask_remembered(WindowRef owner, std::string_view state_key, std::string_view title, std::string_view text,
                   forms::Buttons buttons, std::string& entry, std::string_view help_topic = {})
{
    int cancel = std::ssize(buttons);
    buttons.push_back("#PCA");
    entry = core::state_store().get(state_key);
    int button = forms::ask_text(owner, translate(title), text, entry, std::move(buttons), help_topic);
    if (button < 0 || button >= cancel)
        return -1;
    entry = core::str_trim(entry);
    core::state_store().set(state_key, entry);
    return button;
}

} // namespace

std::optional<ViewRow> ask_and_find(WindowRef owner, Cells& cells, const Column& column, ViewRow current,
                                    const SearchHabits& habits)
{
    if (column.caption.empty())
        return {};
    std::string question = core::text_printf(
        "%s (%s)", translate("Introduzca el texto o parte del texto\na buscar en el campo"), column.caption);
    std::string text;
    int button = ask_remembered(owner, habits.state_key, habits.title, question,
                                {translate("Inicio"), translate("Abajo"), translate("Arriba")}, text);
    if (button < 0)
        return {};
    std::optional<ViewRow> row =
        find_text(cells, column, text, static_cast<SearchRange>(button), current, habits.numbers);
    if (!row && owner)
        forms::show_error(owner, translate("No se ha encontrado el texto especificado"));
    return row;
}

int ask_for_formula(WindowRef owner, std::string_view explanation, forms::Buttons buttons,
                    std::string& formula)
{
    return ask_remembered(owner, "venVCAMopera", "Calculadora de campos", translate(explanation),
                          std::move(buttons), formula, "taliro/diacal.htm");
}

} // namespace grid
