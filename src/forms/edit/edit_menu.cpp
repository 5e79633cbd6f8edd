#include "canvas/clipboard.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "forms/browser/html_editor.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/calculator.hpp"
#include "forms/edit/edit.hpp"
#include "forms/edit/html_markup.hpp"
#include "forms/menu.hpp"

namespace forms {

using core::translate;

namespace {

enum Command {
    select_all = 177,
    undo = 199,
    bold = 3585,
    italic,
    underline,
    insert_link = 3600,
    insert_image,
    insert_mail,
    edit_html = 3616,
    calculator = 3825,
    enlarge = 3840,
    first_of_the_form = 61440,
};

constexpr std::string_view html_icon = "¡¡05031616BAR3";

void add(Cmenu& menu, int command, std::string_view text, std::string_view icon, bool enabled)
{
    menu.add_item(command, translate(text), icon);
    menu.enable_command(command, enabled);
}

void add_html_items(Cmenu& menu, bool is_editable, bool has_selection)
{
    Cmenu& formats = menu.add_submenu(0, translate("HTML: Modificar formato de selección"), html_icon);
    add(formats, bold, "Establecer negrita", "¡00BARRTF", is_editable && has_selection);
    add(formats, italic, "Establecer cursiva", "¡10BARRTF", is_editable && has_selection);
    add(formats, underline, "Establecer subrayado", "¡20BARRTF", is_editable && has_selection);
    Cmenu& objects = menu.add_submenu(0, translate("HTML: Insertar objeto"), html_icon);
    add(objects, insert_link, "Link", "¡H4ICONOS16", is_editable);
    add(objects, insert_image, "Imagen", "¡D4ICONOS16", is_editable);
    add(objects, insert_mail, "Dirección de correo", "¡G4ICONOS16", is_editable);
    add(menu, edit_html, "HTML: Vista previa y edición", html_icon, true);
    menu.add_separator();
}

} // namespace

void CvenE::show_menu(Point point)
{
    if (!box_.take_focus())
        return;
    const bool is_editable = !read_only_, has_selection = !box_.selection().empty();
    Cmenu menu;
    add(menu, undo, "Deshacer", "¡?0BAR2", box_.can_undo());
    menu.add_separator();
    add(menu, message::cut, "Cortar", "¡B0BAR2", is_editable && has_selection && !is_secret());
    add(menu, message::copy, "Copiar", "¡C0BAR2", has_selection && !is_secret());
    add(menu, message::paste, "Pegar", "¡D0BAR2", is_editable && !canvas::clipboard().content().text.empty());
    add(menu, message::clear, "Eliminar", "¡L0BAR1", is_editable && has_selection);
    menu.add_separator();
    add(menu, select_all, "Seleccionar todo", "",
        box_.selection().end - box_.selection().start < box_.length());
    menu.add_separator();
    if (options_.html && !is_secret())
        add_html_items(menu, is_editable, has_selection);
    add(menu, calculator, "Calculadora ", "¡10BAR3", is_editable);
    if (options_.expands && !is_secret())
        add(menu, enlarge, "Expandir texto", "¡20ACAD", is_editable || box_.length() > 0);
    menu.track_popup(box_, box_, point);
}

// The entry goes on when it has closed.
template <typename Dialog>
int CvenE::run_dialog(Dialog dialog)
{
    const window::HandlerRunning running{box_};
    const core::Temporarily open{has_dialog_, true};
    return dialog();
}

int CvenE::run_command(EventMessage& event)
{
    const int command = event.wparam & 0xFFFF;
    if (command == select_all) {
        box_.select_all();
    } else if (command == undo || (command >= message::cut && command <= message::clear)) {
        return box_.send(command == undo ? message::undo : command);
    } else if (command >= bold && command <= underline) {
        const char tag = "biu"[command - bold];
        type_over_selection(std::string{'<', tag, '>'} + box_.selected_text() +
                            std::string{'<', '/', tag, '>'});
    } else if (command >= insert_link && command <= insert_mail && !is_secret()) {
        const auto [start, end] = box_.selection();
        HtmlInsertion insertion =
            read_markup(static_cast<HtmlInsertion::Kind>(command - insert_link + 1), box_.selected_text());
        const int answer = run_dialog([&] { return open_insert_dialog(insertion); });
        box_.set_focus();
        box_.select(start, end);
        if (answer == 0)
            type_over_selection(markup_of(insertion));
    } else if (double result = 0;
               command == calculator && run_dialog([&] { return open_calculator(result); }) == 0)
    {
        take_text(core::double_to_text_grouped(
            result, -1, options_.filter == digits ? core::Grouping::point_only : core::Grouping::thousands));
    } else if (command == edit_html && !is_secret()) {
        if (std::string html = box_.text();
            run_dialog([&] { return edit_html_field(box_, html, !read_only_); }) == 0) {
            take_text(html);
            commit(Cause::order);
        }
    } else if (command == enlarge) {
        edit_enlarged();
    } else if (command >= first_of_the_form && parent) {
        event.id = command;
        parent->handle_event(event);
    }
    return 0;
}

bool CvenE::accepts(std::string_view text, window::TextBox::Range replaced)
{
    const std::size_t length = box_.length() - (replaced.end - replaced.start) + core::character_count(text);
    std::string refusal;
    if (options_.filter == digits && text.find_first_not_of("0123456789") != text.npos)
        refusal = translate("En el campo solo caben cifras");
    else if (options_.limit != 0 && !options_.rich_text && std::cmp_greater(length, options_.limit))
        refusal = core::translate_printf("En el campo solo caben %d caracteres", options_.limit);
    return refusal.empty() || run_dialog([&] { return show_error(box_, refusal); }) == 0;
}

// Character by character, so that the field's filters see them. Markup that is cut off would be worse than
// none.
void CvenE::type_over_selection(std::string_view text)
{
    if (!accepts(text, box_.selection()))
        return;
    box_.set_focus();
    for (std::size_t position = 0; position < text.size();)
        box_.send(message::character, core::next_character(text, position));
}

void CvenE::take_text(std::string_view text)
{
    if (!accepts(text, {0, box_.length()}))
        return;
    window_set_text(box_, text);
    box_.set_focus();
    box_.modified = true;
}

void CvenE::edit_enlarged()
{
    if (is_secret())
        return;
    std::string text = box_.text();
    const std::string title = translate("Edición ampliada");
    const int answer = run_dialog([&] {
        return options_.rich_text
                   ? edit_rich_text_dialog(title, !read_only_, text)
                   : edit_text_dialog(title, !read_only_, text,
                                      core::text_printf("c%dm%d", options_.limit, options_.filter));
    });
    if (answer != 0 || (read_only_ && !options_.rich_text))
        return;
    take_text(text);
    commit(Cause::order);
}

} // namespace forms
