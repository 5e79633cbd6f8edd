/*
 * Lists the changes that carry a database from label 20030423 to label 20031229, one entry per
 * stage, and hands them out through steps_2003. An entry pairs a starting and an ending label with
 * its actions: table checks and synchronisations, dropped indexes, SQL statements and migration
 * functions. Each entry starts at the label where the one above it ends, so the list forms a chain
 * and its order matters. The migration functions keep no state and work on the Upgrade passed to
 * them.
 */
#include "database/schema/sequences.hpp"
#include "upgrade/migrations/bank_texts.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

namespace {

// Runs manage_sequences with the recreate work and reports the result under the name
// crea_sequences. It does not test the engine itself: the entry ending at 20030913 wraps it in
// only_on for Oracle, an engine that numbers rows from sequences, and another entry using it would
// need the same guard.
void create_sequences(Upgrade& upgrade)
{
    // The function returns nothing, so report is the one place where the outcome of this work can
    // come out.
    upgrade.report(manage_sequences(upgrade.database, database::SequenceWork::recreate), "crea_sequences");
}

} // namespace

// A new entry must keep the chain whole: its first label equals the second label of the entry
// above, as 20030429 closes the first entry and opens the second. Labels are identifiers rather
// than calendar days, since 20030931 is among them, so they must not be parsed as dates. The list
// in steps_2003_2005 opens with 20031229, the label that closes this one, so those two change
// together.
Steps steps_2003()
{
    // Order inside an entry counts too. For 20030929, dmapro rows with can 5 and 0 get tip 1 from
    // the first update; the second gives -3 the tip 2 but passes over the 0, whose tip is no
    // longer 0. Swapped, the two would give that row tip 2. For 20031009, conest and conpro are
    // synchronised before pos is filled from ide, so that the column is there. The update of cen
    // finds nothing on a second run, because rows moved to cla 0 no longer match cla=21.
    static const UpgradeStep steps[] = {
        {"20030423", "20030429", {check("cli, prv, ref, age, fab")}},
        {"20030429", "20030514", {log("Tabla rca"), sync("rca")}},
        {"20030514", "20030530", {log("Tabla obr"), sync("obr")}},
        {"20030530",
         "20030602",
         {log("Tabla act (1/2)"), sync("act"), log("Tabla auxacteve (2/2)"), sync("auxacteve")}},
        {"20030602",
         "20030603",
         {log("Tabla obr (1/2)"), sync("obr"), log("Tabla auxuvetip (2/2)"), sync("auxuvetip")}},
        {"20030603", "20030604", {log("Tabla consub"), sync("consub")}},
        {"20030604",
         "20030611",
         {log("Tabla auxmun (1/3)"), sync("auxmun"), log("Tabla auxcom (2/3)"), sync("auxcom"),
          log("Tabla auxpro (3/3)"), sync("auxpro")}},
        {"20030611",
         "20030613",
         {log("Tabla prmref (1/2)"), sync("prmref"), log("Tabla uveref (2/2)"), sync("uveref")}},
        {"20030613", "20030616", {log("Tabla act"), sync("act")}},
        {"20030616", "20030617", {log("Tabla auxacttip"), sync("auxacttip")}},
        {"20030617",
         "20030618",
         {log("Tabla defext (1/2)"), sync("defext"), log("Tabla conext (2/2)"), sync("conext")}},
        {"20030618",
         "20030619",
         {check("dvopro, dvoproana, dvppro, dvpproana, dvapro, dvaproana, dvfpro, dvfproana, dcopro, "
                "dcoproana, dcppro, dcpproana, dcapro, dcaproana, dcfpro, dcfproana")}},
        {"20030619",
         "20030624",
         {log("Tabla tip (1/2)"), sync("tip"), log("Tabla conest (2/2)"), sync("conest")}},
        {"20030624",
         "20030626",
         {log("Tabla divmon (1/2)"), sync("divmon"), log("Tabla divcam (2/2)"), sync("divcam")}},
        {"20030626",
         "20030630",
         {log("Tabla defext (1/2)"), sync("defext"), log("Tabla conext (2/2)"), sync("conext")}},
        {"20030630", "20030714", {log("Tabla cen"), sync("cen")}},
        {"20030714", "20030716", {log("Tabla obr"), sync("obr")}},
        {"20030716",
         "20030717",
         {log("Chequeo índices con"), drop_index("con_fec", "con"), drop_index("con_res", "con"),
          drop_index("con_delo", "con"), drop_index("con_del", "con"), drop_index("con_obr", "con"),
          log("Tabla con (indices)"), sync("con")}},
        {"20030717", "20030718", {log("Tabla auxobrtip"), sync("auxobrtip"), log("Tabla obr"), sync("obr")}},
        {"20030718",
         "20030722",
         {log("Tabla obrpar"), sync("obrpar"), log("Tabla obr"), sync("obr"), log("Tabla obrtecext"),
          sync("obrtecext"), log("Tabla obrtecint"), sync("obrtecint")}},
        {"20030722", "20030728", {log("Tabla prvobrpag"), sync("prvobrpag")}},
        {"20030728", "20030821", {log("Tabla cve"), sync("cve")}},
        {"20030821", "20030911", {log("Tabla emp"), sync("emp")}},
        {"20030911", "20030912", {log("Tabla obr"), sync("obr")}},
        // Models were a class of cost centres. The new column is 0 in all others.
        {"20030912",
         "20030913",
         {log("Tabla cen"), sync("cen"), run("update cen set tipmod=1,cla=0 where cla=21"),
          only_on(database::EngineType::oracle, migrate(create_sequences))}},
        {"20030913", "20030923", {log("Tabla dma"), sync("dma"), log("Tabla dmapro"), sync("dmapro")}},
        {"20030923", "20030924", {log("Tabla mov"), sync("mov")}},
        {"20030924",
         "20030929",
         {log("Tabla auxhor"), sync("auxhor"), log("Actualizando líneas dmapro"),
          quietly(run("update dmapro set tip=1 where can>=0 and tip=0")),
          quietly(run("update dmapro set tip=2 where can<=0 and tip=0"))}},
        {"20030929", "20030930", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf")}},
        {"20030930", "20030931", {log("Chequeo índices con"), drop_index("con_est", "con")}},
        {"20030931",
         "20031001",
         {log("Tabla pro"), sync("pro"), log("Tabla proalm"), sync("proalm"), log("Tabla mov"), sync("mov")}},
        {"20031001", "20031002", {log("Tabla cuepre"), sync("cuepre")}},
        {"20031002", "20031007", {log("Tabla res"), sync("res")}},
        {"20031007",
         "20031008",
         {log("Tabla rac"), sync("rac"), log("Tabla conpro"), sync("conpro"), log("Tabla uve"), sync("uve")}},
        {"20031008",
         "20031009",
         {log("Tabla conest"), sync("conest"), log("Tabla conpro"), sync("conpro"),
          log("Actualizando posición conest"), run("update conest set pos=ide"),
          log("Actualizando posición conpro"), run("update conpro set pos=ide")}},
        {"20031009", "20031013", {check("obr, conpro, cve, uve, emp")}},
        {"20031013", "20031014", {log("Tabla prv"), sync("prv")}},
        {"20031014", "20031015", {check("prv, cli")}},
        {"20031015", "20031016", {check("dcfpro")}},
        {"20031016", "20031017", {log("Tabla obr"), sync("obr")}},
        {"20031017", "20031018", {check("uve, cuepre")}},
        {"20031018", "20031019", {check("auxcue, rco, rpa")}},
        {"20031019", "20031023", {log("Tabla conact"), sync("conact")}},
        {"20031023",
         "20031024",
         {log("Tabla sercon"), sync("sercon"), log("Actualizando sercon.cla a sercon.seresp"),
          quietly(run("update sercon set seresp=cla where cla>=1"))}},
        {"20031024", "20031025", {check("pro, auxprolin, auxpronat")}},
        {"20031025", "20031027", {check("pro, gra")}},
        {"20031027", "20031028", {check("cob, pag")}},
        {"20031028", "20031104", {check("auxpronat, prv, age, fab, cli, obr, cen")}},
        {"20031104", "20031105", {check("prv, age, fab, cli, emp")}},
        {"20031105", "20031106", {check("cuepre")}},
        {"20031106", "20031107", {check("auxdel")}},
        {"20031107", "20031110", {check("ctr")}},
        {"20031110", "20031114", {check("ctr, dvo, dvp, dva, dvf, dco, dcp, dca, dcf")}},
        {"20031114", "20031117", {check("concnt")}},
        // Budgets are of accounts, not of their analytic groups.
        {"20031117",
         "20031118",
         {log("Actualizando presupuestos de cuentas"),
          run("delete from cuepre where cueide in (select ide from con where tip=18)")}},
        {"20031118", "20031119", {check("prm")}},
        {"20031119", "20031121", {check("auxuvetip, auxsub")}},
        {"20031121", "20031126", {check("emp")}},
        {"20031126",
         "20031128",
         {check("dvopro, dvppro, dvpprodes, dvapro, dvaprodes, dvfpro, dvfprodes, dcopro, dcppro, dcpprodes, "
                "dcapro, dcaprodes, dcfpro, dcfprodes")}},
        {"20031128",
         "20031201",
         {check("dvopro, dvo, dvppro, dvp, dvapro, dva, dvfpro, dvf, dcopro, dco, dcppro, dcp, dcapro, dca, "
                "dcfpro, dcf")}},
        {"20031201",
         "20031202",
         {check("act, dvopro, dvo, dvppro, dvp, dvapro, dva, dvfpro, dvf, dcopro, dco, dcppro, dcp, dcapro, "
                "dca, dcfpro, dcf")}},
        {"20031202", "20031210", {check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf")}},
        {"20031210", "20031215", {check("cli, prv, age, fab, ref")}},
        {"20031215", "20031216", {check("cli, prv, age, fab, ref"), migrate([](Upgrade& upgrade) {
                                      // The check before this in the same entry names the same
                                      // five tables, so a table added here belongs there too. The
                                      // lambda is needed because write_bank_texts wants the table
                                      // names besides the Upgrade.
                                      write_bank_texts(upgrade, {"cli", "prv", "age", "fab", "ref"});
                                  })}},
        {"20031216", "20031217", {check("obrtecint, obr")}},
        {"20031217", "20031218", {check("auxalqipc, cvecli")}},
        {"20031218", "20031219", {check("defext")}},
        {"20031219", "20031220", {check("iva, obr")}},
        {"20031220", "20031229", {check("dvopro, dvppro, dvapro, dvfpro, dcopro, dcppro, dcapro, dcfpro")}},
    };
    // The array is static: it is built at the first call, shared by later ones, and outlives this
    // function for whatever the returned Steps refers to.
    return steps;
}

} // namespace upgrade
