#include "commands/internet_users.hpp"

#include "commands/login_records.hpp"
#include "dictionary/attempts.hpp"
#include "service/list_query.hpp"
#include "variant/logger.hpp"
#include "variant/text_checks.hpp"

#include <optional>

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

// Internet users with the records that they are linked to.
ListQuery internet_users(const Call& call)
{
    ListQuery list{
        .tables = {"con", "ius"},
        .from = "ius inner join con on con.ide = ius.ide",
        .columns = {{"con.ide", "ide"},
                    {"con.cod", "codigo"},
                    {"con.res", "resumen"},
                    {"ius.usu", "usuario"}},
        .where = {"con.emp in (0, ?) and ", call.database().current_company()},
        .order = {{"resumen"}},
        .searched = {"con.cod", "con.res"},
    };
    list.where.add(present("con"));
    for (const LoginRecord* record : login_records) {
        std::string name{record->name};
        list.from += core::text_printf(" left join con %s on %s.ide = ius.%s", name, name, record->link);
        list.columns.push_back({name + ".ide", name + "_ide"});
        list.columns.push_back({name + ".cod", name + "_codigo"});
        list.columns.push_back({name + ".res", name + "_resumen"});
    }
    return list;
}

constexpr HttpParam list_parameters[] = {
    filter_parameter,
    search_parameter,
    order_names_parameter,
    {"limit", "Limite de registros", integer, optional, "Límite de registros por defecto 50",
     accepts_non_negative},
    {"offset", "Posición del primer registro", integer, optional, "Posición de primer registro",
     accepts_non_negative},
};

void list(Call& call)
{
    ListQuery users = internet_users(call);
    users.columns.push_back({"ius.email", "email"});
    users.apply_filter(call);
    users.apply_search(call, search_parameter);
    users.apply_order_names(call);
    users.answer_page(call);
}

constexpr HttpParam user_login{"usuario",    "Usuario", text, required, "Correo electrónico del usuario",
                               accepts_email};
constexpr HttpParam read_parameters[] = {user_login};

// The company's own user is before a shared one.
vti::ibundle find_user(Call& call, const std::string& login)
{
    ListQuery users = internet_users(call);
    users.columns.push_back({"ius.email", "email_recuperacion"});
    users.columns.push_back({"ius.rol", "rol"});
    users.columns.push_back({"ius.bin", "preferencias"});
    users.columns.push_back({"ius.nick", "apodo"});
    users.where.add(" and lower(ius.usu) = lower(?)", login);
    users.order = {{"con.emp", Direction::descending}};
    vti::ivarray found = users.rows(call);
    return found.empty() ? vti::ibundle{} : found.front().get<vti::ibundle>();
}

// The logins that the company gave to its records, with what their internet users take from them.
Statement given_logins(const ApiCommon& api, const LoginRecord& record)
{
    Statement query{
        core::text_printf("select con.ide as ide, con.res as resumen, %s as email, %s.%s as usuario "
                          "from %s inner join con on con.ide = %s.ide where con.emp = ? and %s.%s <> '' and ",
                          &record == &resource ? "res.recema" : "''", record.table, record.login,
                          record.table, record.table, record.table, record.login),
        api.database().current_company()};
    return query.add(present("con", LeavingToday::present));
}

// Finds or makes the internet user of a given login and links him to the record that carries it. False for
// who has left.
bool link_internet_user(ApiCommon& api, const vti::ibundle& given, std::string_view link)
{
    std::string login = given.get_string("usuario");
    int user = first_present(
        api, internet_users_of(api, login).add(" and con.emp = ?", api.database().current_company()));
    if (user == 0)
        user = create_internet_user(api, given.get_string("resumen"));
    else if (has_left(api, user))
        return false;
    database::ColumnValues values{{"usu", login}};
    if (std::string email = given.get_string("email"); !email.empty())
        values.set("email", email);
    if (!link.empty())
        values.set(link, given.get_long("ide"));
    api.save_record("ius", user, values);
    return true;
}

// Someone may have a login without being an internet user yet.
void create_from_given_login(ApiCommon& api, const std::string& login)
{
    bool found = false;
    for (const LoginRecord* record : login_records) {
        vti::ibundle given = api.read_row(
            given_logins(api, *record)
                .add(core::text_printf(" and lower(%s.%s) = lower(?)", record->table, record->login), login));
        if (given.empty())
            continue;
        link_internet_user(api, given, record->link);
        found = true;
    }
    if (found)
        return;
    Statement contact{"select con.res as resumen, concnt.etallog as usuario "
                      "from concnt inner join con on con.ide = concnt.conide "
                      "where con.emp = ? and lower(concnt.etallog) = lower(?) and ",
                      api.database().current_company(), login};
    vti::ibundle given = api.read_row(contact.add(present("con", LeavingToday::present)));
    if (!given.empty())
        link_internet_user(api, given, "");
}

