/*
 * Lists the steps that take a database through the versions of one year, and holds the row
 * conversions that some of them need. Each entry names the version it starts from, the one it
 * leads to and its actions: table checks, dropped columns and indexes, single statements and
 * migrations. An entry starts at the version where the one before it ends. The conversions keep no
 * state of their own and work on the Upgrade they are handed. Several look at the data first, so
 * that values already filled in stay as they are.
 */
#include "core/system/library_environment.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/migrations/works_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// Two steps of the table call this, so it has to bear being run again: once db has a row,
// whichever it is, nothing more is inserted.
void create_euro(Upgrade& upgrade)
{
    // Both rows are the same euro, with 2 decimals, and differ only in their ide, 1 and 2. They go
    // in together or not at all, because the count is taken once, before the loop.
    if (upgrade.count("select count(*) from db") == 0)
        for (int id : {1, 2})
            upgrade.run({"insert into db (ide,divisa,abrev,moneda,decimales) values (?,'Euro','€',1,2)", id});
}

// Lines have the nature of their product, unless natures were given to some already.
void take_natures_of_products(Upgrade& upgrade, std::initializer_list<std::string_view> tables)
{
    // Each table is judged by itself and as a whole. A single row with a natide other than 0
    // leaves its entire table untouched, while the other tables of the list are still filled.
    for (std::string_view table : tables)
        if (upgrade.all_rows_are(table, "natide=0")) {
            // For "dncpro" this gives "pro.ide=dncpro.proide", so a table can be in the list only
            // if it has the columns proide and natide.
            std::string join = text_printf("pro.ide=%s.proide", table);
            // In "natide=natide" the left name is the column of the lines that is written and the
            // right one the column of pro that is read.
            upgrade.update_join(
                text_printf("%s (%s)", translate("Actualizando naturalezas de líneas"), table),
                {table, "pro", join, "natide=natide"});
        }
}

// The same step drops empide from emp after this migration, so the company has to be in numemp by
// then.
void write_companies_of_employees(Upgrade& upgrade)
{
    // The emp on the right of "numemp=emp" is a column of con, the company of the concept, and not
    // the table emp. Employees whose numemp is already other than 0 are left out by the last
    // condition.
    upgrade.update_join("Comprobación empleados",
                        {"emp", "con", "emp.ide=con.ide", "numemp=emp", "emp.numemp=0"});
}

// Lines of purchase comparisons had the quantities and prices of the needs that they are about.
void take_quantities_of_needs(Upgrade& upgrade)
{
    // There is no condition here, so can and pre of every joined line are overwritten. The step
    // guards against that: it calls this under when_all with "can=0 and pre=0", which keeps
    // comparisons with figures of their own from being replaced.
    upgrade.update_join("comlin: Actualizados can y pre",
                        {"comlin", "dncpro", "comlin.dncproide=dncpro.ide", "can=can,pre=pre"});
}

// Numbers all rows anew, including those that have a code, and therefore must stay behind the
// when_all of its step, which asks for an empty or null cod.
void number_certifications(Upgrade& upgrade)
{
    upgrade.log("obrcer.cod: Actualizado campo con valor por defecto");
    // The ids are read in full before the first update, so no query is still open on obrcer while
    // its rows change.
    std::vector<int> ids;
    upgrade.report(upgrade.database.query_int_list("select ide from obrcer order by ide", ids), "obrcer.cod");
    // The number is raised before it is used, so the lowest ide gets "0001" and the twelfth row
    // "0012", whatever gaps the ids have. Four digits are a minimum: row 10000 gets five.
    for (int number = 0; int id : ids)
        upgrade.run({"update obrcer set cod=? where ide=?", text_printf("%04d", ++number), id}, "obrcer.cod");
}

// One program gave the same code to the opening entries of all years.
void write_years_of_openings(Upgrade& upgrade)
{
    ValueRows rows;
    // The program name is tested first, so for other programs the query is not even run. It finds
    // the entries whose code is exactly the one set as "asiapecod" for their company, and only in
    // companies listed in auxemp.
    if (core::library_environment().program_name != "Vadomira" ||
        !upgrade.report(upgrade.database.query_values(
            {"select e.ide,e.cod,e.fec from con e,cab p where e.tip=? and p.emp=e.emp and p.cod='asiapecod'"
             " and e.cod=p.dat and e.emp in (select numemp from auxemp)",
             dictionary::type_code::accounting_entry},
            rows)))
        return;
    for (const std::vector<Cvar>& row : rows) {
        // Dates are whole numbers with year, month and day, so dividing by 10000 leaves the year:
        // code "APE" with date 20050101 becomes "APE/2005".
        std::string code = text_printf("%s/%04d", row[1].to_text(), row[2].to_int() / 10000);
        upgrade.convert_row(row_name("con", row[0].to_int()), [&] {
            // The lines in apu hold a copy of the code and are changed before the entry itself. If
            // that statement fails, the entry is not written and keeps the code by which the query
            // above finds it.
            int result = upgrade.database.execute_sql({"update apu set cod=? where asiide=?", code, row[0]});
            return result == 0 ? upgrade.database.table("con").write_column(row[0].to_int(), "cod", code)
                               : Status::failed;
        });
    }
}

