/*
 * Takes a company database from version 20071228 to 20090402 through a table of steps, in which
 * the version a step ends with is the one the next begins with. Where a statement in the table is
 * not enough, a step hands the Upgrade object to one of the functions before it through migrate.
 * They read ids and values into lists through the database of that object, and write back through
 * its run, convert_row or drop_column. Those that rewrite rows choose them, or decide whether to
 * run, by what the database holds, since a version may have been set back and a step come by
 * again.
 */
#include "core/text/text.hpp"
#include "database/records/record_copy.hpp"
#include "upgrade/migrations/card_signatures.hpp"
#include "upgrade/migrations/employees_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using database::TableDefinition;

namespace {

// "0049 1234 06 2110352612", where only the parts of an account are known.
void fill_bank_texts(Upgrade& upgrade)
{
    // The code of a branch begins with that of its bank, so its last four characters are taken:
    // "00491234" gives "1234" to follow the "0049" of the bank. The whole code would bring the
    // bank into the text twice.
    constexpr std::size_t branch_length = 4; // behind the code of the bank
    for (std::string_view table : {"cli", "prv", "ref", "fab", "emp"}) {
        std::vector<int> ids;
        // One query fills ids and these four lists, and the loop below reads them with the same
        // index. Their order in the call must therefore follow the columns of the select.
        std::vector<std::string> banks, branches, digits, accounts;
        // The table auxban is joined twice, as bank and as branch, so a row whose banban or bansuc
        // has no counterpart there is not listed. The test for an empty ban protects texts that
        // exist, and passes over rows that an earlier run filled in.
        upgrade.report(
            upgrade.database.query_lists(
                text_printf("select c.ide,b.cod,s.cod,c.bandig,c.bancue from %s c,auxban b,auxban s "
                            "where (c.ban='' or c.ban is null) and c.banban=b.ide and c.bansuc=s.ide",
                            table),
                ids, banks, branches, digits, accounts),
            table);
        for (std::size_t i = 0; i < ids.size(); ++i) {
            std::string text;
            // A space goes before each part that is not empty, so that a missing one leaves no
            // gap: "0049", "1234", "" and "2110352612" make " 0049 1234 2110352612", and the trim
            // below takes the first space away.
            for (const std::string& part :
                 {banks[i], str_right(branches[i], branch_length), digits[i], accounts[i]})
                text += part.empty() ? "" : " " + part;
            // When none of the parts is known the text is empty, and the row is left as it is
            // instead of being written with another blank.
            if (text = str_trim(text); !text.empty())
                upgrade.run({text_printf("update %s set ban=? where ide=?", table), text, ids[i]}, table);
        }
    }
}

// What customers pay for rentals, and how, was chosen from the tables of what one pays, not of what
// one collects. The rows with the same codes take their place, only once: afterwards an id may be
// one of both tables.
void repair_rental_payments(Upgrade& upgrade)
{
    // One column to convert: table.name holds ids of wrong_source and gets those of source.
    struct Column {
        std::string_view table, name, wrong_source, source;
    };
    // The pair of tables is kept per column, because efeide was chosen from another pair than the
    // ids of payments.
    constexpr Column columns[] = {
        {"cli", "alqpagide1", "auxpag", "auxcob"}, {"cli", "alqpagide2", "auxpag", "auxcob"},
        {"cli", "alqpagide3", "auxpag", "auxcob"}, {"cli", "alqpagide4", "auxpag", "auxcob"},
        {"cta", "pagide", "auxpag", "auxcob"},     {"cta", "efeide", "auxefp", "auxefc"},
    };
    // Name of the database parameter that keeps the repair from running twice. It is stored in the
    // databases, so under another name the repaired ones would look untouched and their ids would
    // be converted again.
    constexpr std::string_view is_repaired = "bervik_cta";
    // Without a row in cta, and without a customer who has such an id, there is nothing to
    // convert. The parameter is neither read nor set then.
    if (upgrade.count("select count(*) from cta") == 0 &&
        upgrade.count("select count(*) from cli where alqpagide1<>0 or alqpagide2<>0 or alqpagide3<>0"
                      " or alqpagide4<>0") == 0)
        return;
    dictionary::ParameterCache& parameters = upgrade.database.parameters();
    if (parameters.get_database_int(is_repaired) != 0)
        return;
    for (const Column& column : columns) {
        // If alqpagide1 is 7 and row 7 of auxpag has the code "30D", the lowest ide with "30D" in
        // auxcob takes its place. The min makes one value of duplicate codes, as a subquery in a
        // set must give one, and gives null when no row has the code.
        std::string row =
            text_printf("(select min(ide) from %s where cod=(select cod from %s where ide=%s.%s))",
                        column.source, column.wrong_source, column.table, column.name);
        // The comparison with the subquery keeps ids that are right already from being written. It
        // also protects rows whose code is missing in the other table: a comparison with null is
        // not true, so they keep their id instead of getting null. Ids of 0 are left out by the
        // first condition.
        upgrade.run_counted(text_printf("%s.%s", column.table, column.name),
                            text_printf("update %s set %s=%s where %s>0 and %s<>%s", column.table,
                                        column.name, row, column.name, column.name, row));
    }
    // Comes after the loop, so that the mark stands for the columns together. The check above
    // takes whatever is not 0 as done.
    upgrade.report(parameters.set_database_parameter(is_repaired, 1));
}

// Companies that count in euros, or have no currency yet, until one of them says what it counts in.
void write_base_currencies(Upgrade& upgrade)
{
    using dictionary::ParameterCache;
    // Serves as the mark as well: a single row with this code in cab, of whatever company, ends
    // the function at the count below.
    constexpr std::string_view base_currency = "divisa_divbas";
    CompanyDatabase& database = upgrade.database;
    std::vector<int> companies;
    // The query joins three groups: companies whose divisa_cod is the euro sign, those whose
    // divisa_res begins with "Eur", and those of auxemp without a divisa_cod. A union drops
    // duplicates, so a company with both "€" and "Euro" is written once. When the count is not 0
    // the query is not even sent.
    if (upgrade.count({"select count(*) from cab where cod=?", base_currency}) != 0 ||
        !upgrade.report(
            database.query_int_list({"select emp from cab where cod='divisa_cod' and dat=?"
                                     " union select emp from cab where cod='divisa_res' and dat like 'Eur%'"
                                     " union select numemp from auxemp"
                                     " where numemp not in (select emp from cab where cod='divisa_cod')",
                                     "€"},
                                    companies)))
        return;
    for (int company : companies)
        if (!upgrade.report(database.parameters().set_parameter(base_currency, "EUR", company,
                                                                ParameterCache::Audit::skip)))
            return;
}

// The values 0 and 1 change places, and 2 becomes 1 too; but not in a database that was here before and
// whose version was set back. The new column alone does not tell: an earlier step may just have made it.
void exchange_billing_units(Upgrade& upgrade)
{
    // The first step to name rre is a later one, which ends with 20081215. A database that has the
    // table was therefore past this point before.
    bool has_later_table = upgrade.answers("select max(ide) from rre");
    bool was_done = has_later_table && upgrade.answers("select max(faccon) from alq");
    // Must stay behind the two questions, because alq is one of these tables: asked afterwards,
    // faccon could be there just because of this check.
    upgrade.check("empscn, alqfia, auxcue, alqcon, alq");
    // This has to be one statement. With two, the rows that went from 0 to 1 would be caught by
    // the update from 1 to 0 and go back. Here 0 gives 1, 1 gives 0 and 2 gives 1, while other
    // values and null are not touched.
    if (!was_done)
        upgrade.run("update alq set facuni=case when facuni=1 then 0 else 1 end where facuni in (0,1,2)");
}

// The kind of identity document tells the kind of tax number, where nobody has one yet.
void copy_document_types(Upgrade& upgrade)
{
    // The first condition asks whether there is something to copy. After the copy a row with
    // tipdoc 1 has tipnif 1, so the second condition no longer holds, and a rerun does not undo
    // what was corrected since.
    if (upgrade.count("select count(*) from emp where tipdoc<>0") != 0 &&
        upgrade.all_rows_are("emp", "tipnif='' or tipnif='0' or tipnif is null"))
        upgrade.run("update emp set tipnif=tipdoc");
}

// Values of mov.tip. Rows are selected by the third and leave with one of the first two, which is
// why a movement that was split is not found again.
constexpr int incoming = 1;
constexpr int outgoing = 2;
constexpr int transfer = 3;

// Makes two movements of one. The new row becomes the entry, and the row with the given id stays
// as the exit, so what refers to that id leads to the exit from now on. With oriide 4, deside 9,
// cansal 10 and canent 10, the new row keeps deside 9 and canent 10, the old one oriide 4 and
// cansal 10, and the opposite side of both is 0.
Status split_transfer(const TableDefinition& movements, int id)
{
    const core::Read<int> copy = movements.create_record();
    // The order matters: the copy is taken while the row still has both sides, and the original is
    // changed last. As the chain ends at the first failure, the original loses its destination
    // only after the entry has been written.
    if (!copy || !copy_record_between_databases(movements, id, movements, *copy) ||
        !movements.write_columns(*copy, {{"tip", incoming}, {"oriide", 0}, {"cansal", 0}}) ||
        !movements.write_columns(id, {{"tip", outgoing}, {"deside", 0}, {"canent", 0}}))
        return Status::failed;
    return Status::done;
}

// Stock that went from one place to another was one movement, and is an exit and an entry.
void split_transfers(Upgrade& upgrade)
{
    std::vector<int> transfers;
    // The ids are read in one go before a row changes, so the rows that split_transfer adds do not
    // come into the loop.
    upgrade.report(upgrade.database.query_int_list({"select ide from mov where tip=?", transfer}, transfers));
    for (int id : transfers)
        upgrade.convert_row(row_name("mov", id),
                            [&] { return split_transfer(upgrade.database.table("mov"), id); });
}

// Hierarchies of posts had costs, planned and real, for every month.
void drop_monthly_costs(Upgrade& upgrade)
{
    // Three tables, three costs and twelve months make 108 columns, from cospre1 to pordes12. The
    // columns of the same names without a number are others; a later step drops those from jep.
    for (std::string_view table : {"jer", "jeg", "jep"})
        for (std::string_view cost : {"cospre", "cosrea", "pordes"})
            for (int month = 1; month <= 12; ++month)
                upgrade.drop_column(text_printf("%s%d", cost, month), table);
}

} // namespace

