/*
 * Continues the chain of upgrade steps from the mark where steps_2015_2017 ends. Two of the
 * functions first read pairs of numbers from the database and then run updates for each pair, with
 * the values bound as parameters; the others make one guarded update or drop a set of columns.
 * Shorter changes stand in the list itself, as run statements that may be wrapped in when_all or
 * tagged. A step that fills a column relies on its table having been checked first, in the same
 * step or in an earlier one.
 */
#include "business/features.hpp"
#include "core/text/text_printf.hpp"
#include "upgrade/migrations/obsolete_scripts.hpp"
#include "upgrade/migrations/root_concepts.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// Takes twenty columns out of consii, with a separate drop for each, so a run that stops halfway
// leaves the first ones gone and the rest in place. Two more columns of this table, duanum and
// duafec, are dropped by a later step that names them directly.
void drop_obsolete_tax_columns(Upgrade& upgrade)
{
    for (std::string_view column :
         {"tipdes", "tipsuj", "cauexe",    "inmsit",    "inmrefcat", "imptraiva", "imp714",
          "imptai", "bieide", "biefecini", "bieporamo", "biereganu", "bieentent", "bieregtot",
          "xmlenv", "feccre", "horcre",    "fecenv",    "horenv",    "xmlrec"})
        upgrade.drop_column(column, "consii");
}

// Items that an included strategy adds are marked, those that it removes are not.
void correct_included_strategies(Upgrade& upgrade)
{
    constexpr int with_strategies = 2;
    // Filled side by side: strategies[i] and works[i] come from the same row of obrest.
    std::vector<int> strategies, works;
    // The mode is looked at first, so no query is made where it is not with_strategies. If report
    // does not accept the result of the query, the function ends without changes. The order by ide
    // matters: strategies that touch the same item are applied one after another, and each sees
    // the mark that the one before it left.
    if (upgrade.database.settings().deposits_mode != with_strategies ||
        !upgrade.report(upgrade.database.query_lists("select ide,obride from obrest where tipinc=1 and "
                                                     "tipcon=0 and tip in (3,4) order by ide",
                                                     strategies, works)))
        return;
    for (std::size_t i = 0; i < strategies.size(); ++i) {
        // Looks up the scope of class 5 linked to this work, the one with the lowest pos if there
        // are several. It is needed because the update selects rows of obrparpre by amb, which a
        // row of obrest does not give by itself.
        int scope = upgrade.count({"select a.ide from obramb o,auxobramb a where o.obride=? and "
                                   "a.ide=o.ambide and a.ambcla=5 order by a.pos",
                                   works[i]});
        // A mark needs changing when it equals tipeli: an item that is added has tipeli 0 and must
        // end at 1, and one that is removed has tipeli 1 and must end at 0. So 1-tipdes turns 0
        // into 1 and 1 into 0, and items that are already right do not match. The test for 0 or 1
        // keeps out other values, for which the subtraction would give no valid mark. Values are
        // bound in the order of the question marks, scope first.
        upgrade.run_counted(text_printf("%s %d", translate("Corrección estrategia"), strategies[i]),
                            {"update obrparpre set tipdes=1-tipdes where amb=? and fas=0 and exists (select "
                             "1 from obrestpar p where p.paride=obrparpre.paride and p.obrestide=? and "
                             "p.tipeli=obrparpre.tipdes and p.tipeli in (0,1))",
                             scope, strategies[i]});
    }
}

void classify_supply_contracts(Upgrade& upgrade)
{
    // Both features are asked before the table is read: one must be on and the other off. As every
    // row has to have cla=0, a single contract with a class stops the update, and classes that
    // were set before are not overwritten.
    if (business::query_feature("#15") && !business::query_feature("#02") &&
        upgrade.all_rows_are("cvp", "cla=0"))
        upgrade.run_counted("Contratos de suministro", "update cvp set cla=1");
}

