/*
 * Brings a database from version 20120833 to 20131229 through a fixed table of steps, each made of
 * two version marks and a list of actions. Short changes stand in the table as SQL, while longer
 * ones are the local functions above it or migrations declared in the included headers, attached
 * with migrate. The local functions share no state and reach the database only through the Upgrade
 * they receive. Each tests the data before writing: an empty target, a blank value, an old column
 * that still answers. Those that write to tables count on a check or sync of that table standing
 * earlier in the list, so entries and actions can't be reordered freely.
 */
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/migrations/budgets_upgrade.hpp"
#include "upgrade/migrations/procurement_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// Departments had three employees, of whom the first one is in charge.
void create_department_employees(Upgrade& upgrade)
{
    // Holds one row per department: its key in column 0, then the three employees in the order of
    // the select. The loops below depend on that order, as column 1 decides who is in charge.
    ValueRows departments;
    // The count comes first, so when pdpemp already has rows the old columns aren't even read and
    // nothing is added twice. A failed read also ends here, reported under the name of the new
    // table.
    if (upgrade.count("select count(*) from pdpemp") != 0 ||
        !upgrade.report(upgrade.database.query_values(
                            "select ide,empide,empautide1,empautide2 from pdp order by ide", departments),
                        "pdpemp"))
        return;
    // Starts at column 1 to pass over the key, and a zero means that the place was free. For
    // example, a row 7, 12, 0, 30 gives two employees of department 7: 12 with tipres 1 and 30
    // with tipres 0. If the first place is free, the others still go in with 0, and the department
    // has nobody marked as in charge.
    for (const auto& row : departments)
        for (std::size_t column = 1; column < row.size(); ++column)
            if (row[column].to_int() != 0)
                upgrade.convert_row(row_name("pdp", row[0].to_int()), [&] {
                    // The keys are passed as they were read, the department first and the employee
                    // second. The result is wrapped in a Status because that is what the lambda
                    // hands back to convert_row.
                    return Status{upgrade.database.table("pdpemp").create_with_keys(
                        row[0], row[column], {{"tipres", column == 1 ? 1 : 0}})};
                });
}

// Lines of documents in another currency got their amounts in it. SQLite keeps whole decimal numbers as
// integers, and would divide them as such.
void fill_currency_totals(Upgrade& upgrade)
{
    // Each name is that of a document table, whose lines are in the table with "pro" added: dvo
    // and dvopro. A line with tot 3 in a document with divcam 2 gets 1.5, where whole division
    // would give 1. The exists clause leaves out documents with a zero or null divcam, and so
    // keeps the division from having such a divisor. Only lines whose totdiv rounds to zero at six
    // decimals are filled, so amounts already there stay, and so does a null.
    for (std::string_view table : {"dvo", "dvp", "dva", "dvf", "dco", "dcp", "dca", "dcf", "cer", "ctr"})
        upgrade.run_counted(
            text_printf("%spro.totdiv", table),
            text_printf("update %spro set totdiv=1.0*tot/(select max(d.divcam) from %s d where d.ide=docide)"
                        " where round(totdiv,6)=0 and"
                        " exists (select 1 from %s d where d.ide=docide and d.divcam<>0)",
                        table, table, table));
}

// Measurements named the nature of their cost by its code.
void link_measurements_to_natures(Upgrade& upgrade)
{
    // The select only finds out whether natcod is still there; once it has been dropped, nothing
    // more is done. The column goes only after the update has succeeded, since it is the sole
    // source for the link. When several natures share a code, the highest ide wins: with the code
    // on 4 and 9, natide becomes 9. Rows whose code matches no nature keep the natide they had.
    if (upgrade.answers("select natcod from obrcosmed") &&
        upgrade.run("update obrcosmed set natide=(select max(n.ide) from auxpronat n where n.cod=natcod)"
                    " where exists (select 1 from auxpronat n where n.cod=natcod)"))
        upgrade.drop_column("natcod", "obrcosmed");
}

