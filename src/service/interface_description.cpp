#include "service/credentials.hpp"
#include "service/information.hpp"

namespace service {

namespace {

constexpr std::string_view reply_note =
    "El campo code de la respuesta indicará si se ha resuelto satisfactoriamente la petición. Si el código "
    "es "
    "negativo indicará una advertencia en la ejecución. Si el código es positivo indicará un error en el "
    "ejecución. "
    "La descripción de la advertencia o el error se indicará en el campo text";

vti::ivarray describe_errors(const Command& command)
{
    vti::ivarray descriptions;
    if (command.errors)
        for (const coded_exception& error : command.errors())
            descriptions.add(describe_error(error));
    for (const coded_exception& error : {
             dll_exception(),
             vti::core_exception({}),
             no_connection_text_exception(),
             property_not_defined_exception("Nombre del parámetro o propiedad"),
             property_incorrect_exception("Nombre del parámetro o propiedad"),
             vti::unhandled_exception("excepcion sin capturar"),
         })
        descriptions.add(describe_error(error));
    return descriptions;
}

vti::ibundle describe_command(const Command& command, Detail detail)
{
    vti::ibundle result{
        {"resumen", command.title},
        {"configuracion", command.configuration},
        {"descripcion", "Método ejecutado en el servicio cliente." + std::string{command.description}},
        {"variable", "DB.DATA"},
        {"version", command.version},
    };
    if (detail == Detail::brief)
        return result;
    result["parametros"] = describe_parameters(command.parameters);
    result["excepciones"] = describe_errors(command);
    result["respuesta"] =
        vti::ibundle{{"descripcion", reply_note}, {"parametros", describe_parameters(command.reply)}};
    return result;
}

vti::ibundle describe_entry(const CommandEntry& entry, Detail detail)
{
    return {{"comando", describe_command(entry.command, detail)},
            {"conector", describe_credentials(entry.credentials, detail)}};
}

} // namespace

void describe_interface(Commands commands, std::string_view command, Response& reply)
{
    if (!command.empty()) {
        const CommandEntry* entry = find_command(commands, command);
        if (!entry)
            throw method_not_implemented_exception();
        reply.data()[command] = describe_entry(*entry, Detail::full);
        return;
    }
    constexpr std::string_view agreement = "Acuerdo de interface";
    vti::ivarray& list = reply.data_array();
    list.add_bundle()["app_info"] =
        vti::ibundle{{"cabecera", agreement}, {"objetivo", agreement}, {"titulo", agreement}};
    vti::ibundle by_name;
    for (const CommandEntry& entry : commands)
        by_name[entry.name] = describe_entry(entry, Detail::brief);
    for (const auto& [name, description] : by_name)
        list.add_bundle()[name] = description;
}

} // namespace service
