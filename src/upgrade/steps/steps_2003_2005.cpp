/*
 * Continues the upgrade from label 20031229 to label 20050317 and holds the data migrations that
 * its entries call. steps_2003_2005 hands out the table; the entries pass the helpers to migrate,
 * and each helper works through the Upgrade it receives, with no state of its own. Several helpers
 * test the data first, for an empty target, a null field or a zero reference, and leave alone what
 * is already filled in. Some also rely on actions placed before them in their entry, so moving a
 * call can change its result.
 */
#include "core/text/text_printf.hpp"
#include "database/schema/column_changes.hpp"
#include "upgrade/migrations/activity_employees.hpp"
#include "upgrade/migrations/long_parameters.hpp"
#include "upgrade/migrations/rental_history.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// Goes through three tables with two columns each, six pairs in all. Its entry runs it before the
// check that names cli and prv.
void drop_obsolete_columns(Upgrade& upgrade)
{
    for (std::string_view table : {"cli", "prv", "age"})
        for (std::string_view column : {"perdocide", "perultide"}) {
            // The index goes first because some engines refuse to drop a column that an index
            // still uses. Its name is built from table and column, as in cli_perdocide, so an
            // index named otherwise is not covered.
            upgrade.drop_index(text_printf("%s_%s", table, column), table);
            upgrade.drop_column(column, table);
        }
}

// Copies auxtar into auxtarcli with the same ide, so a number that identified a tariff finds its
// counterpart in the new table. The entry drops the indexes of auxtarcli before this and checks
// the table again afterwards, since repeated codes would clash with an index during the insert.
void copy_tariffs_to_customers(Upgrade& upgrade)
{
    // A single row in auxtarcli is enough to skip the copy, which keeps a second run from
    // inserting the same ide values again.
    if (upgrade.count("select count(*) from auxtarcli") == 0)
        upgrade.convert_rows("auxtar", "", [&](int first, int last) {
            // Both ends of the range are included: with 1 and 500, rows 1 and 500 are copied.
            // Ranges must therefore not share an end, or that row would be inserted twice.
            return upgrade.database.execute_sql(
                {"insert into auxtarcli (ide,cod,res,pos,fecbaj,tiemod) select ide,cod,res,pos,fecbaj,tiemod"
                 " from auxtar where ide between ? and ?",
                 first, last});
        });
}

// Replaces nulls in the two tariff tables by the default literal of each field's type. It touches
// null values alone, so it can be called again, and the table does so: once for 20040305 and once
// for 20050225, there after a check of both tables.
void fill_empty_tariffs(Upgrade& upgrade)
{
    // A literal of NULL means that the type has no default to offer, and such fields are skipped,
    // as the update would write null over null. Each remaining field gets a statement of its own,
    // because a row may be null in one field and filled in another.
    for (std::string_view table : {"tarcli", "tarprv"})
        for (const database::FieldRecord& field : upgrade.database.table(table).record().fields)
            if (std::string_view value = database::default_literal(field.type); value != "NULL")
                upgrade.run(text_printf("update %s set [%s]=%s where [%s] is null", table, field.name, value,
                                        field.name),
                            table);
}

// Products tell whether they are sold and bought. Where hardly any does, nobody has filled that in yet.
void mark_products_as_sold_and_bought(Upgrade& upgrade)
{
    // A product that is both sold and bought counts twice here. Among 1000 products, 50 marked
    // both ways give 100 marks.
    int marks = upgrade.count("select count(*) from pro where tipven=1") +
                upgrade.count("select count(*) from pro where tipcom=1");
    // The division drops the remainder. With 1000 products the limit is 100, so 90 marks lead to
    // the update and 100 do not. With fewer than 10 products, or none, the limit is 0 and nothing
    // changes. The update has no condition and overwrites the marks already set.
    if (marks < upgrade.count("select count(*) from pro") / 10)
        upgrade.run_counted("Actualizando pro.tipven, pro.tipcom", "update pro set tipven=1,tipcom=1");
}

// A positive pasoriide is what shows that a document comes from another; rows with zero or null
// keep their pasori. The entry checks the same eight tables first.
void mark_documents_made_of_others(Upgrade& upgrade)
{
    for (std::string_view table : {"dvo", "dvp", "dva", "dvf", "dco", "dcp", "dca", "dcf"})
        upgrade.run(text_printf("update %s set pasori=1 where pasoriide>0", table));
}