// Gives the steps in the order in which they build on each other. The last one ends with 20090402,
// where the table of steps_2009_2012 begins, so a change of that version has to be made in both.
Steps steps_2007_2009()
{
    // An entry holds the version it starts from, the one it leads to, and its actions. A new entry
    // must keep the chain closed, and the order of actions counts too. In the step to 20090317 the
    // transfers are split before almide is filled from oriide or deside: an unsplit transfer would
    // get the place of its origin, and its entry would have no row of its own.
    static const UpgradeStep steps[] = {
        {"20071228",
         "20080109",
         {check("ava, cob, pag, emp, can, emx, age, cli, prv, fab, ref, prm, rco, rpa, auxcue, prvobrpag, "
                "auxcueban, defava")}},
        {"20080109",
         "20080110",
         {check("c_emp, c_asp, enalog, cet, e_flc, e_flc1, empemp, ct_tal, con, apu, apa, rec, ref, prv, "
                "fab, cli, age, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, ctr, cer, condir, regiva, regirp, "
                "tip, conpro, log, repfin, emp, can, emx, defava, hpcpro, dmm, conpac, acu, cta, dmp")}},
        {"20080110",
         "20080111",
         {log("Eliminado índice tarres.taridereside"), drop_index("tarres_taridereside", "tarres"),
          log("Eliminando Movimientos.tipdoc"), drop_column("tipdoc", "Movimientos"),
          check("tarres, Movimientos")}},
        {"20080111", "20080114", {check("tarres, repfin")}},
        {"20080114", "20080115", {migrate(fill_bank_texts)}},
        {"20080115",
         "20080201",
         {drop_column("bloque", "confir"),
          check("empicr, e_bsr, e_entret, cet, condog, hmores, concam, obrparpre, obr, confir, obrparpar, "
                "obrparpre")}},
        {"20080201",
         "20080214",
         {check("condoppre, dog, auxdop, cli, auxobrcts, auxrottab, auxrotval, defext, conext")}},
        {"20080214", "20080215", {check("e_tc1rnt"), drop_column("ideemp", "e_tc1rnt")}},
        {"20080215", "20080219", {check("rco, rpa, rec")}},
        {"20080219", "20080310", {check("nom, antpgctit, fab, prv, ref, dog")}},
        {"20080310", "20080312", {check("e_tct, emphis, nom, auxobrepi, obrparpar")}},
        {"20080312", "20080318", {check("emphis")}},
        {"20080318",
         "20080416",
         {check("cta, etalses, auxobrinc, obrfasamb, dncpro, auxtrarem, hgvres, procli, usuemp, usu, "
                "obrctrsit, obrctrexpsit")}},
        {"20080416", "20080422", {check("auxproidi, proidi, ref, prv, fab, cli")}},
        {"20080422",
         "20080511",
         {check("Movimientos, proprv, procli, hmores, obrfasamb, ref, prv, fab, cli, age, dmppro, obrfasamb, "
                "auxobrcin")}},
        {"20080511",
         "20080514",
         {log("Eliminado índice empdpre.fecemp"), drop_index("empdpre_fecemp", "empdpre"),
          check("e_cnvcon, empdpre, empdprec, empdprcc, nomcon, dvppro"),
          log("Eliminado índice empdpre.posempide"), drop_index("empdpre_posempide", "empdpre"),
          drop_column("pos", "empdpre"), drop_column("fec", "empdprec")}},
        {"20080514", "20080521", {check("obr, empdprcc, obrfasamb, ref, dvapro, cob, pag")}},
        {"20080521", "20080522", {migrate(repair_rental_payments)}},
        {"20080522", "20080603", {check("e_connom, obrusu, obr, auxobrubi, conext, act")}},
        {"20080603",
         "20080605",
         {log("Eliminado índice e_tc1rnt.tc1meslin"), drop_index("e_tc1rnt_tc1meslin", "e_tc1rnt"),
          log("Eliminado índice e_tc1rnt.tc1afilin"), drop_index("e_tc1rnt_tc1afilin", "e_tc1rnt"),
          check("e_tc1rnt, comcalpag")}},
        {"20080605", "20080606", {check("comcalpag, comcal, emphis")}},
        {"20080606", "20080610", {check("e_afi, e_afiacc, e_afidet")}},
        {"20080610", "20080618", {check("e_afiacc, e_afidet, cuepre, cen, comprm, cve, hmores")}},
        {"20080618", "20080627", {check("cob, pag, cua, apudiv, obr")}},
        {"20080627", "20080630", {check("rcx"), migrate(sign_code_lists)}},
        {"20080630",
         "20080802",
         {check("e_csr, conpro, auxgra, obr, alqcon, auxalqcon, conavf, auxcaltip, cal, defava, avr, dvfpro, "
                "cta, pag, prm, alqcli, cvecli, emphis, tarcli, tarprv, taralq, ref, prv, fab, cli, age")}},
        // The table of currencies comes last: it tells whether both are done.
        {"20080802",
         "20080827",
         {drop_indexes("divmon"), drop_indexes("divcam"), check("divmon, divcam"),
          when_all("divmon", "divbas='' or divbas is null", run("update divcam set divbas='EUR'")),
          when_all("divmon", "divbas='' or divbas is null", run("update divmon set divbas='EUR'")),
          migrate(write_base_currencies)}},
        {"20080827", "20080828", {check("auxpai")}},
        {"20080828",
         "20080829",
         {drop_indexes("e_afiacc"), drop_indexes("e_afidet"), check("e_afiacc, e_afidet")}},
        {"20080829",
         "20080916",
         {drop_indexes("cvpcon"), drop_column("cvpcon", "cvpcon"),
          check("cvp, cvpcli, cvpcon, dvo, dvp, dva, dvf, prv, fab, e_tc1rnt, cta, empirp, consubtip")}},
        {"20080916",
         "20080926",
         {check("cen, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, ctr, cer, alq, rac, auxpai, cvpcon")}},
        {"20080926",
         "20081009",
         {check("auxcno, emphis, dvaproser, dcaproser, dmaproser, hpcproser, dmmproser, proalmser, e_tct, "
                "cvp, cvpcon, cve, auxobrtca")}},
        {"20081009", "20081017", {check("e_tc1, e_tc1rnt, hgvres, hgv, ham, cve, cvp, tar")}},
        {"20081017", "20081018", {drop_indexes("cvpcon"), drop_indexes("alqcon"), check("cvpcon, alqcon")}},
        {"20081018", "20081024", {check("avr, tal_ides, cvp")}},
        {"20081024", "20081029", {check("l_lic, cvp, Movimientos")}},
        {"20081029", "20081113", {check("regirp, pag, cvp, auxcvptip, auxcueban, auxban, prmtecext, iva")}},
        {"20081113", "20081118", {check("emphis, usuemp, uve, alqcon, prmcon")}},
        {"20081118",
         "20081120",
         {check("empscn, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, cerpro, ctrpro")}},
        {"20081120", "20081124", {check("cen")}},
        {"20081124", "20081203", {migrate(exchange_billing_units)}},
        {"20081203",
         "20081213",
         {check("cen, conpro, prmtecint, prmtecext, auxcue, obr, proidi, conest, conpro, rac, prvobrpag, "
                "auxcvptip")}},
        {"20081213",
         "20081215",
         {check("acc, accmov, rre, cco, emp, can, emx"), migrate(copy_document_types)}},
        {"20081215",
         "20081229",
         {drop_indexes("rreres"), check("auxrestip, rre, rreres, rreent, act, auxrretip, rrecon, cli, rol")}},
        {"20081229",
         "20090110",
         {check("empirp, empicr, cen, cenrep, cenrepcen, cliobrpag, cli, res, auxrestip")}},
        {"20090110",
         "20090129",
         {drop_indexes("e_tc1rnt"),
          check("obrfasamb, rre, rreent, cvpcon, cvecli, cvp, prm, rre, rreent, e_tc1rnt")}},
        {"20090129",
         "20090202",
         {check("prm, cvpcon, prv, fab, auxcalsem, car, rol, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, "
                "ctr, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, cerpro, ctrpro")}},
        {"20090202",
         "20090211",
         {check("rrecon, act, actent, cli, auxabocor, emphis, empdpre, cvp, cab, rpa")}},
        // Remittances that pay nothing but payslips.
        {"20090211",
         "20090212",
         {check("can, emx"),
          when_all("rpa", "clanom=0 or clanom is null",
                   run("update rpa set clanom=2 where "
                       "not exists (select 1 from pag where pag.remide=rpa.ide and pag.cla in (0,1,2,3)) and "
                       "exists (select 1 from pag where pag.remide=rpa.ide and pag.cla in (4,5))"))}},
        {"20090212", "20090218", {check("cww")}},
        {"20090218",
         "20090227",
         {check("emp, can, emx, cli, auxdop, prv, fab, res, age, maq, obr, Movimientos")}},
        {"20090227",
         "20090312",
         {check("e_ceflc, cet, cve, uve, acc, eac, hmores, res, auxrestip, alm, mov, Movimientos")}},
        {"20090312", "20090313", {check("t_flu, t_cco")}},
        {"20090313", "20090314", {check("auxestniv, auxidiniv, pueest, puecnc, pueidi, jer, jeg, jep")}},
        {"20090314",
         "20090317",
         {check("t_cco, mov"), migrate(split_transfers),
          run("update mov set almide=oriide where oriide>0 and oritip=2 and almide=0"),
          run("update mov set almide=deside where deside>0 and destip=2 and almide=0")}},
        {"20090317",
         "20090318",
         {log("Eliminando campos obsoletos"), migrate(drop_monthly_costs), check("jer, jeg, jep")}},
        {"20090318",
         "20090321",
         {check("prm, uve, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, pro, accmov")}},
        {"20090321",
         "20090323",
         {log("Eliminando campos obsoletos"), drop_column("cospre", "jep"), drop_column("cosrea", "jep"),
          drop_column("pordes", "jep"), drop_column("porinc", "jep"), drop_column("cosreaant", "jep"),
          drop_column("ano", "jep"), drop_column("oripre", "jep"), drop_column("orirea", "jep"),
          drop_column("orides", "jep"), check("jep, puepre")}},
        {"20090323",
         "20090324",
         {drop_indexes("auxban"), check("auxban"),
          when_all("auxban", "tipsuc=0 or tipsuc is null",
                   run("update auxban set tipsuc=1 where len(cod)>=8"))}},
        {"20090324", "20090327", {check("t_cco, t_banflu, Movimientos, ppa")}},
        {"20090327", "20090328", {check("conpro, uveref")}},
        {"20090328",
         "20090402",
         {log("Eliminando índices: empent_empen1ide, empent_empen2ide, empent_empsupide, empentseg_empide, "
              "empentseg_posempide"),
          drop_index("empent_empen1ide", "empent"), drop_index("empent_empen2ide", "empent"),
          drop_index("empent_empsupide", "empent"), drop_index("empentseg_empide", "empentseg"),
          drop_index("empentseg_posempide", "empentseg"), check("auxent, empent, empentseg"),
          migrate(migrate_interviewers)}},
    };
    // The array is static, so it outlives the call, and a result that merely refers to it stays
    // valid.
    return steps;
}

} // namespace upgrade
