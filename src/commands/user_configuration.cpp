#include "commands/user_configuration.hpp"

#include "commands/application_access.hpp"
#include "commands/login_records.hpp"
#include "commands/users.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "service/call.hpp"
#include "service/list_query.hpp"

#include <set>

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr HttpParam login_fields[] = {
    {"usuario", "Usuario", text, required, "Email de usuario", accepts_email},
    {"resumen", "resumen", text, optional, "Resumen del usuario. El nombre completo", accepts_sql_free_128},
    {"email_recuperacion", "E-mail de Recuperación", text, optional,
     "Email  de recuperación de la cuenta de usuario", accepts_sql_free_128},
    {"telefono", "telefono de Recuperación", text, optional,
     "Telefono  de recuperación de la cuenta de usuario", accepts_sql_free_128},
    {"rol", "Rol", text, optional, "Rol de acceso del usuario", accepts_sql_free_255},
};

constexpr HttpParam concept_fields[] = {
    {"ide", "Clave primaria del usuario", integer, required, "Clave primaria del usuario", accepts_positive},
};

constexpr HttpParam origin_fields[] = {
    {"empleado_ide", "Clave primaria del empleado", integer, optional, "Clave primaria del empleado",
     accepts_empty_or_number},
    {"recurso_ide", "Clave primaria del recurso", integer, optional, "Clave primaria del recurso",
     accepts_empty_or_number},
    {"persona_contacto_ide", "Clave primaria de la persona de contacto", integer, optional,
     "Clave primaria de la persona de contacto relacionada con el usuario", accepts_empty_or_number},
    {"clientes", "Clientes", array, optional, "Clientes", accepts_array, concept_fields},
    {"proveedores", "Proveedores", array, optional, "Proveedores", accepts_array, concept_fields},
    {"autocrea_empleado", "Crea el empleado", boolean, optional,
     "Si es verdadero y no se indica una clave de primaria del empleado, creará uno nuevo con la información "
     "existente",
     accepts_boolean},
    {"autocrea_recurso", "Crea el recurso", boolean, optional,
     "Si es verdadero y no se indica una clave de primaria del recurso, creará uno nuevo con la información "
     "existente",
     accepts_boolean},
    {"autocrea_persona_contacto", "Crea la persona de contacto", boolean, optional,
     "Si es verdadero y no se indica una clave de primaria de la persona de contacto creará uno nuevo con la "
     "información existente",
     accepts_boolean},
};

constexpr HttpParam login_parameter{
    "login", "Datos del login", object, optional, "Datos del usuario en login", accepts_object, login_fields};
constexpr HttpParam origin_parameter{
    "origen",       "Datos de origen", object, optional, "Datos del usuario en origen",
    accepts_object, origin_fields};

constexpr HttpParam parameters[] = {
    login_parameter,
    origin_parameter,
};

void add_concepts(Call& call, const vti::ivarray& chosen, int type, std::string_view name,
                  std::set<int>& concepts)
{
    for (const vti::avariant& element : chosen) {
        const vti::ibundle* fields = element.get_if<vti::ibundle>();
        validate_parameters(fields ? *fields : vti::ibundle{}, concept_fields);
        int id = fields->get_long("ide");
        require_concept(call, type, id, name);
        call.require_row(Statement{"select count(*) from con where ide = ? and ", id}.add(
                             present("con", LeavingToday::present)),
                         name);
        concepts.insert(id);
    }
}

// A contact person who left keeps his record when he comes back.
int find_contact_person(Call& call, const std::string& login)
{
    return first_present(call, {"select con.ide from per inner join con on con.ide = per.ide "
                                "where lower(per.etallog) = lower(?) and con.emp = ?",
                                login, call.database().current_company()});
}

// What `put_user` reads.
vti::ibundle user_data(Call& call, const std::string& login, const std::string& name)
{
    const vti::ibundle &given = call.object(login_parameter), &origin = call.object(origin_parameter);
    vti::ibundle user{{"user", login}, {"name", name}, {"email", given.get_string("email_recuperacion")}};
    if (given.has("rol"))
        user["rol"] = given.get_string("rol");
    for (const LoginRecord* record : login_records) {
        user[record->id_name()] = origin.get_long(record->id_name());
        user[record->creation_name()] = flag_in(origin, record->creation_name());
    }
    if (origin.get_long(contact_person.id_name()) == 0)
        user[contact_person.id_name()] = find_contact_person(call, login);
    return user;
}

// The person is a contact of exactly the concepts for which he acts, and his address opens no others, such as
// those of a person who had it before. What he is to another company of the database stays.
void write_contacts(Call& call, const UserRecords& user, const std::string& login, const std::string& name,
                    const std::set<int>& concepts)
{
    std::set<int> missing = concepts;
    Statement contacts{"select concnt.ide as ide, concnt.conide as conide, concnt.peride as peride "
                       "from concnt inner join con on con.ide = concnt.conide where con.emp in (0, ?) and "
                       "(concnt.peride = ? or concnt.iuside in (",
                       call.database().current_company(), user.contact_person};
    for (const vti::avariant& row : call.query_rows(contacts.add(internet_users_of(call, login)).add("))"))) {
        const auto& contact = row.get<vti::ibundle>();
        int id = contact.get_long("ide");
        if (contact.get_long("peride") != user.contact_person)
            call.save_record("concnt", id, {{"iuside", 0}, {"etallog", ""}});
        else if (missing.erase(contact.get_long("conide")) != 0)
            call.save_record("concnt", id,
                             {{"iuside", user.internet_user}, {"etallog", login}, {"res", name}});
        else
            call.execute({"delete from concnt where ide = ?", id});
    }
    for (int conide : missing)
        call.save_record("concnt", 0,
                         {{"conide", conide},
                          {"peride", user.contact_person},
                          {"iuside", user.internet_user},
                          {"etallog", login},
                          {"res", name}});
}

void configure(Call& call)
{
    const vti::ibundle &given = call.object(login_parameter), &origin = call.object(origin_parameter);
    validate_parameters(given, login_fields);
    validate_parameters(origin, origin_fields);
    std::string login = login_in(given, "usuario");
    std::string name = core::str_trim(core::str_upper(given.get_string("resumen")));
    std::set<int> concepts; // for which the user acts
    add_concepts(call, list_in(origin, "clientes"), dictionary::type_code::customer, "cliente", concepts);
    add_concepts(call, list_in(origin, "proveedores"), dictionary::type_code::supplier, "proveedor",
                 concepts);

    UserRecords user;
    call.in_transaction([&] { user = put_user(call, user_data(call, login, name)); });
    if (user.employee != 0)
        concepts.insert(user.employee);
    call.in_transaction([&] { write_contacts(call, user, login, contact_name(name), concepts); });
    for (const vti::avariant& application : list_in(given, "aplicaciones"))
        if (const vti::ibundle* settings = application.get_if<vti::ibundle>())
            apply_application(call, user.internet_user, *settings);
}

} // namespace

const Command configure_user{
    .title = "Alta/modificación de un usuario",
    .description = "Método para registrar un usuario de internet. Asignará recurso, empleado y persona de "
                   "contacto asociada si se pasa como parámetro. Comprobrá la posible duplicidad de datos",
    .parameters = parameters,
    .execute = configure,
};

} // namespace commands