// At first a row named a task and the one that follows it, now a task and the one that precedes it.
void turn_following_tasks_into_preceding(Upgrade& upgrade)
{
    // Without a positive reference in either column there is nothing to convert, and the old
    // columns stay as they are.
    if (upgrade.count("select count(*) from tartar where tarant>0 or tarsig>0") == 0)
        return;
    // Indexes are dropped without being rebuilt, so that none holds on to the columns removed
    // below. The check of tartar that follows in the entry comes after the new columns exist.
    upgrade.renew_indexes("tartar", database::Regenerate::drop_only);
    // The row is now seen from the later task. One with tarant 5 and tarsig 8 becomes taride 8 and
    // tarpre 5: task 8 is preceded by task 5.
    upgrade.add_column("tartar", "taride", "integer", "tarsig");
    upgrade.add_column("tartar", "tarpre", "integer", "tarant");
    // The old columns are the sole source of these values, so they are dropped only once the
    // copies are found equal in the rows. Otherwise they stay beside the new ones.
    if (!upgrade.all_rows_are("tartar", "taride=tarsig and tarpre=tarant"))
        return;
    upgrade.drop_column("tarsig", "tartar");
    upgrade.drop_column("tarant", "tartar");
}

// Budgets of accounts have long been in cuepre. Another table of this name stays.
void drop_old_budgets(Upgrade& upgrade)
{
    // The columns named in the query are what tells the old budget table from another called pre.
    // Nothing is copied before the drop.
    if (upgrade.answers("select count(ide) from pre where conide>0 and anomes>0 and pre<>0 and pre2<>0"))
        upgrade.drop_table("pre");
}

// Fills the cost centre of collections and payments from the invoice that conide points to. A cob
// row with conide 7 and cenide 0 takes the cenide of dvf row 7; a row whose cenide is already set
// keeps it.
void take_cost_centres_of_invoices(Upgrade& upgrade)
{
    upgrade.update_join("Actualizando campo cenide en cobros",
                        {"cob", "dvf", "cob.conide=dvf.ide", "cenide=cenide", "cob.cenide=0"});
    upgrade.update_join("Actualizando campo cenide en pagos",
                        {"pag", "dcf", "pag.conide=dcf.ide", "cenide=cenide", "pag.cenide=0"});
}

// Lines of work reports without an obride take that of their hmo. The filter compares with 0,
// which null does not match, so the entry first turns null obride values of hmores into 0; in the
// opposite order those lines would be left out.
void take_works_of_reports(Upgrade& upgrade)
{
    upgrade.update_join("Actualizando campo obride en partes trabajo",
                        {"hmores", "hmo", "hmores.hmoide=hmo.ide", "obride=obride", "hmores.obride=0"});
}

} // namespace

