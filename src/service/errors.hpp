#pragma once

#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "variant/coded_exception.hpp"

#include <array>
#include <string_view>

namespace service {

using vti::coded_exception;

// An error that clients see: its category, its number in it and its text. Called with the text's
// values it makes the exception to throw:
//     throw record_not_found_exception("concepto");
struct ErrorText {
    int category;
    int number;
    std::string_view text;

    template <typename... Values>
    coded_exception operator()(const Values&... values) const
    {
        const std::array<core::PrintfArgument, sizeof...(values)> arguments{values...};
        return {category, number, core::translate_vprintf(text, arguments)};
    }
    int code() const { return category * 1000 + number; }
};

// The service itself
inline constexpr ErrorText dll_exception{0, 3, "Excepcion en DLL"};
inline constexpr ErrorText method_not_implemented_exception{
    0, 4, " Metodo sin implementar. Actualice su servicio web."};
inline constexpr ErrorText no_connection_text_exception{0, 11, "La cadena de conexión está vacía"};
inline constexpr ErrorText empty_argument_exception{0, 11, "%s"};
inline constexpr ErrorText settings_missing_exception{200, 10,
                                                      "No se ha encontrado el archivo de configuración %s"};
inline constexpr ErrorText start_exception{400, 1, "Error al iniciar Servidor"};
inline constexpr ErrorText connection_variable_exception{
    408, 3,
    "Error de configuración servidor.\\n No está configurado el valor de la variable %s de conexión en el "
    "archivo INI"};
inline constexpr ErrorText company_number_exception{
    0, 3, "Lo que sigue a \"|\" en la variable %s no es el número de una empresa"};
inline constexpr ErrorText no_action_exception{432, 1, "No se ha definido la acción"};

// Connections and credentials
inline constexpr ErrorText no_connection_exception{204, 1, "No se ha podido conectar con la base de datos"};
inline constexpr ErrorText unknown_database_exception{204, 4, "Base de datos desconocida"};
inline constexpr ErrorText token_corrupt_exception{206, 2,
                                                   "Error de Autorización.\n Token de acceso corrupto"};
inline constexpr ErrorText token_expired_exception{206, 3,
                                                   "Error de Autorización.\n Token de acceso caducado"};
inline constexpr ErrorText closed_database_exception{
    408, 2,
    "Error de servidor.\n La base de datos está cerrada o no ha sido posible abrirla\n Por favor, contacte "
    "con el "
    "administrador de su sistema"};
inline constexpr ErrorText not_authorized_exception{
    408, 4, "Error de seguridad.\n No está autorizado para utilizar el servicio"};

// Parameters
inline constexpr ErrorText property_missing_exception{204, 16, "No se ha definido la propiedad: %s"};
inline constexpr ErrorText property_incorrect_exception{204, 18, "Propiedad incorrecta: %s"};
inline constexpr ErrorText property_not_defined_exception{410, 1, "No se ha definido la propiedad %s"};
inline constexpr ErrorText property_invalid_exception{
    410, 2, "Los datos introducidos para la propiedad %s, no son correctos. Revise la documentación"};

// Records
inline constexpr ErrorText record_not_found_exception{410, 4, "No se ha localizado el registro %s"};
inline constexpr ErrorText file_too_large_exception{
    410, 5, "El archivo binario supera el tamaño de 2Gb, utilice ficheros más pequeños"};
inline constexpr ErrorText sql_corrupt_exception{410, 9, "SQL corrupta: %s"};
inline constexpr ErrorText no_series_exception{600, 2, "No se ha podido concluir con una serie válida de "};
inline constexpr ErrorText no_concept_type_exception{600, 6, "No se ha definido el tipo de concepto"};
inline constexpr ErrorText already_exists_exception{600, 12, "Ya existe %s"};

} // namespace service
