#include "commands/service_settings.hpp"

#include "core/text/characters.hpp"
#include "service/cab_record.hpp"
#include "service/call.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr ErrorText inactive_company_exception{406, 3,
                                               "Error de servidor.\n Su empresa está desactivada, contacte "
                                               "con el administrador de su sistema para que actualice "
                                               "el web service"};

constexpr HttpParam application{"app",
                                "Codigo de aplicación",
                                text,
                                optional,
                                "Código de aplicación de la que se quiere obtener los parámetros",
                                accepts_nonempty_text};

constexpr std::string_view settings_code = "sw_wso_par";

void require_stored(const CabRecord& record,
                    const coded_exception& missing = record_not_found_exception("wso_param"))
{
    if (record.ide == 0)
        throw missing;
}

constexpr HttpParam read_parameters[] = {application};

void read(Call& call)
{
    CabRecord record = read_cab(call, call.company(), settings_code);
    require_stored(record);
    vti::ibundle document = record.read_json();
    std::string name = core::str_lower(call.text(application));
    vti::ibundle& data = call.reply().data();
    if (name.empty())
        data = std::move(document);
    else if (const vti::ibundle* settings = document.find_bundle(name); settings && !settings->empty())
        data[name] = *settings;
}

// What is stored stays; only what it lacks is added.
CabRecord add_to_settings(Call& call, const vti::ibundle& additions)
{
    return change_cab_document(call, call.company(), settings_code, [&](CabRecord& record) {
        require_stored(record);
        record.merge_json(additions);
    });
}

constexpr HttpParam more_settings{"wso_settings",
                                  "configuración de web service",
                                  object,
                                  optional,
                                  "Plantilla para la configuración del web service",
                                  accepts_object};

constexpr HttpParam put_parameters[] = {
    {"apikey", "apiKey", text, required, "ApiKey de la empresa que se quiere activar", accepts_nonempty_text},
    more_settings,
};

void put(Call& call)
{
    add_to_settings(call, call.object(more_settings));
}

constexpr HttpParam added_settings{"wso",    "configuración de web service",   object,
                                   required, "Configuraicón del servicio web", accepts_object};

constexpr HttpParam add_parameters[] = {
    added_settings,
};

void add(Call& call)
{
    call.reply().data() = add_to_settings(call, call.object(added_settings)).read_json();
}

constexpr HttpParam new_settings{"wso",
                                 "configuración de web service",
                                 object,
                                 optional,
                                 "Plantilla para la configuración del web service",
                                 accepts_object};

constexpr HttpParam override_parameters[] = {
    new_settings,
    application,
};

// Without an application the whole document is replaced, also one that cannot be read any more.
void override_settings(Call& call)
{
    std::string name = call.text(application);
    vti::ibundle document;
    change_cab_document(call, call.company(), settings_code, [&](CabRecord& record) {
        require_stored(record, inactive_company_exception());
        document = name.empty() ? call.object(new_settings) : record.read_json();
        if (!name.empty())
            document[name] = call.object(new_settings);
        record.write_json(document);
    });
    call.reply().data() = std::move(document);
}

constexpr std::string_view addition_title = "Actualización de los parámetros del servicio web";
constexpr std::string_view addition_description =
    "Añade los nuevos campos de parámetrización del servicio web, manteniendo los valores preexistentes";

} // namespace

const Command read_service_settings{
    .title = "Lectura de parámetros",
    .description =
        "Lectura de parámetros del servicio web. Se permite la posibilidad de escojer una aplicación",
    .parameters = read_parameters,
    .execute = read,
};

const Command put_service_settings{
    .title = addition_title,
    .description = addition_description,
    .parameters = put_parameters,
    .execute = put,
};

const Command add_service_settings{
    .title = addition_title,
    .description = addition_description,
    .parameters = add_parameters,
    .execute = add,
};

const Command override_service_settings{
    .title = "Sobreescritura de parámetros del servicio web",
    .description = "Sobreescribe todos aquellos parámetros que se indiquen en la petición",
    .parameters = override_parameters,
    .execute = override_settings,
};

} // namespace commands