// The old name of their column is a reserved word.
void move_formulas(Upgrade& upgrade)
{
    // The select only finds out whether the old column is still there, and a table without it is
    // skipped. The formula is copied just where frm is empty or null, so newer formulas survive.
    // The chain of conditions matters: the old column is dropped only after the copy has
    // succeeded, since it holds the only other copy of those formulas.
    for (std::string_view table : {"iam", "ham"})
        if (upgrade.answers(text_printf("select %s.[for] from %s where ide=0", table, table)) &&
            upgrade.run_counted(text_printf("%s %s", translate("Comprobación fórmula"), table),
                                text_printf("update %s set frm=[for] where frm='' or frm is null", table)))
            upgrade.drop_column("for", table);
}

} // namespace

// The table is static, so it is built on the first call and outlives it; later calls use the same
// one.
Steps steps_2005()
{
    // A new entry has to start at the version where its neighbour ends, or the chain breaks. The
    // versions are labels and not calendar dates: some have a day part beyond 31. The order of
    // actions inside an entry counts too: obrcer, for instance, gets its codes before it is
    // checked, while comlin is checked before its quantities are filled.
    static const UpgradeStep steps[] = {
        {"20050317", "20050320", {check("obrparpar"), migrate(fill_work_item_tree)}},
        {"20050320", "20050321", {check("DB"), migrate(create_euro)}},
        {"20050321",
         "20050405",
         {check("auxobramb, obr, obrparpre, dncpro, obrparpar, auxobrcin, obrctr"),
          migrate([](Upgrade& upgrade) { take_natures_of_products(upgrade, {"dncpro"}); })}},
        {"20050405", "20050408", {drop_index("auxdel_cod", "auxdel"), check("com, prvcer, auxdel")}},
        {"20050408", "20050429", {check("obr")}},
        {"20050429",
         "20050504",
         {check("l_lic, l_his, l_pro, auxprd, conpro, obrparpar, auxobramb, obramb, obrparpre, obr, DB, "
                "dncpro, "
                "auxobrcin, obrctr, com, prvcer, auxdel"),
          migrate(create_euro)}},
        {"20050504", "20050511", {check("obramb, obrfasamb, auxobramb")}},
        {"20050511",
         "20050512",
         {check("auxafo, auxcur, auxftr, auxgft, auxcee, auxmod, e_conesn, e_concur, e_ftrgft, emp, empirp, "
                "empasc, empdes, empest, empcnc, empidi, pueest, puecnc, pueidi, puecur, pueftr, puesal, "
                "cet, jep"),
          drop_table("per"), drop_column("delide", "emphis"), drop_column("delide", "nom"),
          drop_column("peride", "pue"),
          tagged("act1", run("update emp set cla=1,sexo=1,ulthis=0 where cla=0"))}},
        {"20050512", "20050514", {check("obramb, obrfasamb, auxobramb"), migrate(create_phase_scope_rows)}},
        {"20050514",
         "20050515",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, ctrpro, dcppro, dcapro, dcfpro"),
          migrate([](Upgrade& upgrade) {
              // These are the same nine tables as in the check just before. The lambda is there to
              // bind the list, as a migration receives nothing but the Upgrade.
              take_natures_of_products(upgrade, {"dvopro", "dvppro", "dvapro", "dvfpro", "dcopro", "ctrpro",
                                                 "dcppro", "dcapro", "dcfpro"});
          })}},
        {"20050515",
         "20050530",
         {check("obrparpre, auxobrfia, obrfia, obrfiaseg, obrctr, obrctrexp, auxobrcoc, com, obrparpar, "
                "auxobramb"),
          when_all("auxobramb", "planif<>1 or planif is null",
                   quietly(run("update auxobramb set planif=1 where ambcla=3")))}},
        {"20050530",
         "20050604",
         {check("obrctrexp, auxobrexp, auxobrcts, obrctr, cal, auxcaltip, auxcalsum, auxcalsel, prv, usu, "
                "dvoproana, dvpproana, dvaproana, dvfproana, dcoproana, ctrproana, dcpproana, dcaproana, "
                "dcfproana, obr")}},
        {"20050604",
         "20050618",
         {check("uve, alqcon, obrcer, auxobrcer, auxobrcee, auxsub, dncpro, emp, obrfas"),
          migrate(renumber_work_phases)}},
        {"20050618", "20050622", {check("auxzoa, conzoa"), drop_column("tot", "obrparpre")}},
        {"20050622",
         "20050630",
         {check("prmref, dvopro, dvopropar, dvppro, dvppropar, dvapro, dvapropar, dvfpro, dvfpropar, dcopro, "
                "dcopropar, dcppro, dcppropar, dcapro, dcapropar, dcfpro, dcfpropar, ctrpro, ctrpropar, "
                "comlin, comlinpar, rec")}},
        {"20050630",
         "20050701",
         {check("nomcc, puecur, auxpue, pue, empcur, empemp, e_tre, e_treele, auxesp, auxenttip, auxentobj, "
                "empest, empent, empentseg, pueest, emp, auxcurmod, auxoriref, auxpar, auxtipemp"),
          migrate(write_companies_of_employees), drop_column("empide", "emp"),
          drop_column("parentesco", "empfam")}},
        {"20050701",
         "20050808",
         {check("emp, emphis, emppue, emprcc, obrfasamb, apu, obrparpar, auxobrtca, obrctr, obrctrexp, "
                "obrctrges, obrctranu, obr, auxdiv, dnc, auxobrlic, auxobramb, camdivcam, cvecli, dncpro, "
                "auxobrcin, uve, c_emp, c_cns, c_ico, c_car, c_asp")}},
        {"20050808",
         "20050834",
         {check("obrparpar, obrctr, obrfia"), log("Tabla obrparpar. Eliminando índice : obridecod"),
          drop_index("obrparpar_obridecod", "obrparpar")}},
        {"20050834",
         "20050918",
         {check("c_icosal, divcam, usu, usuemp, deffir, confir, comlin"),
          when_all("comlin", "can=0 and pre=0", migrate(take_quantities_of_needs))}},
        {"20050918", "20050924", {check("sercon, hpcpro, log")}},
        {"20050924", "20050933", {check("c_car, c_carcta, c_elifp, com, ctrpro, emp, dvf, confir")}},
        {"20050933", "20051004", {check("auxempcla, obr, obrlit, obrape, obrcer")}},
        {"20051004",
         "20051007",
         {when_all("obrcer", "cod='' or cod is null", migrate(number_certifications)),
          check("dvfpro, fab, obrcer, obrlit, obrsup, auxobrlit, auxobrcap, auxobrsel, auxobrsup, obr, "
                "obrape")}},
        {"20051007", "20051012", {check("obrtecint, obrfia, obrsup, auxobrsup, obr, dncpro")}},
        {"20051012",
         "20051018",
         {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, ctr"), quietly(migrate(write_years_of_openings))}},
        {"20051018",
         "20051025",
         {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, ctr, c_opeico, defava, comprv, hmo, obrfia")}},
        {"20051025", "20051028", {check("rob, roblin, defava, obrparpar, obrparpre, cli, condir")}},
        {"20051028",
         "20051030",
         {check("gra, rac, log, cypcyp, cveasi, emp, confir, divcam, usucon, concnt")}},
        {"20051030",
         "20051108",
         {check("auxdel, ava, avaseg, confir, con, apu, apa, regiva, regirp, prvces")}},
        {"20051108", "20051118", {check("confir, auxpli, defpli, conpli, cen, concnt, emp")}},
        {"20051118", "20051119", {check("iam, ham"), migrate(move_formulas)}},
        {"20051119",
         "20051131",
         {check("obrparpar, obrcer, ctr, prm, auxpli, obrctr, obrctranu, ava, defava, auxobrfim, avaseg, "
                "dvo, dvp, dva, dvf, roblin")}},
        {"20051131",
         "20051203",
         {check("auxhor, res, ava, defava, auxubi, auxubitip, auxdel, obr, rob, rol")}},
        {"20051203",
         "20051216",
         {check("conact, pro, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, ctrpro")}},
        {"20051216",
         "20051226",
         {check("obrparpar, sercon, gra, obr, pro, obrctr, uve, alq, cve, alqcon"),
          when_all("obr", "decmu=0 and decmd=0 and decms=0",
                   tagged("obrdecm", run("update obr set decmu=-1,decmd=4,decms=2")))}},
        {"20051226",
         "20051230",
         {check("emp, hgv, act, cve, alq, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, "
                "ctrpro")}},
        {"20051230", "20051231", {check("l_lic")}},
    };
    return steps;
}

} // namespace upgrade
