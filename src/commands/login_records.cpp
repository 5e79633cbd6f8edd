#include "commands/login_records.hpp"

#include "core/text/text.hpp"
#include "service/concept_record.hpp"
#include "service/list_query.hpp"
#include "variant/text_utilities.hpp"

namespace commands {

using namespace service;

int create_internet_user(ApiCommon& api, const std::string& name)
{
    constexpr std::size_t length_of_code = 24;
    return save_concept(api, {.tip = dictionary::type_code::internet_user,
                              .cod = dutil::new_guid_text().substr(0, length_of_code),
                              .res = name});
}

Statement internet_users_of(const ApiCommon& api, const std::string& login)
{
    return {"select ius.ide from ius inner join con on con.ide = ius.ide "
            "where lower(ius.usu) = lower(?) and con.emp in (0, ?)",
            login, api.database().current_company()};
}

int first_present(ApiCommon& api, Statement found)
{
    found.add(" order by case when ").add(present("con")).add(" then 0 else 1 end, con.emp desc");
    return api.query_long(found);
}

bool has_left(ApiCommon& api, int internet_user)
{
    return api.query_long(Statement{"select count(*) from con where ide = ? and ", internet_user}.add(
               present("con"))) == 0;
}

std::string login_in(const vti::ibundle& fields, std::string_view name)
{
    return core::str_trim(fields.get_string(name));
}

std::string login_in(const Call& call, ParameterName name)
{
    return core::str_trim(call.text(name));
}

std::string contact_name(std::string_view name)
{
    constexpr int length_of_description = 48;
    return core::str_left(name, length_of_description);
}

void require_concept(ApiCommon& api, int type, int id, std::string_view name)
{
    api.require_row({"select count(*) from con where ide = ? and tip = ? and emp in (0, ?)", id, type,
                     api.database().current_company()},
                    name);
}

Statement active_records(const ApiCommon& api, const LoginRecord& record)
{
    Statement query{
        core::text_printf("select con.ide as ide, con.cod as codigo, con.res as resumen "
                          "from %s inner join con on con.ide = %s.ide where con.emp in (0, ?) and ",
                          record.table, record.table),
        api.database().current_company()};
    return query.add(present("con"));
}

vti::ibundle find_record(ApiCommon& api, const LoginRecord& record, const std::string& login)
{
    return api.read_row(active_records(api, record)
                            .add(core::text_printf(" and lower(%s.%s) = lower(?) order by con.emp desc",
                                                   record.table, record.login),
                                 login));
}

} // namespace commands
