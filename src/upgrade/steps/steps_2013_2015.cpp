/*
 * Lists the steps that carry a database from one version mark to the next, each with the actions
 * to run between its two marks. The second mark of a step is the first mark of the step after it,
 * so the list is one unbroken chain, and a change must keep it so. Besides checks of tables and
 * drops of indexes and columns, some steps hand over a function through migrate to change the data
 * itself. The order inside a step counts: an index is dropped before its table is checked, and a
 * column is filled after the check.
 */
#include "upgrade/upgrade.hpp"

namespace upgrade {

namespace {

// Of this and the next: the column may be there already, and empty, after the check of an earlier step.
void give_municipalities_their_country(Upgrade& upgrade)
{
    // One municipality that already has a country leaves the whole table untouched, so values
    // entered since are not replaced. Null counts as unset along with zero.
    if (upgrade.all_rows_are("auxmun", "paiide=0 or paiide is null"))
        upgrade.update_join("AUXMUN: actualización de país", {.table = "auxmun",
                                                              .source = "auxpro",
                                                              .join = "auxpro.ide=auxmun.proide",
                                                              .assignments = "paiide=paiide"});
}

// Copies three columns from cww to the rows of cwwcww that point to it through cww2. In an
// assignment the left name belongs to the updated table and the right one to the source, so
// tiprep=tiprep is a copy between tables and not a column set to itself.
void give_web_links_their_types(Upgrade& upgrade)
{
    // The three columns are judged together: a single row with tipsec=1 and the others zero makes
    // the test fail, and then none of the three is copied for any row.
    if (upgrade.all_rows_are("cwwcww", "tiprep=0 and tipsec=0 and tipali=0"))
        upgrade.update_join("CWWCWW: actualización de contenidos web",
                            {.table = "cwwcww",
                             .source = "cww",
                             .join = "cww.ide=cwwcww.cww2",
                             .assignments = "tiprep=tiprep,tipsec=tipsec,tipali=tipali"});
}

// Needs no test beforehand because the statement picks its own rows. A stored 'ESP' whose country
// has the codiso 'ES' becomes 'ES'; with two characters that value fails LEN(dat)>2, so a second
// run passes over it.
void name_countries_by_iso_code(Upgrade& upgrade)
{
    // The exists clause keeps an unknown country, or one without a codiso, from being overwritten
    // with null or an empty text. If several countries share a cod, max makes the subquery return
    // one value, and a filled codiso wins over an empty one.
    upgrade.run_counted("CAB: actualización de país",
                        "update cab set dat=(select max(p.codiso) from auxpai p where p.cod=cab.dat)"
                        " where cod='pais_cod' and LEN(dat)>2"
                        " and exists (select 1 from auxpai p where p.cod=cab.dat and p.codiso<>'')");
}

// The two tables are tested separately, so one may be filled while the other is left as it is. The
// step checks both tables first, because impini has to exist before it can be tested.
void fill_initial_amounts(Upgrade& upgrade)
{
    // Of two rows with impadj 100 and 0, the first gets impini 100 and the second stays at 0. From
    // then on the test fails, and the copy is not made again.
    if (upgrade.all_rows_are("obrctr", "impini=0 or impini is null"))
        upgrade.run_counted("obrctr: actualización impini=impadj", "update obrctr set impini=impadj");
    if (upgrade.all_rows_are("obrctrexp", "impini=0 or impini is null"))
        upgrade.run_counted("obrctrexp: actualización impini=tot", "update obrctrexp set impini=tot");
}

// With these rows the unique index of the table cannot be made.
void delete_baselines_without_task(Upgrade& upgrade)
{
    // Counting first keeps the delete and its message out of databases that have no such rows.
    // Both statements must keep the same condition; a null taride matches neither.
    if (upgrade.count("select count(*) from obrlbatar where taride=0") > 0)
        upgrade.run_counted("Eliminación registros obrlbatar (taride=0)",
                            "delete from obrlbatar where taride=0");
}

} // namespace

// Only builds data: migrate receives the functions above without calling them, so nothing touches
// a database until the actions are run with an Upgrade.
Steps steps_2013_2015()
{
    // The last mark here is the first one of steps_2015_2017, so the two lists join without a gap.
    // Where a step both checks a table and drops columns of it, as with e_sal, the columns go
    // last. delete_baselines_without_task has a step without a check, since obrlbatar is checked
    // in a much earlier one.
    static const UpgradeStep steps[] = {
        {"20131229", "20140111", {check("roclin, obrfasamb")}},
        {"20140111", "20140120", {check("mnd, dvo, dvp, dva, dvf, cer, cob, auxcue")}},
        {"20140120", "20140126", {check("obrpro, k_lic, dco, dcp, dca, dcf, cve, cvp, alq")}},
        {"20140126", "20140210", {check("emphct, obrlbatar")}},
        {"20140210", "20140219", {check("emphct, con")}},
        {"20140219", "20140228", {check("auxkpra, dvo, dvp, dva, dvf, serconcod")}},
        {"20140228", "20140304", {check("auxkavrent, k_avr")}},
        {"20140304",
         "20140325",
         {check("e_tc1, emphct, e_cra, e_cralin, hmores, auxmaqope, maqoperea, auxdop, tar")}},
        {"20140325", "20140327", {check("e_cnv, roclin")}},
        {"20140327", "20140330", {check("auxmun, e_cralin"), migrate(give_municipalities_their_country)}},
        {"20140330", "20140408", {check("amc, amp, tarcli, tarprv")}},
        {"20140408", "20140409", {check("empabs")}},
        {"20140409", "20140413", {check("l_lic, cve, cvp, alq, k_ise")}},
        {"20140413", "20140414", {migrate(name_countries_by_iso_code)}},
        {"20140414",
         "20140417",
         {check("l_lic, obr, obrtecres, cwwcww"), migrate(give_web_links_their_types)}},
        {"20140417",
         "20140421",
         {check("emp, can, emx, auxtipemp, empemp, auxcrp, auxctg, auxfoc, auxmoc, auxfac, auxmal, auxmce, "
                "auxcld, auxjla, auxfco, auxmut, auxmsu")}},
        {"20140421", "20140501", {check("obr")}},
        {"20140501", "20140502", {check("emphis")}},
        {"20140502",
         "20140506",
         {check("cww"), drop_column("nummat", "emp"), drop_column("nummat", "can"),
          drop_column("nummat", "emx")}},
        {"20140506", "20140602", {check("cww, auxobramb, proprv, tar")}},
        {"20140602", "20140605", {check("empemp, cwwidi")}},
        {"20140605", "20140615", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf, cer, ctr, aos, aosemp")}},
        {"20140615", "20140701", {check("pro, ctapro, dmmpro")}},
        {"20140701", "20140710", {check("ppl, pplpca, pplprv")}},
        {"20140710", "20140712", {check("cww")}},
        {"20140712",
         "20140720",
         {check("auxplifct, auxplipar, auxpligeo, catfct, catgeo, catpar, catpli, cat")}},
        {"20140720", "20140809", {check("cww, cwwidi, obrctr, cua, cug, cli")}},
        {"20140809", "20140827", {check("catpro, catprolis, auxplipar, cug")}},
        {"20140827", "20140905", {check("dco, dcp, dca, dcf, dvo, dvp, dva, dvf, ctr, cer, regiva, regirp")}},
        {"20140905", "20140915", {check("dog, Movimientos, contex")}},
        {"20140915", "20140922", {check("auxemp, e_tc1, e_tc1rnt, uve, wsses, logfav")}},
        {"20140922", "20140924", {check("cat, catdiv, catpropre, ppo, ppodiv, ppopropre")}},
        {"20140924", "20141002", {check("rec, sisapl")}},
        {"20141002", "20141008", {check("obrctr, obrctrexp, rob, roblin, e_tc1, e_tc1bas, e_tc1rnt")}},
        {"20141008", "20141010", {check("cwwidi, cwwcww")}},
        {"20141010", "20141011", {check("auxdptdes, auxaredes, auxserdes, empemp")}},
        {"20141011", "20141012", {check("obrctr, obrctrexp"), migrate(fill_initial_amounts)}},
        {"20141012", "20141022", {check("auxpronat")}},
        {"20141022", "20141024", {check("empemp, ppo, ppopropre")}},
        {"20141024", "20141025", {check("roe")}},
        {"20141025", "20141026", {check("inv")}},
        {"20141026",
         "20141027",
         {check("cli, prv, ref, fab, dco, dcp, dca, dcf, dvo, dvp, dva, dvf, ctr, cer")}},
        {"20141027",
         "20141109",
         {check("roe, roectrpro, roectrcer, roehoja, roehojb, roehojc, roehojd, roeseg, e_smi, e_csotip")}},
        {"20141109", "20141113", {check("auxpronat, cen, roectr, catest, ppoest")}},
        {"20141113", "20141115", {check("roe, condir")}},
        {"20141115", "20141125", {check("ppo, ppopro, ppoest, roe, roeseg")}},
        {"20141125", "20141129", {check("cet, auxgedcla, emphde, emphdecla")}},
        {"20141129", "20141201", {migrate(delete_baselines_without_task)}},
        {"20141201",
         "20141211",
         {check("roe, roectrpro, roectrcer, roehoja, roehojb, roehojc, roehojd, roeseg, catgra, ppogra")}},
        {"20141211", "20141214", {check("emphde, roectrpro, roe, inapro")}},
        {"20141214", "20141229", {check("usu")}},
        {"20141229", "20150101", {check("roectrpro, roectrcer")}},
        {"20150101", "20150103", {drop_index("auxpronat_cod", "auxpronat"), check("auxpronat")}},
        {"20150103",
         "20150106",
         {check("obr, roe, roectrpro, roectrcer, roehoja, roehojb, roehojc, roehojd, roeseg")}},
        {"20150106", "20150108", {check("empirp, empicr, con")}},
        {"20150108", "20150109", {drop_index("auxgas_cod", "auxgas"), check("auxgas")}},
        {"20150109", "20150110", {drop_index("auxhor_cod", "auxhor"), check("auxhor")}},
        {"20150110", "20150111", {check("dco, dcp, dca, dcf, dvo, dvp, dva, dvf, ctr, cer")}},
        {"20150111", "20150114", {check("prv, fab, usuemp, e_pen")}},
        {"20150114", "20150120", {check("lbc, movimientos, roeinfeco")}},
        {"20150120", "20150125", {check("consegwebgru, consegweb, per")}},
        {"20150125", "20150127", {check("auxgas, apu, auxcom")}},
        {"20150127", "20150130", {check("roe, emphdecla, roeinfeco")}},
        {"20150130", "20150204", {check("dncpro, empent, pse, psecan, lbc, rec")}},
        {"20150204", "20150206", {check("consegwebgru, cwwidi")}},
        {"20150206", "20150207", {check("conauxgra")}},
        {"20150207", "20150209", {check("relnattarprv, roeinfeco")}},
        {"20150209", "20150220", {check("roectrpro, roectrcer, roehoja, roehojb, roehojc, roehojd, roeseg")}},
        {"20150220", "20150223", {check("k_lic, logfav, dnc, ppo")}},
        {"20150223", "20150226", {check("cua, divmon, divcam, e_sal, auxcuetip")}},
        {"20150226", "20150227", {check("prv, fab")}},
        {"20150227", "20150303", {check("concar, prv, fab, k_lic, e_pen")}},
        {"20150303",
         "20150312",
         {drop_index("e_sal_saltrlidefec", "e_sal"),
          check("inapro, roecos, roe, auxpronat, obr, e_sal, cet, emphis")}},
        {"20150312", "20150317", {check("concnt, roe, concpa, e_cso")}},
        {"20150317",
         "20150320",
         {check("dco, dcp, dca, dcf, dvo, dvp, dva, dvf, ctr, cer, cob, pag, rpa, rco, rec, concpa")}},
        {"20150320",
         "20150325",
         {check("act, e_cnvcso, e_sal, emphis, emphct"), drop_column("porsaltra", "e_sal")}},
        {"20150325", "20150328", {check("concpa, conauxgra, conauxcar, obr")}},
        {"20150328", "20150402", {check("prv, fab, ref, cli, mie, e_pen")}},
        {"20150402",
         "20150418",
         {check("roecos, act, mie, concpa, auxcon, roeinfeco, e_sal"), drop_column("porsalcom", "e_sal"),
          drop_column("porsaltr1", "e_sal"), drop_column("porsaltr2", "e_sal"),
          drop_column("porsaltr3", "e_sal"), drop_column("porsaltr4", "e_sal"),
          drop_column("porsaltr5", "e_sal")}},
        {"20150418", "20150420", {check("emphct, auxcon, auxefc, auxefp")}},
        {"20150420", "20150423", {check("dvo, dvp, dva, dvf, e_epsapo, emphis")}},
        {"20150423", "20150504", {check("prmtecint, e_epsapo, obr")}},
        {"20150504",
         "20150514",
         {check("dvorec, dvprec, dvarec, dvfrec, dcorec, ctrrec, cerrec, dcprec, dcarec, dcfrec")}},
        {"20150514",
         "20150530",
         {drop_index("consubtip_tipsubtip", "consubtip"),
          check("roeinfeco, roeinfcen, e_sal, dcapro, conest, consubtip, prv, fab, k_lic")}},
        {"20150530", "20150605", {check("consegweb, cat, obrparpar, obr, obrparpre, empccc, cet, e_entret")}},
        {"20150605", "20150609", {drop_index("tracam_irtc", "tracam"), check("consegweb, conest, tracam")}},
    };
    // The array has static storage: it is built once, on the first call, and outlives the
    // function, so the result stays valid whether Steps copies the entries or only refers to them.
    return steps;
}

} // namespace upgrade
