/*
 * Takes a company database on from version 20090402 to 20120833 through a table of steps, each
 * beginning with the version that the one before it ends with. The functions ahead of the table do
 * the conversions that need several statements, a loop or a calculation, and are called by the
 * steps through migrate. Some depend on earlier ones: take_over_work_orders fills ort before
 * price_work_orders prices it, and rename_catalogue_references copies references whose old column
 * drop_old_price_references removes later. Many look at the data before they write, because a
 * version may have been set back and a step may meet rows that are converted already.
 */
#include "business/amounts.hpp"
#include "business/prices/tariffs.hpp"
#include "core/text/text.hpp"
#include "upgrade/migrations/contracting_files.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using database::Regenerate;

namespace {

// Cuts the first word off the text and returns it, so that repeated calls walk through a name:
// "Ana García López" gives "Ana" and leaves "García López". An empty text gives an empty word. The
// result points into the characters of the caller, which must outlive it.
std::string_view take_word(std::string_view& text)
{
    // Without a space, find gives npos, and substr then takes the whole text as the word.
    std::string_view word = text.substr(0, text.find(' '));
    // The 1 is for the space behind the word. The last word has none, and without the min
    // remove_prefix would go past the end, which is undefined. A single space is taken, so two in
    // a row make the next word empty.
    text.remove_prefix(std::min(word.size() + 1, text.size()));
    return word;
}

// "Ana García López" becomes a name and two surnames, of which the second takes what is left.
void divide_representative_names(Upgrade& upgrade)
{
    std::vector<int> ids;
    std::vector<std::string> names;
    // The query has no condition, so the new columns are derived from repnom again for the whole
    // table whenever the step runs.
    upgrade.report(upgrade.database.query_lists("select ide,repnom from cet", ids, names));
    for (std::size_t i = 0; i < ids.size(); ++i) {
        // A view into names[i], as are the words cut from it. The list must not change while they
        // are in use.
        std::string_view rest = names[i];
        // The order of the calls decides which word is which, as both shorten the same rest. A
        // name of one word leaves both surnames empty.
        std::string_view name = take_word(rest);
        std::string_view surname = take_word(rest);
        // Words "A B C D" give "A", "B" and "C D": whatever follows the second word ends up in
        // repap2. The name is cut to 15 and the surnames to 20, and the rest is trimmed before it
        // is cut, so that blanks at its ends do not use up the 20.
        upgrade.run({"update cet set repno1=?,repap1=?,repap2=? where ide=?", str_left(name, 15),
                     str_left(surname, 20), str_left(str_trim(rest), 20), ids[i]});
    }
}

// Portfolios belong to a scenario from now on: at first all to the same.
void create_default_scenario(Upgrade& upgrade)
{
    // Id of the row created below, and the value written to c_car.esc. A later step writes the
    // same 1 into c_elifp.esc as a plain number, so this id cannot be changed here alone.
    constexpr int scenario = 1;
    // One scenario is enough to leave everything as it is: portfolios may have been given to
    // others since, and the update at the end would bring them all back to the first.
    if (upgrade.count("select count(*) from auxcaresc") != 0)
        return;
    // The id is passed in instead of being left to the table, because the portfolios are going to
    // refer to exactly this one.
    const Status status =
        upgrade.database.table("auxcaresc")
            .create_record({{"cod", "CNSMER"}, {"res", "Consolidación Mercantil"}}, scenario);
    // Shows the reason given by last_error together with a sentence for the user. The status
    // itself still goes to report below.
    if (!status)
        error_printf("%s\n%s", translate("No se pudo crear la cartera de Consolidación por defecto"),
                     last_error().message);
    // The portfolios are changed only when the scenario exists. Otherwise they would refer to a
    // row that is not there.
    if (upgrade.report(status))
        upgrade.run({"update c_car set esc=?", scenario});
}

// Sets both kinds of maintenance for the whole table at once. The step calls it under the
// condition mansop=0 and manact=0, which no longer holds after the update, so licences that lose
// their maintenance later do not get it back in a rerun.
void give_licences_maintenance(Upgrade& upgrade)
{
    // Databases with the role vtdb are left out, and their licences keep the values they have.
    if (upgrade.database.role() != database::DatabaseRole::vtdb)
        upgrade.run("update l_lic set mansop=1,manact=1");
}

// Parts of catalogues referred to it, and to each other, by other names. Their unique indexes could
// not be made as long as the new references were empty.
void rename_catalogue_references(Upgrade& upgrade)
{
    // Rows of catpro with conide 0 show that the work is still to be done. As that table is
    // converted last, the condition holds until the others have had their turn, and a run that was
    // broken off starts again from the beginning. This does no harm: the old columns are still
    // there, and the same values are copied again.
    if (!upgrade.all_rows_are("catpro", "conide=0 and catide>=0"))
        return;
    // One by one: an old table may lack some of them.
    upgrade.run("update catprogra set graide=catgraide", "catprogra");
    // The old column catproide is copied and not removed. In catpropre it stays until
    // drop_old_price_references.
    for (std::string_view table : {"catest", "catprogra", "catpropre"})
        upgrade.run(text_printf("update %s set proide=catproide", table), table);
    // The products come last: they tell whether all is done.
    for (std::string_view table : {"catest", "catgra", "catprogra", "catpropre", "catamb", "catpro"}) {
        // A row with catide 5 gets conide 5. This has to come before the indexes are made, as rows
        // that still had conide 0 would be duplicates of each other for a unique index.
        upgrade.run(text_printf("update %s set conide=catide", table), table);
        // Done table by table, right after the update, so that the indexes are built on the
        // references just written.
        upgrade.renew_indexes(table, Regenerate::drop_and_create);
    }
}

// The codes in datpre move up by one; but not in a database that was here before and whose version was
// set back. The new column alone does not tell: an earlier step may just have made it.
void renumber_price_data(Upgrade& upgrade)
{
    // The first step to name empabspcb comes after this one and ends with 20100911. A database
    // that has the table was therefore past this point before.
    bool has_later_table = upgrade.answers("select max(ide) from empabspcb");
    // Asks for datpre in e_cnvcon, while the codes that move are those in empcon. The column is
    // looked for only when the later table is there, as both signs are needed.
    bool was_done = has_later_table && upgrade.answers("select max(datpre) from e_cnvcon");
    // Must stay behind the two questions: e_cnvcon is one of these tables, so afterwards its
    // datpre could be there just because of this check.
    upgrade.check("emphis, e_connom, empcon, e_cnvcon, e_nivcon, e_tct, e_cnvniv, cet");
    // Codes 1, 2 and 3 become 2, 3 and 4, while 0 stays 0 and null stays null. Nothing in the new
    // values shows that they were moved, so a second run would make 3 of the 2 that was 1. That is
    // why was_done has to be found out beforehand.
    if (!was_done)
        upgrade.run("update empcon set datpre=datpre+1 where datpre<>0");
}

// Their last values are taken over before.
void drop_old_price_references(Upgrade& upgrade)
{
    // The two tables are handled independently: continue passes over one and goes on with the
    // other.
    for (std::string_view table : {"catpropre", "ppopropre"}) {
        // A table whose catproide is gone does not answer and is passed over, which makes a rerun
        // harmless. Otherwise the values must have been copied before the column may go, so a
        // failed update keeps it. References set since then win: proide 0 with catproide 12
        // becomes 12, but proide 8 with catproide 12 stays 8.
        if (!upgrade.answers(text_printf("select max(catproide) from %s", table)) ||
            !upgrade.run(
                text_printf("update %s set proide=catproide where proide=0 and catproide<>0", table)))
            continue;
        // The indexes go first, because a database may refuse to drop a column that an index still
        // uses.
        upgrade.renew_indexes(table, Regenerate::drop_only);
        upgrade.drop_column("catproide", table);
        // Brings back the indexes dropped two lines above, now that the column is gone. Without
        // this the table would be left without them.
        upgrade.renew_indexes(table, Regenerate::drop_and_create);
    }
}

// Table orf is ort now, with the same ids.
void take_over_work_orders(Upgrade& upgrade)
{
    // Stays empty when orf does not answer, as in a database that has no such table, and the loop
    // below then does nothing.
    std::vector<int> orders;
    // The list holds what is still missing in ort: with 1, 2 and 5 in orf and 2 in ort it is 1 and
    // 5. A run that was broken off can therefore go on where it stopped, without making an order
    // twice.
    if (upgrade.answers("select max(ide) from orf"))
        upgrade.report(upgrade.database.query_int_list(
            "select ide from orf where ide not in (select ide from ort)", orders));
    // The record is created with the old id and no column values, so that what refers to the order
    // by its id still finds it. The result is turned into -1 for a failure and 0 for success, and
    // reported under the name of the old row.
    for (int order : orders)
        upgrade.report(!upgrade.database.table("ort").create_record({}, order) ? -1 : 0,
                       row_name("orf", order));
}

// Work orders have a price of their own, at first that of the line of the sales order.
void price_work_orders(Upgrade& upgrade)
{
    // A single order with a price or a total is enough to leave the whole table alone, so that
    // amounts entered since are not overwritten by those of the sales order.
    if (!upgrade.all_rows_are("ort", "(pre=0 or pre is null) and (tot=0 or tot is null)"))
        return;
    CompanyDatabase& database = upgrade.database;
    // The query fills ids, quantities, prices and discounts side by side, and index i means the
    // same order in the four of them. The quantity is that of the work order, while price and
    // discount come from the sales line.
    std::vector<int> ids;
    std::vector<double> quantities, prices;
    std::vector<std::string> discounts;
    // The join drops orders whose dvpproide leads to no line of dvppro. They keep the empty price
    // they have.
    upgrade.report(
        database.query_lists("select o.ide,o.can,p.tar,p.dto from ort o,dvppro p where o.dvpproide=p.ide",
                             ids, quantities, prices, discounts));
    for (std::size_t i = 0; i < ids.size(); ++i) {
        // Without a price the total would be 0 too, so there is nothing to write, and the row
        // stays as the condition at the top expects an unpriced one.
        if (business::is_zero(prices[i]))
            continue;
        // The discounts are applied to the amount of the line and not to the price of a unit: a
        // quantity of 4 at 2.50 goes in as 10.00. The decimals are those the company uses for its
        // amounts.
        double total = business::apply_discount_chain(discounts[i], database.amount_decimals(),
                                                      quantities[i] * prices[i]);
        // Price, discount and total are written together, so that an order does not show a total
        // that its own price and discount do not explain. The price is stored before discount, as
        // on the sales line.
        upgrade.convert_row(row_name("ort", ids[i]), [&] {
            return database.table("ort").write_columns(
                ids[i], {{"pre", prices[i]}, {"dto", discounts[i]}, {"tot", total}});
        });
    }
}

} // namespace

