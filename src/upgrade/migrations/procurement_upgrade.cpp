#include "upgrade/migrations/procurement_upgrade.hpp"

#include "database/schema/column_types.hpp"
#include "database/schema/table_catalogue.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

struct AdministrativeAct {
    int id;
    std::string_view name;
    int meeting; // its kind
};
constexpr AdministrativeAct administrative_acts[] = {
    {1, "Fiscalización del gasto: Junta de Contratación", 5},
    {2, "Aprobación de Pliegos", 6},
    {3, "Anuncio en DOUE", 0},
    {4, "Anuncio en BOE", 0},
    {5, "Anuncio del perfil del contratante", 0},
    {6, "Última fecha para retirar la documentación", 0},
    {7, "Última fecha para presentación de ofertas", 0},
    {8, "Presentación del aval provisional", 0},
    {24,
     "Plazo para la apertura de las proposiciones hasta un mes desde el último día de presentación de "
     "ofertas",
     0},
    {9, "Apertura de sobres A", 1},
    {10, "Subsanación de documentación (3 días)", 0},
    {11, "Apertura de sobres B", 3},
    {22, "Informe de valoración técnica", 0},
    {23, "Apertura de sobres C", 2},
    {12, "Plazo de valoración de ofertas", 0},
    {13, "Propuesta de adjudicación: Junta de Contratación", 4},
    {14, "Adjudicación por Junta de Coordinación", 0},
    {15, "Comunicación de adjudicación perfil del contratante", 0},
    {16, "Envío de comunicación a empresas", 0},
    {17, "Presentación del aval definitivo", 0},
    {18, "Devolución de aval provisional a los no adjudicatarios", 0},
    {19, "Presentación de documentación por la empresa adjudicataria", 0},
    {25, "Presentación de documentación 2ª empresa por renuncia de la primera adjudicataria", 0},
    {26, "Aceptación de prórroga", 9},
    {20, "Contrato", 0},
    {21, "Anuncio de formalización del contrato en BOE/DOUE", 0},
};

Status write_administrative_acts(CompanyDatabase& database)
{
    if (database.execute_sql("delete from k_nac") != 0)
        return Status::failed;
    for (const AdministrativeAct& act : administrative_acts)
        if (!database.table("k_nac").create_record(
                {{"res", core::translate_marked(act.name)}, {"tses", act.meeting}}, act.id))
            return Status::failed;
    return Status::done;
}

void write_invited_bidders(Upgrade& upgrade)
{
    constexpr int has_offered = 10;
    constexpr int position_step = 64;
    // The first bidder of each offer.
    ValueRows rows;
    upgrade.report(upgrade.database.query_values(
                       "select o.ide,o.xpeide,l.licide from k_ofe o left join k_oli l on l.ofeide=o.ide"
                       " order by o.xpeide,o.ide,l.pos,l.ide",
                       rows),
                   "k_xli");
    int offer = 0;
    int procedure = 0;
    int position = 0;
    for (const auto& row : rows) {
        if (row[0].to_int() == offer)
            continue;
        offer = row[0].to_int();
        position = row[1].to_int() == procedure ? position + position_step : 0;
        procedure = row[1].to_int();
        upgrade.convert_row(row_name("k_ofe", offer), [&] {
            return Status{upgrade.database.table("k_xli").create_with_keys(
                row[2].to_int(), procedure, {{"est", has_offered}, {"pos", position}})};
        });
    }
}

} // namespace

void move_offer_amounts(Upgrade& upgrade)
{
    if (upgrade.answers("select impo from k_mof") &&
        upgrade.run("update k_ofe set impo=(select max(m.impo) from k_mof m where m.ofeide=k_ofe.ide)"
                    " where exists (select 1 from k_mof m where m.ofeide=k_ofe.ide and m.impo>0)"))
        upgrade.drop_column("impo", "k_mof");
}

void move_meeting_dates(Upgrade& upgrade)
{
    if (upgrade.answers("select fec from k_ses") &&
        upgrade.update_join("k_ses.fec", {.table = "con",
                                          .source = "k_ses",
                                          .join = "con.ide=k_ses.ide",
                                          .assignments = "fec=fec",
                                          .condition = "con.fec=0 or con.fec is null"}))
        upgrade.drop_column("fec", "k_ses");
}

void make_room_for_offer_remarks(Upgrade& upgrade)
{
    std::vector<database::ReportedColumn> columns;
    upgrade.report(read_reported_columns(upgrade.database.table("k_ofe"), columns));
    // Not every engine makes a long text of a number.
    for (const database::ReportedColumn& column : columns)
        if (database::same_name(column.name, "tex") && !is_text_type(column.type))
            upgrade.drop_column("tex", "k_ofe");
    upgrade.check("k_ofe");
    // Where an earlier step has converted it.
    upgrade.run("update k_ofe set tex=null where MEMO_A_TEXTO(tex,255) in ('0','1')");
}

void invite_bidders(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from k_xli") == 0)
        write_invited_bidders(upgrade);
}

void name_administrative_acts(Upgrade& upgrade)
{
    if (upgrade.counts_none("select count(*) from k_nac where tses<>0"))
        upgrade.report(write_administrative_acts(upgrade.database), "k_nac");
}

void name_posts_of_board_members(Upgrade& upgrade)
{
    for (std::string_view table : {"k_jem", "k_ise"}) {
        if (upgrade.answers(text_printf("select caride from %s", table)))
            upgrade.update_join(text_printf("%s.car", table),
                                {.table = table,
                                 .source = "auxcar",
                                 .join = text_printf("%s.caride=auxcar.ide", table),
                                 .assignments = "car=res",
                                 .condition = "car is null or car=''"});
        upgrade.run(
            text_printf("update %s set cal=case cal when '1' then 'Presidente' when '2' then 'Secretario'"
                        " else 'Vocal' end where cal in ('1','2','3')",
                        table));
    }
}

} // namespace upgrade
