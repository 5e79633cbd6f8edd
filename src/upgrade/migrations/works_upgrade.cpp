#include "upgrade/migrations/works_upgrade.hpp"

#include "upgrade/upgrade.hpp"

#include <unordered_map>

namespace upgrade {

using namespace core;

namespace {

Status fill_items_of_work(CompanyDatabase& database, int work)
{
    std::vector<int> ids;
    std::vector<std::string> codes;
    // A chapter's code comes before those of its items.
    if (database.query_lists({"select ide,cod from obrparpar where obride=? order by cod,ide", work}, ids,
                             codes) != 0)
        return Status::failed;
    std::unordered_map<std::string_view, int> chapters;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        std::string_view code = codes[i];
        std::size_t dot = code.rfind('.');
        auto chapter = chapters.find(dot == code.npos ? "" : code.substr(0, dot));
        if (database.execute_sql({"update obrparpar set padide=?,pos=? where ide=?",
                                  chapter == chapters.end() ? 0 : chapter->second,
                                  10 * static_cast<int>(i + 1), ids[i]}) != 0)
            return Status::failed;
        if (!code.empty())
            chapters.emplace(code, ids[i]);
    }
    return Status::done;
}

void fill_items(Upgrade& upgrade)
{
    std::vector<int> works;
    upgrade.report(upgrade.database.query_int_list("select distinct obride from obrparpar", works),
                   "obrparpar.padide");
    for (int work : works)
        upgrade.convert_row(row_name("obr", work),
                            [&] { return fill_items_of_work(upgrade.database, work); });
}

void create_rows(Upgrade& upgrade, std::string_view phase_column)
{
    std::vector<int> rows, works, scopes, phases;
    upgrade.report(upgrade.database.query_lists(
                       text_printf("select o.ide,o.obride,o.ambide,f.fas from obramb o,auxobramb a,"
                                   "(select ide as obride,0 as fas from obr"
                                   " union all select obride,%s from obrfas) f"
                                   " where a.ide=o.ambide and f.obride=o.obride"
                                   " order by o.obride,a.pos,f.fas,o.ide",
                                   phase_column),
                       rows, works, scopes, phases),
                   "obrfasamb");
    auto table = upgrade.database.table("obrfasamb");
    for (std::size_t i = 0; i < works.size(); ++i)
        upgrade.convert_row(row_name("obramb", rows[i]), [&] {
            return Status{
                table.create_with_keys(works[i], {}, {{"amb", scopes[i]}, {"fas", phases[i]}, {"act", 1}})};
        });
}

// Numbers that are this far from the ids of phases, as long as some columns still hold these.
constexpr int far_away = 1'000'000'000;

void number_phases(Upgrade& upgrade)
{
    std::vector<int> works, phases;
    upgrade.report(upgrade.database.query_lists(
                       "select obride,ide from obrfas order by obride,fecini,fecfin,ide", works, phases),
                   "obrfas.fasnum");
    int number = 0;
    for (std::size_t i = 0; i < phases.size(); ++i) {
        number = i != 0 && works[i] == works[i - 1] ? number + 1 : 1;
        upgrade.run({"update obrfas set fasnum=? where ide=?", far_away + number, phases[i]},
                    "obrfas.fasnum");
    }
}

struct Column {
    std::string_view table, name;
};

// What names a phase that is gone must not get the number of another one.
void set_apart_deleted_phases(Upgrade& upgrade, Column column)
{
    std::vector<int> rows;
    std::string has_none = text_printf("%s>0 and %s<%d", column.name, column.name, far_away);
    upgrade.report(upgrade.database.query_int_list(
                       text_printf("select ide from %s where %s order by ide", column.table, has_none), rows),
                   column.table);
    for (int row : rows)
        trace_printf("%s: %s: %s: %s\n", translate("AVISO"), row_name(column.table, row), column.name,
                     translate("La fase no existe"));
    upgrade.run(
        text_printf("update %s set %s=-%s where %s", column.table, column.name, column.name, has_none));
}

void renumber_phases(Upgrade& upgrade)
{
    auto bring_near = [&](Column column) {
        upgrade.run({text_printf("update %s set %s=%s-? where %s>?", column.table, column.name, column.name,
                                 column.name),
                     far_away, far_away});
    };
    number_phases(upgrade);
    for (Column column :
         {Column{"obrfasamb", "fas"}, {"obrparpre", "fas"}, {"obr", "fasact"}, {"obr", "fasact2"}})
    {
        std::string join = text_printf("%s.%s=obrfas.ide", column.table, column.name);
        upgrade.update_join(text_printf("%s.%s", column.table, column.name),
                            {column.table, "obrfas", join, text_printf("%s=fasnum", column.name)});
        set_apart_deleted_phases(upgrade, column);
        bring_near(column);
    }
    bring_near({"obrfas", "fasnum"});
}

} // namespace

void fill_work_item_tree(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from obrparpar where padide>0") == 0)
        fill_items(upgrade);
}

void create_phase_scope_rows(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from obrfas") == 0 ||
        upgrade.count("select count(*) from obrfasamb") != 0)
        return;
    // Until phases are numbered, all refer to them by their ids.
    bool are_numbered = upgrade.count("select count(*) from obrfas where fasnum>0") != 0;
    upgrade.log("Creados registros fase-ambito");
    create_rows(upgrade, are_numbered ? "fasnum" : "ide");
}

void renumber_work_phases(Upgrade& upgrade)
{
    if (!upgrade.all_rows_are("obrfas", "fasnum=0"))
        return;
    upgrade.check("obr, obrfasamb, obrparpre");
    upgrade.log("Actualizando obrfas.fasnum");
    renumber_phases(upgrade);
}

} // namespace upgrade
