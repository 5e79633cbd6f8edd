#include "commands/preferences.hpp"

#include "commands/login_records.hpp"
#include "service/call.hpp"
#include "service/preferences.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr std::string_view application_description =
    "Código de la aplicación para la que se quieren eliminar las preferencias";
constexpr std::string_view email_description = "Email de usuario sobre el que se leerán las preferencias";

constexpr HttpParam application{"codigo_aplicacion",     "Código Aplicación",   text, required,
                                application_description, accepts_sql_free_1_128};

constexpr HttpParam read_email{"email",  "Correo de usuario", text,
                               required, email_description,   accepts_email};
constexpr HttpParam read_application{
    "codigo_aplicacion", "Codigo ", text, required, application_description, accepts_sql_free_1_128};

constexpr HttpParam read_parameters[] = {
    read_application,
    read_email,
};

void read(Call& call)
{
    call.reply().data() = read_session_config(call, call.text(read_application), login_in(call, read_email));
}

constexpr HttpParam preferences{"preferencias", "Preferencias",         object,
                                required,       "Preferencias a fijar", accepts_object};

constexpr HttpParam set_parameters[] = {
    application,
    preferences,
};

void set(Call& call)
{
    write_preferences(call, call.text(application), call.object(preferences));
}

constexpr HttpParam cleaned_email{"email",  "Correo de usuario", text,
                                  optional, email_description,   accepts_email};

constexpr HttpParam clean_parameters[] = {
    application,
    cleaned_email,
};

// Of one user, or of all.
void clean(Call& call)
{
    Statement rows{"delete from wsses where tip in (401, 402) and app = ?", call.text(application)};
    if (std::string user = login_in(call, cleaned_email); !user.empty())
        rows.add(" and lower(usu) = lower(?)", user);
    call.execute(rows);
}

} // namespace

const Command read_preferences{
    .title = "Recupera las preferencias de un usuario para una aplicación",
    .description = "Recupera las preferencias de un usuario para una aplicación",
    .parameters = read_parameters,
    .execute = read,
};

const Command set_preferences{
    .title = "Fija las preferencias por defecto para una aplicación",
    .description = "Fija las preferencias por defecto para una aplicación",
    .parameters = set_parameters,
    .execute = set,
    .configuration = "Variable DB.DATA en el archivo * .ini",
};

const Command clean_preferences{
    .title = "Restaura las preferencias de un usuario para una aplicación",
    .description = "Restaura las preferencias de un usuario para una aplicación",
    .parameters = clean_parameters,
    .execute = clean,
};

} // namespace commands