// The concepts that the company can use and for which the user is a contact.
vti::ivarray contacts(Call& call, const std::string& login, std::string_view columns, std::string_view join)
{
    Statement query{core::text_printf("select con.ide as ide, con.cod as codigo, con.res as resumen%s "
                                      "from concnt inner join con on con.ide = concnt.conide %s "
                                      "where con.emp in (0, ?) and concnt.iuside in (",
                                      columns, join),
                    call.database().current_company()};
    return call.query_rows(
        query.add(internet_users_of(call, login)).add(") and ").add(present("con", LeavingToday::present)));
}

void read(Call& call)
{
    vti::ibundle& data = call.reply().data();
    data["proveedores"] = vti::ivarray{};
    data["clientes"] = vti::ivarray{};
    std::string login = login_in(call, user_login);
    vti::ibundle user = find_user(call, login);
    if (user.empty()) {
        call.in_transaction([&] { create_from_given_login(call, login); });
        user = find_user(call, login);
    }
    if (user.empty())
        return;
    for (auto& [name, value] : user)
        data[name] = std::move(value);
    // A record with the login counts although the user is not linked to it.
    for (const LoginRecord* record : login_records)
        if (data.get_long(record->id_name()) == 0)
            for (auto& [name, value] : find_record(call, *record, login))
                data[std::string{record->name} + "_" + name] = value;
    data["proveedores"] =
        contacts(call, login, ", prv.cif as nif, prv.ele as email, prv.web as web, prv.tel as telefono",
                 "inner join prv on prv.ide = con.ide");
    data["clientes"] =
        contacts(call, login, "", core::text_printf("and con.tip = %d", dictionary::type_code::customer));
}

constexpr HttpParam creation_parameters[] = {
    {"apikey", "apiKey", text, required, "ApiKey de la empresa que se quiere activar", accepts_nonempty_text},
};

// If the whole command began again whenever a cluster undid one of many, it would never end.
bool link_until_stored(Call& call, const vti::ibundle& given, std::string_view link)
{
    bool is_linked = false;
    for (dictionary::Attempts attempts;;)
        try {
            call.in_transaction([&] { is_linked = link_internet_user(call, given, link); });
            return is_linked;
        } catch (const coded_exception&) {
            if (!dictionary::was_undone(call.database()) || !attempts.wait_for_next())
                throw;
        }
}

// Each record by itself: what fails is told, and the others go on.
void create_all(Call& call)
{
    vti::ibundle& data = call.reply().data();
    std::optional<coded_exception> failure;
    for (const LoginRecord* record : login_records) {
        vti::ivarray rows = call.query_rows(given_logins(call, *record));
        vti::ivarray& accepted = data.child_bundle("aceptados").child_array(record->table);
        vti::ivarray& rejected = data.child_bundle("rechazados").child_array(record->table);
        for (const vti::avariant& row : rows) {
            const vti::ibundle& given = row.get<vti::ibundle>();
            std::string login = given.get_string("usuario");
            if (!dutil::is_email(login))
                continue;
            try {
                if (link_until_stored(call, given, record->link))
                    accepted.add(login);
            } catch (const coded_exception& error) {
                if (dictionary::was_undone(call.database())) // the command begins again
                    throw;
                vti::Logger::of_thread().log_exception(error);
                rejected.add(vti::ibundle{
                    {"codigo", error.code()}, {"texto", call.reply().shown_text(error)}, {"user", login}});
                failure = error;
            }
        }
    }
    if (failure)
        throw *failure;
}

} // namespace

const Command internet_user_list{
    .title = "Listado de usuarios internet",
    .description = "Devuelve el listado de ususarios de internet con su configuración",
    .parameters = list_parameters,
    .execute = list,
};

const Command read_internet_user{
    .title = "Recupera la información de un usuario",
    .description = "Recupera la información de un usuario",
    .parameters = read_parameters,
    .execute = read,
};

const Command create_internet_users{
    .title = "Autocreación de IUsuarios",
    .description =
        "Este método rellena la tabla de iusuarios, partiendo de las políticas de antiguas de acceso a los "
        "servicios web. La creación se realiza de manera trasaccional, cualquier error evitará la creación "
        "del registro. Devolverá un listado de creados y rechazados.",
    .parameters = creation_parameters,
    .execute = create_all,
};

} // namespace commands
