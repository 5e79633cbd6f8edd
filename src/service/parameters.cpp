#include "service/parameters.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "variant/logger.hpp"

#include <algorithm>

namespace service {

namespace {

constexpr std::string_view type_name(ParameterType type)
{
    constexpr std::string_view names[] = {"TEXTO",    "ENTERO",  "ENTERO POSITIVO", "DECIMAL",
                                          "BOOLEANO", "OBJETO",  "ARRAY",           "FECHA",
                                          "HORA",     "BINARIO", "VARIANT",         "NULO"};
    return names[static_cast<int>(type)];
}

std::string_view title(const HttpParam& parameter)
{
    return parameter.title.empty() ? parameter.name : parameter.title;
}

} // namespace

std::optional<coded_exception> find_fault(const vti::ibundle& request, Parameters declared)
{
    std::optional<coded_exception> failure;
    for (const HttpParam& parameter : declared) {
        const vti::avariant* value = request.find(parameter.name, '.');
        if (value && !parameter.validator.accepts(*value)) {
            vti::Logger::of_thread().failure("Propiedad incorrecta " + std::string{parameter.name});
            failure = property_incorrect_exception(title(parameter));
        } else if (!value && parameter.presence == Presence::required) {
            vti::Logger::of_thread().failure("Propiedad requerida,  no indicada " +
                                             std::string{parameter.name});
            failure = property_missing_exception(title(parameter));
        }
    }
    return failure;
}

void validate_parameters(const vti::ibundle& request, Parameters declared)
{
    if (auto fault = find_fault(request, declared))
        throw *fault;
}

bool is_left_empty(const vti::avariant& value)
{
    return value.is_empty_text() && std::ranges::all_of(value.attributes(), [](const auto& attribute) {
               return core::is_one_of(attribute.first, "nil", "type");
           });
}

vti::ivarray list_in(const vti::ibundle& parameters, std::string_view name)
{
    const vti::avariant* value = parameters.find(name);
    return !value || is_left_empty(*value) ? vti::ivarray{} : parameters.get_array(name);
}

bool flag_in(const vti::ibundle& parameters, std::string_view name, bool missing)
{
    const vti::avariant* value = parameters.find(name);
    if (!value || !accepts_boolean.accepts(*value))
        return parameters.get_bool(name, missing);
    return core::is_one_of(core::str_lower(value->to_string()), "true", "1");
}

vti::ivarray describe_parameters(Parameters declared)
{
    vti::ivarray descriptions;
    for (const HttpParam& parameter : declared) {
        vti::ibundle& description = descriptions.add_bundle();
        description["nombre"] = parameter.name;
        description["titulo"] = title(parameter);
        description["descripcion"] = parameter.description;
        description["requerido"] = parameter.presence == Presence::required;
        description["tipo"] = type_name(parameter.type);
        description["permitido"] = parameter.validator.description;
        if (!parameter.members.empty())
            description[parameter.name] = describe_parameters(parameter.members);
    }
    return descriptions;
}

vti::ibundle describe_error(const coded_exception& error)
{
    return {{"code", error.code()}, {"text", error.message()}};
}

using enum ParameterType;
using enum Presence;

const HttpParam order_parameters[2] = {
    {"nombre", "Nombre del campo", text, optional, "Nombre del campo por el que se quiere order",
     accepts_sql_free_nonempty},
    {"tipo", "Tipo de orden", text, optional, "(A) para ascendente y (D) para descendente", accepts_one_char},
};

const HttpParam user_node_parameters[8] = {
    {"user", "Correo electrónico", text, required, "Correo electrónico para hacer de usuario", accepts_email},
    {"name", "Nombre de usuario", text, required, "Nombre del usuario", accepts_sql_free_nonempty},
    {"email", "Email de recuperación", text, optional, "Email de recuperación", accepts_empty_or_email},
    {"licence", "Licencias", text, optional, "Licencias consumidas", accepts_any},
    {"persona_contacto_ide", "Clave primaria persona de contacto", integer, optional,
     "Clave primaria de la persona de contacto asociada al usuario", accepts_non_negative},
    {"empleado_ide", "Clave primaria empleado", integer, optional,
     "Clave primaria del empleado asociado al usuario", accepts_non_negative},
    {"recurso_ide", "Clave primaria recurso", integer, optional,
     "Clave primaria del recurso asociado al usuario", accepts_non_negative},
    {"config", "Configuración", object, optional, "Nodo de configuración del usuario en la aplicación",
     accepts_object},
};

} // namespace service
