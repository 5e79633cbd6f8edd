/*
 * Shows an RTF file in a modal, read-only preview with buttons to print, export and copy it, and
 * converts such files to PDF without a form. Both entry points read the file first and answer 1 if
 * that fails. In the preview, printing and exporting are left to the editor control inside it,
 * while the conversion calls export_pdf itself.
 */
#include "editor/rtf_preview.hpp"

#include "core/system/help.hpp"
#include "core/system/processes.hpp"
#include "editor/printing.hpp"
#include "editor/source_editor.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/upper_rooms.hpp"
#include "forms/utilities.hpp"
#include "richtext/rtf.hpp"

namespace editor {

using namespace forms;
using core::translate;

namespace {

// The layout numbers only the controls 100, 200 and 1000, and the rest count on from these. So
// path_label is the second control of its row, and the buttons must stay in the order of the
// layout: 1000 configuration, 1001 print, 1002 PDF, and so on to 1005 for help.
enum : int { path_label = 101, editor_id = 200 };
enum : int { configuration_button = 1000, print_button, pdf_button, copy_button, close_button, help_button };

constexpr int failed = 1;

class Cimpdiartf : public Cven {
public:
    explicit Cimpdiartf(bool shares_configurations)
        : shares_configurations_(shares_configurations)
    {
    }

    int run(std::string_view path, std::string_view text)
    {
        const std::string layout = core::text_printf(
            "1,TH,,,:0  100:Sl2j0e1,%s Sl2c1,,:2m\n"
            "1,TH,,,:m  200:R,,:::500,:::400\n"
            "1,THl0,,,:m  1000:B,%s:'¡;0BAR1',-2 PPRI B,%s:'¡¡12011616ARCHIVOS' PBANC PC PA",
            label("Preliminar del archivo RTF", ":"), label("Configuración de impresora"),
            label("Exporta PDF", "..."));
        if (create({}, "Pm4s1", "impdiartf", layout) != 0)
            return this_desktop().answer;
        set_title(translate("Preliminar de RTF"));
        set_child_text(path_label, path);
        EditorInterface& editor = *get_child_interface<EditorInterface>(editor_id);
        editor.set_editable(false);
        // A text that the editor does not take ends the run before the form goes modal. Otherwise
        // the answer is that of run_modal.
        return editor.set_text(text) != 0 ? failed : run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        // Messages other than a value become 0, which is no button's id, and so are passed on.
        switch (event.message == message::value ? event.id : 0) {
        case configuration_button:
            // The editor of configurations is a function that may not have been set; then the
            // button does nothing, but its event still counts as handled.
            if (const auto& edit = upper_rooms().edit_print_configuration)
                edit({.title = "Impresora",
                      .help_topic = "taliro/impcnf.htm",
                      .font_captions = {"Letra0", "letra1", "Letra2", "Letra3", "Letra4"},
                      .shared = shares_configurations_});
            break;
        case print_button:
        case pdf_button:
            // Posted, so this handler returns before the editor's window gets the command. The 0
            // stands where a control's id would, as the command is meant for the window itself.
            get_child_hwnd(editor_id)->post(
                command_event(0, event.id == print_button ? command::print : command::export_pdf));
            break;
        case copy_button:
            copy_rtf_to_clipboard();
            break;
        case close_button:
            // Close only sets the desktop's answer; no window is destroyed here.
            this_desktop().answer = 0;
            break;
        case help_button:
            core::show_help(general_help);
            break;
        default:
            return pass_on;
        }
        return handled;
    }

private:
    void copy_rtf_to_clipboard()
    {
        EditorInterface& editor = *get_child_interface<EditorInterface>(editor_id);
        // Both forms are put on the clipboard in one call, so that a program which does not read
        // RTF can still paste the plain text.
        clipboard_put({.text = editor.get_text(), .rtf = editor.get_text(EditorInterface::Format::rtf)});
        show_information(window(), translate("Aviso"),
                         translate("Se ha copiado el texto al portapapeles local.\n"
                                   "Utilice Pegar (o Control+V) para pegar el texto en Word."));
    }

    const bool shares_configurations_;
};

} // namespace

int show_rtf_preview(std::string_view rtf_path, bool shares_configurations)
{
    std::string text;
    // The file is read before the form is made, so one that cannot be read brings up no window.
    return read_editor_file(rtf_path, text) != 0 ? failed
                                                 : Cimpdiartf{shares_configurations}.run(rtf_path, text);
}

int convert_rtf_to_pdf(std::string_view rtf_path, std::string_view pdf_path, Afterwards afterwards)
{
    std::string text;
    if (read_editor_file(rtf_path, text) != 0)
        return failed;
    // A file that is not RTF is taken as plain text rather than refused. The -1 of a failed export
    // becomes 1, the same answer as for a failed reading.
    if (export_pdf(richtext::is_rtf(text) ? richtext::read_rtf(text) : richtext::plain_document(text),
                   pdf_path) != 0)
        return failed;
    // Reached only after a successful export, so there is a finished file to open.
    if (afterwards == Afterwards::open)
        core::file_open_associated(pdf_path);
    return 0;
}

} // namespace editor
