#include "commands/preferences.hpp"

#include "service/cab_record.hpp"
#include "service/call.hpp"
#include "service/transaction.hpp"
#include "variant/json_format.hpp"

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

constexpr HttpParam read_parameters[] = {
    {"codigo_aplicacion", "Codigo ", text, required, application_description, accepts_sql_free_1_128},
    {"email", "Correo de usuario", text, required, email_description, accepts_email},
};

void read(Call& call)
{
    std::string document =
        call.query_string({"select config from wsses where app = ? and usu = ? and tip = 401",
                           call.text("codigo_aplicacion"), call.text("email")});
    if (vti::JsonFormat{}.read(document, call.reply().data()) != 0)
        throw property_invalid_exception("config");
}

constexpr HttpParam set_parameters[] = {
    application,
    {"preferencias", "Preferencias", object, required, "Preferencias a fijar", accepts_object},
};

// One document holds the defaults of every application.
void set(Call& call)
{
    in_transaction(call, [&] {
        int company = call.database().current_company();
        CabRecord record = read_cab(call, company, "ital_pref");
        vti::ibundle document = record.read_json();
        document[call.text("codigo_aplicacion")] = call.object("preferencias");
        record.write_json(document);
        record.emp = company;
        record.cod = "ital_pref";
        save_cab(call, record);
    });
}

constexpr HttpParam clean_parameters[] = {
    application,
    {"email", "Correo de usuario", text, optional, email_description, accepts_email},
};

// Of one user, or of all.
void clean(Call& call)
{
    Statement rows{"delete from wsses where tip in (401, 402) and app = ?", call.text("codigo_aplicacion")};
    if (std::string user = call.text("email"); !user.empty())
        rows.add(" and usu = ?", user);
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
