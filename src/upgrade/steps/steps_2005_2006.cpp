/*
 * Lists the upgrade steps that follow those of the year before, and holds the conversions they
 * call. These fill the purchase lines of depreciations, clear agreement tables that still have
 * their old form, remove repeated portfolio rows and give accounting entries new codes. The three
 * recodings share one routine, which selects the entries, asks a small function for each new code
 * and writes it only if it fits and is free in its company. The order inside a step matters in
 * several places, because some deletions have to come before a table is checked and some updates
 * destroy the condition by which rows are found.
 */
#include "core/text/characters.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/migrations/certifications_upgrade.hpp"
#include "upgrade/migrations/coefficients_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using dictionary::type_code::accounting_entry;

namespace {

// The first line of an element's depreciation, of type 0, is its purchase.
void fill_purchase_values(Upgrade& upgrade)
{
    // The join reads adq of the element in inv and writes it to imp of its line in ham, replacing
    // what was there. The condition on tip keeps the amounts of the other lines.
    upgrade.update_join("ham.imp", {.table = "ham",
                                    .source = "inv",
                                    .join = "ham.invide=inv.ide",
                                    .assignments = "imp=adq",
                                    .condition = "ham.tip=0"});
}

// Rows of collective agreements in their old form have no link to the table that they depend on now.
void delete_unlinked_rows(Upgrade& upgrade, std::string_view table, std::string_view link)
{
    // The decision is for the table as a whole: one row with a link above 0 keeps all of them.
    // With five rows and links 0, 0, 0, 0 and 7 nothing is deleted; with five zeros all five go. A
    // null link counts as none, because it is not greater than 0. The first count spares empty
    // tables the second query and the delete.
    if (upgrade.count(text_printf("select count(*) from %s", table)) != 0 &&
        upgrade.counts_none(
            text_printf("select count(*) from %s t where %s>0", upgrade.with_columns(table, link), link)))
        upgrade.run_counted(text_printf("%s %s", translate("Borrando"), table),
                            text_printf("delete from %s", table));
}

// Its step runs this before e_cnvpag is checked and before the old column cod and its index are
// dropped, so the rows are judged while the table still has its old form.
void delete_old_agreement_payments(Upgrade& upgrade)
{
    delete_unlinked_rows(upgrade, "e_cnvpag", "tpeide");
}

// The three tables are judged one by one, so rows can go from one of them and stay in another.
// Like the payments, they are cleared before the check of their step.
void delete_old_agreements(Upgrade& upgrade)
{
    delete_unlinked_rows(upgrade, "e_cnvcon", "cnoide");
    delete_unlinked_rows(upgrade, "e_nivcon", "cnoide");
    // This table is judged by cnvconide and not by cnoide as the two above; its own cnoide is
    // dropped later in the same step.
    delete_unlinked_rows(upgrade, "nomcon", "cnvconide");
}

// Of the rows that have the same ids and numbers in some columns the first one stays.
void delete_repeated_rows(Upgrade& upgrade, std::string_view table, std::string_view columns,
                          std::string_view order)
{
    ValueRows rows;
    // Sorting by the key columns first puts equal rows next to each other, and the order that the
    // caller gives then decides which of them comes first and stays. The ide is selected last, so
    // that it can be found at the end of a row however many key columns there are.
    if (!upgrade.report(upgrade.database.query_values(
            text_printf("select %s,ide from %s order by %s,%s", columns, table, columns, order), rows)))
        return;
    // Compares all cells but the last, which is the ide and differs in every row. The cells are
    // compared as integers, so the key columns must be numeric: texts could look equal when they
    // are not.
    auto is_repeated = [](const std::vector<Cvar>& row, const std::vector<Cvar>& before) {
        return std::equal(row.begin(), row.end() - 1, before.begin(),
                          [](const Cvar& one, const Cvar& other) { return one.to_int() == other.to_int(); });
    };
    // Each row is compared with its neighbour, even when that one has just been deleted, so of
    // three equal rows with ids 10, 11 and 12 the last two go. Starting at 1 makes an empty result
    // or a single row end the loop at once.
    for (std::size_t i = 1; i < rows.size(); ++i)
        if (is_repeated(rows[i], rows[i - 1]))
            upgrade.run({text_printf("delete from %s where ide=?", table), rows[i].back()});
}

void delete_repeated_portfolios(Upgrade& upgrade)
{
    // With ide as the only further order, the oldest number is kept: the row with the lowest ide
    // of each group.
    delete_repeated_rows(upgrade, "c_car", "empide,paride,mes,eje", "ide");
    // Here the row with the highest cuepar is kept, and ide only breaks ties. If row 4 has cuepar
    // 0 and row 9 has 55, row 9 stays although its ide is higher.
    delete_repeated_rows(upgrade, "c_carcta", "empide,paride", "cuepar desc,ide");
}

// What the rules for new codes may look at. It is filled by position from a row of the query in
// recode_entries, so the order of its fields has to match the order given there.
struct JournalEntry {
    // Year, month and day in one number, as in 20060315; month and day may be zero in openings
    // without them.
    int date = 0;
    std::string code;
    std::string opening_code; // of openings in its company
};

// Gives a new code to the entries that meet a condition. The condition is SQL text that may use
// the aliases e for the entry and p for the setting of its company. The rule is a plain function
// pointer, so a lambda passed here cannot capture anything.
void recode_entries(Upgrade& upgrade, std::string_view condition,
                    std::string (*new_code)(const JournalEntry&))
{
    ValueRows rows;
    // The left join keeps entries of companies that have no "asiapecod" setting. The condition is
    // appended after "and", so one with "or" in it would need its own parentheses. A "%" inside it
    // does no harm, as it is an argument and not part of the format.
    if (!upgrade.report(upgrade.database.query_values(
            {text_printf("select e.ide,e.fec,e.cod,p.dat,e.emp from con e"
                         " left join cab p on p.emp=e.emp and p.cod='asiapecod' where e.tip=? and %s",
                         condition),
             accounting_entry},
            rows)))
        return;
    auto concepts = upgrade.database.table("con");
    for (const std::vector<Cvar>& row : rows) {
        int id = row[0].to_int();
        std::string code = new_code({row[1].to_int(), row[2].to_text(), row[3].to_text()});
        upgrade.convert_row(row_name("con", id), [&]() -> Status {
            // The length is counted in characters and not in bytes, so accented letters count
            // once. It is tested before the search and the write, and a code that is too long
            // leaves the entry with its old one.
            if (character_count(code) > concepts.record().find_field("cod")->length)
                return error_printf("%s (%s)", translate("El código es demasiado largo"), code);
            // A code needs to be unique only among the accounting entries of one company, so the
            // search is limited to the company of the row.
            const core::Read<int> other =
                concepts.find_id_by_company_keys(row[4].to_int(), accounting_entry, code);
            // A search that failed is told apart from one that found nothing; otherwise an
            // unreadable table would pass for a free code.
            if (!other)
                return Status::failed;
            // An id of 0 means that no entry has the code, and the entry's own id that it has it
            // already. Both may go on. If entry 12 wants a code that entry 7 holds, it keeps its
            // old one and the error is reported for its row.
            if (*other != 0 && *other != id)
                return error_printf("%s (%s)", translate("El código ya existe"), code);
            return concepts.write_column(id, "cod", code);
        });
    }
}

void mend_entry_codes(Upgrade& upgrade)
{
    // The condition guarantees a slash in each code that reaches the rule. Without one, find would
    // return npos and erase would throw.
    recode_entries(upgrade, "e.cod like 'AAAA/%'", [](const JournalEntry& entry) {
        std::string code = entry.code;
        // Removes just the first slash, so "AAAA/0012" becomes "AAAA0012".
        return code.erase(code.find('/'), 1);
    });
}

// Only the opening code and the year make up the new code; what followed the slash in the old one
// is not used. Two such entries of one company and year therefore lead to the same code, and the
// second is refused by recode_entries.
void recode_opening_differences(Upgrade& upgrade)
{
    recode_entries(upgrade, "e.cod like 'DIF APE/%'", [](const JournalEntry& entry) {
        // With the opening code "APE" and the date 20050101 this gives "APEDIFAPE/2005".
        return text_printf("%sDIFAPE/%04d", entry.opening_code, entry.date / 10000);
    });
}

// Openings without month and day: "20060000".
void recode_undated_openings(Upgrade& upgrade)
{
    // The remainder by 10000 is the month and day, so the condition picks dates that have only a
    // year. Entries with date 0 have no year either and are left out.
    recode_entries(upgrade, "e.fec>0 and mod(e.fec,10000)=0",
                   [](const JournalEntry& entry) { return entry.opening_code + entry.code; });
    // Adding 101 sets month and day to 1: 20060000 becomes 20060101. This has to come after the
    // recoding, which finds its entries by the same condition and would find none afterwards. It
    // also dates the entries whose new code was refused.
    upgrade.run({"update con set fec=fec+101 where tip=? and fec>0 and mod(fec,10000)=0", accounting_entry});
}

} // namespace

