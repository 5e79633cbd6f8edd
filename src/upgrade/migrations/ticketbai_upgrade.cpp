#include "upgrade/migrations/ticketbai_upgrade.hpp"

#include "core/text/text_printf.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;

namespace {

// The old tables got their columns over time, and no check brings them up to date any more.
constexpr std::string_view document_columns =
    "ide,conide,fecope,claope,desope,emiter,essimp,sussimp,clarect,tiprect,seride,idefacant,tbaianu,genxml";
constexpr std::string_view exchange_columns =
    "ide,conide,tipenvtbai,agetri,capilroe,subcapilroe,modelo,usu,fecrec,horrec,estenv,csv,estreg,coderr,"
    "txterr,est,xmlreq,xmlres,resval";

// A document that was never sent gets one row, too. Cancellations have a type other than 0.
constexpr std::string_view rows_of_document =
    "select d.conide,d.fecope,d.claope,d.desope,d.emiter,d.essimp,d.sussimp,d.clarect,d.tiprect,d.seride,"
    "d.idefacant,case when coalesce(w.tipenvtbai,0)=0 then d.tbaianu end as tbaianu,"
    "case when coalesce(w.tipenvtbai,0)=0 then d.genxml end as genxml,"
    "case when coalesce(w.tipenvtbai,0)=0 then 'A00' else 'AN0' end as tipope,"
    "case when w.ide is null then ? else w.agetri end as agetri,? as pereje,? as perper,"
    "w.capilroe,w.subcapilroe,w.modelo,w.usu,w.fecrec,w.horrec,w.estenv,w.csv,w.estreg,w.coderr,w.txterr,"
    "w.est,w.xmlreq,w.xmlres,w.resval"
    " from %s d left join %s w on w.conide=d.conide where d.ide=? order by w.ide";

bool move_documents(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    std::string query = text_printf(rows_of_document, upgrade.with_columns("contbai", document_columns),
                                    upgrade.with_columns("tbaiwslog", exchange_columns));
    ValueRows documents;
    // The last row of a document counts. What has its new rows was moved before an interruption. Each company
    // reports to one agency.
    if (!upgrade.report(database.query_values(
            "select ide,fecope,(select min(p.dat) from cab p where p.cod='tbai_num_age_tri' and"
            " p.emp=coalesce((select max(c.emp) from con c where c.ide=contbai.conide),0)) as agency"
            " from contbai where ide in (select max(ide) from contbai group by conide)"
            " and not exists (select b.ide from conbatuz b where b.conide=contbai.conide) order by conide",
            documents)))
        return false;
    bool has_all = true;
    for (const std::vector<Cvar>& document : documents) {
        int date = document[1].to_int();
        has_all &= upgrade.create_rows("conbatuz", {query, document[2].to_int(), date / 10000,
                                                    text_printf("%02d", date / 100 % 100), document[0]});
    }
    upgrade.log(text_printf("%s: %d", translate("Número de registros encontrados en contbai"),
                            static_cast<int>(documents.size())));
    upgrade.log(text_printf("%s: %d", translate("Número total de registros en conbatuz"),
                            upgrade.count("select count(*) from conbatuz")));
    return has_all;
}

constexpr std::string_view was_never_sent =
    "coalesce(fecrec,0)=0 and coalesce(estenv,'')='' and coalesce(csv,'')='' and xmlreq is null";

} // namespace

void migrate_ticketbai(Upgrade& upgrade)
{
    // Databases from before TicketBAI never had these tables.
    if (!upgrade.answers("select count(*) from contbai") || !move_documents(upgrade))
        return;
    // What was sent of unknown documents has no other place.
    if (upgrade.counts_none("select count(*) from tbaiwslog w where not exists"
                            " (select d.ide from contbai d where d.conide=w.conide)"))
        upgrade.drop_table("tbaiwslog");
    upgrade.drop_table("contbai");
}

// Their rows become documents once more, and move again.
void recover_ticketbai(Upgrade& upgrade)
{
    const bool was_interrupted = upgrade.answers("select count(*) from contbai");
    if (!was_interrupted) {
        // Who has sent one anew since then knows better.
        const std::string without_exchange = text_printf(
            "from conbatuz where %s and conide in (select conide from tbaiwslog) and conide not in"
            " (select conide from conbatuz group by conide having count(*)>1)",
            was_never_sent);
        if (upgrade.count("select count(*) " + without_exchange) == 0)
            return;
        upgrade.run(text_printf("create table contbai as select %s %s", document_columns, without_exchange));
    }
    upgrade.run(
        text_printf("delete from conbatuz where %s and ide in (select ide from contbai)", was_never_sent));
    // A later step gave the states other numbers.
    upgrade.run("update tbaiwslog set est=case when est=1 and estenv like '%Rechazado%' then 3 when est=0 and"
                " estenv like '%Recibido%' then 1 when est=2 then 0 else est end where agetri>0 and conide in"
                " (select conide from contbai)");
    migrate_ticketbai(upgrade);
}

} // namespace upgrade
