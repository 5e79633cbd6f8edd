/*
 * Shows a small form that finds or replaces text in an editor window which stays open beside it.
 * The same class serves both uses: the layout gains a replacement field and two buttons when
 * replacing. Events are first reduced to a button number, then search reads the fields afresh,
 * works on the editor of the text window, refreshes it and reports the outcome.
 */
#include "editor/find_dialog.hpp"

#include "core/system/library_environment.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"

namespace editor {

using namespace forms;
using core::text_printf;
using core::translate;

namespace {

// The layout gives a number only to the first control of a run, and those after it count on from
// there. So the order here must be that of the layout: match_case_box follows whole_words_box, and
// the two replace buttons follow find_button.
enum : int { wanted_field = 100, replacement_field, whole_words_box, match_case_box };
enum : int { find_button = 1000, replace_button, replace_all_button, close_button };

std::string layout_of(Searching searching)
{
    constexpr std::string_view field = "1,TH,,,:0:m Sl0,%s,16x %d:E,,:::36x\n";
    const bool replaces = searching == Searching::replace;
    std::string layout = text_printf(field, label("Buscar"), +wanted_field);
    if (replaces)
        layout += text_printf(field, label("Reemplazar por"), +replacement_field);
    layout += text_printf("1,TH %d:BCb0l0,%s BCb0l0,%s\n1,THl0,,,:m %d:B,%s ", +whole_words_box,
                          label("Sólo palabras completas"), label("Mayúsculas y minúsculas"), +find_button,
                          label("Buscar siguiente"));
    if (replaces)
        layout += text_printf("B,%s B,%s ", label("Reemplazar"), label("Reemplazar todo"));
    return layout + text_printf("%d:PC", +close_button);
}

class FindDialog : public Cven {
public:
    FindDialog(TextWindow& text, Searching searching)
        : text_(text)
    {
        if (create(text, "Os0", "buscar", layout_of(searching), 8) != 0)
            return;
        set_title(translate(searching == Searching::find ? "Buscar" : "Reemplazar"));
        show();
        focus_child(wanted_field);
    }

    int handle_event(EventMessage& event) override
    {
        int button = event.message == message::value ? event.id : 0;
        // Enter in a field or box, whose ids lie below 1000, counts as a press of the find button;
        // on a button it is left alone.
        if (event.is_key_down(key::enter) && event.id < find_button)
            button = find_button;
        // Once the reference to the text is empty, whatever event comes next closes the form, so
        // search can rely on a text being there.
        if (button == close_button || event.is_key_down(key::escape) || !text_)
            close();
        else if (button >= find_button)
            search(static_cast<TextWindow&>(*text_), button);
        else
            return pass_on;
        return handled;
    }

private:
    void search(TextWindow& text, int button)
    {
        const richtext::Search wanted{get_child_text(wanted_field), get_child_check(match_case_box) != 0,
                                      get_child_check(whole_words_box) != 0};
        if (wanted.text.empty() || (button != find_button && text.read_only))
            return;
        richtext::RichEditor& editor = text.editor;
        const std::string replacement = get_child_text(replacement_field);
        // With a match at 1 to 2 selected, finding goes on from 2 and so reaches the next one,
        // while replacing starts from 1 and so takes the selected match itself. Replacing all also
        // starts at the beginning of the selection, not of the text.
        const auto [from, to] = editor.selection();
        int count = 0;
        if (button == replace_all_button) {
            count = editor.replace_all(wanted, replacement, from);
        } else if ((count = select_next(editor, wanted, button == find_button ? to : from)) > 0 &&
                   button == replace_button)
        {
            editor.insert_text(replacement);
            // Selects the following match for the next press. Its result is not counted, so
            // replacing the last match does not end in the message that nothing was found.
            select_next(editor, wanted, editor.caret());
        }
        text.refresh();
        if (Cveni* control = control_of(&text))
            control->commit_pending(); // it has no focus to lose

        if (count == 0)
            tell(translate("La cadena buscada no se encuentra."));
        else if (button == replace_all_button)
            tell(core::translate_printf("La cadena se ha reemplazado %ld %s.", count,
                                        translate(count == 1 ? "vez" : "veces")));
    }

    static bool select_next(richtext::RichEditor& editor, const richtext::Search& wanted,
                            richtext::Position from)
    {
        const std::optional<richtext::Range> found = editor.find(wanted, from);
        if (found)
            editor.select(found->from, found->to);
        return found.has_value();
    }

    void tell(std::string_view text)
    {
        show_information(window(), core::library_environment().program_name, text);
    }

    WindowRef text_;
};

} // namespace

// The form is handed over to keep_open, so the pointer here owns nothing and is null when no form
// was kept.
WindowRef open_find_dialog(TextWindow& text, Searching searching)
{
    FindDialog* dialog = keep_open(std::make_unique<FindDialog>(text, searching));
    return dialog ? &dialog->window() : nullptr;
}

} // namespace editor