// The first entry starts at the version where the steps of 2005 end, and the last one ends where
// those of 2006 to 2007 begin, so the three tables form one chain.
Steps steps_2005_2006()
{
    // There some columns were created with quoted names in lower case, which statements do not find.
    constexpr auto oracle = database::EngineType::oracle;
    // Some entries depend on the order of their actions. For obrfas the year is filled before the
    // month, which is worked out from it: 20060315 gives 2006, and then 200603 less 200600 is 3.
    // The condition "mes=0" still holds for the second update, because the first one writes only
    // ano. In the entries that drop columns, the index on a column is dropped before the column
    // itself.
    static const UpgradeStep steps[] = {
        {"20051231",
         "20060119",
         {check("l_lic, ava, defava, act, obr, obrctrpro, auxobrctp, obrctr, obrape, usuemp, pro")}},
        {"20060119",
         "20060126",
         {check("obr, hmores, l_lic"),
          tagged("lictmp", run("update l_lic set tmp=1 where exe<>0 or exp<>0"))}},
        {"20060126", "20060210", {check("obrcer, ava, defava, auxban, obrctr, cvecli")}},
        {"20060210",
         "20060216",
         {check("conpac, dvo, dvopro, dvp, dvppro, dva, dvapro, dvf, dvfpro, dco, dcopro, dcp, dcppro, dca, "
                "dcapro, dcf, dcfpro, ctr, ctrpro")}},
        {"20060216", "20060219", {check("empest, emp, dvopro, dvppro, dcopro, ctrpro, dcppro")}},
        {"20060219", "20060220", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, ctr")}},
        {"20060220",
         "20060221",
         {check("inv, ham, iam, man"), only_on(oracle, add_column("iam", "invide", "integer", "[invide]"))}},
        {"20060221",
         "20060222",
         {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, ctrpro")}},
        {"20060222",
         "20060223",
         {only_on(oracle, add_column("inv", "pad", "integer default 0", "[pad]")),
          only_on(oracle, add_column("man", "invide", "integer", "[invide]")),
          only_on(oracle, add_column("man", "imp", "float default 0", "[imp]")),
          only_on(oracle, add_column("iam", "amoide", "integer", "[amoide]")),
          only_on(oracle, add_column("iam", "per", "integer", "[per]")),
          only_on(oracle, add_column("ham", "fec", "integer", "[fec]")),
          only_on(oracle, add_column("ham", "ano", "integer", "[ano]")),
          only_on(oracle, add_column("ham", "mes", "integer", "[mes]")),
          only_on(oracle, add_column("ham", "imp", "float", "[imp]"))}},
        {"20060223",
         "20060226",
         {check("rob, alm, obrfas"), when_all("obrfas", "mes=0", run("update obrfas set ano=fecini/10000")),
          when_all("obrfas", "mes=0", run("update obrfas set mes=fecini/100-ano*100"))}},
        {"20060226",
         "20060306",
         {check("hmores, pro, obrparpar, confir, hpcpro, auxcob, auxpag, apu, apa, asi, asa, obr, cen, "
                "obrparpre")}},
        {"20060306", "20060318", {check("conest, auxsub, act, rolseg, dma, cal, ava")}},
        {"20060318", "20060324", {check("obr, ref, cli, prv, fab, dvo, dvp, dva, dvf, obrcer")}},
        {"20060324", "20060331", {check("rob, dvopro, prv, fab, roblin")}},
        {"20060331",
         "20060412",
         {check("e_norcot, repfin, e_ceflc, e_ceflc1, e_hisbas, e_histip, e_hisepi, auxdel"),
          migrate(fill_purchase_values)}},
        {"20060412",
         "20060417",
         {check("auxmod, e_porret, e_cenin"), log("Actualizando auxmod"),
          run("update auxmod set tipo=1, maxdes=6 where cod<>'190'"),
          run("update auxmod set maxdes=10 where cod='N90'")}},
        {"20060417", "20060425", {check("ctr, l_lic, dncpro, cve")}},
        {"20060425",
         "20060427",
         {check("acu, auxacutip, auxacuamb, auxtpe, e_varia, calcab, calmes, caltur, caldes")}},
        {"20060427", "20060429", {check("auximen, auxipag, l_lic, obrparpar, auxobrcin")}},
        {"20060429", "20060508", {check("caldes, acu, obrparpre, obrfasamb")}},
        {"20060508",
         "20060512",
         {check("e_tctpor, prvblo, prvces, e_cnvss, e_cnvac, e_cnvcon"),
          run("update prvblo set regnum=ide where regnum=0 or regnum is null"),
          run("update prvces set regnum=ide where regnum=0 or regnum is null")}},
        {"20060512", "20060513", {check("ct_her")}},
        {"20060513", "20060514", {check("ct_cfg")}},
        {"20060514",
         "20060518",
         {check("e_tctpor, pro, dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, ctrpro, "
                "c_opeico, ct_tal, e_nivcon, calcab")}},
        {"20060518", "20060524", {check("c_carcta, rec")}},
        {"20060524",
         "20060528",
         {check("ct_her, hpcpro, iva"), when_all("hpcpro", "canaco=0", run("update hpcpro set canaco=can"))}},
        {"20060528",
         "20060603",
         {check("ct_tal, sercon, obrfasamb, caltur, c_car, com"), log("Eliminando índice: caltur_cmescod"),
          drop_index("caltur_cmescod", "caltur"), log("Eliminando índice: caltur_calmeside"),
          drop_index("caltur_calmeside", "caltur"), log("Eliminando campo: caltur_calmeside"),
          drop_column("calmeside", "caltur")}},
        {"20060603",
         "20060610",
         {check("auxtur, caltur, actseg, obramb, Movimientos, Dev, auxactseg, com, prv, fab, obrfasamb, "
                "c_tcs, e_cnvpag"),
          log("Eliminando índice: caltur_calamcod"), drop_index("caltur_calamcod", "caltur"),
          log("Eliminando campo: caltur_cod"), drop_column("cod", "caltur")}},
        {"20060610",
         "20060611",
         {migrate(delete_old_agreement_payments), check("auxtpe, e_cnvpag"),
          log("Eliminando índice: e_cnvpag_cnvcod"), drop_index("e_cnvpag_cnvcod", "e_cnvpag"),
          log("Eliminando campo: e_cnvpag_cod"), drop_column("cod", "e_cnvpag")}},
        {"20060611",
         "20060612",
         {migrate(delete_old_agreements), check("e_cnvcon, e_nivcon, nomcon, e_connom, e_cnv"),
          log("Eliminando índice: e_cnvcon_cnvcod"), drop_index("e_cnvcon_cnvcod", "e_cnvcon"),
          log("Eliminando campo: e_cnvcon_cod"), drop_column("cod", "e_cnvcon"),
          log("Eliminando índice: e_nivcon_nivcod"), drop_index("e_nivcon_nivcod", "e_nivcon"),
          log("Eliminando campo: e_nivcon_cod"), drop_column("cod", "e_nivcon"),
          log("Eliminando índice: nomcon_nomcno"), drop_index("nomcon_nomcno", "nomcon"),
          log("Eliminando índice: nomcon_cnoide"), drop_index("nomcon_cnoide", "nomcon"),
          log("Eliminando campo: nomcon_cnoide"), drop_column("cnoide", "nomcon")}},
        {"20060612", "20060613", {check("auxefc, auxefp")}},
        {"20060613",
         "20060614",
         {log("Eliminando índice: nomcon_nomcnvcon"), drop_index("nomcon_nomcnvcon", "nomcon"),
          log("Eliminando índice: e_nivcon_nivcno"), drop_index("e_nivcon_nivcno", "e_nivcon"),
          check("nomcon, e_nivcon"), log("Eliminando campo: nomcon_brd"), drop_column("brd", "nomcon"),
          log("Eliminando campo: nomcon_brdhe"), drop_column("brdhe", "nomcon"),
          log("Eliminando campo: e_nivcon_res"), drop_column("res", "e_nivcon")}},
        {"20060614", "20060616", {check("nomcon, nomgco")}},
        {"20060616",
         "20060622",
         {check("c_carcta, obrtecext, obrtecint, prmtecext, prmtecint"),
          run("UPDATE pro SET canser=-9999, canrec=-9999"),
          run("UPDATE proalm SET canser=-9999, canrec=-9999")}},
        {"20060622", "20060626", {only_on(oracle, add_column("inv", "mod", "blob", "[mod]"))}},
        {"20060626", "20060631", {check("e_tct, apu, asi, auxsub, sercon")}},
        {"20060631", "20060707", {check("cet, cetcar, e_cenco")}},
        {"20060707",
         "20060710",
         {check("obr"), when_all("obr", "impadjtot=0 or impadjtot is null",
                                 run("update obr set impadjtot=impadj, impadj=0"))}},
        {"20060710",
         "20060821",
         {check("ava, e_entret, auxcaremp, dncpro, prmref, uveref, uve, auxobrfif, defava, car")}},
        {"20060821",
         "20060828",
         {check("cer, cerpro, cerrec, cerproana, cerpropar, cerprodes, dvo, dvp, dva, dvf, dvopro, dvppro, "
                "dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro, ctrpro")}},
        {"20060828",
         "20060904",
         {check("con, rec, hpcser, obr, obrctr, obrfasamb"), drop_column("usu", "emp"),
          migrate(convert_coefficients)}},
        {"20060904", "20060908", {check("cab, hpcproser, auxcaltip")}},
        {"20060908",
         "20060917",
         {check("empcon, obrfasamb, emp, auxcabes, emphis, e_cnvss, e_cnvac, empabs, empabsh, regiva, "
                "regirp, cen")}},
        {"20060917", "20060919", {check(certification_tables), migrate(convert_certifications)}},
        {"20060919", "20060920", {migrate(delete_repeated_portfolios), migrate(mend_entry_codes)}},
        {"20060920",
         "20060922",
         {check("auxgra, defava"), check(certification_tables), migrate(convert_certifications)}},
        {"20060922", "20060923", {check("empdpre, empdprec, nom")}},
        {"20060923", "20060931", {check("cetcar, obr, empdprel, dmapro, cer, cerpro")}},
        {"20060931",
         "20061003",
         {check("taralq, cta, ctapro, ctalea, dmp, dmppro, dmm, dmmpro, auxcabaes, apa, mov, calmes")}},
        {"20061003",
         "20061005",
         {check("empabs, empdprec, empdprel, nomcc"), log("Eliminando campo: empdprec_imp"),
          drop_column("imp", "empdprec"), log("Eliminando campo: empdprel_imp"),
          drop_column("imp", "empdprel")}},
        {"20061005",
         "20061006",
         {migrate(recode_opening_differences), only_on(oracle, migrate(recode_undated_openings))}},
        {"20061006", "20061007", {check("cta")}},
    };
    return steps;
}

} // namespace upgrade
