#include "commands/internet_user_writing.hpp"

#include "commands/application_access.hpp"
#include "commands/login_records.hpp"
#include "core/text/characters.hpp"
#include "service/call.hpp"
#include "service/concept_record.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr ErrorText employee_mail_conflict_exception{
    428, 5,
    "Existe un empleado con codigo %s, que tiene configurado el mismo correo electrónico %s. El correo de "
    "acceso no puede estar en dos empleados distintos."};
constexpr ErrorText resource_mail_conflict_exception{
    428, 6,
    "Existe un recurso con codigo %s, que tiene configurado el mismo correo electrónico %s. El correo de "
    "acceso no puede estar en dos recursos distintos."};
constexpr ErrorText contact_mail_conflict_exception{
    428, 7,
    "Existe una persona de contacto con codigo %s, que tiene configurado el mismo correo electrónico %s. El "
    "correo de acceso no puede estar en dos personas de contacto distintas."};
constexpr ErrorText employee_mail_count_exception{
    428, 8,
    "Existen %d empleados con el correo %s configurado. Sólo puede existir un empleado con el mismo correo "
    "en la misma empresa"};
constexpr ErrorText resource_mail_count_exception{
    428, 9,
    "Existen %d recursos con el correo %s configurado. Sólo puede existir un recurso con el mismo correo en "
    "la misma empresa"};

constexpr ErrorText user_has_left_exception{
    428, 14, "El usuario %s está dado de baja. Hay que recuperarlo en el programa para darle acceso"};

constexpr HttpParam user_key{
    "user_key",   "Usuario", text, required, "Correo electrónico que se utiliza para identificar el usuario",
    accepts_email};

// A login belongs to one record of each kind, and a record to one internet user.
void move_login(ApiCommon& api, const LoginRecord& record, const std::string& login, int id)
{
    api.execute({core::text_printf("update %s set %s = '' where lower(%s) = lower(?) and ide <> ? and exists "
                                   "(select 1 from con where con.ide = %s.ide and con.emp in (0, ?))",
                                   record.table, record.login, record.login, record.table),
                 login, id, api.database().current_company()});
    if (id == 0)
        return;
    api.execute(
        {core::text_printf("update %s set %s = ? where ide = ?", record.table, record.login), login, id});
    api.execute({core::text_printf("update ius set %s = 0 where %s = ?", record.link, record.link), id});
}

void update_user(ApiCommon& api, int id, const std::string& login, const vti::ibundle& user)
{
    vti::ibundle stored =
        api.read_row({"select email, rol, reside, empide, peride from ius where ide = ?", id});
    if (stored.empty())
        throw record_not_found_exception("iusuario");
    database::ColumnValues values{{"usu", login},
                                  {"email", user.get_string_or("email", stored.get_string("email"))},
                                  {"rol", user.get_string("rol", stored.get_string("rol"))}};
    for (const LoginRecord* record : login_records) {
        const bool is_named = user.has(record->id_name()); // also with 0, for none
        int linked =
            is_named ? user.get_long(record->id_name()) : find_record(api, *record, login).get_long("ide");
        if (!is_named && linked == 0)
            continue;
        if (linked != stored.get_long(record->link) && linked != 0)
            require_concept(api, record->type, linked, record->name);
        move_login(api, *record, login, linked);
        values.set(record->link, linked);
    }
    api.save_record("ius", id, values);

    ConRecord record = read_concept(api, id);
    record.res = core::str_upper(user.get_string_or("resumen", record.res));
    save_concept(api, record);
}

constexpr HttpParam put_parameters[] = {
    user_key,
    {"resumen", "resumen", text, optional, "Resumen del usuario. El nombre completo", accepts_sql_free_128},
    {"email", "E-mail de Recuperación", text, optional, "Email  de recuperación de la cuenta de usuario",
     accepts_sql_free_128},
    {"rol", "Rol", text, optional, "Rol de acceso del usuario", accepts_sql_free_255},
    employee_id,
    resource_id,
    contact_person_id,
};

void put(Call& call)
{
    put_iuser(call, login_in(call, user_key), call.parameters());
}

constexpr HttpParam clean_parameters[] = {user_key};

void clean(Call& call)
{
    call.in_transaction([&] {
        if (int user = first_present(call, internet_users_of(call, login_in(call, user_key))); user != 0)
            clean_applications(call, user);
    });
}

} // namespace

int put_iuser(ApiCommon& api, const std::string& login, const vti::ibundle& user)
{
    int id = 0;
    api.in_transaction([&] {
        id = first_present(api, internet_users_of(api, login));
        if (id == 0)
            id = create_internet_user(api, user.get_string("resumen"));
        else if (has_left(api, id))
            throw user_has_left_exception(login);
        update_user(api, id, login, user);
    });
    if (const vti::ibundle* application = user.find_bundle("aplicacion"))
        apply_application(api, id, *application);
    return id;
}

std::vector<coded_exception> user_errors()
{
    constexpr std::string_view code = "<codigo>", mail = "<usuario>";
    return {
        employee_mail_conflict_exception(code, mail),
        resource_mail_conflict_exception(code, mail),
        contact_mail_conflict_exception(code, mail),
        employee_mail_count_exception(0, mail),
        resource_mail_count_exception(0, mail),
        contact_mail_conflict_exception(code, mail),
        user_has_left_exception(mail),
    };
}

const Command put_internet_user{
    .title = "Alta de IUsuario",
    .description =
        "Método para registrar un usuario de internet. Aplicará lógica para localización de recurso, "
        "empleado y persona de contacto asociada, o si se pasa como parámetro los asignará",
    .parameters = put_parameters,
    .execute = put,
    .errors = user_errors,
};

const Command clean_internet_user{
    .title = "Elimina todos los accesos de un usuario",
    .description = "Elimina todos los accesos de un usuario",
    .parameters = clean_parameters,
    .execute = clean,
};

} // namespace commands
