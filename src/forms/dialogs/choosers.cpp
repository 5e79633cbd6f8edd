#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/help.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "platform/path.hpp"
#include "window/presenter.hpp"

namespace forms {

using namespace core;
using window::FileChooser;

namespace {

constexpr int cancelled = 1;

// Runs one of the presenter's choosers as if it were a form of ours.
template <typename Kind>
bool run(bool (window::Presenter::*choose)(Kind&), Kind& chooser, WindowRef owner, std::string_view title,
         std::string_view help_topic = {})
{
    chooser.owner = owner_window(owner);
    chooser.title = title;
    chooser.accept_text = translate("Acepta");
    chooser.cancel_text = translate("Cancela");
    chooser.help_text = translate("Ayuda");
    if (chooser.owner && !help_topic.empty())
        chooser.help = [help_topic] { show_help(help_topic); };
    const SavedAnswer focus;
    const ModalGuard others;
    return (this_desktop().presenter().*choose)(chooser);
}

std::vector<FileChooser::Filter> filters_of(std::string_view text)
{
    const std::vector<std::string> pieces = split_to_list(text, '|');
    std::vector<FileChooser::Filter> filters;
    for (std::size_t i = 0; i + 1 < pieces.size(); i += 2)
        filters.push_back({pieces[i], pieces[i + 1]});
    return filters;
}

// Only a single filter of a single extension has one.
std::string default_extension(std::span<const FileChooser::Filter> filters)
{
    const std::size_t dot = filters.size() == 1 ? filters[0].patterns.find('.') : std::string::npos;
    const std::string extension = dot == std::string::npos ? "" : filters[0].patterns.substr(dot + 1);
    return extension.find_first_of(";*?") == extension.npos ? extension : "";
}

int choose_file(FileChooser::Purpose purpose, const FileQuestion& question, std::string& path,
                int* filter_index)
{
    FileChooser chooser;
    chooser.purpose = purpose;
    chooser.comment = question.comment.value_or(question.title);
    chooser.filters = filters_of(question.filter);
    const std::string expected = default_extension(chooser.filters);
    // A file that is there in another letter case is the one that will be written.
    chooser.complete = [&](std::string_view typed, int filter) {
        return platform::system_path(question.complete ? question.complete(typed, filter)
                                                       : with_extension(typed, expected));
    };
    chooser.name = path_file_name(path);
    chooser.folder = !question.folder.empty() ? question.folder : path_folder(path);
    const bool remembers_folder = chooser.folder.empty();
    if (remembers_folder)
        chooser.folder = state_get("actual", "ultimo");
    if (purpose == FileChooser::Purpose::save && !folder_exists(chooser.folder))
        chooser.folder = temp_folder().value_or("");

    const bool accepted =
        run(&window::Presenter::choose_file, chooser, question.owner, question.title, question.help_topic);
    if (filter_index)
        *filter_index = accepted ? chooser.filter : 0;
    if (!accepted)
        return cancelled;
    path = chooser.path;
    // A file that is there is not to be taken for another.
    if (purpose == FileChooser::Purpose::save || !file_exists(path))
        path = chooser.complete(path, chooser.filter);
    if (!expected.empty() && !same_in_any_case(expected, path_extension(path)))
        return show_error(chooser.owner, text_printf("%s (%s <> %s)", translate("Extensión incorrecta"),
                                                     expected, path_extension(path)));
    if (remembers_folder)
        state_set("actual", "ultimo", path_folder(path));
    return 0;
}

} // namespace

std::string with_extension(std::string_view path, std::string_view extension)
{
    const std::string typed = path_extension(path);
    const std::size_t length = character_count(typed);
    const bool looks_like_one =
        (length == 3 || length == 4) && !str_is_digits(typed) && typed.find(' ') == typed.npos;
    return extension.empty() || looks_like_one || same_in_any_case(typed, extension)
               ? std::string{path}
               : text_printf("%s.%s", path, extension);
}

int choose_file_to_open(const FileQuestion& question, std::string& path)
{
    return choose_file(FileChooser::Purpose::open, question, path, nullptr);
}

int choose_file_to_save(const FileQuestion& question, std::string& path, int* filter_index)
{
    return choose_file(FileChooser::Purpose::save, question, path, filter_index);
}

int choose_folder(WindowRef owner, std::string_view title, std::string& folder)
{
    FileChooser chooser;
    chooser.purpose = FileChooser::Purpose::folder;
    chooser.folder = folder;
    if (!run(&window::Presenter::choose_file, chooser, owner, title))
        return cancelled;
    if (chooser.path.empty())
        return error_text(translate("Error al seleccionar directorio"));
    folder = chooser.path;
    return 0;
}

int choose_font(WindowRef owner, drawing::FontRecord& record, std::string_view title,
                std::string_view help_topic)
{
    drawing::Cdibfon font;
    font.record = record;
    font.alta();
    window::FontChooser chooser{{}, font.value(), record.size, record.colour};
    const std::string shown_title = title.empty() ? translate("Fuente") : std::string{title};
    if (!run(&window::Presenter::choose_font, chooser, owner, shown_title, help_topic))
        return cancelled;
    record.face = chooser.font.face;
    record.weight = chooser.font.weight;
    record.italic = chooser.font.italic;
    record.underline = chooser.font.underline;
    record.strike_out = chooser.font.strike_out;
    record.colour = chooser.colour;
    record.size = chooser.size;
    record.height = -double_to_int(chooser.size * canvas::screen_device.dots_per_inch / 720);
    return 0;
}

int choose_colour(WindowRef owner, Colour& colour)
{
    window::ColourChooser chooser{{}, colour};
    if (!run(&window::Presenter::choose_colour, chooser, owner, translate("Color")))
        return cancelled;
    colour = chooser.colour;
    return 0;
}

int choose_printer(std::string& printer, std::string& devmode)
{
    window::PrinterChooser chooser{{}, printer, devmode};
    if (!run(&window::Presenter::choose_printer, chooser, {}, {}))
        return error_text(translate("Al acceder a la impresora"));
    printer = chooser.printer;
    devmode = chooser.devmode;
    return 0;
}

} // namespace forms
