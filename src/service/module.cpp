#include "service/module.hpp"

#include "dictionary/attempts.hpp"
#include "service/call.hpp"
#include "service/credentials.hpp"
#include "service/folders.hpp"
#include "service/information.hpp"
#include "service/parsed_request.hpp"
#include "service/secrets.hpp"
#include "service/settings.hpp"
#include "variant/json_format.hpp"
#include "variant/key_value_format.hpp"
#include "variant/logger.hpp"

namespace service {

namespace {

constexpr int default_log_level = 2;

std::string json_without_secrets(const vti::ibundle& document)
{
    return vti::JsonFormat{}.write(without_secrets(document));
}

void log_request(const Request& request, const ParsedRequest& parsed, const vti::ibundle& session)
{
    vti::Logger& log = vti::Logger::of_thread();
    if (!log.writes(vti::LogLevel::request))
        return;
    log.request(core::text_printf(
        "{\"SESION_IN:\"%s,\n\"COMANDO:\"%s,\n\"HEAD:\"%s,\n\"BODY:\"%s,\n\"TEMPORAL:\"%s,\n\"PATH:\"%s}",
        json_without_secrets(session), request.command, json_without_secrets(parsed.head),
        json_without_secrets(parsed.parameters), request.temporary_folder, request.path));
}

// Whoever guesses keys is found by this line. A proxy tells who called it.
void log_refusal(std::string_view command, const vti::ibundle& head, const CompanyDatabase& database)
{
    std::string address = head.get_string("REMOTE_ADDR");
    if (std::string client = head.get_string("X-Forwarded-For"); !client.empty())
        address += " (" + client + ")";
    std::string company = database.descriptor_text(database::DescriptorUser::hidden);
    if (int number = database.current_company(); number != 0)
        company += core::text_printf("|%d", number);
    vti::Logger::of_thread().failure(
        core::text_printf("Acceso rechazado a %s desde %s, empresa %s", command, address, company));
}

int let_in(const CommandEntry& entry, const Access& access, CompanyDatabase& database)
try {
    return authorize(entry.credentials, access, database);
} catch (const coded_exception&) {
    log_refusal(entry.name, access.head, database);
    throw;
}

// The frame around every command: connect, check, run. What goes wrong is thrown.
void run(const CommandEntry& entry, const Access& access, CompanyDatabase& database, Response& reply)
{
    const Command& command = entry.command;
    int company = let_in(entry, access, database);
    vti::Logger::of_thread().debug("Base de datos conectada");
    reply.set_version(command.version);
    if (command.data == ReplyData::object)
        reply.data();
    else if (command.data == ReplyData::array)
        reply.data_array();
    validate_parameters(access.parameters, command.parameters);
    Call call{database, company, access.parameters, command.parameters, reply};
    command.execute(call);
}

// What goes wrong is the reply, unless the command has to begin again.
enum class Outcome { answered, undone };

Outcome answer(const CommandEntry& entry, const Access& access, Response& reply)
{
    vti::Logger& log = vti::Logger::of_thread();
    CompanyDatabase database;
    try {
        run(entry, access, database, reply);
    } catch (const coded_exception& error) {
        log.log_exception(error);
        reply.set_error(error);
        return dictionary::was_undone(database) ? Outcome::undone : Outcome::answered;
    } catch (const std::exception& error) {
        log.log_exception(error);
        reply.set_error(dll_exception());
    }
    return Outcome::answered;
}

void dispatch(Commands commands, std::string_view name, const Access& access, Response& reply)
{
    reply.set_command(name);
    const CommandEntry* entry = find_command(commands, name);
    if (!entry) {
        reply.set_error(method_not_implemented_exception());
        return;
    }
    const Response empty = reply;
    for (dictionary::Attempts attempts;
         answer(*entry, access, reply) == Outcome::undone && attempts.wait_for_next();)
        reply = empty;
    reply.set_headers();
}

// Names reach the head lines of the reply.
bool is_plain_name(std::string_view name)
{
    return std::all_of(name.begin(), name.end(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

} // namespace

const CommandEntry* find_command(Commands commands, std::string_view name)
{
    for (const CommandEntry& entry : commands)
        if (database::same_name(entry.name, name))
            return &entry;
    return nullptr;
}

bool Module::accept(const Request& request) const
{
    if (vti::Path{request.path}.exists())
        set_up_logging(request.path, default_log_level, application);
    return request.command == "app" && application_of(request) == application;
}

std::optional<std::string> Module::execute(const Request& request) const
{
    // First of all the log: a body that cannot be read is to leave a line in it.
    std::shared_ptr<const vti::ibundle> settings = read_settings(request.path, name);
    if (settings)
        set_up_logging(request.path, settings->get_long("LOG.LVL", default_log_level), application);
    std::optional<ParsedRequest> parsed = parse_request(request, application);
    if (!parsed)
        return std::nullopt;
    Response reply;
    reply.set_version_code(1);
    reply.set_version_name(version);
    if (!settings) {
        reply.set_error(settings_missing_exception(std::string{name} + ".ini"));
        return reply.envelope();
    }
    delete_old_files(request.path);

    vti::ibundle session;
    vti::QueryFormat{}.read(request.session, session);
    log_request(request, *parsed, session);
    {
        DatabaseTurn turn; // others wait for it
        Access access{parsed->head, parsed->parameters, *settings, session.get_long("public") == 1, turn};
        dispatch(commands, is_plain_name(parsed->command) ? parsed->command : "", access, reply);
    }

    vti::Logger& log = vti::Logger::of_thread();
    log.debug("Comando ejecutado");
    if (log.writes(vti::LogLevel::response))
        log.response(json_without_secrets(reply.document()));
    return reply.envelope();
}

std::string Module::info(const Request& request) const
{
    Response reply{Response::ErrorTexts::plain};
    vti::ibundle body;
    if (is_of_modest_size(request.body))
        vti::JsonFormat{}.read(request.body, body);
    std::string topic = body.get_string("comando");
    try {
        if (topic == "log") {
            set_up_logging(request.path, static_cast<int>(vti::LogLevel::verbose), request.log_name);
            admin_log(body, reply);
        } else if (topic == "ini") {
            auto settings = read_settings(request.path, name);
            admin_ini(settings ? *settings : vti::ibundle{}, body, reply);
        } else if (topic == "folder" || topic == "xjs") {
            admin_folder(request.path, body, reply);
        } else {
            describe_interface(commands, topic, reply);
        }
    } catch (const coded_exception& error) {
        reply.set_error(error);
    } catch (const std::exception&) {
        reply.set_error(dll_exception());
    }
    return reply.envelope();
}

} // namespace service
