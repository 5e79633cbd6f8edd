#include "upgrade/migrations/ticketbai_upgrade.hpp"

#include "core/text/text_printf.hpp"
#include "database/transaction_scope.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;

namespace {

// The old table got its columns over time, and no check brings it up to date any more.
std::string document_columns(Upgrade& upgrade)
{
    auto has = [&](std::string_view column) {
        return upgrade.answers(text_printf("select %s from contbai where ide=0", column));
    };
    std::string columns = "d.conide,d.fecope";
    for (std::string_view column :
         {"claope", "desope", "emiter", "essimp", "sussimp", "clarect", "tiprect", "seride", "idefacant"})
        if (has(column))
            columns += text_printf(",d.%s", column);
    for (std::string_view column : {"tbaianu", "genxml"})
        if (has(column))
            columns +=
                text_printf(",case when coalesce(w.tipenvtbai,0)=0 then d.%s end as %s", column, column);
    return columns;
}

// A document that was never sent gets one row, too. Cancellations have a type other than 0.
constexpr std::string_view rows_of_document =
    "select %s,case when coalesce(w.tipenvtbai,0)=0 then 'A00' else 'AN0' end as tipope,"
    "case when w.ide is null then ? else w.agetri end as agetri,? as pereje,? as perper,"
    "w.capilroe,w.subcapilroe,w.modelo,w.usu,w.fecrec,w.horrec,w.estenv,w.csv,w.estreg,w.coderr,w.txterr,"
    "w.est,w.xmlreq,w.xmlres,w.resval"
    " from contbai d left join tbaiwslog w on w.conide=d.conide where d.ide=? order by w.ide";

bool move_documents(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    int failed_reads = database.parameters().failed_reads();
    int agency = database.parameters().get_parameter_int("tbai_num_age_tri");
    std::string query = text_printf(rows_of_document, document_columns(upgrade));
    ValueRows documents;
    database::TransactionScope scope{database};
    // The last row of a document counts. What has its new rows was moved before an interruption.
    if (!upgrade.report(failed_reads - database.parameters().failed_reads()) ||
        !upgrade.report(scope.begin_transaction()) ||
        !upgrade.report(database.query_values(
            "select ide,fecope from contbai where ide in (select max(ide) from contbai group by conide)"
            " and not exists (select b.ide from conbatuz b where b.conide=contbai.conide) order by conide",
            documents)))
        return false;
    for (const std::vector<Cvar>& document : documents) {
        int date = document[1].to_int();
        if (!upgrade.create_rows("conbatuz", {query, agency, date / 10000,
                                              text_printf("%02d", date / 100 % 100), document[0]}))
            return false;
    }
    upgrade.log(text_printf("%s: %d", translate("Número de registros encontrados en contbai"),
                            static_cast<int>(documents.size())));
    upgrade.log(text_printf("%s: %d", translate("Número total de registros en conbatuz"),
                            upgrade.count("select count(*) from conbatuz")));
    return upgrade.report(scope.commit_transaction());
}

} // namespace

void migrate_ticketbai(Upgrade& upgrade)
{
    // Databases from before TicketBAI never had these tables.
    if (!upgrade.answers("select count(*) from contbai") || !move_documents(upgrade))
        return;
    // What was sent of unknown documents has no other place.
    Cvar left;
    if (upgrade.database.query_scalar("select count(*) from tbaiwslog w where not exists (select d.ide from "
                                      "contbai d where d.conide=w.conide)",
                                      left) == 0 &&
        left.to_int() == 0)
        upgrade.run("drop table tbaiwslog");
    upgrade.run("drop table contbai");
}

} // namespace upgrade
