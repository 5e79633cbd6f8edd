#include "print/documents.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/settings/state.hpp"
#include "core/system/processes.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "forms/dialogs.hpp"

namespace print {

int choose_output_file(std::string& path, std::string_view filter, std::string_view folder)
{
    const std::string title = core::translate("Fichero de salida");
    if (core::no_window_mode())
        return core::error_printf("MODO no ventana : %s", title);
    if (forms::choose_file_to_save(
            {.title = title, .filter = std::string{filter}, .folder = std::string{folder}}, path) != 0)
        return 1; // also for a wrong extension, of which the chooser has told the user
    path = core::path_combine(folder, path);
    return 0;
}

int choose_pdf_file(std::string& path, std::string_view folder)
{
    path = "informe.pdf";
    return choose_output_file(path, "Ficheros PDF (*.pdf)|*.pdf|", folder);
}

void open_document(std::string_view path)
{
    core::Cerror_mute the_file_is_there;
    if (!core::no_window_mode())
        core::file_open_associated(path);
}

void open_pdf(std::string_view path)
{
    if (core::state_get_int("imprime", "noabrepdf") == 0)
        open_document(path);
}

} // namespace print
