#include "upgrade/migrations/series_parameters.hpp"

#include "upgrade/upgrade.hpp"

namespace upgrade {

using dictionary::ParameterCache;

void migrate_series_parameters(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<std::string> codes;
    std::vector<int> companies;
    upgrade.log("Migrando parámetros Crear siempre como Borrador y Pedir serie al dar alta");
    if (!upgrade.report(
            database.query_lists({"select cod from cab where emp=? and dat='1'"
                                  " and (cod like '%tippedser_%' or cod like '%tipserbor_%') order by cod",
                                  ParameterCache::whole_database},
                                 codes)) ||
        !upgrade.report(database.query_int_list("select numemp from auxemp order by numemp", companies)))
        return;
    trace_printf("  %s: %d\n", translate("Número de registros encontrados cabecera a replicar"),
                 codes.size());
    trace_printf("  %s: %d\n", translate("Número de empresas donde se van a marcar el parámetro"),
                 companies.size());
    for (const std::string& code : codes)
        for (int company : companies)
            if (upgrade.report(
                    database.parameters().set_parameter(code, "1", company, ParameterCache::Audit::skip),
                    code))
                trace_printf("\tCódigo %s|Número de empresa=%d\n", code, company);
}

} // namespace upgrade