// Each company reports its invoices to one tax agency.
void set_tax_agencies(Upgrade& upgrade)
{
    // Positions match: agencies[i] is the setting of companies[i]. The setting is the dat of a row
    // in cab, read here as a number.
    std::vector<int> companies, agencies;
    // Tested once, ahead of the loop, because the first company to be updated leaves rows that
    // would fail the test for the next one. The query runs only if the test passes. A company
    // without the setting does not appear in the lists, since the join needs its row in cab.
    if (!upgrade.all_rows_are("consii", "agetri=0") ||
        !upgrade.report(upgrade.database.query_lists("select e.numemp,p.dat from auxemp e,cab p where "
                                                     "p.emp=e.numemp and p.cod='sii_num_age_tri'",
                                                     companies, agencies)))
        return;
    // Each company gets two updates, as a row of consii leads to its company in one of two ways.
    // The value of conide decides which, so no row is taken by both.
    for (std::size_t i = 0; i < companies.size(); ++i) {
        // Zero is what agetri holds already, so for such a company the updates would write nothing
        // new.
        if (agencies[i] == 0)
            continue;
        // Begins both messages, so that the counts of one company can be told from those of
        // another.
        std::string company = text_printf("%s %d", translate("Empresa"), companies[i]);
        // Rows with a conide reach the company directly, through emp of that row in con.
        upgrade.run_counted(company + ": consii",
                            {"update consii set agetri=? where conide<>0 and exists (select 1 from con where "
                             "con.ide=consii.conide and con.emp=?)",
                             agencies[i], companies[i]});
        // Rows with conide=0 take a longer path: regivaide leads to regiva, its docide to con, and
        // emp there to the company. The updated table is consii here too; the message names regiva
        // for the path taken.
        upgrade.run_counted(company + ": regiva",
                            {"update consii set agetri=? where conide=0 and exists (select 1 from regiva,con "
                             "where regiva.ide=consii.regivaide and con.ide=regiva.docide and con.emp=?)",
                             agencies[i], companies[i]});
    }
}

} // namespace

