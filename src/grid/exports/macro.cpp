#include "grid/exports/macro.hpp"

#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/processes.hpp"
#include "core/system/windows_services.hpp"
#include "core/text/encoding.hpp"
#include "core/text/splitting.hpp"

#include <algorithm>
#include <cstdlib>

namespace grid {

namespace {

constexpr std::string_view script_host = "wscript";

} // namespace

bool has_script_host()
{
    const char* path = std::getenv("PATH");
    return std::ranges::any_of(core::split_to_list(path ? path : "", ':'), [](const std::string& folder) {
        return core::file_exists(core::path_combine(folder, script_host));
    });
}

int hand_to_spreadsheet_macro(std::string_view lines, std::optional<int> caption_lines)
{
    constexpr std::string_view section = "expexcel";
    std::string path = core::temp_path("defecto.txt");
    if (path.empty() || core::file_write(path, core::utf8_to_ansi(lines)) != 0)
        return -1;

    std::vector<std::string> command{std::string{script_host}};
    if (core::state_get_int(section, "debug") != 0)
        command.push_back("/D");
    command.insert(command.end(), {core::macros_path("vcam2xls.js"), path});
    if (caption_lines)
        command.push_back(std::to_string(*caption_lines));

    // No other account can be used on this system, so its password is never read.
    if (std::string user = core::state_get(section, "usu"); !user.empty())
        return core::process_run_as_user(command.front(), user, core::state_get(section, "dom"), {});
    return core::process_run(command);
}

} // namespace grid
