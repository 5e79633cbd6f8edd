#include "upgrade/migrations/long_parameters.hpp"

#include "core/text/text.hpp"
#include "database/schema/column_changes.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

void keep_long_parameters(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    if (!upgrade.answers("select datant from cab where ide=0"))
        upgrade.run(database::add_column_sql("cab", *database.find_column("cab.datant"),
                                             database.engine_type(), database::storage_of(database)));
    std::vector<int> ids;
    std::vector<std::string> texts;
    if (!upgrade.report(
            database.query_lists("select ide,dat from cab where datant is null and dat<>''", ids, texts)))
        return;
    for (std::size_t i = 0; i < ids.size(); ++i) // Oracle takes no text for a memo in an UPDATE
        upgrade.report(database.table("cab").write_column(ids[i], "datant", texts[i]));
}

void keep_fiscal_addresses_as_bytes(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<int> ids;
    std::vector<std::string> texts, kept;
    if (!upgrade.report(database.query_lists(
            "select ide,dat,datant from cab where cod='dirfis_tex' and dat<>''", ids, texts, kept)))
        return;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        bool was_cut = core::str_left(kept[i], database.find_column("cab.dat")->length) == texts[i];
        Cvar bytes;
        bytes.set_bytes(was_cut ? kept[i] : texts[i]);
        upgrade.report(database.table("cab").write_column(ids[i], "datbin", bytes));
    }
}

} // namespace upgrade
