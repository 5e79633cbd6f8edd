#include "editor/viewers/attachments.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/processes.hpp"
#include "core/text/numbers.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/requests.hpp"
#include "forms/utilities.hpp"
#include "platform/file.hpp"
#include "platform/folder.hpp"
#include "window/anchor.hpp"
#include "window/presenter.hpp"

#include <cerrno>

namespace editor {

using namespace forms;
using core::translate;

namespace {

enum : int { list_id = 100, type_field, name_field, size_field };
enum : int { save_button = 1000, close_button };
enum : int { saved = 0, not_saved = 1 };

constexpr std::string_view attachment_icon = "¡¡02051616LIBROS";
constexpr int kilobyte = 1024;

std::string size_text(std::size_t bytes)
{
    const int size = canvas::saturated(static_cast<std::int64_t>(bytes));
    return size >= 2 * kilobyte ? core::int_to_text_grouped(size / kilobyte) + " Kb"
                                : core::int_to_text_grouped(size) + " bytes";
}

class MailAttachmentsForm : public Cven {
public:
    explicit MailAttachmentsForm(std::vector<Attachment> attachments)
        : attachments_(std::move(attachments))
    {
    }

    int run(Window& button)
    {
        const std::string layout = core::text_printf(
            "1  100:VCAMf1,,:::40x,:::16z\n100  %s,16 %s,60, %s,40\n1,THl0  1000:BP,%s,,:0:0 BP,%s,,:0:0",
            label("Tipo"), label("Nombre"), label("Tamaño"), label("Guarda"), label("Cierra"));
        if (create(button, "Pt0b2s0m0", "Filtro por punteos", layout) != 0)
            return not_saved;
        set_list_count(list_id, static_cast<int>(attachments_.size()));
        show(false); // gives it its size
        const Rect anchor = button.screen_rect();
        const Size size = window().rect().size();
        position_window(Rect::at({anchor.right - size.width, anchor.bottom}, size));
        anchor_corner(window(), window::Corner::top_right);
        this_desktop().presenter().slide(window(), {});
        return run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        const auto* report = event.record<CellReport>();
        if (auto* request = event.record<CellRequest>(); request && is_row(request->row))
            give_cell(*request);
        else if (report && report->field == row_event::activated && is_row(report->row))
            open(attachments_[report->row]);
        else if (event.message == message::value && event.id == save_button)
            save_selected();
        else if (event.message == message::value && event.id == close_button)
            slide_away();
        else
            return pass_on;
        return handled;
    }

private:
    bool is_row(int row) const { return row >= 0 && row < std::ssize(attachments_); }

    void slide_away()
    {
        using window::Slide;
        this_desktop().presenter().slide(
            window(), {.way = Slide::Way::out, .across = Slide::forwards, .milliseconds = 100});
        this_desktop().answer = not_saved;
    }

    void give_cell(CellRequest& request) const
    {
        const Attachment& attachment = attachments_[request.row];
        if (request.field == type_field && request.context)
            request.context->draw_icon_in_rect(request.cell, attachment_icon);
        else if (request.field == name_field)
            request.value = attachment.name + "\x01¡10BAR1";
        else if (request.field == size_field)
            request.value = size_text(attachment.bytes.size());
    }

    void open(const Attachment& attachment)
    {
        constexpr int yes = 1; // the first button is the default
        const std::string question =
            core::translate_printf("El archivo %s puede ser un programa. ¿Desea abrirlo?", attachment.name);
        if (is_harmless_file(attachment.name) ||
            ask_question(window(), translate("Aviso"), question, {"#PN", "#PS"}) == yes)
        {
            const std::string folder = core::temp_path("adjunto-" + new_document_guid());
            std::optional<std::string> path;
            if (platform::create_private_folder(folder))
                path = save_attachment(attachment, folder);
            else
                core::error_sys(folder);
            if (!path || core::shell_execute_verb(*path, "open") != 0)
                show_last_error(window());
        }
        this_desktop().answer = not_saved;
    }

    void save_selected()
    {
        const std::vector<int>* selected = get_list_selected(list_id);
        const std::vector<int> rows = selected ? *selected : std::vector<int>{};
        if (rows.empty()) {
            show_error(window(), translate("No hay ningún fichero seleccionado"));
            return;
        }
        std::string folder;
        const int answer = choose_folder(window(), translate("Guarda ficheros"), folder);
        auto save = [&](int row) { return save_attachment(attachments_.at(row), folder).has_value(); };
        if (answer < 0 || (answer == 0 && !std::ranges::all_of(rows, save)))
            show_last_error(window());
        else
            this_desktop().answer = saved;
    }

    const std::vector<Attachment> attachments_; // the control may be given another message meanwhile
};

} // namespace

std::optional<std::string> save_attachment(const Attachment& attachment, std::string_view folder)
{
    const std::string& name = attachment.name;
    const std::size_t dot = std::min(name.rfind('.'), name.size());
    std::string path = core::path_inside(folder, name);
    platform::File file;
    for (int number = 1; !file.open(path, platform::OpenMode::create_new) && errno == EEXIST; ++number)
        path = core::path_inside(folder, name.substr(0, dot) + std::to_string(number) + name.substr(dot));
    const bool is_created = file.is_open();
    if (is_created && file.write(attachment.bytes) && file.close())
        return path;
    core::error_sys(path);
    if (is_created)
        platform::remove_file(path);
    return std::nullopt;
}

bool is_harmless_file(std::string_view name)
{
    return text_in_list(core::path_extension(name),
                        {"pdf", "txt", "csv", "rtf", "doc", "docx", "xls", "xlsx", "ppt", "pptx",
                         "odt", "ods", "odp", "png", "jpg", "jpeg", "gif", "bmp",  "tif", "tiff"});
}

int show_attachments(Window& button, const std::vector<Attachment>& attachments)
{
    return MailAttachmentsForm{attachments}.run(button);
}

} // namespace editor
