#include "core/files/standard_folders.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "platform/environment.hpp"
#include "platform/folder.hpp"

#include <mutex>
#include <utility>

namespace core {

namespace {

constexpr std::string_view configuration_extensions = "pjs,cni,exportacion,configimp,configexp";

// The two folders that belong to a user are found by the same rules under names of their own.
struct UserFolder {
    std::string_view users_key; // in usuarios.ini
    std::string_view state_key;
    std::string_view for_users; // in the program folder, with a folder for each user
    std::string_view own;       // in the data folder
    std::string settled = {};   // once found, for the life of the process
};

std::mutex folders_lock;
UserFolder configurations{"dir_configuraciones", "dirconfiguracion", "Configuraciones", "Configuracion"};
UserFolder temporaries{"dir_temporales", "dirtemporal", "Temporales", "Temporal"};
bool configurations_moved = false;

std::string in_program(std::string_view name)
{
    return path_inside(library_environment().program_folder, name);
}

// The system's temporary folder belongs to everybody: ours lies in it, closed to others.
std::optional<std::string> local_folder()
{
    const std::string& program = library_environment().program_name; // tools start no library
    std::string name = (program.empty() ? "vtws" : program) + "-" + user_name();
    std::string folder = path_inside(platform::system_temporary_folder(), name);
    if (platform::create_private_folder(folder))
        return folder;
    error_sys(text_printf("%s (%s)", translate("Al crear directorio"), folder));
    return std::nullopt;
}

bool can_be_changed(std::string_view path)
{
    platform::File file;
    return file.open(path, platform::OpenMode::update);
}

void settle(UserFolder& folder)
{
    if (std::string named = users_store().get(folder.users_key); !named.empty()) {
        if (str_lower(named) != "local")
            folder.settled = path_inside(named, user_name());
        return;
    }
    if (std::string named = state_get("estado", folder.state_key); !named.empty() && folder_exists(named)) {
        folder.settled = named;
        return;
    }
    const LibraryEnvironment& environment = library_environment();
    if (folder_exists(in_program(folder.for_users)))
        folder.settled = path_inside(in_program(folder.for_users), user_name());
    else if (can_be_changed(path_inside(environment.data_folder, environment.program_name + ".ini")))
        folder.settled = path_inside(environment.data_folder, folder.own);
}

// The folder, created when missing.
std::optional<std::string> folder_of(UserFolder& folder, std::string_view user)
{
    if (folder.settled.empty())
        settle(folder);
    if (folder.settled.empty())
        return local_folder(); // checked each time: it can be cleared away and its name taken
    std::string path = folder.settled;
    if (!user.empty() && str_lower(path_file_name(path)) == str_lower(user_name()))
        path = path_inside(path_folder(path), user);
    if (folder_exists(path) || folder_create(path, Parents::create) == 0)
        return path;
    return std::nullopt;
}

// Configurations once lay among the temporary files. What is in their own folder already is newer.
int move_configurations()
{
    if (std::exchange(configurations_moved, true) || state_get_int("estado", "tmpcfg") != 0)
        return 0;
    std::string for_users = in_program(configurations.for_users);
    std::string old_common = path_inside(in_program(temporaries.for_users), "_pglobales_");
    if (folder_exists(in_program(temporaries.for_users)) && folder_create(for_users) != 0)
        return error_text(translate("No se pudo crear el directorio de Configuraciones (¿permisos?)"));
    if (folder_exists(old_common) && !folder_exists(path_inside(for_users, "_pglobales_")))
        folder_copy(old_common, for_users);

    bool moved = false;
    std::optional<std::string> from = folder_of(temporaries, {});
    if (!from)
        return -1;
    for (const std::string& extension : split_at(configuration_extensions, ','))
        for (const std::string& name :
             file_list(path_inside(*from, "*." + extension), ListForm::with_extension)) {
            std::optional<std::string> to = folder_of(configurations, {});
            if (!to)
                return -1;
            std::string target = path_inside(*to, name);
            if (file_exists(target))
                continue;
            if (file_copy(path_inside(*from, name), target) != 0)
                return 0; // the next start tries again
            moved = true;
        }
    if (moved)
        state_set_int("estado", "tmpcfg", 1);
    return 0;
}

// The window that shows the message may ask for a folder while it is painted.
void tell_failure()
{
    thread_local bool is_telling = false;
    if (is_telling || last_error().muted)
        return;
    Temporarily telling{is_telling, true};
    show_error(last_error().message);
}

std::optional<std::string> open_folder(UserFolder& folder, std::string_view user)
{
    std::unique_lock guard{folders_lock};
    const bool is_moved = move_configurations() == 0;
    std::optional<std::string> path = folder_of(folder, user);
    guard.unlock();
    if (!is_moved || !path)
        tell_failure();
    return path;
}

std::string path_in(UserFolder& folder, std::string_view name, std::string_view extension,
                    std::string_view user)
{
    std::optional<std::string> path = open_folder(folder, user);
    return path ? path_combine(*path, name, extension) : "";
}

} // namespace

void standard_folders_init()
{
    std::lock_guard guard{folders_lock};
    configurations.settled.clear();
    temporaries.settled.clear();
    configurations_moved = false;
}

std::string data_path(std::string_view subfolder, std::string_view name, std::string_view extension)
{
    std::string folder = path_combine(library_environment().data_folder, subfolder);
    if (!folder_exists(folder))
        folder = path_combine(library_environment().program_folder, subfolder);
    return path_combine(folder, name, extension);
}

std::string graphics_path(std::string_view name, std::string_view extension)
{
    return data_path("Graficos", name, extension);
}

std::string reports_path(std::string_view name, std::string_view extension)
{
    return data_path("Informes", name, extension);
}

std::string actions_path(std::string_view name, std::string_view extension)
{
    return data_path("Acciones", name, extension);
}

std::string macros_path(std::string_view name, std::string_view extension)
{
    return data_path("Macros", name, extension);
}

std::string help_folder()
{
    std::string folder = state_get("actual", "ayuda", in_program("Ayudas"));
    return folder_exists(folder) ? folder
                                 : state_get("actual", "ayuda", library_environment().program_folder);
}

std::string help_path(std::string_view name, std::string_view extension)
{
    return data_path(help_folder(), name, extension);
}

std::optional<std::string> temp_folder()
{
    return open_folder(temporaries, {});
}

std::string config_path(std::string_view name, std::string_view extension, std::string_view user)
{
    return path_in(configurations, name, extension, user);
}

std::string temp_path(std::string_view name, std::string_view extension, std::string_view user)
{
    bool is_configuration =
        text_list_contains(configuration_extensions, extension.empty() ? path_extension(name) : extension);
    return path_in(is_configuration ? configurations : temporaries, name, extension, user);
}

void temp_files_cleanup()
{
    int days = users_store().get_int("elitemporales_dias", state_get_int("elitemporales", "dias"));
    if (days <= 0)
        return;
    std::optional<std::string> folder = temp_folder();
    if (!folder)
        return;
    int limit = date_add(date_current(), -days);
    for (const std::string& file : file_list(path_inside(*folder, "*"), ListForm::whole_path)) {
        int date = 0, time = 0;
        if (file_time(file, date, time) == 0 && date < limit)
            file_delete(file);
    }
}

} // namespace core
