#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/migrations/bank_texts.hpp"
#include "upgrade/migrations/fiscal_addresses.hpp"
#include "upgrade/migrations/long_parameters.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

constexpr std::string_view chart_query =
    R"(select con.ide as "Ide__o6",con.tip as "Tipo",con.cod as "Código",con.res as "Título",
 (select deb13 from sal where sal.cueide=con.ide and eje=<eje>) as Debe__20DI,
 (select hab13 from sal where sal.cueide=con.ide and eje=<eje>) as Haber__20DI,
 (select deb13-hab13 from sal where sal.cueide=con.ide and eje=<eje>) as Saldo__20DI
 from con,cug
 where con.ide=cug.ide and con.tip=16 and cug.padide=0
 order by con.cod)";

// The chart of accounts was a cost centre, and becomes a folder that lists the accounts by a query. Neither
// parameters nor concepts belong to a company yet.
void turn_chart_of_accounts_into_folder(Upgrade& upgrade)
{
    using dictionary::type_code::cost_centre;
    using dictionary::type_code::folder;
    CompanyDatabase& database = upgrade.database;
    auto concepts = database.table("con");
    std::string code = database.query_text("select dat from cab where cod='cue_pgc'");
    if (code.empty())
        code = "PGC";
    const core::Read<int> chart = concepts.find_id({"tip=? and cod=?", cost_centre, code});
    const core::Read<int> namesake = concepts.find_id({"tip=? and cod=?", folder, code});
    if (!upgrade.report(chart && namesake ? 0 : -1) || *chart == 0)
        return;

    upgrade.convert_row(code, [&] {
        bool is_done = concepts.write_column(*namesake, "cod", "PGC___ant") &&
                       database.table("cen").delete_record(*chart) &&
                       concepts.write_column(*chart, "tip", folder) &&
                       database.table("car").create_record({{"cla", 1}, {"tex", chart_query}}, *chart);
        return is_done ? 0 : -1;
    });
}

// Parameters have a company only now: before, none could be loaded. Later steps calculate with them.
void load_parameters(Upgrade& upgrade)
{
    upgrade.report(upgrade.database.parameters().load_settings());
}

// Auxiliary tables referred to concepts by their ids, and do so by their codes from now on.
void write_codes_of_concepts(Upgrade& upgrade)
{
    constexpr std::pair<std::string_view, std::string_view> references[] = {
        {"auxeio", "rec"}, {"auxcob", "rec"}, {"auxpag", "rec"}, {"auxhor", "cua"},
        {"auxhor", "caa"}, {"auxgas", "cua"}, {"auxgas", "caa"}, {"auxgas", "iva"},
    };
    for (auto [table, column] : references) {
        std::string join = text_printf("%s.%side=con.ide", table, column);
        std::string assignment = text_printf("%scod=cod", column);
        upgrade.update_join(text_printf("%s %s.%s", translate("Actualización columna"), table, column),
                            {table, "con", join, assignment});
    }
}

// Engines differ in how exactly they keep a time: six decimals are the same on all. Tables that are newer
// than the database have none.
void round_modification_times(Upgrade& upgrade)
{
    for (const database::TableRecord& table : upgrade.database.schema().tables) {
        bool has_times = table.name == "con" || table.name.starts_with("aux");
        if (has_times && upgrade.answers(text_printf("select max(tiemod) from %s", table.name)))
            upgrade.run_counted(
                table.name, text_printf("update %s set tiemod=round(tiemod,6) where tiemod>0", table.name));
    }
}

void write_companies_of_tax_registers(Upgrade& upgrade)
{
    if (!upgrade.database.is_multi_company())
        return;
    upgrade.update_join("Comprobación registro iva", {"regiva", "con", "regiva.docide=con.ide", "emp=emp"});
    upgrade.update_join("Comprobación registro irpf", {"regirp", "con", "regirp.docide=con.ide", "emp=emp"});
}

void write_names_of_addresses(Upgrade& upgrade)
{
    upgrade.update_join("Comprobando datos de direcciones",
                        {"condir", "con", "condir.conide=con.ide", "diremp=res",
                         "condir.diremp='' or condir.diremp is null"});
}

void create_activity_series(Upgrade& upgrade)
{
    using dictionary::type_code::activity;
    if (upgrade.count({"select count(*) from sercon where tip=?", activity}) != 0)
        return;
    upgrade.report(Status{upgrade.database.table("sercon").create_record(
        {{"tip", activity}, {"cod", "0"}, {"tam", 6}, {"res", "Serie automática inicial"}})});
}

} // namespace

