/*
 * Takes a database on from the mark where steps_2013_2015 ends to the one where steps_2017_2019
 * begins. Several steps move data between tables, and some build on earlier ones: documents go
 * from soddog to sodlin in one step, lines of sodlin are marked in the next, and the one after
 * copies those marks to dog. The functions protect existing data in different ways, by testing
 * that a column is unset in the whole table, by filtering rows, or by asking whether a column
 * exists, so look at which one applies before moving a step.
 */
#include "business/features.hpp"
#include "core/text/text_printf.hpp"
#include "database/schema/ddl.hpp"
#include "upgrade/migrations/coefficients_upgrade.hpp"
#include "upgrade/migrations/empty_tables.hpp"
#include "upgrade/migrations/obsolete_scripts.hpp"
#include "upgrade/migrations/workplaces_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// The step runs this before it checks tracam, so the check meets either no table at all or one
// that has rows to keep.
void drop_empty_translations(Upgrade& upgrade)
{
    drop_table_if_empty(upgrade, "tracam");
}

// Surcharges of some classes go to receipts and payments, and most have no due date of their own.
void fill_surcharges_of_receipts(Upgrade& upgrade)
{
    // Asked before the check, since the check can add diavto and the answer would then be yes for
    // every database. This is why the function checks rec itself and its step has no check of its
    // own.
    bool had_due_days = upgrade.answers("select max(diavto) from rec");
    upgrade.check("rec");
    // Done already means two things together: the column was there, and some row of these classes
    // has tipcyp=1, which the last statement sets. If a run stops after the first update, the next
    // one finds diavto but no such row and starts over. Rows that got -99 are then passed by, as
    // the first update takes only zero and null.
    if (had_due_days && upgrade.count("select count(*) from rec where cla in (4,5,7,8) and tipcyp=1") != 0)
        return;
    // What tells that this was done comes last.
    upgrade.run_counted("Actualizando rec dias vencimiento",
                        "update rec set diavto=-99 where cla not in (0,1) and (diavto=0 or diavto is null)");
    // Limited to tipcyp=0, so a row with another value keeps it, and its tipcypnod too.
    upgrade.run_counted("Actualizando rec",
                        "update rec set tipcyp=1,tipcypnod=1 where cla in (4,5,7,8) and tipcyp=0");
}

void use_cost_centres_of_works(Upgrade& upgrade)
{
    // The feature is asked first, so without it the table is not even read. One row with usaobrcos
    // filled stops the update for the whole table.
    if (business::query_feature("[08]") && upgrade.all_rows_are("obr", "usaobrcos=0 or usaobrcos is null"))
        upgrade.run_counted("Actualizando obr", "update obr set usaobrcos=2");
}

// Costs were measured in one scope: the first one of costs.
void give_measurements_their_scope(Upgrade& upgrade)
{
    // The scope with the lowest pos wins: with ide 7 at pos 2 and ide 4 at pos 1 the result is 4.
    // Here count reads the first value of the query, an ide, and not a number of rows.
    int scope = upgrade.count("select ide from auxobramb where ambcla=3 order by pos");
    // Zero stands for no scope of this class. Going on would only write the zero that ambide has
    // already.
    if (scope == 0)
        return;
    // Each table is tested by itself, so one with a scope in some row is left while the other may
    // be filled. The table name has to be put into the text because a parameter can stand only for
    // a value; the scope is passed as one.
    for (std::string_view table : {"obrcosmed", "obrcosmeh"})
        if (upgrade.all_rows_are(table, "ambide=0"))
            upgrade.run_counted(text_printf("%s: Actualizando ambide", table),
                                {text_printf("update %s set ambide=?", table), scope});
}