// Lines of cost summaries keep the names of their cost centres.
void copy_cost_centres(Upgrade& upgrade)
{
    // The first pair names its type so that the list can be deduced; with bare braces for both it
    // wouldn't compile. Each column is filled on its own and only where null or empty, so a line
    // that has its coscod but no cosres gets just the latter and keeps the code it had.
    for (auto [column, source] : {std::pair{"coscod", "cod"}, {"cosres", "res"}})
        upgrade.update_join(text_printf("roclin.%s", column),
                            {.table = "roclin",
                             .source = "obrcos",
                             .join = "roclin.coside=obrcos.ide",
                             .assignments = text_printf("%s=%s", column, source),
                             .condition = text_printf("%s is null or %s=''", column, column)});
}

// Who had chosen decimals for prices keeps them in all kinds of prices.
void fill_price_decimals(Upgrade& upgrade)
{
    // With decp 4, deci 2 and the newer columns at zero, a row ends with decf -1, decpp 4, decpa 4
    // and decip 2. One nonzero value among the four old columns is enough to qualify, but one
    // among the newer ones excludes the row, so later choices aren't overwritten. Writing -1 to
    // decf also keeps a second run from touching the row, even if everything copied was zero.
    for (std::string_view table : {"cat", "ppo"})
        upgrade.run_counted(
            text_printf("%s %s", core::translate("Actualizando"), table),
            text_printf("update %s set decf=-1,decpp=decp,decpa=decp,decip=deci"
                        " where (decc<>0 or decr<>0 or decp<>0 or deci<>0) and coalesce(decf,0)=0"
                        " and coalesce(decpp,0)=0 and coalesce(decpa,0)=0 and coalesce(decip,0)=0",
                        table));
}

// New databases write bank accounts with their international part.
void keep_national_bank_accounts(Upgrade& upgrade)
{
    // Given as the default of the lookup, so getting it back is taken to mean that the parameter
    // has no value. It must stay a number that usaccc doesn't use: with 0 here, a database that
    // had stored 0 would be switched to 1.
    constexpr int missing = -1;
    // Taken by reference, so that the value is read and set through the database's own cache and
    // not through a copy of it.
    dictionary::ParameterCache& parameters = upgrade.database.parameters();
    if (parameters.get_database_int("usaccc", missing) == missing)
        upgrade.report(parameters.set_database_parameter("usaccc", 1), "usaccc");
}

// "sql" is a reserved word of some engines.
void move_searches_of_bookmarks(Upgrade& upgrade)
{
    // The brackets let the reserved word pass as a column name. Each table is handled apart:
    // probe, copy, then drop, and the old column is kept if the copy fails. The update has no
    // condition and overwrites sqlbus in every row, which is why it must not run again once the
    // column is gone; the probe sees to that.
    for (std::string_view table : {"ppomar", "catmar"})
        if (upgrade.answers(text_printf("select [sql] from %s", table)) &&
            upgrade.run(text_printf("update %s set sqlbus=[sql]", table)))
            upgrade.drop_column("sql", table);
}

// Web contents were related like all concepts.
void create_web_content_tree(Upgrade& upgrade)
{
    using dictionary::type_code::web_content;
    // Columns are the key of the relation, the parent (com) and the child (des).
    ValueRows relations;
    // Filled trees are left alone, so the conversion is done only into an empty cwwcww. The type
    // is given twice because both ends of a relation must be web contents; one between a web
    // content and another kind of concept isn't taken. Rows come by parent and then by pos, as pos
    // isn't handed over and only the order of creation reflects it.
    if (upgrade.count("select count(*) from cwwcww") != 0 ||
        !upgrade.report(
            upgrade.database.query_values(
                {"select r.ide,r.com,r.des from rcc r join con p on p.ide=r.com join con c on c.ide=r.des"
                 " where p.tip=? and c.tip=? order by r.com,r.pos,r.ide",
                 web_content, web_content},
                relations),
            "cwwcww"))
        return;
    // The key of the old relation serves only to name the row being converted. The rows of rcc are
    // read but not deleted.
    for (const auto& row : relations)
        upgrade.convert_row(row_name("rcc", row[0].to_int()), [&] {
            // Turns the outcome into the number that the lambda returns: 0 when the row was
            // created, -1 when it wasn't.
            return !upgrade.database.table("cwwcww").create_with_keys(row[1], row[2]) ? -1 : 0;
        });
    trace_printf("CWW: Conversión rcc -> cwwcww (%d)\n", relations.size());
}

} // namespace

