#include "commands/application_access.hpp"

#include "commands/login_records.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "service/errors.hpp"
#include "variant/text_utilities.hpp"

#include <algorithm>

namespace commands {

using namespace service;
using database::ColumnValues;

namespace {

struct Settings {
    const vti::ibundle& configuration;
    std::vector<std::string> options;

    // 1 when one of them is among the options.
    template <typename... Options>
    int has(const Options&... wanted) const
    {
        auto is_wanted = [&](const std::string& option) { return core::is_one_of(option, wanted...); };
        return std::any_of(options.begin(), options.end(), is_wanted) ? 1 : 0;
    }
    // One of the digits 0 and 1 that a class is made of: "011".
    int digit(std::string_view path, std::string_view usual, std::size_t position) const
    {
        std::string digits = configuration.get_string(path, usual, '.');
        return core::code_zero_fill(digits, static_cast<int>(usual.size()))[position] == '1' ? 1 : 0;
    }
};

// Writes into the record that the user is linked to, if there is one.
void write_linked(ApiCommon& api, int user, const LoginRecord& record, const ColumnValues& values)
{
    int linked = api.query_long({core::text_printf("select %s from ius where ide = ?", record.link), user});
    if (linked > 0)
        api.save_record(record.table, linked, values);
}

void apply_poremp(ApiCommon& api, int user, const Settings& settings)
{
    write_linked(api, user, employee, {{"etalact", settings.has("V1", "N1")}});
}

void clean_poremp(ApiCommon& api, int user)
{
    write_linked(api, user, employee, {{"etalact", 0}});
}

std::string supplier_permissions(const Settings& settings)
{
    std::string permissions;
    for (const std::string& option : settings.options) {
        if (core::is_one_of(option, "AM", "CT", "FC"))
            permissions += "CT1";
        else if (core::is_one_of(option, "PR", "OF", "PA", "FA", "AL", "PF", "PE"))
            permissions += option + "1";
    }
    return permissions;
}

void apply_dorcannet(ApiCommon& api, int user, const Settings& settings)
{
    std::string login = api.query_string({"select usu from ius where ide = ?", user});
    if (login.empty())
        throw record_not_found_exception("usuario");
    std::string permissions = supplier_permissions(settings);
    api.execute({"update concnt set etalact = ?, etalper = ? where lower(etallog) = lower(?) and exists "
                 "(select 1 from con where con.ide = concnt.conide and con.tip = ? and con.emp in (0, ?))",
                 permissions.empty() ? 0 : 1, permissions, login, dictionary::type_code::supplier,
                 api.database().current_company()});
}

// The mobile application reads the resource anew when it is marked.
ColumnValues marked_for_synchronisation()
{
    vti::icalendar now;
    return {{"sincro", 1}, {"fecsincro", now.yyyymmdd()}, {"horsincro", now.hhmmss()}};
}

void apply_apptalmov(ApiCommon& api, int user, const Settings& settings)
{
    auto work = [&](std::size_t position) {
        return settings.digit("partededicacion.settings.partededicacionclase", "011", position);
    };
    auto expenses = [&](std::size_t position) {
        return settings.digit("hojagasto.settings.hojagastoclase", "10", position);
    };
    ColumnValues values = marked_for_synchronisation();
    for (auto [column, value] : {
             // reports of working hours
             std::pair{"hmorec", work(2)},
             {"hmoobr", work(1)},
             {"hmomix", work(0)},
             {"hmoacc", settings.has("T1")},
             {"hmoval", settings.has("T2")},
             // expenses
             {"hgvper", expenses(0)},
             {"hgvmul", expenses(1)},
             {"hgvacc", settings.has("H1")},
             {"hgvval", settings.has("H2")},
             // clocking in and out
             {"ficpun", settings.has("F3")},
             {"fictin", settings.has("F1")},
             {"fictfi", settings.has("F2")},
             {"ficacc", settings.has("F1", "F2", "F3")},
             // machines
             {"maqobr", settings.has("M1")},
             {"maqcen", settings.has("M2")},
             {"ficmaq", settings.has("M1", "M2")},
         })
        values.set(column, value);
    write_linked(api, user, resource, values);
}

// All but hmoval and hgvval.
void clean_apptalmov(ApiCommon& api, int user)
{
    ColumnValues values = marked_for_synchronisation();
    for (std::string_view column : {"hmorec", "hmoobr", "hmomix", "hmoacc", "hgvper", "hgvmul", "hgvacc",
                                    "ficpun", "fictin", "fictfi", "ficacc", "maqobr", "maqcen", "ficmaq"})
        values.set(column, 0);
    write_linked(api, user, resource, values);
}

struct Application {
    std::string_view code;
    void (*apply)(ApiCommon& api, int user, const Settings& settings);
    void (*clean)(ApiCommon& api, int user) = nullptr; // without it the settings stay
};

constexpr Application applications[] = {
    {"poremp", apply_poremp, clean_poremp},
    {"dorcannet", apply_dorcannet},
    {"apptalmov", apply_apptalmov, clean_apptalmov},
};

} // namespace

void apply_application(ApiCommon& api, int user, const vti::ibundle& application)
{
    static const vti::ibundle none;
    Settings settings{*application.find_bundle("configuracion", &none),
                      dutil::split(application.get_string("opciones"), "|")};
    for (const Application& known : applications)
        if (application.get_string("codigo") == known.code)
            known.apply(api, user, settings);
}

void clean_applications(ApiCommon& api, int user)
{
    for (const Application& known : applications)
        if (known.clean)
            known.clean(api, user);
}

} // namespace commands