Steps steps_2000_2003()
{
    static const UpgradeStep steps[] = {
        // What is a folder now was a mail before: they go first, and free their codes.
        {"20000000",
         "20011121",
         {log("Cambio de tipo carpetas y correos"), run("update con set tip=37 where tip=1"),
          run("update con set tip=1 where tip=0")}},
        {"20011121", "20020118", {log("Tabla rolseg. Nueva TABLA"), sync("rolseg")}},
        {"20020118",
         "20020123",
         {log("Tabla cob. Nuevo campo ban"), sync("cob"), log("Tabla pag. Nuevo campo ban"), sync("pag"),
          migrate([](Upgrade& upgrade) {
              write_bank_texts(upgrade, {"cob", "pag"});
          })}},
        {"20020123",
         "20020124",
         {log("PGC cambia a tipo carpeta"), migrate(turn_chart_of_accounts_into_folder),
          log("Tabla usu. Nuevo campo fir"), sync("usu"), log("Tabla rac. Reestructuración"), sync("rac")}},
        {"20020124", "20020125", {log("Tabla car. Campos nuevos roleje,roledi"), sync("car")}},
        {"20020125", "20020128", {log("Tabla pag. Campos nuevos de bloqueos"), sync("pag")}},
        {"20020128", "20020129", {log("Tabla nueva prvblo y auxblo"), sync("prvblo"), sync("auxblo")}},
        {"20020129",
         "20020206",
         {log("Tabla usu. Campo nuevo delO"), sync("usu"), log("Tabla asi. Campo nuevo ori"), sync("asi"),
          log("Tabla asa. Campo nuevo ori"), sync("asa")}},
        {"20020206",
         "20020211",
         {log("Tablas de documentos (8)"), check("dvo, dvp, dva, dvf, dco, dcp, dca, dcf"),
          log("Tabla de recargos"), sync("rec"), sync("conpro")}},
        {"20020211",
         "20020213",
         {sync("auxblo"), log("Tabla de recargos"), sync("rec"), log("Tablas de documentos"),
          check("dvorec, dvo, dvprec, dvp, dvarec, dva, dvfrec, dvf, dcorec, dco, dcprec, dcp, dcarec, dca, "
                "dcfrec, dcf")}},
        {"20020213", "20020220", {log("Tablas auxblo y auxcue"), sync("auxblo"), sync("auxcue")}},
        {"20020220", "20020222", {log("Tablas con,apu,apa"), sync("con"), sync("apu"), sync("apa")}},
        {"20020222", "20020225", {log("Tabla apa"), sync("apa")}},
        {"20020225",
         "20020226",
         {log("Tabla auxces"), sync("auxces"), log("Tabla prvces"), sync("prvces"), log("Tabla pag"),
          sync("pag")}},
        {"20020226",
         "20020307",
         {log("Tabla conpro"), sync("conpro"),
          quietly(
              run("update conpro set efecod=(select cod from auxefc where auxefc.ide=conpro.efeide) where "
                  "tip=24")),
          quietly(
              run("update conpro set efecod=(select cod from auxefp where auxefp.ide=conpro.efeide) where "
                  "tip=25"))}},
        {"20020307", "20020408", {log("Tabla cypcyp"), sync("cypcyp")}},
        {"20020408", "20020426", {log("Tabla res"), sync("res"), log("Tabla auxvis"), sync("auxvis")}},
        {"20020426", "20020508", {log("Tabla auxvis"), sync("auxvis")}},
        {"20020508", "20020520", {log("Tabla apa"), sync("apa")}},
        {"20020520",
         "20020522",
         {check("apa, dvo, dvp, dva, dvf, dco, dcp, dca, dcf, dvopro, dvppro, dvapro, dvfpro, dcopro, "
                "dcppro, dcapro, dcfpro, hgvres, hmores, dnc, dncpro"),
          log("Tabla cen"), sync("cen"), run("update cen set cuevir=0"), log("Tabla res"), sync("res"),
          log("Tabla resvis"), sync("resvis")}},
        {"20020522",
         "20020530",
         {log("Tabla pag"), sync("pag"), log("Tabla conpro"), sync("conpro"),
          run("update conpro set nodesa=0")}},
        {"20020530",
         "20020604",
         {log("Tabla rac"), sync("rac"), run("update rac set nodesa=0"), log("Tabla auxefc"), sync("auxefc"),
          log("Tabla auxefp"), sync("auxefp")}},
        {"20020604",
         "20020619",
         {log("Tabla cob"), sync("cob"), log("Tabla pag"), sync("pag"), log("Tabla auxnac"), sync("auxnac"),
          log("Tabla auxnap"), sync("auxnap")}},
        {"20020619",
         "20020805",
         {log("Tabla res"), sync("res"), log("Tabla hgv"), sync("hgv"), log("Tabla rescen"), sync("rescen"),
          log("Tabla hgvres"), sync("hgvres")}},
        {"20020805",
         "20020912",
         {log("Tabla con"), drop_index("con_tipcod", "con"), sync("con"), log("Tabla car"), sync("car"),
          log("Proceso con.emp"), run("update con set emp=0")}},
        {"20020912",
         "20020913",
         {check("auxeio, auxcob, auxpag, auxhor, auxgas"), quietly(migrate(write_codes_of_concepts))}},
        {"20020913",
         "20020914",
         {log("Tabla auxemp"), sync("auxemp"), migrate(keep_long_parameters),
          check("cab, regiva, regirp, log, prvblo, prvces"), migrate(load_parameters)}},
        {"20020914", "20020918", {log("Tabla usuemp"), sync("usuemp")}},
        {"20020918",
         "20021018",
         {check("cli, prv, age, fab, auxcar, condir, concnt"), migrate(migrate_fiscal_addresses)}},
        {"20021018", "20021028", {log("Tabla cob"), sync("cob"), log("Tabla pag"), sync("pag")}},
        {"20021028", "20021031", {check("auxprp, auxprb, cuepre, cua, caa")}},
        {"20021031", "20021115", {log("Tabla prvblo"), sync("prvblo"), log("Tabla prvces"), sync("prvces")}},
        {"20021115",
         "20021127",
         {log("Tabla apu"), sync("apu"), log("Tablas con y auxiliares (tiemod)"),
          migrate(round_modification_times)}},
        {"20021127", "20021217", {log("Tabla rol"), sync("rol"), log("Tabla apu"), sync("apu")}},
        {"20021217", "20021218", {log("Tabla var"), sync("var")}},
        {"20021218",
         "20021219",
         {check("rco, rpa"),
          tagged("01r", run("update rco set fecrem=(select fec from con where con.ide=rco.ide)")),
          tagged("02r", run("update rpa set fecrem=(select fec from con where con.ide=rpa.ide)")),
          migrate([](Upgrade& upgrade) {
              write_bank_texts(upgrade, {"rco", "rpa"});
          })}},
        {"20021219", "20021224", {log("Tabla gra"), sync("gra")}},
        {"20021224",
         "20021226",
         {log("Tabla auxgra"), sync("auxgra"), log("Tabla tip"), sync("tip"), drop_index("gra_cod", "gra"),
          log("Tabla gra"), sync("gra"), drop_index("cab_cod", "cab"), log("Tabla cab"),
          migrate(keep_long_parameters), sync("cab")}},
        {"20021226", "20030108", {check("auxcnae, auxtra, ref, cli, prv, age, fab, concnt")}},
        {"20030108", "20030109", {check("auxpro, auxsub, ref, consub")}},
        {"20030109", "20030110", {check("auxsub, ref, cli, prv, age, fab")}},
        {"20030110", "20030111", {log("Tabla con"), sync("con")}},
        {"20030111",
         "20030120",
         {check("regirp, cla, gra, auxcuetip, auxprmtip, auxuvetip, auxfuntec, auxsub, prm, prmtecext, "
                "prmtecint, prmcue, prmtpl, uve")}},
        {"20030120", "20030122", {log("Tabla uve"), sync("uve")}},
        {"20030122",
         "20030123",
         {log("Tabla uve.estven"), tagged("01", run("update uve set estven=0 where estven is null"))}},
        {"20030123",
         "20030124",
         {log("Tabla uve.periapl"), drop_column("periapl", "uve"), sync("uve"), log("Tabla prm"),
          sync("prm")}},
        {"20030124", "20030125", {check("cve, cvecli, cveuve, cveasi, cla")}},
        {"20030125", "20030127", {check("conest, sercon"), tagged("01", run("update conest set edi=0"))}},
        {"20030127", "20030128", {log("Tabla cve"), sync("cve")}},
        {"20030128", "20030129", {migrate(write_companies_of_tax_registers)}},
        {"20030129", "20030130", {log("Tabla cve"), sync("cve")}},
        {"20030130", "20030131", {log("Tabla cvecyp"), sync("cvecyp")}},
        {"20030131", "20030132", {log("Tabla uve [1/2]"), sync("uve"), log("Tabla prm [2/2]"), sync("prm")}},
        {"20030132", "20030201", {log("Tabla ref"), sync("ref")}},
        {"20030201",
         "20030204",
         {log("Tabla cvecyp [1/2]"), sync("cvecyp"), log("Tabla cveasi [2/2]"), sync("cveasi")}},
        {"20030204", "20030205", {log("Tabla concue"), sync("concue")}},
        {"20030205", "20030206", {log("Tabla repfin"), sync("repfin")}},
        {"20030206", "20030207", {log("Tabla cuepre"), sync("cuepre")}},
        {"20030207", "20030211", {check("prm, rol, cve")}},
        {"20030211", "20030212", {log("Tabla condir"), sync("condir"), migrate(write_names_of_addresses)}},
        {"20030212",
         "20030213",
         {log("Tabla auxuvetip [1/2]"), sync("auxuvetip"), log("Tabla prm [2/2]"), sync("prm")}},
        {"20030213", "20030227", {check("rco, rpa, auxcue")}},
        {"20030227", "20030228", {log("Tabla usu"), sync("usu")}},
        {"20030228", "20030304", {log("Tabla rec"), sync("rec")}},
        {"20030304", "20030307", {check("cli, prv, ref, age")}},
        {"20030227", "20030317", {check("hmo, hmores, cli, prv, ref, age")}},
        {"20030317", "20030321", {check("act, auxacttip, sercon"), migrate(create_activity_series)}},
        {"20030321", "20030325", {log("Tabla act"), sync("act")}},
        {"20030325", "20030423", {log("Tabla cen"), sync("cen")}},
    };
    return steps;
}

} // namespace upgrade