// The share of an employer in the contributions was one for all of them.
void split_shares_of_several_employments(Upgrade& upgrade)
{
    // The first of each pair goes only into the message. The second is the column to fill, used
    // twice in the statement: as the target and in the condition.
    constexpr std::pair<std::string_view, std::string_view> shares[] = {
        {"desempleo", "plupordes"}, {"FOGASA", "pluporfog"}, {"FP", "pluporfop"}};
    // With plupordis 50, plupordes 0 and pluporfog 30, a row ends with plupordes 50 and pluporfog
    // still 30. Filled rows no longer match, so a repeat finds nothing to do.
    for (auto [name, column] : shares)
        upgrade.run_counted(
            text_printf("Actualizando porcentajes de distribución de pluriempleo - %s", name),
            text_printf("update emphis set %s=plupordis where plupordis<>0 and %s=0", column, column));
}

// A line asked for several documents, and has one now: the last.
void take_documents_of_requested_ones(Upgrade& upgrade)
{
    // The probe reads no rows and only finds out whether soddog has the column. Hence one update
    // for each column: a missing psin does not keep the rest from being copied. The greatest ide
    // counts as the last document, so a line with documents 12 and 15 takes the values of 15, and
    // the same document serves all the columns.
    for (std::string_view column : {"dogide", "fec", "hor", "usu", "psin"})
        if (upgrade.answers(text_printf("select %s from soddog where 1=0", column))) // not all had them
            upgrade.update_join(
                "Actualizando líneas de listas de documentación",
                {.table = "sodlin",
                 .source = "soddog",
                 .join = "soddog.ide=(select max(d.ide) from soddog d where d.sodlinide=sodlin.ide)",
                 .assignments = text_printf("%s=%s", column, column)});
}

// Relies on the two steps before its own: the first fills dogide in sodlin through
// take_documents_of_requested_ones, and the second sets vrf=1 on the lines that have one. Run any
// earlier, it would lack the links or the marks that it copies.
void take_verifications_of_requests(Upgrade& upgrade)
{
    upgrade.update_join("Actualizando documentos multimedia",
                        {.table = "dog",
                         .source = "sodlin",
                         .join = "sodlin.ide=(select max(l.ide) from sodlin l where l.dogide=dog.ide)",
                         .assignments = "vrf=vrf,vrffec=vrffec,vrfhor=vrfhor,vrfusu=vrfusu"});
}

// By the tax number that was read from the document. Several suppliers may share one, or have none.
void find_suppliers_of_documents(Upgrade& upgrade)
{
    constexpr std::string_view index = "prv_cif_dog"; // only for this
    // An index of this name, left by a run that stopped halfway, would make the creation below
    // fail.
    upgrade.drop_index(index, "prv");
    // Keys are declared as repeated because a unique index could not be made over shared numbers.
    // The subquery of the update searches prv by cif for each document, which without an index
    // would mean reading the whole table each time.
    upgrade.run(
        create_index_sql("prv", "cif", index, database::IndexKeys::repeated, upgrade.database.engine_type()));
    // Documents that already have an entide are left alone. Of suppliers 5 and 9 with the same
    // number, min chooses 5, so a document gets one supplier and the same one on every run. The
    // test on proccif keeps documents without a number from being tied to a supplier that has none
    // either.
    upgrade.update_join("Actualizando documentos multimedia",
                        {.table = "dog",
                         .source = "prv",
                         .join = "prv.ide=(select min(p.ide) from prv p where p.cif=dog.proccif)",
                         .assignments = "entide=ide",
                         .condition = "(entide=0 or entide is null) and proccif<>''"});
    // Comes after the update because the index serves that search and nothing else.
    upgrade.drop_index(index, "prv");
}

} // namespace