// Order across entries matters as much as within them. The step to 20121017 changes acc 11 to 23
// in k_ace, and the next one copies acc to pos, so such a row ends with pos 23; swapped, it would
// keep 11. Updates without a where of their own, such as totadjini=totaut, lean on the condition
// given to when_all to spare values already filled in.
Steps steps_2012_2013()
{
    // Static, so the table is built on the first call and lasts until the program ends, and what
    // is returned may refer to it. The version marks are text and needn't be real dates: 20120833
    // has no such day. In the step to 20121015, a company without a divisa_cod counts as working
    // in '€', so its works in '€' end with an empty divcod, while those in another currency keep
    // theirs.
    static const UpgradeStep steps[] = {
        {"20120833", "20120838", {check("obrparpar, k_xpe, k_ofe, auxkval, k_xval, k_oval, dncpro, obrpro")}},
        {"20120838", "20120914", {check("obr, dnc")}},
        {"20120814",
         "20120916",
         {check("k_sep, k_ofe, k_mof, dncpro"), migrate(move_offer_amounts),
          drop_index("k_sep_xpeideseside", "k_sep")}},
        {"20120916", "20120917", {check("dncpro, dnc, obr"), migrate(mark_parent_lines)}},
        {"20120917", "20120918", {check("k_xpe")}},
        {"20120918",
         "20120924",
         {check("k_jun, prv, fab, cal, prvcalsel, auxcalsel, k_lic, obr, auxcalcla")}},
        {"20120924", "20120925", {migrate(mark_parent_lines_of_breakdowns)}},
        {"20120925",
         "20120929",
         {check("k_ses, k_ace, ref, mie, per, prv, fab, cli, age, k_lic, k_nac"),
          migrate(move_meeting_dates)}},
        {"20120929", "20121011", {check("ppo, obr, obrfasamb, per")}},
        {"20121011",
         "20121012",
         {check("cnsute"),
          run("update cnsute set obride=(select min(obr.ide) from obr where obr.utenumemp=cnsute.emp)"
              " where (obride=0 or obride is null) and emp>0")}},
        // Works in the currency of their company name none.
        {"20121012",
         "20121015",
         {check("prvces, prvblo"),
          run("update obr set divcod='' where divcod="
              "(select max(case when p.dat<>'' then p.dat else '€' end) from con c"
              " join auxemp a on a.numemp=c.emp"
              " left join cab p on p.emp=c.emp and p.cod='divisa_cod' where c.ide=obr.ide)")}},
        {"20121015", "20121016", {check("com")}},
        {"20121016",
         "20121017",
         {run("update k_ace set acc=23 where acc=11"), run("update k_sep set acc=23 where acc=11")}},
        {"20121017", "20121018", {check("k_ace"), run("update k_ace set pos=acc")}},
        {"20121018", "20121020", {check("conextmul")}},
        {"20121020", "20121021", {migrate(make_room_for_offer_remarks)}},
        {"20121021", "20121120", {check("alqcli, cma, defava, ava, avr")}},
        {"20121120", "20121124", {drop_index("sercon_tipcod", "sercon"), check("sercon")}},
        {"20121124",
         "20121125",
         {check("pex, ppl, pplpca, pplacu, emphis"),
          when_all("pplpca", "totadjini=0 or totadjini is null", run("update pplpca set totadjini=totaut"))}},
        {"20121125", "20121201", {check("auxemp, cnsute, usu, procli, deffir")}},
        {"20121201", "20121213", {check("emphem, k_acd, ppr, pprpex")}},
        {"20121213", "20121215", {check("cli, emp, dva, pro, logdnt, bdp, rol")}},
        {"20121215", "20121222", {check("cet, pro, emp, ina, cli, ref, hgv")}},
        {"20121222", "20130105", {check("alqcon, roc, roclin, obrcos, obrparpar, dncpro")}},
        {"20130105",
         "20130107",
         {log("Actualizando empabs"),
          run("update empabs set hpaddt=1 where tip in ('F','H','P','U') and (hpatht=0 or hpatht is null)"
              " and (hpathh=0 or hpathh is null) and (hpaddt=0 or hpaddt is null)"),
          check("emp, can, emx, cli, prv, fab, ref, k_lic")}},
        {"20130107", "20130108", {check("emp, can, emx, cli, prv, fab, ref, k_lic")}},
        {"20130108",
         "20130203",
         {check("emphem, roc, roclin, usuemp, obrest, obrctr, obresh, ina, dma, dvo, dvp, dva, dvf, dco, "
                "dcp, dca, dcf, gra")}},
        {"20130203",
         "20130210",
         {check("consegweb, auxcue, obrctr, obrctrexp, roclin, obrpro, avr, per"),
          log("Actualizando obrctr.cobfecpor1"),
          run("update obrctr set cobfecpor1=1 where cobfecpor1=0 and cobfecpor2=0 and cobfecret<>0")}},
        {"20130210",
         "20130214",
         {run("update empirp set presviv=1, presvivg=0 where presvivg=1 and ano=2013"),
          check("k_xpe, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, empccc")}},
        {"20130214", "20130221", {check("wsses, hmo, emp, can, emx, resres, ppo, auxtar, cli")}},
        {"20130221",
         "20130318",
         {check("t_flu, resres, obr, cat, ppo, res, hmomed, pdp, pdpemp"),
          migrate(create_department_employees)}},
        {"20130318", "20130402", {check("ina, obrparres, hmomed, defava, auxobrfia")}},
        {"20130402",
         "20130404",
         {drop_indexes("catpropre"), drop_indexes("ppopropre"),
          check("ppo, ppofas, ppoest, ppopropre, catest, catpropre")}},
        {"20130404",
         "20130412",
         {check("k_sep, ppoestfas, sercon, conala, roblin, auxtarcla, tar, obr, auxala")}},
        // Payslips go by mail to who has an address: the own one, or else that at work.
        {"20130412",
         "20130427",
         {check("emphct, empfam, e_cnv, emp, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, "
                "cerpro, ctrpro"),
          when_all("emp", "eleenv=0 or eleenv is null",
                   run("update emp set eleenv=1,eletip=case when ltrim(ele)<>'' then 1 else 0 end"
                       " where ltrim(ele)<>'' or MEMO_A_TEXTO(traele,255)<>''"))}},
        {"20130427", "20130428", {check("inv, enalog, ham")}},
        {"20130428", "20130508", {check("emp, obr, obrcos, roclin, obrcosmed")}},
        {"20130508", "20130510", {migrate(fill_currency_totals)}},
        {"20130510",
         "20130530",
         {drop_indexes("obrcosmed"),
          check("obrcosmed, k_ses, roclin, wscob, cta, cww, avienv, dncpro, obr")}},
        {"20130530",
         "20130601",
         {check("e_cso, e_csotip, e_cnvcso, nomcso, emp, can, emx, empabs, c_tcs, c_asp, c_elifp, c_opeico, "
                "c_semopi")}},
        {"20130601", "20130606", {check("roc, k_ofe, emp, k_xli"), migrate(invite_bidders)}},
        // Automatic measurements are made anew.
        {"20130606",
         "20130611",
         {drop_indexes("obrcosmed"), run("delete from obrcosmed where tipaut=0"), sync("obrcosmed"),
          migrate(link_measurements_to_natures), check("obrcosmed, roc, roclin, auxpronat, obrparpar")}},
        {"20130611",
         "20130615",
         {check("k_xpe, k_nac, k_ace, k_sep, auxkpasg"),
          when_all("k_xpe", "reqavp=0 or reqavp is null", run("update k_xpe set reqavp=1,reqavd=1")),
          migrate(name_administrative_acts)}},
        {"20130615", "20130616", {check("roclin"), migrate(copy_cost_centres)}},
        {"20130616", "20130617", {check("obr, obrcal, obrtra, obrparpar, auxpronat, obrpro, dncpro")}},
        {"20130617", "20130620", {check("k_jem, k_ise, k_sep"), migrate(name_posts_of_board_members)}},
        {"20130620", "20130621", {check("e_treele")}},
        {"20130621", "20130622", {check("emp, can, emx")}},
        {"20130622", "20130628", {check("emphis, c_emp, ere, erepro, dco, dcp, dca, dcf")}},
        {"20130628", "20130725", {check("ctd")}},
        {"20130725",
         "20130726",
         {drop_index("sisusuemp_codempusu", "sisusuemp"), check("sisusuemp, sisapl")}},
        {"20130726", "20130903", {check("siscnx, sisemp, sisapl, sisusuemp, sisusuapl, empabs, conala")}},
        {"20130903", "20130906", {check("emphco, sisapl")}},
        {"20130906", "20130911", {check("sisusuapl, cenrep, siscnx, sisemp, dvfproimp, dcfproimp")}},
        {"20130911",
         "20130912",
         {log("Actualizando e_connom"),
          run("update e_connom set incatr=1 where cod like '7.6.%' or cod in ('7.7.1.','7.7.6.','7.7.7.')"),
          log("Actualizando e_cnvcon"),
          run("update e_cnvcon set incatr=1 where exists"
              " (select ide from e_connom where e_connom.ide=e_cnvcon.cnoide"
              " and (e_connom.cod like '7.6.%' or e_connom.cod in ('7.7.1.','7.7.6.','7.7.7.')))")}},
        {"20130912", "20130917", {check("rreent, dcfpro, dvfpro, act")}},
        {"20130917", "20131004", {check("act")}},
        {"20131004",
         "20131006",
         {check("cat, catpropre, ppo, ppoamb, ppopropre"),
          when_all("catpropre", "preori=0 or preori is null", run("update catpropre set preori=pre")),
          when_all("ppopropre", "preori=0 or preori is null", run("update ppopropre set preori=pre"))}},
        {"20131006", "20131010", {check("rob, obrtecres, cvpcon, dvfproimp, dcfproimp, ppopro")}},
        {"20131010", "20131011", {migrate(fill_price_decimals)}},
        {"20131011",
         "20131106",
         {check("cliobrpag, prvobrpag, obrctrsit, obrctrexpsit, usu, cab, sisusu, obrcosmeh, cat, catamb, "
                "ppo, ppoamb")}},
        {"20131106", "20131111", {check("auxpai, iva, prv, fab")}},
        {"20131111", "20131115", {check("obrprv, rop, roplin, obr, ppoambfas")}},
        {"20131115",
         "20131116",
         {check("emphis, nom, e_tc1, e_tc1rnt"),
          when_all("e_tc1", "otrcotbas=0 or otrcotbas is null",
                   run("update e_tc1 set otrcotbas=otrcptbas,otrcottip=otrcpttip,otrcotcuo=otrcptcuo"))}},
        {"20131116", "20131201", {check("cat, catest, catmar, ppo, ppoest, ppoestfas, ppomar, iva")}},
        {"20131201", "20131207", {migrate(keep_national_bank_accounts)}},
        {"20131207", "20131208", {check("dncpro")}},
        {"20131208", "20131215", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20131215", "20131223", {check("dcldef, dcl, dclemp, auxcueban")}},
        {"20131223", "20131225", {check("catmar, ppomar"), migrate(move_searches_of_bookmarks)}},
        {"20131225", "20131226", {check("cwwcww"), migrate(create_web_content_tree)}},
        {"20131226", "20131229", {check("cob, pag, rco, rpa, e_treele, e_connom, e_cnvcon")}},
    };
    // The array takes its size from its entries and converts to Steps here, so adding a step needs
    // no count to be changed.
    return steps;
}

} // namespace upgrade
