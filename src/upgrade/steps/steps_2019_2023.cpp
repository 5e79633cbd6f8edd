/*
 * Lists what a database goes through on its way from version 20190301 to 20230502, as a table of
 * entries with a starting version, the version reached and the actions between them. Simple
 * changes stand in the entry itself as check, run or drop_column; those that move data or depend
 * on a condition are functions handed to migrate. The functions that fill tables rely on the check
 * written before them in their entry. Those that move columns copy first and drop only after the
 * copy succeeded, so an interrupted upgrade can repeat them: rows already copied are left out, and
 * columns already gone are read as null or passed over.
 */
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/database_version.hpp"
#include "upgrade/migrations/characteristic_values.hpp"
#include "upgrade/migrations/chart_databases.hpp"
#include "upgrade/migrations/consolidation_periods.hpp"
#include "upgrade/migrations/empty_tables.hpp"
#include "upgrade/migrations/series_parameters.hpp"
#include "upgrade/migrations/ticketbai_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

namespace {

// Gives obrx one row for each different ide of obr; distinct keeps an ide that is repeated in obr
// from being inserted twice. Nothing but ide is written. Its entry checks obrx beforehand, because
// the insert needs the table to be there.
void extend_works(Upgrade& upgrade)
{
    // The subquery is not tied to the row of obr: it asks whether obrx holds anything at all. With
    // ides 1, 2 and 3 in obr and an empty obrx, three rows are inserted; with a single row already
    // in obrx, none, whichever ide it has. Once rows are in, running this again adds nothing.
    upgrade.run_counted("Extensión de obras", "insert into obrx (ide) select distinct ide from obr"
                                              " where not exists (select ide from obrx)");
}

// The web applications of customers were one for each, in columns of the customer.
void move_web_access(Upgrade& upgrade)
{
    // Who has a row was moved before an interruption.
    if (!upgrade.create_rows(
            "cliweb", core::text_printf(
                          "select ide as conide,wsurl,cnx,empbdcli,pews,utlgm,matide from %s c where"
                          " (wsurl<>'' or cnx<>'' or empbdcli<>0 or MEMO_A_TEXTO(pews,255)<>'' or utlgm<>0 or"
                          " matide<>0) and ide not in (select conide from cliweb) order by ide",
                          upgrade.with_columns("cli", "ide,wsurl,cnx,empbdcli,pews,utlgm,matide"))))
        return;
    // Reached only when create_rows managed every row. If one failed, the columns of cli are still
    // the only copy of its data, so the function has left before touching them. The index goes
    // before the columns because matide, which it is named after, is one of those about to
    // disappear.
    upgrade.drop_index("cli_matide", "cli");
    upgrade.log("Eliminando campos: Cliente-Web");
    // The same six columns that the query above copies; one added here without being added there
    // would lose its data. If this loop is cut short after wsurl and cnx, the next run still
    // works: with_columns gives both as null, customers already in cliweb are left out by conide,
    // and drop_column passes over the two that no longer exist.
    for (std::string_view column : {"wsurl", "cnx", "empbdcli", "pews", "utlgm", "matide"})
        upgrade.drop_column(column, "cli");
}

// Invoices that were registered at FACeB2B have a table of their own for what it answered.
void move_faceb2b_registrations(Upgrade& upgrade)
{
    // The first query asks for no particular row: it only finds out whether numreg still exists.
    // Without it the move was finished earlier and nothing is left to do. create_rows comes
    // second, so it is not tried in that case, and a failure in it also leaves the function with
    // conb2b untouched. The aliases fecreg and horreg matter, because the rows are created by the
    // names of the fields in the query. ide keeps its name and becomes the id of the new record,
    // so a registration shares the id of its row in conb2b.
    if (!upgrade.answers("select numreg from conb2b where ide=0") ||
        !upgrade.create_rows(
            "confaceb2b", core::text_printf("select ide,numreg,fec as fecreg,hor as horreg from %s b"
                                            " where numreg<>'' and ide not in (select ide from confaceb2b)",
                                            upgrade.with_columns("conb2b", "ide,numreg,fec,hor"))))
        return;
    // numreg has to be the last. It is what the function looks at to know whether there is work
    // left, so dropping it earlier and then being interrupted would leave the other columns in
    // conb2b for good. In this order, a run cut short after fec finds numreg, creates no row again
    // because the ides are already in confaceb2b, and goes on with hor and numreg. usu is dropped
    // without being copied.
    for (std::string_view column : {"usu", "fec", "hor", "numreg"})
        upgrade.drop_column(column, "conb2b");
}

// Characteristics had no types of values at first.
void keep_values_as_texts(Upgrade& upgrade)
{
    // Three conditions in a row: val still exists, the copy succeeds, and then val goes. If the
    // update fails, val stays and the step can be tried again. Only rows without a text are
    // filled: with val 5 and an empty valt, valt becomes 5, while a valt that already says
    // something is kept even if val differs. Where val has already gone, the update is not
    // attempted, as it would name a column that is not there.
    if (upgrade.answers("select val from relelecar where ide=0") &&
        upgrade.run("update relelecar set valt=val where valt is null or valt=''"))
        upgrade.drop_column("val", "relelecar");
}

// Unlike the functions that fill tables, this one stands before the check in its entry, and the
// order matters: the check of rqs and rqspro must come after the tables have had their chance to
// go. They are handled one by one, so what happens to rqs does not decide what happens to rqspro.
void drop_empty_requisitions(Upgrade& upgrade)
{
    drop_table_if_empty(upgrade, "rqs");
    drop_table_if_empty(upgrade, "rqspro");
}

// Also placed ahead of the check of its table, in the entry that starts at 20220217. Earlier
// entries have checked casflw several times, so a database coming from an older version can arrive
// here with the table already made and still without rows.
void drop_empty_cash_flows(Upgrade& upgrade)
{
    drop_table_if_empty(upgrade, "casflw");
}

// What is charged to a customer of a rental named the customer by code.
void write_customers_of_charges(Upgrade& upgrade)
{
    // Of several rows of a customer, the first.
    if (upgrade.count("select count(*) from alqcon where codcli<>''") > 0)
        upgrade.run_counted(
            "alqcon.alqcliide: Actualizado campo con valor",
            {"update alqcon set alqcliide=coalesce((select min(a.ide) from alqcli a,con c"
             " where a.alqide=alqcon.alqide and c.ide=a.entide and c.tip=? and c.cod=alqcon.codcli"
             " and not exists (select 1 from alqcli b where b.alqide=a.alqide and b.entide=a.entide"
             " and b.pos<a.pos)),alqcliide) where codcli<>''",
             dictionary::type_code::customer});
    // Called whether or not there were charges to update. The version given is one entry beyond
    // the 20201214 that this step leads to; the entry between the two checks confam. It is written
    // by hand, so whoever changes the versions around it has to change it here too.
    upgrade.go_on_at("20201215");
}

// Entries that open, regularise and close a year are known by how their codes begin.
void classify_journal_lines(Upgrade& upgrade)
{
    // Pairs of the value written to cla and the cod of the parameter in cab that holds the
    // beginning of the codes. These are the values of this step and not the final ones: the entry
    // that starts at 20210407 later turns 3 into 10 and then 2 into 3. A line marked as closing
    // here therefore ends up with 10, and changing a number in this list means looking at that
    // entry as well.
    constexpr std::pair<int, std::string_view> classes[] = {
        {-1, "asiapecod"}, {1, "asiregcod"}, {3, "asiciecod"}};
    // The parameter is looked up for the same emp as the entry. With AP in dat, LEN gives 2 and an
    // entry with code AP2020 matches, since its first two characters are AP. The condition
    // p.dat<>'' is essential: an empty beginning has length 0 and would match every code. Lines
    // that match nothing keep their cla. The updates do not look at the value already there, so an
    // entry that fits two beginnings keeps the later one in the list: with A for opening and AC
    // for closing, AC01 gets -1 first and 3 in the end.
    for (auto [line_class, parameter] : classes)
        upgrade.run({"update apu set cla=? where asiide in (select e.ide from con e,cab p where p.emp=e.emp"
                     " and p.cod=? and p.dat<>'' and MID(e.cod,1,LEN(p.dat))=p.dat)",
                     line_class, parameter});
}

} // namespace

