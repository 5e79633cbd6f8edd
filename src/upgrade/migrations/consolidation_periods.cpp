#include "upgrade/migrations/consolidation_periods.hpp"

#include "upgrade/upgrade.hpp"

namespace upgrade {

void copy_consolidation_to_periods(Upgrade& upgrade)
{
    bool lacks_charts = upgrade.all_rows_are("c_cns", "mes=0 and eje=0");
    Cvar companies;
    ValueRows periods;
    if (!upgrade.report(upgrade.database.query_scalar("select count(*) from c_empper", companies)) ||
        !upgrade.report(
            upgrade.database.query_values("select distinct mes,eje from c_car order by eje,mes", periods)))
        return;
    for (const std::vector<Cvar>& period : periods) {
        // The chart without a period is there.
        bool has_chart = period[0].to_int() == 0 && period[1].to_int() == 0;
        if (lacks_charts && !has_chart)
            upgrade.create_rows("c_cns", {"select empide,coo,cod,gru,des,tca,tch,tra,? as mes,? as eje"
                                          " from c_cns where mes=0 and eje=0 order by ide",
                                          period[0], period[1]});
        if (companies.to_int() == 0)
            upgrade.create_rows(
                "c_empper",
                {"select ide as empide,niv,ccdco,ccdsp,ccdag,ccdcp,ccdcn,totacc,valacc,(select p.dat from cab"
                 " p where p.ide=(select min(ide) from cab where cod='divisa_cod' and emp=c_emp.numdes)) as"
                 " divcod,? as mes,? as eje"
                 " from c_emp order by ide",
                 period[0], period[1]});
    }
}

} // namespace upgrade