// In the step for obrparmre, rows with ide 4, 7 and 9 for the same paride and usu are reduced to
// 4, since 7 and 9 each find a lower one. In mov, a hor of 93015 adds 0.093015 to fec, so one
// number sorts by both. The indexes of obr go before the columns they are named after, as SQL
// Server, for one, refuses to drop a column that an index still uses.
Steps steps_2015_2017()
{
    // To fill cansie in obrcosmed, the update finds the greatest fasnum whose numedi is lower than
    // that of the work, or 0 if there is none. It then takes the largest epscan among the lines of
    // that phase with the same coside and nature code. Quantities closer to zero than 0.00001 are
    // ignored, and no match gives 0. The '.' added to both codes lets two absent natures match.
    // when_all allows this only while cansie and feccamsie are zero in the whole table.
    static const UpgradeStep steps[] = {
        {"20150609",
         "20150610",
         {migrate(drop_empty_translations), check("tracam, cat, catidi, ppo, ppoidi")}},
        {"20150610", "20150622", {check("pag, tracam, obr")}},
        {"20150622", "20150715", {check("roectrpro, roectrcer, obrape, uve")}},
        {"20150715", "20150716", {migrate(fill_surcharges_of_receipts)}},
        {"20150716", "20150902", {check("hpc, hpcpro, emptre")}},
        {"20150902", "20150918", {migrate(use_cost_centres_of_works), check("emphis, roeinfeco")}},
        {"20150918", "20150920", {check("hmo, dvo, dvp, dva, dvf, ppo")}},
        {"20150920", "20150923", {migrate(delete_obsolete_scripts), check("apadiv")}},
        {"20150923",
         "20151006",
         {check("obrtecres, dnc, dncpro, auxprolin, cli, e_treele, obr, obramb, c_car")}},
        {"20151006", "20151008", {check("condir, catpro, obrparpar")}},
        {"20151008", "20151022", {check("alqcon, cli, mov")}},
        {"20151022", "20151023", {check("ereemp")}},
        {"20151023", "20151102", {check("obrparfor")}},
        {"20151102", "20160106", {check("empabs, empabspcb, dncpro, cer, ppo, dnc")}},
        {"20160106", "20160108", {check("ctr, dcp, dco, dca, dcf")}},
        {"20160108", "20160110", {check("com, roclin")}},
        // Not divided: MariaDB would keep four decimals.
        {"20160110", "20160113", {check("mov"), run("update mov set fechor=fec+hor*0.000001")}},
        {"20160113", "20160114", {check("mov")}},
        {"20160114", "20160207", {check("ppo, relnattarprv, obr, roe, roehojc, roehoje")}},
        {"20160207", "20160209", {check("empabs, empabsmp, roe")}},
        {"20160209", "20160225", {check("obrtecext, obrparmre")}},
        {"20160225", "20160301", {check("cen")}},
        {"20160301", "20160318", {check("amc, amp, amcpro, amppro, apu")}},
        {"20160318",
         "20160322",
         {check("cli, e_cnv, e_cnvss, e_cnvac, e_cnvpag, e_cnvniv, amc, amp, amcpro, amppro")}},
        {"20160322", "20160325", {check("cta, auxamc, auxamp, amc, amp")}},
        {"20160325", "20160330", {check("obrcos, roo, roolin, obr, obrper, defext, calcab")}},
        // Of the marks that a user has on a branch the first one stays.
        {"20160330",
         "20160331",
         {log("Estado de las ramas del árbol de partidas de las obras"),
          tagged("01", run("delete from obrparmre where exists (select 1 from obrparmre m where "
                           "m.paride=obrparmre.paride and m.usu=obrparmre.usu and m.ide<obrparmre.ide)"))}},
        {"20160331", "20160420", {check("cer, ctr, dco, dcp, dca, dcf, dvo, dvp, dva, dvf")}},
        {"20160420",
         "20160422",
         {drop_index("obrcosmed_obridecosni", "obrcosmed"), drop_index("obrcosmeh_obridecosnim", "obrcosmeh"),
          check("obrper, obrcosmed, obrcosmeh"), migrate(give_measurements_their_scope)}},
        {"20160422",
         "20160423",
         {check("emphis, nomplu, e_tc1rnt"), migrate(split_shares_of_several_employments)}},
        {"20160423", "20160425", {check("prvres, sod")}},
        {"20160425",
         "20160428",
         {check("auxlug, auxorgdes, auxdptdes, auxaredes, auxserdes, auxunides, emp, can, emx, empemp"),
          migrate(convert_workplaces)}},
        {"20160428",
         "20160511",
         {check("paimaxhor, auxnivsal, tarmob, hderes, obrper, obrestpar, prv, fab, resniv")}},
        {"20160511",
         "20160514",
         {check("per, auxobramb, sodlin"), migrate(take_documents_of_requested_ones)}},
        {"20160514",
         "20160525",
         {check("defava, sodlin"), log("Actualizando líneas de listas de documentación"),
          tagged("01", run("update sodlin set vrf=1 where dogide<>0 and dogide is not null"))}},
        {"20160525", "20160527", {check("hderes, hmores, dog"), migrate(take_verifications_of_requests)}},
        {"20160527", "20160601", {check("obrtecext, obrtecres, ham, tarmob, e_connom, e_cnvcon")}},
        {"20160601", "20160603", {check("e_cnv, e_cnvniv, emphis, conextmul")}},
        {"20160603", "20160605", {check("dogres"), migrate(find_suppliers_of_documents)}},
        {"20160605", "20160607", {check("e_pin, emphis, auxcrp")}},
        {"20160607", "20160608", {check("per")}},
        {"20160608", "20160701", {check("inv")}},
        // The quantity certified is the one in the cost summary of the last phase before the current
        // certification.
        {"20160701",
         "20160705",
         {check("obrcosmed, obrcosmeh"),
          when_all("obrcosmed", "cansie=0 and feccamsie=0",
                   run("update obrcosmed set cansie=coalesce((select max(l.epscan) from roclin l,roc "
                       "r,obr o where o.ide=obrcosmed.obride and o.numedi>0 "
                       "and r.obride=o.ide and r.fas=coalesce((select max(f.fasnum) from obrfas f "
                       "where f.obride=o.ide and f.numedi<o.numedi),0) "
                       "and l.rocide=r.ide and l.coside=obrcosmed.coside "
                       // Without a nature both are empty, which Oracle takes for null.
                       "and concat(coalesce(l.cod,''),'.')=concat(coalesce((select n.cod from auxpronat n "
                       "where n.ide=obrcosmed.natide),''),'.') and abs(l.epscan)>=0.00001),0)"))}},
        {"20160705",
         "20160719",
         {check("nomrqc, auxincfic, auxterfic, e_aus, e_pre, e_fic, auxemp, apudiv")}},
        {"20160719", "20160908", {check("concnt, ctr, auxdopent, obreshpar")}},
        {"20160908", "20160912", {check("auxdopent, sodlin, red, dco, dcp, dca, dcf")}},
        {"20160912",
         "20160915",
         {drop_index("obr_empclaide", "obr"), drop_index("obr_auxclaide", "obr"),
          drop_column("empclaide", "obr"), drop_column("auxclaide", "obr"), drop_column("divres", "obr"),
          migrate(drop_old_coefficients), check("auxempclan, obr, cli, ref, prv, fab, k_lic, mie")}},
        {"20160915", "20160926", {check("e_aus, e_pre, res, rester")}},
        {"20160926", "20160928", {check("propco, e_fic")}},
        {"20160928", "20161007", {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcapro, dcfpro, ctrpro")}},
        {"20161007", "20161010", {check("auxdopent, nomasi, obrfas")}},
        {"20161010", "20161020", {check("dcppro, ros, roslin, empabs, obr")}},
        {"20161020",
         "20161121",
         {check("c_cns, ros, obrparpar, e_porret"), log("Eliminando índice: ros_obridefas"),
          drop_index("ros_obridefas", "ros")}},
        {"20161121", "20161122", {check("emp, can, emx, apu")}},
        {"20161122", "20161203", {check("uve, sodlin, e_pre, auxincfic")}},
        {"20161203", "20161220", {check("usuemp")}},
        {"20161220", "20161222", {check("dco, dcp, dca, dcf, dvo, dvp, dva, dvf")}},
        {"20161222", "20170106", {check("prvres, e_deddia")}},
    };
    // Static storage keeps the array after the function returns, and later calls give the same
    // entries without building them again.
    return steps;
}

} // namespace upgrade
