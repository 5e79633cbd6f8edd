#include "commands/login_records.hpp"

#include "core/text.hpp"
#include "service/list_query.hpp"

namespace commands {

using namespace service;

std::string login_in(const vti::ibundle& parameters, std::string_view name)
{
    return core::str_trim(parameters.get_string(name));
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
    return api.read_row(
        active_records(api, record)
            .add(core::text_printf(" and %s.%s = ? order by con.emp desc", record.table, record.login),
                 login));
}

} // namespace commands