// In the signing step, 'DOCVAL' becomes 'TESVAL' for types 24, 25 and 53 and 'DOGVAL' for type 61.
// The types do not overlap and a changed row is no longer 'DOCVAL', so the two updates of a table
// can go in either order and a repeat finds nothing. The last two updates take rows with a date
// and no tipfir: fir=1 gets tipfir 1 and fir=0 gets tipfir 2, both with est 2.
Steps steps_2017_2019()
{
    // For rentra in rec, the code in con must begin with one of the listed keys and go on with a
    // letter from A to D: '190B' sets it to 1, '190E' and '1901' do not. when_all allows this only
    // while no row has a rentra. For emiter, '1' becomes 'S' and anything else 'N', null included,
    // because a comparison with null falls to the else. The four indexes of e_deddia go before the
    // columns they are named after, since an index can block the drop of its column.
    static const UpgradeStep steps[] = {
        {"20170106", "20170125", {check("sodlin")}},
        {"20170125",
         "20170126",
         {drop_index("e_deddia_empdpreide", "e_deddia"), drop_index("e_deddia_empabs1ide", "e_deddia"),
          drop_index("e_deddia_empabs2ide", "e_deddia"), drop_index("e_deddia_empabs3ide", "e_deddia"),
          drop_column("empdpreide", "e_deddia"), drop_column("empabs1ide", "e_deddia"),
          drop_column("empabs2ide", "e_deddia"), drop_column("empabs3ide", "e_deddia")}},
        {"20170126",
         "20170209",
         {check("inv, amp, amppro, amcpro, resjor, e_jor, caljor, empacthor, k_xpe")}},
        {"20170209", "20170212", {check("obrcos")}},
        {"20170212", "20170215", {check("k_acd, auxcartec")}},
        {"20170215", "20170216", {check("ppogra")}},
        {"20170216", "20170301", {check("ppoprocar, k_xpe")}},
        {"20170301", "20170306", {check("e_cnv")}},
        {"20170306", "20170307", {check("catgra")}},
        {"20170307", "20170308", {check("ppopli, ppopar, ppofct")}},
        {"20170308", "20170311", {check("catprocar, consii")}},
        {"20170311", "20170312", {check("ppogeo, ppo")}},
        {"20170312", "20170322", {check("inv, k_xpe, emp, can, emx, auxincfic, e_jor, consii")}},
        {"20170322", "20170323", {check("amc, amp, s_sii, s_siiele")}},
        {"20170323", "20170324", {check("inv")}},
        {"20170324",
         "20170328",
         {check("cli, age, ref, mie, ctr, cer, cob, pag, mnd, rco, rpa, prc, prp, prvobrpag, cliobrpag, alq, "
                "emp, cvp, eac, e_bsr, e_entret, empccc, ereemp, cet")}},
        {"20170328", "20170329", {log("Eliminando columnas consii"), migrate(drop_obsolete_tax_columns)}},
        {"20170329", "20170406", {check("k_xpe, k_lot, k_mol")}},
        {"20170406",
         "20170504",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, regiva, iva")}},
        {"20170504", "20170509", {check("k_lot, k_mol, k_ofl")}},
        {"20170509", "20170511", {check("auxcartec, ppoprocar, ppogra, catprocar, catgra")}},
        {"20170511", "20170512", {check("ppoprogra, ppogra, catgra, catprogra, catgra")}},
        {"20170512",
         "20170513",
         {check("prv, fab, cli, ref, mie, res, dco, dcp, dca, dcf, dvo, dvp, dva, dvf, ctr, cer, regiva, "
                "regirp")}},
        {"20170513",
         "20170514",
         {log("Eliminando columnas consii"), drop_column("duanum", "consii"), drop_column("duafec", "consii"),
          check("auxcon, consii"),
          when_all("auxcon", "constr='' or constr is null", run("update auxcon set constr='20'"))}},
        {"20170514", "20170515", {migrate(check_root_concepts)}},
        {"20170515", "20170516", {check("e_fic")}},
        {"20170516", "20170517", {check("relfamcar")}},
        {"20170517",
         "20170519",
         {check("e_fic, consii"), log("Actualizando e_fic.feccom"),
          run("update e_fic set feccom=fec where feccom=0 or feccom is null")}},
        {"20170519", "20170523", {check("dua, duapro, ctrpro, cerpro, dco, dcp, dca, dcf, consii, alq")}},
        {"20170523", "20170527", {check("relfamcar, apu, consii")}},
        {"20170527", "20170602", {check("obrest, obrestpro, obrestpar, obresh, obreshpro, obreshpar")}},
        {"20170602", "20170629", {check("eliute, prv, fab, cli, iva"), drop_index("arc_prorutnom", "arc")}},
        {"20170629", "20170701", {check("ppopropre")}},
        // Withholdings from earned income, by the keys of the yearly declarations that their codes begin
        // with.
        {"20170701",
         "20170716",
         {check("ver, obrcos, dncpro, rec"),
          when_all("rec", "rentra=0 or rentra is null",
                   run("update rec set rentra=1 where exists (select 1 from con where con.ide=rec.ide and "
                       "mid(con.cod,1,3) in ('190','A90','G90','N90','V90','296','A96','G96','N96','V96') "
                       "and mid(con.cod,4,1) in ('A','B','C','D'))"))}},
        {"20170716", "20170801", {check("l_lic")}},
        {"20170801", "20170919", {check("k_lot, conext")}},
        {"20170919",
         "20170923",
         {drop_index("dncpro_catproide", "dncpro"), drop_index("dncpro_catauxeleide", "dncpro"),
          drop_index("dncpro_dogide", "dncpro"), check("dncpro")}},
        {"20170923", "20171003", {check("pro")}},
        {"20171003", "20171020", {check("k_lot")}},
        {"20171020",
         "20171025",
         {check("dcopro, dcppro, dcapro, dcfpro, dvopro, dvppro, dvapro, dvfpro, ctrpro, cerpro, dog, iva, "
                "s_bieinv")}},
        {"20171025", "20171027", {check("clf, s_bieinv")}},
        {"20171027", "20171108", {check("obr, obrfasamb, obrfas, s_bieinv")}},
        {"20171108", "20171110", {check("prmtpl, prmpre, dncpro, obrdiv, obrprediv")}},
        {"20171110", "20171125", {check("inv, dncpro")}},
        {"20171125", "20171126", {log("Eliminando columna obrfas.impsie"), drop_column("impsie", "obrfas")}},
        {"20171126", "20171127", {check("prv")}},
        {"20171127",
         "20171130",
         {check("cli"), log("Actualizando consii.emiter"),
          run("update consii set emiter=case when emiter='1' then 'S' else 'N' end")}},
        {"20171130", "20171211", {check("prv, fab, k_lic, bdp")}},
        {"20171211", "20180102", {check("auxdop, dog")}},
        {"20180102", "20180103", {migrate(correct_included_strategies)}},
        {"20180103", "20180104", {check("uve")}},
        {"20180104", "20180124", {check("deffir")}},
        {"20180124", "20180201", {check("psecan")}},
        {"20180201", "20180207", {check("cww")}},
        {"20180207", "20180208", {check("e_bon")}},
        {"20180208", "20180215", {check("obr, obrest, obresh")}},
        {"20180215", "20180216", {check("empabs")}},
        {"20180215", "20180218", {check("obrest, obresh, auxpli, dog, sodlin")}},
        {"20180218", "20180220", {check("auxobramb")}},
        {"20180220", "20180305", {check("consii, obrparpar, com")}},
        // Receipts, payments and guarantees have a process of their own to be signed, and so have files.
        {"20180305",
         "20180322",
         {check("deffir, confir, bdp"), log("Corrección del tipo de proceso de firmas"),
          tagged("1.1", run("update confir set cod='TESVAL' where cod='DOCVAL' and exists (select 1 from con "
                            "where con.ide=confir.conide and con.tip in (24,25,53))")),
          tagged("1.2", run("update confir set cod='DOGVAL' where cod='DOCVAL' and exists (select 1 from con "
                            "where con.ide=confir.conide and con.tip=61)")),
          tagged("2.1", run("update deffir set cod='TESVAL' where cod='DOCVAL' and contip in (24,25,53)")),
          tagged("2.2", run("update deffir set cod='DOGVAL' where cod='DOCVAL' and contip=61")),
          log("Corrección del tipo de firma"),
          tagged("3.1", run("update confir set est=2,tipfir=1 where fir=1 and fec<>0 and (tipfir=0 or tipfir "
                            "is null)")),
          tagged("3.2", run("update confir set est=2,tipfir=2 where fir=0 and fec<>0 and (tipfir=0 or tipfir "
                            "is null)"))}},
        {"20180322", "20180327", {check("obrpas")}},
        {"20180327", "20180411", {check("obrparpar, sisusu, sisusuemp, sisusuapl")}},
        {"20180411", "20180412", {check("obrpas")}},
        {"20180412", "20180413", {check("gra")}},
        {"20180413", "20180416", {check("emp, can, emx, empfam")}},
        {"20180416", "20180424", {check("auxgpc, pro, dncpro, dncgpc")}},
        {"20180424", "20180430", {check("deffir, confir")}},
        {"20180430",
         "20180504",
         {check("dcprec, dcorec, dcarec, dcfrec, dvprec, dvorec, dvarec, dvfrec, ctrrec, cerrec, dog, gra")}},
        {"20180504", "20180514", {check("dco, dcp, dca, dcf")}},
        {"20180514", "20180625", {migrate(delete_obsolete_action_scripts), check("dvpprores, ctr")}},
        {"20180625", "20180719", {check("roblin")}},
        {"20180719", "20180721", {check("doccnt")}},
        {"20180721", "20180724", {check("k_xpe, empabs")}},
        {"20180724", "20180901", {check("logfirdoc")}},
        {"20180901", "20180903", {check("roclin, roslin")}},
        {"20180903", "20180910", {check("cli, conb2b")}},
        {"20180910", "20180911", {check("emphct")}},
        {"20180911", "20181030", {check("dncpro")}},
        {"20181030", "20181031", {check("gra, dog, logfirdoc")}},
        {"20181031", "20181106", {check("wsses")}},
        {"20181106", "20181107", {check("cvp, ctd"), migrate(classify_supply_contracts)}},
        {"20181107", "20181109", {check("ect, ectcst, ectcstcst, ectenc, ectres, e_cst, e_cstcst")}},
        {"20181109", "20181119", {check("ctd, ect, consii"), migrate(set_tax_agencies)}},
        {"20181119", "20181120", {check("logfirdoc")}},
        {"20181120", "20181121", {check("auxctdmar, auxctdmod, auxctdrut, ctd, cvp, ctdlec")}},
        {"20181121", "20181122", {check("ctdlec")}},
        {"20181122", "20181123", {check("auxwsser, wscla")}},
        {"20181123", "20190103", {check("ectenc")}},
        {"20190103", "20190104", {check("ectenc")}},
        {"20190104", "20190109", {check("ectenc")}},
        {"20190109", "20190110", {check("ectenc")}},
        {"20190110", "20190117", {check("auxwsser, wscla")}},
        {"20190117", "20190121", {check("ectenc")}},
        {"20190121", "20190123", {check("ectcstcst")}},
        {"20190123", "20190124", {check("ectcstcst")}},
        {"20190124", "20190126", {check("hmo")}},
        {"20190126", "20190130", {check("ectcstcst, dmapro")}},
        {"20190130", "20190131", {check("e_cstcst")}},
        {"20190131", "20190204", {check("hgv")}},
        {"20190204", "20190208", {check("auxperapl, peracc")}},
        {"20190208", "20190212", {check("res")}},
        {"20190212", "20190227", {check("kavlog")}},
        {"20190227", "20190228", {check("res, hmores")}},
        {"20190228", "20190301", {check("res, e_cnvpag")}},
    };
    // The array is built on the first call and kept for the life of the program, so the result
    // does not depend on a local that is gone. The functions handed to migrate are only named in
    // it, and do their work later, when an Upgrade is passed to them.
    return steps;
}

} // namespace upgrade
