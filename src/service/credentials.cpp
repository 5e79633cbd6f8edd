/*
 * Decides whether a request may use a company database, and connects that database on the way.
 * authorize chooses a path by the kind of credentials; the paths with a key share check_key, which
 * connects, looks up the key's company and makes it the current one. connect takes the descriptor
 * from the settings, waits for a turn at the database and only then opens it. Refusals travel as
 * coded exceptions. The table of key parameters serves both the checks and the interface
 * description.
 */
#include "service/credentials.hpp"

#include "core/error_record.hpp"
#include "service/api_common.hpp"
#include "service/company_keys.hpp"
#include "service/company_opening.hpp"
#include "service/cryptography.hpp"
#include "service/secrets.hpp"
#include "service/settings.hpp"
#include "variant/logger.hpp"

#include <map>
#include <optional>

namespace service {

namespace {

using enum ParameterType;
using enum Presence;

constexpr std::string_view connection_variable = "DB.DATA";

constexpr HttpParam connection_parameters[] = {
    {"clientUUID", "UUID del cliente", text, optional, "Método opcional para conectar la base de datos",
     accepts_any},
    {"subdominio", "Subdominio", text, optional, "Método opcional para conectar la base de datos",
     accepts_any},
};

// The encrypted key follows the plain one: whoever needs both takes both.
constexpr HttpParam key_parameters[] = {
    {"apiKey", "apiKey", text, required, "ApiKey de la empresa que se quiere activar", accepts_nonempty_text},
    {"rsa_apikey", "ApiKey cifrada", text, required, "Clave apikey cifrada con RSA", accepts_nonempty_text},
};

// Relies on the order of key_parameters: none takes nothing, encrypted_key takes both entries, and
// the other kinds take just the first, apiKey.
Parameters parameters_of(Credentials credentials)
{
    Parameters keys{key_parameters};
    return credentials == Credentials::none            ? keys.first(0)
           : credentials == Credentials::encrypted_key ? keys
                                                       : keys.first(1);
}

// To take a descriptor apart costs more than a query, and only settings name databases.
const std::string& connection_text(const std::string& descriptor)
{
    // One map for each thread, so no lock is needed. A new entry is empty, which tells that its
    // text must still be built; if building throws, it stays empty and the next call tries again.
    // The reference returned stays valid because a std::map does not move its elements.
    thread_local std::map<std::string, std::string> texts;
    std::string& text = texts[descriptor];
    if (text.empty())
        text = build_connection_string(database::parse_connection_descriptor(descriptor));
    return text;
}

// Answers the company that the settings name.
int connect(const Access& access, CompanyDatabase& database)
{
    vti::Logger& log = vti::Logger::of_thread();
    CompanyConnection connection = find_connection(access.settings, access.parameters, connection_variable);
    if (log.writes(vti::LogLevel::verbose))
        log.verbose("CONECTAR A: " + without_credentials(connection.descriptor));
    // Cleared first, so that the message logged after a failure belongs to this attempt and not to
    // an earlier one.
    core::last_error() = {};
    const std::string& text = connection_text(connection.descriptor);
    // The turn comes before the opening, so that a request that is still waiting holds no
    // connection.
    access.turn.wait_at(text);
    if (!open_company(database, text)) {
        // The cause goes to the log; the caller gets only the general exception.
        log.log_exception(vti::core_exception(core::last_error().message));
        throw no_connection_exception();
    }
    check(database.set_current_company(connection.company));
    return connection.company;
}

// What a key is worth: its company, or the reason why it lets nobody in.
struct KeyCheck {
    int company = 0;
    std::optional<coded_exception> refusal;
};

// Hands a refused key back instead of throwing, so that authorize_key_or_token can still try the
// token. After an unknown key the database stays open, with the company from the settings as the
// current one.
KeyCheck check_key(const Access& access, CompanyDatabase& database)
{
    if (auto fault = find_fault(access.parameters, parameters_of(Credentials::key)))
        return {.refusal = fault};
    try {
        connect(access, database);
    } catch (const coded_exception& error) {
        vti::Logger::of_thread().log_exception(error);
        // Whatever coded exception connect threw, the refusal carries this one code, by which
        // authorize_key_or_token recognises that no database was reached.
        return {.refusal = no_connection_exception()};
    }
    ApiCommon api{database};
    int company = company_of_key(api, access.parameters.get_string("apiKey"));
    if (company < 1)
        return {.refusal = not_authorized_exception()};
    // The key outranks the settings: if these name company 1 and the key belongs to company 3, the
    // request goes on in company 3.
    if (int current = database.current_company(); current != company) {
        if (vti::Logger& log = vti::Logger::of_thread(); log.writes(vti::LogLevel::info))
            log.info(core::text_printf("Cambio de empresa por host de %d a %d", current, company));
        check(database.set_current_company(company));
    }
    return {company, {}};
}

int authorize_key(const Access& access, CompanyDatabase& database)
{
    KeyCheck key = check_key(access, database);
    if (key.refusal)
        throw *key.refusal;
    return key.company;
}

// An access token lets a login service in, but only until the first company is active.
int authorize_key_or_token(const Access& access, CompanyDatabase& database)
{
    KeyCheck key = check_key(access, database);
    if (!key.refusal)
        return key.company;
    // Without a connection a valid token would not help either, so it is not even looked at.
    if (key.refusal->has_code(no_connection_exception.code()))
        throw *key.refusal;
    check_access_token(access.parameters.get_string("dtoken"), access.settings.get_string("TOKEN.KEY"));
    // A missing apiKey is refused before check_key connects, an unknown one afterwards. Only the
    // first case still needs a connection here.
    if (!database.is_open())
        connect(access, database);
    // The count spans all companies: a single row with a filled dat closes the way in by token,
    // and the refusal of the key is thrown after all.
    int active = ApiCommon{database}.query_long(
        "select count(*) from cab where cod like 'sw_wso_par' and dat is not null and dat <> ''");
    if (active > 0)
        throw *key.refusal;
    // No key has named a company, so it is still the one from the settings.
    return database.current_company();
}

int authorize_encrypted_key(const Access& access, CompanyDatabase& database)
{
    try {
        int company = authorize_key(access, database);
        // authorize_key has asked for apiKey alone; this also demands rsa_apikey.
        validate_parameters(access.parameters, parameters_of(Credentials::encrypted_key));
        // The pair belongs to a company, so it can be read only after the plain key has told which
        // one.
        std::string stored = ApiCommon{database}.query_string(
            {"select datbin from cab where cod = 'sw_auth_keys' and emp = ?", company});
        if (is_encrypted_key(stored, access.parameters.get_string("rsa_apikey"),
                             access.parameters.get_string("apiKey")))
            return company;
    } catch (const coded_exception& error) {
        vti::Logger::of_thread().log_exception(error);
    }
    throw not_authorized_exception(); // whatever the reason was, a stranger learns no more
}

struct Description {
    std::string_view name;
    std::string_view configuration;
    std::string_view text;
};

// describe_credentials uses the numeric value of Credentials as the index, so the entries must
// stay in the order of that enumeration, and a new kind needs an entry here.
constexpr Description descriptions[] = {
    {"Conector sin acreditación", "Sin definir",
     "Se conecta la base de datos sin acreditación de la petición"},
    {"conector por apikey", "Se activa desde el servidor de Quorvane",
     "acredita la petición utilizando el apikey de la empresa"},
    {"Conector por Apikey post-activación", "No requiere configuración adicional",
     "La petición comprueba si existe alguna empresa activada. Si existe activada alguna empresa utiliza la "
     "acreditación por apikey, si no permite la resolución de la petición"},
    {"Conector por Apikey cifrada post-activación", "Necesita que la empresa haya sido activada previamente",
     "La petición descifrará el apikey con la firma del cliente"},
};

} // namespace

int authorize(Credentials credentials, const Access& access, CompanyDatabase& database)
{
    switch (credentials) {
    case Credentials::key:
        return authorize_key(access, database);
    case Credentials::key_or_token:
        return authorize_key_or_token(access, database);
    case Credentials::encrypted_key:
        return authorize_encrypted_key(access, database);
    case Credentials::none:
        break;
    }
    // Tested before connecting, so that a refused request neither takes a turn nor opens a
    // database.
    if (access.from_public_address)
        throw not_authorized_exception();
    return connect(access, database);
}

vti::ibundle describe_credentials(Credentials credentials, Detail detail)
{
    const Description& description = descriptions[static_cast<int>(credentials)];
    vti::ibundle result{{"resumen", description.name},
                        {"configuracion", description.configuration},
                        {"descripcion", description.text}};
    if (detail == Detail::brief)
        return result;

    vti::ivarray parameters = describe_parameters(connection_parameters);
    for (vti::avariant& parameter : describe_parameters(parameters_of(credentials)))
        parameters.add(std::move(parameter));
    result["parametros"] = std::move(parameters);

    vti::ivarray& errors = result.child_array("excepciones");
    // The arguments are sample values: the exceptions are described here, not thrown.
    for (const coded_exception& error : {
             dll_exception(),
             vti::core_exception({}),
             no_connection_exception(),
             connection_variable_exception("X"),
             no_connection_text_exception(),
             property_not_defined_exception("Nombre del parámetro o propiedad"),
             vti::unhandled_exception("excepcion sin capturar"),
         })
        errors.add(describe_error(error));
    if (credentials != Credentials::none)
        errors.add(describe_error(closed_database_exception()));
    errors.add(describe_error(no_connection_exception()));
    return result;
}

} // namespace service