Steps steps_2003_2005()
{
    // Some entries cannot be repeated freely. For 20040616, tar.can is multiplied by 60, so 2
    // becomes 120, and a second run would make it 7200. The updates of log and of
    // proalmser.fecentult look for null or zero values and bear repetition. The entry from
    // 20040507 to 20040510 has no actions and just joins two labels. In the last entry, two
    // indexes of obrparpre are dropped before the check of that table.
    static const UpgradeStep steps[] = {
        {"20031229", "20040107", {check("prmtpl, uve")}},
        {"20040107", "20040108", {check("con, apu, apa, regiva, prvces")}},
        {"20040108",
         "20040120",
         {check("auxcue"),
          when_all("auxcue", "bancue='' or bancue is null", run("update auxcue set bancue=cod,numemp=0"))}},
        {"20040120", "20040121", {check("comprm, compro, comcal")}},
        {"20040121", "20040122", {check("comcal")}},
        {"20040122", "20040126", {check("cve")}},
        {"20040126", "20040127", {check("age")}},
        {"20040127", "20040128", {check("usu")}},
        {"20040128", "20040129", {migrate(keep_long_parameters), check("cab")}},
        {"20040129", "20040202", {check("regiva, regirp, usu")}},
        {"20040202", "20040211", {check("alm")}},
        {"20040211", "20040212", {check("rco, rpa")}},
        {"20040212",
         "20040213",
         {check("dvopro, dvo, dvppro, dvp, dvapro, dva, dvfpro, dvf, dcopro, dco, dcppro, dcp, dcapro, dca, "
                "dcfpro, dcf")}},
        {"20040213", "20040214", {migrate(keep_fiscal_addresses_as_bytes)}},
        {"20040214", "20040217", {check("alq")}},
        {"20040217", "20040218", {check("auxacteve, emp, auxdpt, conpro")}},
        {"20040218",
         "20040219",
         {check("act, age, emp"), log("Actualizando act (agentes)"), migrate(give_activities_to_employees)}},
        {"20040219",
         "20040220",
         {log("Eliminando indices y campos obsoletos"), migrate(drop_obsolete_columns),
          check("cli, prv, ref, auxtarprv, auxzon, uve")}},
        {"20040220", "20040222", {check("uve, emp")}},
        {"20040222", "20040224", {check("tarcli, tarprv, compro")}},
        // Customers were classified by tariffs, and have classes of their own now. Tariffs with the same code
        // fit no index.
        {"20040224",
         "20040225",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, auxtar, auxtarcli, tarcli, "
                "tarprv, compro"),
          log("Actualizando datos a auxtarcli desde auxtar"), drop_indexes("auxtarcli"),
          migrate(copy_tariffs_to_customers), check("auxtarcli")}},
        {"20040225", "20040226", {check("tarcli, tarprv, compro")}},
        {"20040226", "20040305", {check("auxcueban, auxcue, rac, cen"), migrate(fill_empty_tariffs)}},
        {"20040305", "20040306", {check("auxrestip, res")}},
        {"20040306",
         "20040310",
         {check("dvopro, dvo, dvppro, dvp, dvapro, dva, dvfpro, dvf, dcopro, dco, dcppro, dcp, dcapro, dca, "
                "dcfpro, dcf, auxrestip, res, auxtarcli, tarcli, tarprv, compro")}},
        {"20040310", "20040311", {check("auxalmtip, alm")}},
        {"20040311", "20040312", {check("dvoprodes, dcoprodes")}},
        {"20040312",
         "20040321",
         {check("dnc, dncpro, com, comlin, comprv, dcopro, auxhor, sercon, dco, dcp, dca, dcf")}},
        {"20040321", "20040325", {check("auxpronat, dcppro, obr")}},
        {"20040325",
         "20040405",
         {check("dvapro, dcapro, dmapro, mov, dvaproser, dcaproser, dmaproser, proalmser, proalm, auxcue, "
                "iva")}},
        {"20040405", "20040416", {migrate(mark_products_as_sold_and_bought)}},
        {"20040416", "20040420", {check("cli, prv, fab")}},
        {"20040420",
         "20040507",
         {check("cli, prv, fab, tar, pro, cen, defext, proalm, dcfpro, dvo, dvp, dva, dvf, dco, dcp, dca, "
                "dcf")}},
        {"20040507", "20040510", {}},
        {"20040510", "20040511", {check("dncpro")}},
        {"20040511", "20040517", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cli, concnt, pro, proprv")}},
        {"20040517",
         "20040524",
         {check("dvopro, dvo, dvppro, dvp, dvapro, dva, dvfpro, dvf, dcopro, dco, dcppro, dcp, dcapro, dca, "
                "dcfpro, dcf, tarprv, cli, obr, auxban")}},
        {"20040524", "20040527", {check("tar, tartar, tarres")}},
        {"20040527",
         "20040528",
         {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf"), quietly(migrate(mark_documents_made_of_others))}},
        {"20040528",
         "20040612",
         {check("auxacteve, defext, conpro, dcfpro, auxobrcon, obrcer, dvppro, dcppro, pro, proalm, tarcli, "
                "tarprv, tar")}},
        {"20040612", "20040615", {migrate(turn_following_tasks_into_preceding), check("obr, tartar")}},
        // Durations are in minutes from now on.
        {"20040615", "20040616", {log("Actualizando tar.can"), run("update tar set can=can*60")}},
        {"20040616", "20040619", {check("dvo, dvp, dva, dvf, cli, prv, fab, entrec")}},
        {"20040619",
         "20040703",
         {check("hmo, hmores, hgv, hgvres, auxhor, regirp"), drop_column("reclet2", "regirp")}},
        {"20040703",
         "20040711",
         {check("auxalqcon, alq, alqcli, alquve, alqcon, alqvar, pro, tarcli, tarprv, proalmser"),
          log("Actualizando proalmser.fecentult"),
          run("update proalmser set fecentult=fecent where fecentult=0 or fecentult is null")}},
        {"20040711", "20040715", {check("auxalqipc, auxalqcon, alq, alqcli, alquve, alqcon, alqvar")}},
        {"20040715", "20040719", {check("obr, auxobrcla")}},
        {"20040719", "20040724", {check("auxmun, auxpro, auxalqcon, alqcon, alqvar")}},
        {"20040724", "20040726", {check("dvo, dvp, dva, dvf")}},
        {"20040726", "20040729", {check("auxalqcon, alqcon")}},
        {"20040729", "20040820", {check("obr, emp")}},
        {"20040820", "20040821", {migrate(drop_old_budgets), check("obr")}},
        {"20040721", "20040822", {check("obr, emp, hpc, hpcpro")}},
        {"20040822",
         "20040827",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, hgvres, hmores, hpcpro")}},
        {"20040827", "20040907", {check("hpcpro, alm")}},
        {"20040907", "20040915", {check("defext")}},
        {"20040915", "20040916", {check("con")}},
        {"20040916",
         "20040929",
         {check("propre, propro, cli, prv, fab, auxeit, dvo, dvp, dva, dvf, dco, dcp, dca, dcf")}},
        {"20040929",
         "20041008",
         {check("auxalqcon, dvo, dvp, dva, dvf, alqvar, alqcon, alq, auxalqipt, prvcer, prv, age")}},
        {"20041008", "20041014", {check("auxdel, proprv, alq, proalm")}},
        {"20041014",
         "20041102",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, alm, prm, c_emp, c_cns, "
                "auxcarpro, pro, proalm, tarcli, tarprv, cli, auxcrease, auxdel, proprv, alq, reshor, "
                "auxala, conala")}},
        {"20041102", "20041112", {check("concnt, cli")}},
        {"20041112", "20041113", {check("ctr, ctrpro, ctrrec, ctrproana, ctrprodes")}},
        {"20041113",
         "20041118",
         {check("log"), tagged("log upd", run("update log set ori=0 where ori is null"))}},
        {"20041118", "20041126", {check("auxala, conala, conest, emp, alq")}},
        {"20041126", "20041131", {check("dvo, dvp, dva, dvf, dco, ctr, dcp, dca, dcf")}},
        {"20041131",
         "20041221",
         {check("dvo, dvp, dva, dvf, dco, ctr, dcp, dca, dcf, dvopro, dvppro, dvapro, dvfpro, condir, "
                "auxcarpro, pro, proalm, tarcli, tarprv, cli, auxcrease, auxdel, proprv, reshor, concnt, "
                "ctrpro, ctrrec, ctrproana, ctrprodes, log, auxala, conala, conest, emp, alq, clf, mar, cnt, "
                "dep, agu, mac, amo, inv, iam, ham, man, obrtecext, usu"),
          tagged("log upd", run("update log set ori=0 where ori is null"))}},
        {"20041221", "20041223", {check("obrtecext, usu, concnt, dvopro, dvppro, dvapro, dvfpro")}},
        {"20041223",
         "20041225",
         {check("auxgco, auxcnc, auxestniv, auxest, auxidiniv, auxidi, auxprf, e_tbc, e_bascot, e_ttc, "
                "e_tipcot, e_epicot, e_tct, e_connom, e_cnv, e_cnvpag, e_cnvniv, e_nivcat, empfam, emppue, "
                "emphis, empabs, jer, jeg, jep, per, pue, puepre, rno, nom, nomcon, nomgco")}},
        {"20041225",
         "20041230",
         {check("dvo, dvp, dva, dvf, dco, ctr, dcp, dca, dcf, dvfpro, dmm, dmmpro, dmmproser, taralq, pro, "
                "alm")}},
        {"20041230",
         "20041231",
         {check("dvopro, dvppro, dvapro, dvfpro, ctrpro, dcopro, dcppro, dcapro, dcfpro")}},
        {"20041231",
         "20050225",
         {check("emp, hgv, hmo, obr, hgvres, hmores, dvopro, dvppro, dvapro, dvfpro, ctrpro, dcopro, dcppro, "
                "dcapro, dcfpro, auxubi, proalm, dmm, dmmpro, emprcc, cli, usu, obrparpar, obrparpre, "
                "obrfas, c_emp, dmmdvf, auxpai, auxhor, auxgas, tarcli, tarprv, taralq, comlin, cob, pag, "
                "emphis, dvo, dvp, dva, dvf, regirp"),
          migrate(generate_rental_history), migrate(take_cost_centres_of_invoices),
          drop_column("nundia", "emphis"), drop_column("nunhor", "emphis"),
          run("update hmores set obride=0 where obride is null"), migrate(take_works_of_reports),
          migrate(fill_empty_tariffs)}},
        {"20050225",
         "20050317",
         {drop_index("obrparpre_obrambfas", "obrparpre"), drop_index("obrparpre_obrparambfas", "obrparpre"),
          check("conpro, obrparpar, auxobramb, obramb, obrparpre, obr")}},
    };
    return steps;
}

} // namespace upgrade