// Versions are dates written as eight digits. An entry with an empty list of actions, such as the
// one from 20211002 to 20211005, changes nothing but the version. Inside an entry the order of the
// actions counts: upv is checked before fecvtecpre is filled from fecvtec, because the check is
// what can add the column, and tbai gets the code L9.1 before its text is written, because the
// second update looks for the new code.
Steps steps_2019_2023()
{
    // Updates that renumber a column free a value before reusing it. For apu, 3 becomes 10 before
    // 2 becomes 3; the other way round, the old 2s would end up as 10 too. For conbatuz, 1 goes to
    // 3, then 0 to 1, then 2 to 0, under their conditions. Were the last one moved before the
    // second, a row with 2 whose estenv contains Recibido would become 0 and straight away 1. Keep
    // these orders when editing.
    static constexpr UpgradeStep steps[] = {
        {"20190301", "20190302", {check("kavlog")}},
        {"20190302", "20190320", {check("auxdop")}},
        {"20190320", "20190403", {check("e_fic")}},
        {"20190403", "20190404", {check("empabs")}},
        {"20190404", "20190410", {check("cliprvper")}},
        {"20190410", "20190416", {check("obrpreincdiv, emp, emx")}},
        {"20190416", "20190418", {check("e_connom, e_cnvcon")}},
        {"20190418", "20190419", {check("obrctr")}},
        {"20190419", "20190601", {check("c_ico")}},
        {"20190601",
         "20190608",
         {check("obrx, obrctr, ctr, obrparpar, ctrpro, dncpro, dcapro, obrrevpre, ctrrevpre, obrctrrevpre, "
                "concnta, per, cli, cliacc"),
          migrate(extend_works)}},
        {"20190608", "20190609", {check("res, ctr, dca")}},
        {"20190609", "20190610", {check("concnta")}},
        {"20190610", "20190724", {check("hgvres, hmores")}},
        {"20190724", "20190725", {check("upv, rcp")}},
        {"20190725", "20190916", {check("c_carcta")}},
        {"20190916", "20190917", {check("cliweb, res, cli"), migrate(move_web_access)}},
        {"20190917", "20190918", {check("auxmotbaj, emphis")}},
        {"20190918", "20190919", {check("auxrcp, rcp, act")}},
        {"20190919", "20190920", {check("res, auxperapl")}},
        {"20190920", "20190921", {check("hgvres")}},
        {"20190921", "20191023", {check("c_opeico, c_opeesp, auxterfic")}},
        {"20191023", "20191206", {check("facewslog, conface, c_opeesp, cli, catgra, ppogra")}},
        {"20191206", "20191207", {check("rcp")}},
        {"20191207",
         "20200116",
         {drop_index("catamb_conideambide", "catamb"), quietly(sync("ppoamb")),
          check("ppoestfas, auxppoamb, ppoamb, catamb, catpropre, ppopro, ppoestcop, catpro, ppo, obrparpar, "
                "ppoprored, catprored, ppooripre, ppoorirel, ppopropre, ppoest, ppoprocar, catprocar, "
                "auxcartec, catpro, cat, ped"),
          run("update ppoamb set caldes=1")}},
        {"20200116", "20200118", {check("dco, dcp, dca, dcf, ctr")}},
        {"20200118", "20200129", {check("gra")}},
        {"20200129",
         "20200208",
         {check("auxest, ped, prmtpl, auxofc, obrofc, obrx, upv, rcp, auxtrcp, obrx")}},
        {"20200208", "20200209", {check("tar")}},
        {"20200209", "20200210", {check("rcp")}},
        {"20200210", "20200211", {check("tarres")}},
        {"20200211",
         "20200218",
         {check("faceb2bwslog, confaceb2b, prv"), migrate(move_faceb2b_registrations),
          run("update cli set facfaeact=1, facetpent=1, facepuent='FaceB2B' where envb2b=1")}},
        {"20200218", "20200219", {check("e_cnv")}},
        {"20200219", "20200225", {check("PFfir")}},
        {"20200225", "20200226", {check("ppo, ppopro")}},
        {"20200226", "20200227", {check("consem")}},
        {"20200227", "20200229", {check("auxgpc, confaceb2b")}},
        {"20200229", "20200309", {check("consem")}},
        {"20200309", "20200310", {check("gra, dog")}},
        {"20200310", "20200317", {check("catpro")}},
        {"20200317", "20200318", {check("per, obrx, auxpronat")}},
        {"20200318", "20200319", {check("rcpint")}},
        {"20200319", "20200320", {check("ere")}},
        {"20200320", "20200401", {check("ectcst")}},
        {"20200401", "20200402", {check("auxemp")}},
        {"20200402", "20200407", {check("obrctr")}},
        {"20200407", "20200427", {check("auxofc, cat")}},
        {"20200427", "20200521", {check("PFfir")}},
        {"20200521", "20200522", {check("erepro")}},
        {"20200522", "20200610", {check("avirec")}},
        {"20200610", "20200616", {check("deffir")}},
        {"20200616", "20200617", {check("cliweb")}},
        {"20200617", "20200618", {check("conface")}},
        {"20200618", "20200722", {check("relelecar")}},
        {"20200722", "20200723", {check("ere")}},
        {"20200723", "20200730", {check("relelecar, auxcartec, emp"), migrate(keep_values_as_texts)}},
        {"20200730", "20200810", {check("auxpli")}},
        {"20200810", "20200831", {check("dco, dcp, dca, dcf, ctr")}},
        {"20200831", "20200911", {check("emp")}},
        {"20200911", "20200912", {check("emphis")}},
        {"20200912",
         "20200913",
         {check("relelecar, auxcartec, catprocar, ppoprocar"), migrate(check_characteristic_values)}},
        {"20200913", "20200914", {check("emp")}},
        {"20200914", "20200920", {check("catpro, ppopro")}},
        {"20200920", "20201006", {check("obrdiv")}},
        {"20201006", "20201007", {check("wsses")}},
        {"20201007", "20201008", {check("cta")}},
        {"20201008", "20201020", {check("rqs, rqspro")}},
        {"20201020", "20201021", {check("ped")}},
        {"20201021", "20201105", {check("auxcatele, auxppoele")}},
        {"20201105", "20201106", {check("dma, dmapro")}},
        {"20201106", "20201116", {check("atptfewslog")}},
        {"20201116",
         "20201117",
         {migrate(drop_empty_requisitions), drop_column("vall", "relelecar"),
          check("rqs, rqspro, rqsprohis, auxcartec")}},
        {"20201117", "20201118", {check("auxfam, rqsprohis, dncpro, auxcartec")}},
        {"20201118", "20201119", {check("dco, dcp, dca, dcf, dcppro")}},
        {"20201119", "20201120", {check("cliacc")}},
        {"20201120", "20201121", {check("obrx")}},
        {"20201121", "20201122", {check("relelecar")}},
        {"20201122", "20201123", {check("rqs")}},
        {"20201123", "20201124", {check("wsses")}},
        {"20201124", "20201125", {check("consii")}},
        {"20201125", "20201126", {check("rqsprohis, verhis")}},
        {"20201126", "20201127", {check("ppopro, catpro")}},
        {"20201127", "20201128", {check("rqs")}},
        {"20201128", "20201129", {check("rqs, rqspro")}},
        {"20201129",
         "20201130",
         {drop_column("ao", "rqspro"), drop_column("ao", "rqsprohis"), check("rqspro, rqsprohis")}},
        {"20201130",
         "20201201",
         {drop_column("ao", "rqspro"), drop_column("ao", "rqsprohis"), check("rqspro, rqsprohis")}},
        {"20201201", "20201202", {check("alq")}},
        {"20201202", "20201214", {check("alqcon, faeptwslog, dvf"), migrate(write_customers_of_charges)}},
        {"20201214", "20201215", {check("confam")}},
        {"20201215", "20201216", {check("obrofc, upv")}},
        {"20201216", "20201217", {check("rcp, obrparpre, confam")}},
        {"20201217", "20201218", {check("dncpro")}},
        {"20201218", "20210105", {check("rqs")}},
        {"20210105", "20210110", {check("comlin, ctrpro, upv")}},
        {"20210110", "20210111", {check("prv")}},
        {"20210111", "20210128", {check("obrparpre")}},
        {"20210128", "20210129", {quietly(regenerate_indexes("ppoestfas"))}},
        {"20210129", "20210130", {check("res")}},
        {"20210130", "20210131", {check("hpcpro")}},
        {"20210131", "20210201", {check("res")}},
        {"20210201", "20210218", {check("apu"), migrate(classify_journal_lines)}},
        {"20210218", "20210219", {check("e_fic")}},
        {"20210219", "20210220", {check("e_deddia")}},
        {"20210220", "20210222", {check("dncpro")}},
        {"20210222", "20210223", {check("conface")}},
        {"20210223", "20210224", {check("comlin")}},
        {"20210224", "20210302", {check("ctrpro")}},
        {"20210302",
         "20210303",
         {check("e_fic"), log("Eliminando campo: e_fic_horcor"), drop_column("horcor", "e_fic"),
          log("Eliminando campo: e_fic_horcal"), drop_column("horcal", "e_fic")}},
        {"20210303", "20210310", {check("cli, ref, emp")}},
        {"20210310", "20210311", {check("defque, conque, conquemul")}},
        {"20210311", "20210312", {check("ppo")}},
        {"20210312", "20210313", {check("comprv")}},
        {"20210313", "20210314", {check("verhis")}},
        {"20210314",
         "20210315",
         {drop_column("fecemirfq", "com"), drop_column("fecpreadj", "com"), drop_column("fectab", "com"),
          drop_column("fecadj", "com"), check("dcopro, comprv, verhis, com")}},
        {"20210315", "20210316", {check("rqspro, rqsprohis, dncpro, dcopro")}},
        {"20210316", "20210317", {check("dcopro, comlin")}},
        {"20210317", "20210406", {check("contex")}},
        {"20210406", "20210407", {check("emp, cet")}},
        {"20210407",
         "20210414",
         {run("update apu set cla=10 where cla=3"), run("update apu set cla=3 where cla=2")}},
        {"20210414", "20210416", {check("upv"), run("update upv set fecvtecpre=fecvtec")}},
        {"20210416", "20210417", {check("prmref, uveref")}},
        {"20210417", "20210511", {check("auxperapl")}},
        {"20210511", "20210512", {check("comprv")}},
        {"20210512", "20210519", {check("defext, defque, pushper")}},
        {"20210519", "20210520", {drop_column("spp", "pushper"), check("pushper")}},
        {"20210520", "20210521", {check("iva, tbai, tbaiele")}},
        {"20210521", "20210522", {check("ctrproact")}},
        {"20210522", "20210523", {check("avr")}},
        {"20210523", "20210524", {check("ctrproact")}},
        {"20210524", "20210525", {check("ctrproact")}},
        {"20210525", "20210526", {check("ctrproact, inv, ham")}},
        {"20210526", "20210611", {check("ctrproact, dvfpro, dvppro")}},
        {"20210611", "20210612", {check("cet")}},
        {"20210612", "20210613", {drop_column("cons", "ctrproact"), check("ctrproact")}},
        {"20210613", "20210614", {check("comlin, dcopro, ctrpro")}},
        {"20210614", "20210617", {check("ius")}},
        {"20210617", "20210618", {check("ctrproact")}},
        {"20210618", "20210624", {check("auxperapl")}},
        {"20210624", "20210719", {check("ctrproact")}},
        {"20210719", "20210802", {check("auxproidi")}},
        {"20210802", "20210803", {check("erepro")}},
        {"20210803", "20210902", {check("auxcue, ABcue")}},
        {"20210902", "20210910", {check("ctrprodes, ctrproact")}},
        {"20210910", "20210911", {check("hmores")}},
        {"20210911", "20210928", {check("ABcue")}},
        {"20210928", "20211001", {check("obrx")}},
        {"20211001", "20211002", {check("auxperapl, cliacc, auxaplmod, auxmodopc, climod, peropc")}},
        {"20211002", "20211005", {}},
        {"20211005", "20211006", {check("concnta, per")}},
        {"20211006", "20211007", {check("prvces")}},
        {"20211007", "20211015", {}},
        {"20211015", "20211026", {check("gra, dog"), migrate(check_gra_tables)}},
        {"20211026", "20211027", {check("ere, ereemp, apa")}},
        {"20211027", "20211028", {check("emphco")}},
        {"20211028", "20211122", {check("ABcue")}},
        {"20211122", "20211123", {check("pertab")}},
        {"20211123", "20211125", {check("ctrproact")}},
        {"20211125", "20211201", {check("fac")}},
        {"20211201", "20211205", {drop_column("pos", "fac")}},
        {"20211205",
         "20211216",
         {check("obr, acu, sod, logfirdoc, concnt, ava, regiva, regirp, car, dog, auxemp, ctr, cer, dva, "
                "dvp, dvo, dvf, dca, dcp, dco, dcf, obrpar, res, k_lic, prv, fab, cli, age, ref, mie, per, "
                "htrhue, usu, sisusu, emp, eac, consii, auxtracam, auxtrarem")}},
        {"20211216", "20211217", {check("conpro, concpa")}},
        {"20211217",
         "20211218",
         {check("conbatuz, tbai, iva"), migrate(migrate_ticketbai),
          run("update tbai set cod='L9.1' where cod='L9'"),
          run("update tbai set res='Clave de régimen especial de IVA y operaciones con transparencia "
              "tributaria en el capítulo Facturas emitidas' where cod='L9.1'")}},
        {"20211218", "20211219", {check("empabs")}},
        {"20211219", "20220115", {check("casflw")}},
        {"20220115", "20220117", {check("casflw, e_tc1, e_tc1rnt, e_tct")}},
        {"20220117", "20220120", {drop_column("imptot", "casflw"), check("casflw")}},
        {"20220120", "20220131", {check("emp")}},
        {"20220131", "20220204", {check("contie")}},
        {"20220204", "20220207", {check("conpro")}},
        {"20220207", "20220208", {check("pertab")}},
        {"20220208", "20220212", {check("cfwdat")}},
        {"20220212", "20220214", {check("emp, can, emx"), migrate(migrate_series_parameters)}},
        {"20220214", "20220215", {check("cfwdat, casflw")}},
        {"20220215",
         "20220216",
         {check("conbatuz"),
          run("update conbatuz set est=3 where est=1 and agetri>0 and estenv like '%Rechazado%'"),
          run("update conbatuz set est=1 where est=0 and agetri>0 and estenv like '%Recibido%'"),
          run("update conbatuz set est=0 where est=2 and agetri>0")}},
        {"20220216", "20220217", {check("cfwdat")}},
        {"20220217", "20220221", {migrate(drop_empty_cash_flows), check("casflw")}},
        {"20220221", "20220303", {check("peracc")}},
        {"20220303", "20220304", {check("nom, e_tc1")}},
        {"20220304", "20220307", {check("pushper")}},
        {"20220307", "20220308", {check("peracc, cliacc")}},
        {"20220308", "20220309", {check("nom")}},
        {"20220309", "20220311", {check("casflw")}},
        {"20220311", "20220314", {check("ctr")}},
        {"20220314", "20220315", {check("e_tct")}},
        {"20220315", "20220420", {check("auxperapl")}},
        {"20220420", "20220426", {check("consegweb, rac")}},
        {"20220426", "20220427", {check("e_tct")}},
        {"20220427", "20220608", {}},
        {"20220608", "20220609", {check("emphis, e_cnvcon")}},
        {"20220609", "20220720", {check("obrctrges")}},
        {"20220720", "20220727", {check("c_cns, c_empper"), migrate(copy_consolidation_to_periods)}},
        {"20220427", "20220901", {check("emphis, e_cnvcon, obrctrges")}},
        {"20220901", "20220902", {check("e_fic, e_deddia")}},
        {"20220902", "20220907", {check("cug, cua, e_fic")}},
        {"20220907", "20220914", {check("cua")}},
        {"20220914", "20220927", {check("concnt")}},
        {"20220927", "20221014", {check("ppooripre")}},
        {"20221014", "20221015", {check("e_bon")}},
        {"20221015", "20221017", {check("geacamwslog, congeacam")}},
        {"20221017", "20221123", {check("conest")}},
        {"20221123", "20221124", {check("emphct")}},
        {"20221124", "20221202", {check("alq")}},
        {"20221202", "20221223", {check("conala")}},
        {"20221223", "20221228", {check("inv, ham")}},
        {"20221228", "20221229", {check("nom, e_tc1")}},
        {"20221229", "20230111", {check("ppotxt, ppotxtest")}},
        {"20230111", "20230201", {check("e_bonpor, e_tc1")}},
        {"20230201", "20230221", {check("auxhcauso, auxhcamco, auxhcatco")}},
        {"20230221", "20230222", {check("dcfhca, hgvhca")}},
        {"20230222", "20230223", {check("emphis")}},
        {"20230223", "20230309", {check("conauxcar")}},
        {"20230309", "20230310", {check("emphis")}},
        {"20230310", "20230312", {check("emphis, dncpro")}},
        {"20230312", "20230313", {check("emphct")}},
        {"20230313", "20230314", {check("empabs")}},
        {"20230314",
         "20230502",
         {run("update congeacam set est='01' where est='1'"),
          run("update congeacam set est='03' where est='3'"),
          run("update congeacam set est='04' where est='4'"),
          run("update congeacam set est='05' where est='5'"),
          run("update congeacam set est='06' where est='6'"),
          run("update congeacam set est='07' where est='7'"),
          run("update congeacam set est='09' where est='9'")}},
    };
    // Ties the table to the constant at compile time: raising program_db_version without adding an
    // entry, or adding one without raising it, stops the build. It looks at the last element,
    // which is now the one leading to 20230502, so a new entry has to go at the end. The table
    // must stay constexpr for this to be evaluated.
    static_assert(std::rbegin(steps)->to == dictionary::program_db_version,
                  "the last step leads to program_db_version, or databases would never get what is new");
    // The array is static, so it outlives the call. As a plain local it would end here, and a
    // Steps that merely refers to the entries would be left with nothing behind it.
    return steps;
}

} // namespace upgrade
