#include "core/system/library_environment.hpp"

#include "core/dates/date_text.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "platform/environment.hpp"

namespace core {

namespace {

LibraryEnvironment environment;

// The module's file without its extension, up to its last "dll" or else its last "$".
std::string program_name_of(std::string_view module_file)
{
    std::string name = path_file_name(module_file, false);
    std::size_t end = str_lower(name).rfind("dll");
    return name.substr(0, end != name.npos ? end : name.rfind('$'));
}

void read_separators()
{
    NumberSeparators separators;
    if (state_get_int("local", "manual") != 0) {
        auto read = [](std::string_view key) { return str_left(state_get("local", key), 1); };
        if (std::string thousands = read("sepmil"); !thousands.empty())
            separators.thousands = thousands;
        if (std::string decimal = read("sepdec"); decimal.size() == 1)
            separators.decimal = decimal[0];
        if (std::string list = read("seplis"); list.size() == 1)
            separators.list = list[0];
    }
    number_separators = separators;
}

} // namespace

const LibraryEnvironment& library_environment()
{
    return environment;
}

std::string program_title(std::string_view subject)
{
    return (environment.program_name.empty() ? "" : environment.program_name + " - ").append(subject);
}

int library_start(std::string_view module_file)
{
    std::string module{module_file};
    if (module.empty())
        module = platform::module_file();
    environment = {};
    environment.program_folder = path_folder(module);
    environment.program_name = program_name_of(module);
    environment.data_folder = environment.program_folder;
    std::string base = path_inside(environment.program_folder, "Base");
    if (folder_exists(base))
        environment.data_folder = base;

    standard_folders_init();
    users_store().load();
    columns_store().load();
    state_store().load();
    if (environment.data_folder == environment.program_folder)
        environment.data_folder = state_get("actual", "director", environment.data_folder);
    std::string icon = state_get("VIS", "icono");
    if (str_lower(icon) != "logo")
        environment.icon_path = icon;
    user_interface().register_window_classes();
    return ui_settings_init();
}

int ui_settings_init()
{
    translation_init();
    read_separators();
    set_display_patterns({state_get("estado", "fechas"), state_get("estado", "horas")});
    environment.size_with_moves = state_get_int("estado", "forcesize") != 0;
    environment.edit_selects_all = state_get_int("estado", "edisel", 1) != 0;
    environment.windows_restore_place = state_get_int("estado", "venrec", 1) != 0;
    environment.textured_menus = state_get_int("estado", "menutex") != 0;
    environment.edit_shows_asterisk = state_get_int("estado", "ediasterisco", 1) != 0;
    user_interface().read_style();
    temp_files_cleanup(); // now, for the end of a service is seldom orderly
    return 0;
}

std::string user_name()
{
    std::string name = platform::user_name();
    return name.empty() ? "user" : name;
}

std::string computer_name()
{
    std::string name = platform::host_name();
    return name.empty() ? "computer" : name;
}

} // namespace core
