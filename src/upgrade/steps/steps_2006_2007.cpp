/*
 * Lists the upgrade steps that follow those of 2005 to 2006, up to the end of the next year, with
 * the conversions that only they use. These mostly fill new columns from older ones: running
 * totals, line totals, natures, and values of columns that were renamed. They look first at
 * whether the target already has values, or rely on a condition in the step, so that figures
 * entered since are not overwritten. Where the source is deleted afterwards, this depends on the
 * copy having succeeded.
 */
#include "upgrade/migrations/card_signatures.hpp"
#include "upgrade/migrations/employees_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;

namespace {

// True when at least one row meets the condition. Table and condition become part of the statement
// as they are, so they must be SQL text written in the code and not values from the data.
bool has_rows(Upgrade& upgrade, std::string_view table, std::string_view condition)
{
    return upgrade.count(text_printf("select count(*) from %s where %s", table, condition)) != 0;
}

// What was done up to a line, itself included, was the sum of two columns.
void fill_origin_amounts(Upgrade& upgrade)
{
    // Takes the table, the column to fill and the two columns whose sum it is. The amounts before
    // the line and of the line itself are only read.
    auto fill = [&](std::string_view table, std::string_view total, std::string_view before,
                    std::string_view own) {
        // The table is filled only if some row has an earlier amount and no row has a total yet.
        // The second test makes a repeated run harmless and protects totals written since; a
        // single total other than 0 is enough to leave the table alone. With 30 before and 12 in
        // the line, the total becomes 42.
        if (has_rows(upgrade, table, text_printf("%s<>0", before)) &&
            !has_rows(upgrade, table, text_printf("%s<>0", total)))
            upgrade.run_counted(text_printf("%s: %s %s", table, translate("Actualizado"), total),
                                text_printf("update %s set %s=%s+%s", table, total, before, own));
    };
    // These ten tables of lines have the same column names, so the two calls below serve for all
    // of them.
    for (std::string_view table :
         {"dvopro", "dvppro", "dvapro", "dvfpro", "cerpro", "dcopro", "dcppro", "dcapro", "dcfpro", "ctrpro"})
    {
        // Quantities and amounts are judged apart: a table whose quantities are already totalled
        // can still have its amounts filled.
        fill(table, "canoriori", "canoriant", "can");
        fill(table, "imporiori", "imporiant", "tot");
    }
    // Certification lines have a third set of columns, which the other tables of the loop are not
    // asked for.
    fill("cerpro", "impproori", "impproant", "imppropar");
}

// The values of a column that another one replaces. False when there is no such column, or when they
// could not be taken over.
bool take_over_column(Upgrade& upgrade, std::string_view table, std::string_view old, std::string_view column)
{
    // Counting the old column is a way to ask whether it exists: the statement fails without it.
    // This is what makes a further run end here after the column has been dropped.
    if (!upgrade.answers(text_printf("select count(%s) from %s", old, table)))
        return false;
    // A value above 0 anywhere in the new column means that it is in use, and then nothing is
    // copied but the result is still true, so the caller may drop the old column. Otherwise the
    // whole column is copied, and the result tells whether that worked.
    return has_rows(upgrade, table, text_printf("%s>0", column)) ||
           upgrade.run_counted(text_printf("%s: %s->%s", table, old, column),
                               text_printf("update %s set %s=%s", table, column, old));
}

void take_over_new_or_used(Upgrade& upgrade)
{
    // The result is not needed, since nueusu is not dropped here. A table that fails or lacks the
    // column does not keep the next ones from being tried.
    for (std::string_view table : {"dmppro", "ctapro", "taralq"})
        take_over_column(upgrade, table, "nueusu", "nueusa");
}

void rename_absence_column(Upgrade& upgrade)
{
    // The two names differ only in the order of their letters: ingit is the old column and ignit
    // the new one. The old one is dropped only when its values are in the new one or are no longer
    // needed there.
    if (take_over_column(upgrade, "empabs", "ingit", "ignit"))
        upgrade.drop_column("ingit", "empabs");
}

// Record cards were concepts, which had their codes and names.
void name_record_cards(Upgrade& upgrade)
{
    // Kept as a local number because the delete below is its only use; the rows of con still carry
    // it in tip.
    constexpr int record_card = 200; // no type any more
    // The concepts are deleted only if the update succeeded, as they are the source of the codes
    // and names. In "cod=cod,res=res" the left names belong to dVen and the right ones to con.
    if (upgrade.update_join(
            "dVen",
            {.table = "dVen", .source = "con", .join = "dVen.ide=con.ide", .assignments = "cod=cod,res=res"}))
        upgrade.run({"delete from con where tip=?", record_card});
}

// One row for every company and month with operations between companies.
void create_intercompany_months(Upgrade& upgrade)
{
    ValueRows months;
    // The "not exists" leaves out months that already have their row, so running this again adds
    // only what is missing. "distinct" reduces the operations of a month to one row: forty
    // operations of company 1 in month 3 of 2006 give one record.
    if (!upgrade.report(upgrade.database.query_values(
            "select distinct empide,mesimp,eje from c_opeico o where not exists (select 1 from c_semopi s"
            " where s.empide=o.empide and s.mesimp=o.mesimp and s.eje=o.eje)",
            months)))
        return;
    auto table = upgrade.database.table("c_semopi");
    for (const std::vector<Cvar>& month : months) {
        // Each result is reported by itself and the loop goes on, so a month that cannot be
        // created does not hold back the others.
        upgrade.report(
            Status{table.create_record({{"empide", month[0]}, {"mesimp", month[1]}, {"eje", month[2]}})});
    }
}

// Rewrites tot in all rows of the table, also in those that have one. The callers are therefore
// run under a when_all that asks for totals of zero or null.
void total_lines(Upgrade& upgrade, std::string_view table, std::string_view quantity)
{
    // The quantity is put directly before "*pre", so an expression with a sum or a difference has
    // to bring its own parentheses. Rounding uses the decimals that the database has for amounts:
    // with 2 of them, 3 units at 1.111 give 3.33.
    upgrade.run_counted(text_printf("%s: %s", table, translate("actualizando tot")),
                        text_printf("update %s set tot=round(%s*pre,%d)", table, quantity,
                                    upgrade.database.amount_decimals()));
}

void total_contract_lines(Upgrade& upgrade)
{
    // The parentheses are needed: with can 10, cancan 4 and pre 5 the total is 30, while without
    // them it would be 10 less 20.
    total_lines(upgrade, "ctapro", "(can-cancan)");
}

void total_report_lines(Upgrade& upgrade)
{
    // Nothing is subtracted here, so the total is the whole quantity by the price.
    total_lines(upgrade, "dmmpro", "can");
}

void take_natures_of_products(Upgrade& upgrade)
{
    // Unlike the function of the same name among the steps of 2005, this one does not test the
    // table itself and would replace natures already given. Its step calls it only under when_all
    // with "natide=0".
    upgrade.update_join("hpcpro.natide", {.table = "hpcpro",
                                          .source = "pro",
                                          .join = "hpcpro.proide=pro.ide",
                                          .assignments = "natide=natide"});
}

} // namespace

