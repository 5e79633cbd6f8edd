#include "upgrade/migrations/rental_history.hpp"

#include "upgrade/upgrade.hpp"

namespace upgrade {

namespace {

int move_invoicing_dates(CompanyDatabase& database)
{
    std::vector<int> reports, dates, invoices;
    if (database.query_lists("select d.ide,d.fecult,(select min(f.ide) from dvf f,con c where c.ide=f.ide"
                             " and f.tipalq=1 and f.entide=o.entide and f.obride=o.ide and c.fec=d.fecult)"
                             " from dmm d,obr o where o.ide=d.obride and d.fecult<>0 order by d.ide",
                             reports, dates, invoices) != 0)
        return -1;
    auto relations = database.table("dmmdvf");
    for (std::size_t i = 0; i < reports.size(); ++i)
        if (relations.create_with_keys(reports[i], invoices[i], {{"fecult", dates[i]}}) == 0)
            return -1;
    if (database.execute_sql("update dmm set fecult=0 where fecult<>0 and obride in (select ide from obr)") !=
        0)
        return -1;
    return 0;
}

} // namespace

void generate_rental_history(Upgrade& upgrade)
{
    upgrade.report(move_invoicing_dates(upgrade.database), translate("Generación histórico dmm"));
}

} // namespace upgrade