// Gives the steps that follow those of steps_2007_2009, whose last version is the first one here.
// Several statements in the table rely on details. For conpac and cveuve, the condition "in
// (select ide ...)" leaves out rows whose counterpart is missing, which would otherwise get null.
// For nomasi, paside=asiide stands before asiide=0, so that a database that assigns from left to
// right copies before it clears. For auxcno, "1234" becomes "CNO94-1234", and the condition around
// it keeps the prefix from being added twice.
Steps steps_2009_2012()
{
    // The versions are labels and not always days: 20100229, 20120431 and 20120833 are in no
    // calendar, so they must not be parsed as dates. With eight digits each, their order as text
    // is their order as versions. Inside an entry the actions depend on their order as well. In
    // the last one, convert_contracting_files comes before the drops of auxktxpa.desde, auxkare
    // and auxkdep, so it can still read them, and link_guarantees_to_offers runs after the files
    // have been converted.
    static const UpgradeStep steps[] = {
        {"20090402", "20090406", {check("t_flu")}},
        {"20090406", "20090407", {check("Movimientos")}},
        {"20090407", "20090408", {check("e_cnv")}},
        {"20090408", "20090421", {check("defava, ava, auxobrcoc, auxpronat, dncpro, ctr, hmores")}},
        {"20090421",
         "20090424",
         {check("auxcue, hmores, hmorespro"),
          when_all("auxcue", "impmov=0", run("update auxcue set impmov=1"))}},
        {"20090424", "20090428", {check("cob, pag, prc, prp, hmores")}},
        {"20090428", "20090505", {check("ref, prv, fab, cli, age, auxsec, Movimientos, hmores, defava")}},
        {"20090505", "20090518", {check("dcl, dclele, auxefc, auxefp, obrape, cve, cww")}},
        {"20090518", "20090526", {check("cat, catpro, catest, hmorespro, cueche, cuechehis, rreent")}},
        {"20090526",
         "20090601",
         {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, regiva, regirp, dcl, conpro")}},
        {"20090601",
         "20090607",
         {check("mte, mtecyp, auxmtetip, cww, auxcue, uve, usu, auxhor, obrparpar, tarres")}},
        {"20090607", "20090613", {check("obrctrsit, obrctrexpsit, hmorespro")}},
        {"20090613",
         "20090615",
         {check("Movimientos"), when_all("Movimientos", "pos=0", run("update Movimientos set pos=ide"))}},
        {"20090615", "20090625", {check("obr, dnc, cww, consubtip, auxcue, uve, dcl")}},
        {"20090625", "20090708", {check("cat, catpro, auxban, catgra, catprogra")}},
        {"20090708",
         "20090713",
         {log("Eliminando índice: catgra_catgranom"), drop_index("catgra_catgranom", "catgra"),
          check("catgra")}},
        {"20090713", "20090721", {check("roblin, rob, cat, hmores, catgra")}},
        {"20090721",
         "20090726",
         {check("iva, rec, auxefc, auxefp, auxpai, dvorec, dvprec, dvarec, dvfrec, dcorec, ctrrec, cerrec, "
                "dcprec, dcarec, dcfrec")}},
        {"20090726", "20090803", {check("usu, usuemp, ref, cli, fab, auxcue")}},
        {"20090803", "20090913", {check("cww, cua, obrfasamb, auxobrrie, rob")}},
        {"20090913", "20090922", {check("empabsd, act")}},
        {"20090922", "20090923", {check("cet"), migrate(divide_representative_names)}},
        {"20090923", "20090925", {check("emphco")}},
        {"20090925",
         "20091002",
         {drop_index("empabsd_fcmunide", "empabsd"), drop_column("fcmunide", "empabsd"),
          check("empabsd, cww, movimientos, emphce, auxobrcal, obr, obrparpar, auxacttip")}},
        {"20091002", "20091006", {check("cen, hpcpro")}},
        {"20091006", "20091008", {check("emphce, log, logtmp")}},
        {"20091008", "20091014", {check("pcg, pca, pas, pex, pexpca, pdp, pasapu, apu")}},
        {"20091014", "20091018", {check("obrape, obr, rec, auxmuncpo, cww")}},
        {"20091018",
         "20091113",
         {check("emphct, emphctpro, emphcttra, cww, auxcwwidi, cwwidi, auxmun, obr, auxobrcte, ctrpro, alq, "
                "cveuve"),
          when_all("cveuve", "(totimp=0 or totimp is null) and (totref=0 or totref is null)",
                   run("update cveuve set totimp=(select round(coalesce(imptot,0),4) from uve where "
                       "uve.ide=cveuve.uveide),"
                       "totref=(select round(coalesce(sum(pre),0),4) from uveref where "
                       "uveref.uveide=cveuve.uveide) "
                       "where uveide in (select ide from uve)"))}},
        {"20091113",
         "20091119",
         {check("obrctrpro, auxobrcri, obrcri, apu, pdp, cua, pca, pex, pexpca, dvo, dvp, dva, dvf, dco, "
                "dcp, dca, dcf, cer, ctr")}},
        {"20091119", "20091122", {check("rec, asi")}},
        {"20091122", "20091128", {check("ctd, ctdlec, auxctdtip, cvpcon, cvpconvar, cww")}},
        {"20091128", "20091201", {check("c_car")}},
        {"20091201", "20091202", {check("auxcaresc, c_car"), migrate(create_default_scenario)}},
        {"20091202", "20091207", {check("cww, c_car, nom, cvpconvar, nomasi")}},
        {"20091207", "20091212", {check("cuechehis, cvpconvar, nomasi, auxctdred, ctd")}},
        {"20091212",
         "20091215",
         {check("c_elifp"), run("update c_elifp set esc=1 where esc=0 or esc is null")}},
        {"20091215", "20091220", {check("cmn, cmnent, ctd, pexpca, cvpconvar, cvpcon, cvp")}},
        {"20091220", "20091225", {check("prv, fab")}},
        {"20091225", "20091229", {check("t_pre, prc, prp")}},
        {"20091229", "20100110", {check("t_pre, arc, ctd, ctdlec, emp, can, emx")}},
        {"20100110", "20100118", {check("auxobrftf, ava, defava, pag, cob, apu, actent")}},
        {"20100118", "20100129", {check("dco, dcp, dca, dcf, dvo, dvp, dva, dvf, resvis, car, rreent")}},
        {"20100129", "20100208", {check("empcon")}},
        {"20100208", "20100209", {check("emp")}},
        {"20100209",
         "20100210",
         {check("l_lic"), when_all("l_lic", "mansop=0 and manact=0", migrate(give_licences_maintenance))}},
        {"20100210", "20100215", {check("empabs, empdprec")}},
        {"20100215", "20100216", {check("mte")}},
        {"20100216", "20100217", {check("auxmtetip, mte")}},
        {"20100217", "20100219", {check("mtepte, hmores")}},
        {"20100219", "20100220", {check("mte")}},
        {"20100220",
         "20100229",
         {check("mte, conpac"),
          when_all("conpac", "(peslin=0 or peslin is null) and (pesbru=0 or pesbru is null)",
                   run("update conpac set peslin=can*(select pes from pro where pro.ide=conpac.proide) where "
                       "proide in (select ide from pro)"))}},
        {"20100229", "20100305", {check("emphis")}},
        {"20100305", "20100309", {check("e_cnv")}},
        {"20100309", "20100311", {check("l_lic, empabsdog, conacc")}},
        {"20100311", "20100324", {check("can, emx, conpro, rac, concnt, prm")}},
        {"20100324", "20100325", {check("Movimientos")}},
        {"20100325", "20100413", {check("Movimientos, ina, inapro, auxcatamb, catamb, catpropre")}},
        {"20100413", "20100417", {check("emp, can, emx, ina, inapro")}},
        {"20100417", "20100429", {check("catpropre, cat, catprogra, inapro, catamb, ina, empfam, auxvis")}},
        {"20100429",
         "20100505",
         {check("iva, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, cob, pag, mte, prc, prp, hgv, "
                "hgvres, apudiv")}},
        {"20100505", "20100512", {check("dAux")}},
        {"20100512", "20100513", {check("e_cnv, empabs")}},
        {"20100513", "20100522", {check("nom, t_banflu, conact, dco, dcp, dca, dcf, obr")}},
        {"20100522", "20100614", {check("c_carcta, cat, e_connom, e_cnvcon")}},
        {"20100614",
         "20100615",
         {check("catpro, catest, catgra, catprogra, catpropre, catamb"),
          migrate(rename_catalogue_references)}},
        {"20100615",
         "20100617",
         {check("ppo, ppopro, ppoest, ppogra, ppoprogra, auxppoamb, ppoamb, ppopropre, cat, auxcattip, "
                "auxper, e_nivcon")}},
        {"20100617", "20100620", {check("per, concnt, catpro")}},
        {"20100620", "20100627", {check("ppoest, catest, obr, empcon")}},
        {"20100627", "20100801", {check("avienv, avirec, rpr")}},
        {"20100801", "20100811", {check("cve, prmtpl, hmores, obrctr, tarres, sol")}},
        {"20100811",
         "20100909",
         {migrate(renumber_price_data),
          when_all("e_tct", "pedvto=0", run("update e_tct set pedvto=1 where tieind=0"))}},
        {"20100909", "20100910", {check("cor")}},
        {"20100910", "20100911", {check("empabs, empabspcb, emphis, empcnc, puecnc")}},
        {"20100911", "20100915", {check("ort, ortpro, auxfabsec, auxfabpro, profab, proobr")}},
        {"20100915", "20100920", {check("actent, concnt")}},
        {"20100920", "20100923", {check("empabsdog, empabs, e_connom")}},
        {"20100923", "20100927", {check("ort, ortpro, auxfabsec, auxfabpro, profab, proobr, tar, obr, pag")}},
        {"20100927", "20101002", {check("obrlba, tar"), drop_column("bascothe", "empabs")}},
        {"20101002", "20101004", {check("tarres, hmo")}},
        {"20101004", "20101015", {check("cta, dmmdvf, rob")}},
        {"20101015", "20101016", {drop_column("permiu", "cta"), check("cta")}},
        {"20101016",
         "20101026",
         {check("hmores, ort, ortpro, ortprocan, pro, hmo, avirec, avienv"), migrate(take_over_work_orders)}},
        {"20101026",
         "20101101",
         {check("auxcncniv, empcnc, puecnc, concnt, emp, rpr, rprlin, can, emx, dnc, com")}},
        {"20101101", "20101103", {check("rpr, rprlin")}},
        {"20101103",
         "20101118",
         {check("empacd, act, hmores, auxfabpro, prm, log, ort, ortmat, ortprocan, procom")}},
        {"20101118",
         "20101130",
         {drop_column("propjl", "e_connom"), drop_column("propjl", "e_cnvcon"),
          check("bd_imp, log, logtmp, sol, dvapro, auxparara, ort, ortmat")}},
        {"20101130", "20101205", {check("conextmul, obrape, pag, hgvres")}},
        {"20101205", "20101215", {check("auxtipper, e_diaper, tarres, consubtip, defext")}},
        {"20101215",
         "20101216",
         {check("alm, ref, per, prv, fab, cli, condir, concnt, usu, obr, emp, can, emx, eac")}},
        {"20101216", "20101228", {check("empirp, empicr, nom")}},
        {"20101228", "20110102", {check("mie, auxgra, obr, rpy")}},
        {"20110102", "20110109", {check("e_diaper, auxtipper, sol, auxprp, cen")}},
        {"20110109",
         "20110110",
         {check("cet, emphis"), when_all("emphis", "bonredpor=0 or bonredpor is null",
                                         run("update emphis set bonredpor=100 where impmaxbon<>0"))}},
        {"20110110",
         "20110111",
         {check("cli, ref, prv, fab, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20110111", "20110112", {check("ortprocan, comcalpag, calmes")}},
        {"20110112", "20110114", {check("rpy, rpylin, auxtipper")}},
        {"20110114", "20110120", {check("t_pre")}},
        {"20110120", "20110121", {check("ort, auxgas"), migrate(price_work_orders)}},
        {"20110121", "20110127", {check("ortpro, cenrep, obr, rpylin")}},
        // The codes are those of the classification of 1994.
        {"20110127",
         "20110207",
         {when_all("auxcno", "coalesce(cod,'') not like 'CNO94-%'",
                   run("update auxcno set cod=concat('CNO94-',cod) where len(cod)<=10"))}},
        {"20110207", "20110208", {check("auxcur")}},
        {"20110208", "20110210", {check("emphis, emphco")}},
        {"20110210", "20110215", {check("e_cnv")}},
        {"20110215", "20110219", {check("auxuvetip, auxuvetpl, uve, car, rpylin, cenrep, obr")}},
        {"20110219", "20110222", {check("cataso, prmcon, alqcon, alqvar, auxalqipt, auxalqcon")}},
        {"20110222", "20110224", {check("auxtipper, auxalqipc, auxalqipt, ctd, prmcon, alqcon")}},
        {"20110224",
         "20110309",
         {check("alqconhis, rpy, rpylin, obr, tarres, auxalqcon, uve, prm, auxalqipt, prmcon")}},
        {"20110309", "20110313", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20110313", "20110318", {check("alq, alqcon, alqvar, dvfpro, dvo, dvp, dva, dvf")}},
        {"20110318", "20110319", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20110319", "20110322", {check("emphis, obr, rreent, auxabocor")}},
        {"20110322",
         "20110328",
         {check("auxtctcla, emphctcla, condoppredog, auxobrcts, rrecon, rpylin, alqvar")}},
        {"20110328", "20110404", {check("auxppoamb, ppo, cat")}},
        {"20110404",
         "20110409",
         {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, regiva, regirp, pag, cob, auxcattip, act, "
                "empcur, rpy")}},
        {"20110409", "20110415", {check("auxobrcin, dncpro, l_act, conacc, obrparpar, obr")}},
        {"20110415", "20110418", {check("cat, catest, ppo, ppoest")}},
        {"20110418", "20110506", {check("t_flu, catdog, dog")}},
        {"20110506", "20110524", {check("emphct")}},
        {"20110524", "20110525", {drop_indexes("arc"), check("arc, auxdop")}},
        {"20110525",
         "20110531",
         {check("catprogra, ppoprogra, catpro, ppopro, cat, ppo, siscnx, sisusu, sisemp, sisusuemp, obrest, "
                "auxcatele, catele, auxppoele, ppoele")}},
        {"20110531",
         "20110609",
         {check("prl, auxprldoc, rpylin, defretpag, defretpagesc, prv, fab, auxcue, c_carcta, obrest")}},
        {"20110609",
         "20110610",
         {check("empabs, e_cnv"), when_all("empabs", "fecultpro=0 or fecultpro is null",
                                           run("update empabs set fecultpro=fecalt where fecbaj<=(select "
                                               "coalesce(max(afec),0) from nom)"))}},
        {"20110610", "20110626", {check("roblin, cet, prl, prllin, auxprldoc, auxprltal, emptal")}},
        {"20110626", "20110705", {check("empabsasb, bdp, defretpag, pro, prl, auxprldoc, obr, auxobrcin")}},
        {"20110705", "20110706", {check("rob, roblin")}},
        {"20110706", "20110707", {migrate(drop_old_price_references)}},
        {"20110707", "20110710", {check("rob, roblin, dncpro, nomdpp")}},
        {"20110710", "20110802", {check("e_cnv, e_cnvpag, auxpli, ava, avr")}},
        {"20110802", "20110809", {check("condoppre, obrfasamb")}},
        {"20110809", "20110831", {check("apu, pasapu, hgvres, entfam")}},
        {"20110831", "20110903", {check("emphcttra, e_tc1rnt, e_bon, e_bonpor, emphisbon")}},
        {"20110903",
         "20110904",
         {check("dog"), when_all("dog", "codrep='' or codrep is null",
                                 run("update dog set codrep=(select cod from con where con.ide=dog.ide)"))}},
        {"20110904", "20110908", {check("ppo, propro, tarres")}},
        {"20110908", "20110909", {drop_indexes("alqvar"), check("alqvar, alq, auxalqcon")}},
        {"20110909", "20110915", {check("mie, cli, prv, fab, dncpro, cww")}},
        {"20110915", "20111010", {check("emphct, auxgas, hgvres, emp, auxgra, dog, conplidog, hgv, ctr")}},
        {"20111010", "20111017", {check("conpli, conplidog, hpcpro, hmo, hgv, avr")}},
        {"20111017", "20111018", {check("nom, emphis, e_tiu, e_vuf, e_top, e_pen, e_sal, e_ces")}},
        {"20111018",
         "20111022",
         {check("uve, alq, auxalqtip, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, concnt, e_cnv")}},
        {"20111022", "20111024", {check("ppl, pplpca, pex")}},
        // Entries of payslips in public accounting, of type 1, get columns of their own.
        {"20111024",
         "20111025",
         {check("can, emx, nomasi"),
          run("update nomasi set paside=asiide,asiide=0 where tip=1 and asiide<>0"),
          run("update nomasi set pasapuide=apuide,apuide=0 where tip=1 and apuide<>0")}},
        {"20111025", "20111026", {check("cww, cat, clicat, cwwban")}},
        {"20111026", "20111030", {check("contex, ppl, cww, cwwban, dma")}},
        {"20111030", "20111103", {check("rnoemp, rnoemppai, rnoempdes, rpy, rpylin, consub, cli")}},
        {"20111103", "20111121", {check("rnoempdes, maqoperea, rob, conext, dnc, com, cww")}},
        {"20111121", "20111124", {check("empabs, ava, auxobramb")}},
        {"20111124", "20111125", {check("c_emp")}},
        {"20111125",
         "20111216",
         {check("apu, pasapu, pro, avaseg, per, peracc, auxperacc, e_connom, e_cnvcon")}},
        {"20111216", "20111220", {check("hpcpro, hpcproser, cww, pro, auxdop")}},
        {"20111220", "20111231", {check("logdnt, bdp, cww, auxdel, auxperacc, cli, auxfeccie, logweb")}},
        {"20111231", "20120105", {check("dco, dcp, dca, dcf, dog, cat, ppo, catprodog, obrfasamb")}},
        {"20120105", "20120112", {check("entfam, dog, dncpro, ppo, sercon, auxgas, per")}},
        {"20120112", "20120118", {check("obrparpre, auxtarcli, conala, auxprolin, obr, obrfasamb, auxtar")}},
        {"20120118", "20120121", {check("obrtecext, obrtecres, condoppre, obrparpar, per")}},
        {"20120121",
         "20120123",
         {check("emphis, e_tc1rnt"),
          when_all("emphis", "cotmen=0 or cotmen is null",
                   run("update emphis set cotmen=1 where (select cod from e_bascot where "
                       "e_bascot.ide=emphis.bcoide) between 1 and 7"))}},
        {"20120123", "20120124", {check("k_lic, k_ofe, k_ses")}},
        {"20120124", "20120125", {check("e_top")}},
        {"20120125",
         "20120201",
         {check("k_lic, k_ofe, k_ses, k_sep, k_dcn, k_oli, k_olc, k_dap, auxkcat, auxkdoc, auxktxp, auxktof, "
                "k_toe")}},
        {"20120201",
         "20120212",
         {check(
             "cli, ref, pro, obrestpro, obrest, auxkare, auxkdep, dnc, obr, obrestpar, k_lic, auxobrcts")}},
        {"20120212",
         "20120222",
         {check("e_tct, k_xpe, k_ace, k_sep, k_dcn, k_toe, dncpro, obresh, obreshpro, obreshpar, dVen")}},
        {"20120222",
         "20120304",
         {check("cww, auxcwwcat, pttar, logtar, obresh, obreshpro, obreshpar, auxabocor, prv, fab, dvo, dvp, "
                "dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20120304", "20120308", {check("nom, catpro")}},
        {"20120308",
         "20120311",
         {check("e_tc1rnt, nom, ere, ereemp, ereempact, erebon, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, "
                "ctr")}},
        {"20120311",
         "20120329",
         {check("emphct, emphcttra, sod, sodlin, soddog, dco, dcp, dca, dcf, ctr, com")}},
        {"20120329",
         "20120404",
         {check("logweb, obrctr, conest, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr")}},
        {"20120404", "20120406", {check("inv, com")}},
        {"20120406",
         "20120407",
         {check("e_entret, cet, empemp, k_lic, alm, ref, mie, per, prv, fab, cli, age, condir, prm, obr, "
                "emp, can, emx, cvp, eac, inv, com")}},
        {"20120407",
         "20120425",
         {check("empscn, nom, obrparaux, obrparauxfas, dncpro, obr, obrparavi, obreshtot")}},
        {"20120425", "20120431", {check("obrparpre, obr, dncpro, obrfas, obrparaux, obrparauxfas, empemp")}},
        {"20120431", "20120507", {check("obrest, auxpronat, ava, obrparauxfas")}},
        {"20120507", "20120523", {check("cta, obreshtot")}},
        {"20120523",
         "20120531",
         {check("sod, rcg, condog, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, prv, fab, pas, bdp"),
          drop_column("ednet", "conest")}},
        {"20120531",
         "20120606",
         {drop_table("bdp"), check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, sod, bdp")}},
        {"20120606",
         "20120610",
         {drop_index("obrparauxfas_parauxmf", "obrparauxfas"),
          drop_index("obrparauxfas_pxmf", "obrparauxfas"),
          check("k_lic, auxalqcon, uve, robpla, e_entret, cet, obrparauxfas"), sync("con")}},
        {"20120610",
         "20120619",
         {drop_index("con_tipres", "con"),
          check("inv, rob, sodlin, dog, maq, consegweb, emphct, obrparauxfas, dncpro, condopdef, pdp, con"),
          sync("con")}},
        {"20120619", "20120620", {check("dog")}},
        {"20120620", "20120623", {check("k_ace, k_mof, k_mol, k_sep")}},
        {"20120623", "20120626", {check("emphis, nom")}},
        {"20120626", "20120629", {check("k_mof, k_mol, k_dap, auxmun")}},
        {"20120629", "20120708", {check("defcvptra, cvp, auxtar, obr, cvpconvar, obrpar, obrparpar")}},
        {"20120708", "20120711", {check("cnsute, obrparpar")}},
        {"20120711", "20120714", {check("e_connom, e_cnvcon, obrpro, obruni, obrunipro, hpc")}},
        {"20120714", "20120716", {check("obr")}},
        {"20120716", "20120807", {check("k_avr, k_aof, k_xpe, auxkpra, auxktxpa, auxkpasg")}},
        {"20120807", "20120810", {check("k_jun, k_jem, k_ise, k_ses")}},
        {"20120810", "20120827", {check("ereemp, k_ace, obrfasamb, obrpar, siscnx, sisemp, sisusuemp")}},
        {"20120827", "20120829", {check("auxcar, sisusuemp")}},
        {"20120829",
         "20120833",
         {check("k_xpe, k_ace, k_ofe, k_sep, k_dcn, k_avr"), migrate(convert_contracting_files),
          drop_column("desde", "auxktxpa"), drop_table("auxkare"), drop_table("auxkdep"),
          migrate(link_guarantees_to_offers)}},
    };
    // Being static, the array is built at the first call and stays for later ones, so a result
    // that merely refers to it remains valid.
    return steps;
}

} // namespace upgrade
