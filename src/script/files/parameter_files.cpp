#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/collation.hpp"
#include "script/files/parameters.hpp"

#include <mutex>

namespace script {

namespace {

using namespace core;

constexpr std::string_view extension = "pjs";
constexpr std::string_view all_users = "_pglobales_";

constexpr std::pair<std::string_view, std::string_view> olap_keys[] = {
    {"paninf_editadesc", "panolap_editadesc"}, {"paninf_fuerzapar", "panolap_fuerzapar"},
    {"paninf_namepar", "panolap_namepar"},     {"Listados_vistaparcial", "panolap_vistaparcial"},
    {"Listados_ordendir", "panolap_ordendir"}, {"Listados_carpeta", "panolap_carpeta"},
    {"paninf_vigila", "panolap_vigila"},       {"paninf_traza", "panolap_traza"},
    {"paninf_navega", "panolap_navega"},       {"paninf_wfcmultiple", "panolap_wfcmultiple"},
    {"debug_paninf", "debug_panolap"},         {"ParmInfPers", "ParmOLAPPers"},
    {"info_param", "info_param_OLAP"},
};

// It holds a folder for each user, and is decided once. Empty when parameters lie among the configurations.
std::string parameters_folder()
{
    static std::mutex lock;
    static std::optional<std::string> decided_for;
    static std::string folder;
    std::lock_guard guard{lock};
    const std::string& program_folder = library_environment().program_folder;
    if (decided_for == program_folder)
        return folder;
    decided_for = program_folder;
    for (const std::string& candidate :
         {users_store().get("dir_parametros"), path_inside(program_folder, "Parametros")})
        if (!candidate.empty() && folder_exists(candidate))
            return folder = candidate;
    return folder = {};
}

} // namespace

std::string parameter_file_path(std::string_view name, std::string_view subfolder)
{
    const std::string folder = parameters_folder();
    if (folder.empty())
        return config_path(name, extension, subfolder);
    const std::string own = path_inside(folder, user_name());
    if (folder_create(own) != 0)
        return {};
    return path_combine(subfolder.empty() ? own : path_inside(folder, subfolder), name, extension);
}

std::string find_parameter_file(ParameterFile which, std::string_view script_path, ParameterWindow window)
{
    const bool names_the_user = state_store().get_int(olap_settings_key(window, "paninf_namepar"), 1) != 0;
    const auto name_for = [&](std::string_view user) {
        std::string name = path_file_name(script_path, false);
        return names_the_user ? name.append("_").append(user) : name;
    };
    const std::string own = parameter_file_path(name_for(user_name()));
    if (which == ParameterFile::own || (which == ParameterFile::to_read && file_exists(own)))
        return own;
    const std::string shared = parameter_file_path(name_for(all_users), all_users);
    return which == ParameterFile::shared || file_exists(shared) ? shared : own;
}

std::string_view olap_settings_key(ParameterWindow window, std::string_view key)
{
    if (window == ParameterWindow::report)
        return key;
    for (const auto& [of_reports, twin] : olap_keys)
        if (same_in_any_case(of_reports, key))
            return twin;
    return {};
}

} // namespace script
