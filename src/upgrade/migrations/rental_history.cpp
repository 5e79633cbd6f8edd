#include "upgrade/migrations/rental_history.hpp"

#include "upgrade/upgrade.hpp"

#include <array>
#include <map>

namespace upgrade {

void generate_rental_history(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    const std::string name = translate("Generación histórico dmm");
    std::vector<int> reports, customers, works, dates;
    if (!upgrade.report(database.query_lists(
                            "select d.ide,o.entide,d.obride,d.fecult from dmm d,obr o where o.ide=d.obride"
                            " and d.fecult<>0 order by d.ide",
                            reports, customers, works, dates),
                        name) ||
        reports.empty())
        return;
    // The first invoice of each day. A work may have thousands of them, and of reports.
    ValueRows invoices;
    upgrade.report(database.query_values("select f.entide,f.obride,c.fec,min(f.ide) from dvf f,con c where"
                                         " c.ide=f.ide and f.tipalq=1 group by f.entide,f.obride,c.fec",
                                         invoices),
                   name);
    std::map<std::array<int, 3>, int> invoice_of;
    for (const std::vector<Cvar>& row : invoices)
        invoice_of[{row[0].to_int(), row[1].to_int(), row[2].to_int()}] = row[3].to_int();
    for (std::size_t i = 0; i < reports.size(); ++i)
        upgrade.convert_row(row_name("dmm", reports[i]), [&] {
            auto invoice = invoice_of.find({customers[i], works[i], dates[i]});
            bool is_moved =
                database.table("dmmdvf").create_with_keys(
                    reports[i], invoice == invoice_of.end() ? 0 : invoice->second, {{"fecult", dates[i]}}) &&
                database.execute_sql({"update dmm set fecult=0 where ide=?", reports[i]}) == 0;
            return is_moved ? 0 : -1;
        });
}

} // namespace upgrade
