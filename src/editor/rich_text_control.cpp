/*
 * Puts a toolbar above a rich text editor and makes the two behave as one control. The ids of the
 * tools are command numbers, so an event from the toolbar is run as a command of the editor almost
 * as it comes. Events from the editor are passed to the parent under this control's identity, and
 * text set on this control goes to the editor. While the control is disabled the toolbar is
 * hidden.
 */
#include "editor/rich_text_control.hpp"

#include "core/text/text.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/layout/options.hpp"
#include "forms/lists/combo.hpp"

namespace editor {

using namespace forms;

namespace {

// The layout string in the constructor writes these two ids out as digits, so a change here needs
// the same change there.
constexpr int editor_id = 2;
constexpr int toolbar_id = 8;

struct Button {
    int command = 0; // none for a separator
    std::string_view code = {};
    std::string_view icon = {};
    std::string_view hint = {};
    std::string_view suffix = {};
};

constexpr Button format_buttons[] = {
    {command::bold, "BC", "¡00BARRTF", "Negrita (Ctrl+N)"},
    {command::italic, "BC", "¡10BARRTF", "Cursiva (Ctrl+K)"},
    {command::underline, "BC", "¡20BARRTF", "Subrayada (Ctrl+S)"},
    {command::subscript, "BC", "¡30BARRTF", "Subíndice"},
    {command::superscript, "BC", "¡40BARRTF", "Superíndice"},
    {command::choose_font, "B", "¡70BARRTF", "Fuente", "... (Ctrl+F)"},
    {},
    {command::align_left, "BC", "¡01BARRTF", "Izquierda"},
    {command::align_centre, "BC", "¡11BARRTF", "Centrada"},
    {command::align_right, "BC", "¡21BARRTF", "Derecha"},
    {command::bullets, "BC", "¡31BARRTF", "Viñetas"},
    {command::first_line_out, "B", "¡41BARRTF", "Indentado 1ª - (Ctrl+Cambio+1)"},
    {command::first_line_in, "B", "¡51BARRTF", "Indentado 1ª + (Ctrl+1)"},
    {command::paragraph_out, "B", "¡61BARRTF", "Indentado - (Ctrl+Cambio+2)"},
    {command::paragraph_in, "B", "¡71BARRTF", "Indentado + (Ctrl+2)"},
};
constexpr Button object_buttons[] = {
    {}, {command::toolbar_object, "B", "¡¡02051616LIBROS", "Insertar objeto", "..."}};

// Makes one layout line per button, with its command as the id of the control; that is what lets
// handle_event run event.id directly. An entry without a command becomes a separator line.
std::string layout_of(std::span<const Button> buttons)
{
    std::string layout;
    for (const Button& button : buttons)
        layout += button.command == 0
                      ? "8  SV,,:2:2,16\n"
                      : core::text_printf("8  %d:%sb2f0,:'%s':%s\n", button.command, button.code, button.icon,
                                          label(button.hint, button.suffix));
    return layout;
}

constexpr OptionLetter letters[] = {
    {'o', 1, 1, 0, 1, "its tools insert pictures, tables and files"},
};

} // namespace

CvenVRTF::CvenVRTF(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Compound(parent, id, 'R', editor_id)
    , takes_objects_(OptionReader{letters, options}('o') != 0)
{
    create_content("TV", "1  8:T,,,:0:m\n8  8000:CLv,,-2\n8  8001:CLv\n" + layout_of(format_buttons) +
                             (takes_objects_ ? layout_of(object_buttons) : "") + "1  2:RMtl5*");
    // Possible only once the content exists, and needed before a command is run. The cast to a
    // reference throws if the layout puts another kind of control under editor_id.
    editor_ = &dynamic_cast<CvenR&>(*main_part());
    editor_->run_command(command::list_fonts);
    for (int id : {command::face, command::size}) {
        auto& list = dynamic_cast<CvenC&>(*content->find_by_id(id));
        // The list is captured by reference, and the callback is stored in that same list.
        list.when_closed([this, &list] {
            if (list.window().has_focus()) // else the user has gone elsewhere
                editor_->window().set_focus();
        });
    }
}

void CvenVRTF::enable(bool enabled)
{
    is_enabled_ = enabled;
    content->enable(enabled);
    // The content is arranged again afterwards, because hiding or showing the toolbar changes the
    // room that the editor can have.
    content->find_by_id(toolbar_id)->set_hidden(!enabled);
    content->arrange();
}

int CvenVRTF::handle_event(EventMessage& event)
{
    // Tests a range, so the command numbers of all the tools must lie between face and
    // toolbar_object, and no other control inside may have an id there.
    const bool is_of_toolbar = event.id >= command::face && event.id <= command::toolbar_object;
    const bool is_of_list = core::is_one_of(event.id, command::face, command::size);
    // In the lists of faces and sizes, Enter and Escape lead back to the text. This is tested
    // first, since the base class would otherwise pass the key on to the form.
    if (is_of_list && event.message == message::key_down &&
        core::is_one_of(event.wparam, key::enter, key::escape))
    {
        editor_->window().set_focus();
        return handled;
    }
    if (is_of_toolbar && event.message == message::value) {
        if (!is_of_list) // in which the user may still be typing
            editor_->window().set_focus();
        // The object button has a number of its own within the toolbar's range, which is exchanged
        // here for the editor's command. The lparam goes along with every command.
        editor_->run_command(event.id == command::toolbar_object ? command::insert_object : event.id,
                             event.lparam);
        return handled;
    }
    const bool is_of_editor = event.id == editor_id;
    if (is_of_editor && event.message == message::value)
        return report(0, event.data);
    // A double click in a disabled editor is swallowed here, before the next test would tell the
    // parent of it.
    if (is_of_editor && event.message == message::left_double_click && !is_enabled_)
        return handled;
    if (is_of_editor && (event.message == message::set_focus || event.message == message::left_double_click))
        return tell_as_own(event);
    return Compound::handle_event(event);
}

int CvenVRTF::handle_message(EventMessage& event)
{
    // The window of this control shows no text of its own, so a new text must go to the editor.
    if (event.message == message::set_text)
        return editor_->set_text(event.text());
    return Compound::handle_message(event);
}

bool takes_objects(const CvenR& editor)
{
    // The editor's parent is the column, and the column's parent is the control, hence two steps
    // up. An editor placed anywhere else gives null and so false.
    auto* control = dynamic_cast<const CvenVRTF*>(editor.parent ? editor.parent->parent : nullptr);
    return control && control->takes_objects();
}

ControlType rich_text_type()
{
    return {make_control<CvenVRTF>, "an editor of rich text under its tools", letters};
}

} // namespace editor