// An index whose columns or uniqueness change is dropped before the check of its table, as for
// reshor, auxzon and con. One later step repeats earlier drops and checks of this table, so these
// actions have to work on a database that has already been through them.
Steps steps_2006_2007()
{
    // The updates of hgvres and hmores split a date by rounding: 20070612 gives 2007, and then
    // 200706 less 200700 is 6. Rounding never goes up here, because a month and day add at most
    // 0.1231 to the year, and a day at most 0.31 to the month. In the update of ctrpro, coalesce
    // gives 0 to lines that nothing was served from, where the sum alone would be null.
    static const UpgradeStep steps[] = {
        {"20061007",
         "20061011",
         {check("emp, can, emx, e_tct, act, obrparpar"), migrate(split_employee_classes)}},
        {"20061011",
         "20061012",
         {check("dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, cet"),
          migrate(fill_origin_amounts)}},
        {"20061012", "20061021", {check("auxalqipc, auxalqipt, auxalqcon, alqcon, prmcon, apu, cta")}},
        // The effect of a remittance is that of its collections or payments.
        {"20061021",
         "20061028",
         {check("robexp, cta, ctalea, rco, rpa, prv, age"),
          when_all("rco", "efeide=0 or efeide is null",
                   run("update rco set efeide=(select max(efeide) from cob where remide=rco.ide)")),
          when_all("rpa", "efeide=0 or efeide is null",
                   run("update rpa set efeide=(select max(efeide) from pag where remide=rpa.ide)"))}},
        {"20061028", "20061029", {check("cta, dmppro, ctapro, taralq"), migrate(take_over_new_or_used)}},
        {"20061029", "20061030", {migrate(merge_candidates_into_employees)}},
        {"20061030",
         "20061107",
         {check("dVen, dCam, dTab, dAux, dRcf, dRcl, dRcx, res, auxrestip, maq, dvo, dvp, dva, dvf, cer, "
                "dvopro, dvppro, dvapro, dvfpro, cerpro"),
          migrate(name_record_cards)}},
        {"20061107",
         "20061117",
         {check("dVen, dCam, maq, auxmaqtip, auxmaqope, maqrep, maqopepre, maqoperea, cta, ctapro")}},
        {"20061117",
         "20061133",
         {check("emphis, nom, nomcon, resmov, hmores, hmo, taralq, conest, tar, alm, rob, dmmpro, cli, "
                "auxmaqope, cta, auxobrtca, res")}},
        {"20061133", "20061201", {check("gra")}},
        // What a line of a purchase contract has served is what went from it to delivery notes.
        {"20061201",
         "20061202",
         {run("update ctrpro set canser=(select coalesce(sum(can),0) from ctrprodes where "
              "docproide=ctrpro.ide and docdestip=14)")}},
        {"20061202",
         "20061229",
         {check("hpc, hpcpro, auxhor, obr, dmppro, emp, usucon, auxrot, pro, ctapro, dmmpro, dmm, cta, "
                "concam")}},
        {"20061229",
         "20070117",
         {check("contca, concam, acugra, dVen, auxobramb, auxcue, auxeit, auxtracon, auxtracam, auxtrarem, "
                "hpc, alm, act, c_semopi"),
          migrate(create_intercompany_months)}},
        {"20070117", "20070129", {check("cta, dmm, obr, cab, reshor, hmores")}},
        {"20070129",
         "20070131",
         {check("auxala"), run("update hmores set tot=pre*can where tot=0 and pre<>0 and can<>0")}},
        {"20070131",
         "20070208",
         {log("Eliminando índice: reshor_residehoride (quitar clave única)"),
          drop_index("reshor_residehoride", "reshor"),
          check("age, dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, obr, "
                "reshor, tar")}},
        {"20070208", "20070228", {check("obr, comcal, auxcomcal, auxala, conala, mov, ham, defext, pro")}},
        {"20070228", "20070308", {check("conala, auxala, ctapro, dmmpro")}},
        {"20070308",
         "20070309",
         {check("dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, dmapro, "
                "mov, tarcli, tarprv")}},
        {"20070309",
         "20070311",
         {check("dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, dmapro, "
                "mov, tarcli, tarprv, auxacttip, auxacteve, auxactseg")}},
        {"20070311", "20070314", {check("cve, cco, cerpro")}},
        {"20070314",
         "20070315",
         {check("dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, dncpro")}},
        {"20070315", "20070319", {check("empabs"), migrate(rename_absence_column)}},
        {"20070319", "20070321", {check("proalm, auxobrfif")}},
        {"20070321", "20070322", {check("dmm, act")}},
        {"20070322",
         "20070331",
         {check("e_priact, e_priocu, e_hispac, e_hispoc, Movimientos, sercon, conseg, conpro")}},
        {"20070331",
         "20070405",
         {drop_index("auxzon_cod", "auxzon"), drop_index("auxzoa_cod", "auxzoa"),
          drop_index("auxdpt_cod", "auxdpt"), drop_index("auxdiv_cod", "auxdiv"),
          check("auxzon, auxzoa, auxdpt, auxdiv, cta, auxfam, auxprolin, auxpronat")}},
        {"20070405", "20070410", {check("conseg, ref, cli, prv, age, fab, cerproana")}},
        {"20070410",
         "20070411",
         {check("ctapro, dmmpro"), when_all("ctapro", "tot=0 or tot is null", migrate(total_contract_lines)),
          when_all("dmmpro", "tot=0 or tot is null", migrate(total_report_lines))}},
        {"20070411",
         "20070416",
         {check("auxzon, auxzoa, auxdpt, auxdiv, cta, auxfam, auxprolin, auxpronat, cen")}},
        {"20070416",
         "20070417",
         {log("Eliminado índice con.doc"), drop_index("con_doc", "con"),
          log("Nuevo índice con.empdoc y con.emptipdoc"), check("con")}},
        {"20070417", "20070418", {check("emp, nom, emphis")}},
        {"20070418",
         "20070419",
         {drop_index("auxzon_cod", "auxzon"), drop_index("auxzoa_cod", "auxzoa"),
          drop_index("auxdpt_cod", "auxdpt"), drop_index("auxdiv_cod", "auxdiv"),
          log("Eliminado índice con.doc"), drop_index("con_doc", "con"),
          check("auxzon, auxzoa, auxdpt, auxdiv, cta, auxfam, auxprolin, auxpronat, cen, conseg, ref, cli, "
                "prv, age, fab, cerproana, ctapro, dmmpro, emp, nom, emphis, con")}},
        {"20070419",
         "20070508",
         {check("auxobrtca, hgv, auxgas, auxacttip, prv, cli, ref, fab, age, auxefe, obrctr")}},
        {"20070508",
         "20070516",
         {check(
             "alm, prv, fab, cli, age, ref, condir, concnt, act, obr, emp, can, emx, auxefc, auxefp, gra")}},
        {"20070516", "20070521", {check("prv, fab, cli, age, ref, dncpro, e_brc, e_brl")}},
        {"20070521",
         "20070528",
         {check("hth, htr, htrcon, auxhthsit, auxhthtip, auxhtrori, auxhtrcoc, auxhtrcol, e_csr, e_bsr, "
                "emphis, nom, obr")}},
        {"20070528",
         "20070531",
         {check("emphis, empirp, auxgra, auxhtrcoc, htr, obr"), log("Eliminando campo: empirp_calaut"),
          drop_column("calaut", "empirp")}},
        {"20070531",
         "20070608",
         {check("cli, concnt, conest, conpro, emp, emphco, can, emx"),
          log("Eliminado índice emphis_empempfec"), drop_index("emphis_empempfec", "emphis")}},
        {"20070608", "20070612", {check("nom")}},
        {"20070612",
         "20070613",
         {check("hgvres, hmores"),
          when_all(
              "hgvres", "mes=0 and ano=0",
              run("update hgvres set ano=round(fec/10000,0),mes=round(fec/100,0)-round(fec/10000,0)*100")),
          when_all(
              "hmores", "mes=0 and ano=0",
              run("update hmores set ano=round(fec/10000,0),mes=round(fec/100,0)-round(fec/10000,0)*100"))}},
        {"20070613",
         "20070615",
         {check("auxtdi, hth, htr, htg, htrhue, htrcon, auxhthsit, auxhthtip, auxhtrori, auxhtrseg, "
                "auxhtrcoc, auxhtrcol, obrparpar, gra")}},
        {"20070615",
         "20070624",
         {check("auxparara, pro, auxpronat, hth, htr, auxtdi, auxtds, htrhue, auxdpt, conest")}},
        {"20070624",
         "20070630",
         {check("cli, prv, age, fab, ref, inv, htg, auxdpt, auxcrecap, auxcreeva, e_vari, cla, obr, inv")}},
        {"20070630", "20070710", {check("htrcon, auxhtrreg, htr, enalog, avaseg, dcfpro, dvfpro")}},
        {"20070710", "20070711", {check("cli, prv, age, fab, ref, obr")}},
        {"20070711", "20070717", {check("auxgco, nom, usuemp")}},
        {"20070717",
         "20070730",
         {check("dvopro, dvppro, dvapro, dvfpro, cerpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, obrtecext, "
                "movimientos, htr, hpcpro")}},
        {"20070730",
         "20070823",
         {check("e_tc1, e_tc1bas, e_tc1rnt, e_flc, e_flc1, e_flc1rnt"), drop_table("nomcc")}},
        {"20070823",
         "20070915",
         {check("htr, htg, dog, auxdogcla, dco, dcp, dca, dcf, ctr, obr, auxhor, auxtracam, empabs, nom, "
                "cet, auxobrcin, prm")}},
        {"20070915", "20070918", {check("con, robexp, dcfpro, obr, auxobrtip")}},
        {"20070918",
         "20070923",
         {check("consubtip, conpro, sercon, defext, obrparpre, tracampes, obrfasamb")}},
        {"20070923",
         "20071003",
         {check("auxgas, rec, emp, hgvres, ava, sercon, dco, dcp, dca, dcf, concam, usuemp")}},
        {"20071003", "20071007", {check("blo, conest, cta, dmp, auxgas, rec, obr, defava")}},
        {"20071007",
         "20071010",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, cerpro, ctrpro, hgvres")}},
        {"20071010", "20071018", {check("prvblo, prvces, age, hgv, consubtip, sercon, conest, car")}},
        {"20071018",
         "20071027",
         {check("dog, sercon, auxdogubi, empirp, empicr, empidr, empiar, ini, auxcue")}},
        {"20071027",
         "20071101",
         {check("auxdop, condopdef, condoppre, hgv, maq, prv, fab, emp, auxtracon, conest, dvo, dvp, dva, "
                "dvf")}},
        {"20071101",
         "20071108",
         {check("obr, auxdop, condopdef, condoppre, obrtecext, res, confir, deffir, conpro")}},
        {"20071108", "20071109", {check("dCam, rcf"), migrate(sign_concept_lists)}},
        {"20071109", "20071112", {check("auxdop, dvo, dvp, dva, dvf, dmm, auxobrinc, obr")}},
        {"20071112",
         "20071122",
         {check("can, emx, auxcue, conpro, auxtrarem, auxtracam, hpc, hpcpro, cuepre")}},
        {"20071122",
         "20071131",
         {check("nom, nomasi, cli, prv, age, fab, ref, obrtecint, obrtecext, dmp, pro, apu, apa, cug, cua, "
                "cag, caa, obrtecres, obr, salapa, conest, apu, movimientos, e_tc1rnt, e_flc1rnt")}},
        {"20071131",
         "20071211",
         {check("emp, emx, can, cal, auxcaltip, e_varia, e_brc, e_brl, rcl, rcx, calcab, antpgccue, "
                "antpgcapu")}},
        {"20071211",
         "20071216",
         {check("cob, pag, usu, concnt, conest, usuemp, hpcpro"),
          when_all("hpcpro", "natide=0", migrate(take_natures_of_products))}},
        {"20071216",
         "20071221",
         {check("usu, usuemp, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, cerpro, "
                "ctrpro, comcal, ava, cal")}},
        {"20071221", "20071228", {check("nomasi, rec, obr, sercon")}},
    };
    return steps;
}

} // namespace upgrade
