#include "commands/users.hpp"

#include "commands/internet_user_writing.hpp"
#include "commands/login_records.hpp"
#include "core/text/characters.hpp"
#include "service/call.hpp"
#include "service/concept_record.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

int create_record(ApiCommon& api, const LoginRecord& record, const std::string& name)
{
    ConRecord created{.tip = record.type, .res = name};
    if (api.query_long({"select count(*) from sercon where tip = ? and emp in (0, ?)", record.type,
                        api.database().current_company()}) == 0)
        created.serie = record.series;
    created.ide = save_concept(api, created);
    constexpr int labour = 1;
    if (&record == &resource)
        api.save_record("res", created.ide, {{"cla", labour}});
    return created.ide;
}

// The record that the user names, else the one with one of his logins, else a new one if he may have it.
int record_of_user(ApiCommon& api, const LoginRecord& record, const std::vector<std::string>& logins,
                   const vti::ibundle& user)
{
    if (int id = user.get_long(record.id_name()); id != 0)
        return id;
    for (const std::string& login : logins)
        if (int id = find_record(api, record, login).get_long("ide"); id != 0)
            return id;
    bool may_have = &record == &contact_person || flag_in(user, record.creation_name());
    return may_have ? create_record(api, record, user.get_string("resumen")) : 0;
}

// Who has left gets none.
void grant_access(ApiCommon& api, const LoginRecord& record, int id, const database::ColumnValues& access)
{
    if (api.query_long(active_records(api, record).add(" and con.ide = ?", id)) != 0)
        api.save_record(record.table, id, access);
}

void grant_access(ApiCommon& api, const UserRecords& records, const std::string& login)
{
    grant_access(api, resource, records.resource, {{"etalact", 1}, {"sincro", 1}});
    database::ColumnValues access{
        {"etalact", 1}, {"etalactdnet", 1}, {"etallogdnet", login}, {"osblog", login}};
    if (records.resource != 0)
        access.set("reside", records.resource);
    grant_access(api, employee, records.employee, access);
}

// The contact person of an employee is the employee himself. Others among his contacts, such as his family,
// stay; with a new address he is another person of the same name.
void write_contact(ApiCommon& api, const UserRecords& records, const std::string& name)
{
    const std::string shown = contact_name(name);
    int contact = 0;
    api.each_row({"select ide, peride, res from concnt where conide = ? "
                  "order by case when peride = ? then 0 else 1 end, ide",
                  records.employee, records.contact_person},
                 [&](const RowReader& row) {
                     if (row.value(1).to_long() == records.contact_person ||
                         core::str_upper(row.value(2).to_string()) == core::str_upper(shown))
                         contact = row.value(0).to_long();
                     return contact == 0;
                 });
    api.save_record("concnt", contact,
                    {{"conide", records.employee}, {"peride", records.contact_person}, {"res", shown}});
}

constexpr HttpParam user_parameter{
    "usuario",      "Usuario",           object, required, "Nodo con los datos del usuario",
    accepts_object, user_node_parameters};

constexpr HttpParam parameters[] = {user_parameter};

void put(Call& call)
{
    put_user(call, call.object(user_parameter));
}

} // namespace

UserRecords put_user(ApiCommon& api, vti::ibundle user)
{
    validate_parameters(user, user_node_parameters);
    std::string login = login_in(user, "user"), name = user.get_string_or("resumen", user.get_string("name"));
    user["resumen"] = name;

    for (const LoginRecord* record : login_records)
        if (int id = user.get_long(record->id_name()); id != 0)
            require_concept(api, record->type, id, record->name);

    std::string user_key = login_in(user, "user_key"); // the internet user's own login
    if (!accepts_empty_or_email.accepts(user_key))
        throw property_incorrect_exception("user_key");

    std::vector<std::string> logins{login};
    if (!user_key.empty()) // which the records carry once he is registered
        logins.insert(logins.begin(), user_key);

    // A new record is found by its login, which it gets last: until then nobody else may look.
    UserRecords records;
    api.in_transaction([&] {
        for (auto [record, id] : {std::pair{&employee, &records.employee},
                                  {&resource, &records.resource},
                                  {&contact_person, &records.contact_person}})
            user[record->id_name()] = *id = record_of_user(api, *record, logins, user);
        grant_access(api, records, login);
        if (records.employee != 0)
            write_contact(api, records, name);
        records.internet_user = put_iuser(api, logins.front(), user);
    });
    return records;
}

const Command save_user{
    .title = "Alta/modificación de un usuario",
    .description = "Método para registrar un usuario de internet. Asignará recurso, empleado y persona de "
                   "contacto asociada si se pasa como parámetro, Comprobrá la posible duplicidad de datos",
    .parameters = parameters,
    .execute = put,
    .errors = user_errors,
};

} // namespace commands
