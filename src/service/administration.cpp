#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/company_database.hpp"
#include "service/company_opening.hpp"
#include "service/information.hpp"
#include "service/secrets.hpp"
#include "service/settings.hpp"
#include "variant/logger.hpp"

namespace service {

using vti::ibundle;
using vti::Logger;
using vti::Path;

namespace {

std::string action_of(const ibundle& request)
{
    std::string action = request.get_string("accion");
    if (action.empty())
        throw no_action_exception();
    return action;
}

const ibundle& arguments_of(const ibundle& request)
{
    static const ibundle none;
    return *request.find_bundle("argumentos", &none);
}

// Replies in a log would look like sections of the reply that carries the log.
std::string without_envelope_tags(std::string text)
{
    for (std::string_view tag :
         {"<head>", "</head>", "<body>", "</body>", "<sesion>", "</sesion>", "<cookie>", "</cookie>"})
        for (std::size_t at = 0; (at = text.find(tag, at)) != std::string::npos; at += 2)
            text.replace(at, tag.size(), "\r\n");
    return text;
}

bool names_connection(std::string_view key)
{
    return core::str_upper(key).find("DB.") != std::string::npos;
}

ibundle check_connection(const std::string& value)
{
    dictionary::CompanyDatabase database;
    CompanyConnection connection;
    try {
        connection = find_connection({{"DB.DATA", value}}, {}, "DB.DATA");
    } catch (const coded_exception&) {
    }
    std::string text = build_connection_string(database::parse_connection_descriptor(connection.descriptor));
    if (!text.empty() && open_company(database, text))
        return {{"resultado", database.query_text("SELECT ver FROM ver")}, {"estado", "ABIERTA"}};
    return {{"resultado", "NO CONECTA"},
            {"estado", "DESCONOCIDO"},
            {"error", vti::to_bundle(unknown_database_exception())}};
}

Path existing(const Path& folder)
{
    if (!folder.exists())
        throw vti::file_not_found_exception(folder.text());
    return folder;
}

Path created(const Path& folder)
{
    folder.make_dirs();
    return folder;
}

void list_into(ibundle& result, std::string_view name, const Path& folder, const vti::PathFilter& filter = {})
{
    ibundle listing;
    dutil::list_folder(folder, listing, filter);
    result[name] = std::move(listing);
}

// The folder that is cleaned of old files. Clients know it by a name in small letters, and the first
// spelling of a key stays.
void list_temporary_folder(ibundle& result, std::string_view name, const Path& folder)
{
    ibundle listing{{"temporal", ibundle{}}};
    dutil::list_folder(created(Path{folder, "Temporal"}), listing);
    result[name] = std::move(listing);
}

void list_folders(const std::string& name, const Path& root, const Path& parent, ibundle& result)
{
    if (name == "temporal") {
        list_temporary_folder(result, "root", parent);
        list_temporary_folder(result, "bin", root);
    } else if (name == "plantillas") {
        list_into(result, "root", existing(parent), vti::has_extension({"html"}));
        list_into(result, "bin", created(Path{root, name}));
    } else if (name == "bin" || name == "configuracion") {
        list_into(result, "bin", created(Path{root, name}));
    } else if (name == "root") {
        list_into(result, "root", existing(root), [](const Path& path) { return path.is_file(); });
    }
}

ibundle check_folder(const std::string& name, const Path& root, const Path& parent, const ibundle& arguments)
{
    bool leaves_root = name.find_first_of("/\\") != std::string::npos || name.find("..") != std::string::npos;
    Path folder = name == "root" ? parent : name == "path" ? root : Path{root, name};
    if (leaves_root)
        throw vti::file_not_found_exception(folder.text());
    const ibundle* expected = arguments.find_bundle("temp");
    if (!expected)
        throw property_not_defined_exception("temp");
    ibundle listing;
    dutil::list_folder(existing(folder), listing);
    return arguments.get_bool("deep") ? ibundle::complete_from_template(*expected, listing)
                                      : ibundle::check_template(*expected, listing);
}

} // namespace

void admin_log(const ibundle& request, Response& reply)
{
    std::string action = action_of(request);
    int day = arguments_of(request).get_long("dia", vti::idate{}.yyyymmdd());
    Logger& log = Logger::of_thread();
    ibundle& result = reply.data();
    if (action != "READ" && action != "DELETE")
        return;
    result["dia"] = day;
    result["archivo"] = log.file_path_of(day).text();
    if (action == "READ")
        result["texto"] = without_envelope_tags(log.read_log(day));
    else
        log.delete_log(day);
}

void admin_ini(const ibundle& settings, const ibundle& request, Response& reply)
{
    std::string action = action_of(request);
    ibundle& result = reply.data();
    if (action == "READ") {
        for (const auto& [key, value] : without_secrets(settings))
            result[key] = names_connection(key) ? without_credentials(value.to_string()) : value;
        return;
    }
    if (action != "CHECK")
        return;
    ibundle& connections = result.child_bundle("conexiones");
    ibundle& log = result.child_bundle("log");
    for (const auto& [key, value] : settings) {
        if (names_connection(key)) {
            connections[core::str_upper(key)] = check_connection(core::str_trim(value.to_string()));
        } else if (core::str_upper(key).find("LOG.") != std::string::npos) {
            log["LEVEL"] = Logger::level_name_or_unknown(settings.get_long("LOG.LVL", 2));
            log["LIST"] = vti::ivarray{};
            Logger::level_list(log.child_array("LIST"));
        }
    }
}

void admin_folder(const std::string& root, const ibundle& request, Response& reply)
{
    std::string action = action_of(request);
    const ibundle& arguments = arguments_of(request);
    std::string name = core::str_lower(core::str_trim(arguments.get_string("nombre")));
    Path folder{root}, parent{folder.parent()};
    ibundle& result = reply.data();
    if (action == "READ")
        list_folders(name, folder, parent, result);
    else if (action == "CHECK")
        result = check_folder(name, folder, parent, arguments);
}

} // namespace service
