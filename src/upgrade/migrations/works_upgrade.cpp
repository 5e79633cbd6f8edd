#include "upgrade/migrations/works_upgrade.hpp"

#include "upgrade/upgrade.hpp"

#include <unordered_map>

namespace upgrade {

using namespace core;

namespace {

int fill_items_of_work(CompanyDatabase& database, int work)
{
    std::vector<int> ids;
    std::vector<std::string> codes;
    // A chapter's code comes before those of its items.
    if (database.query_lists({"select ide,cod from obrparpar where obride=? order by cod,ide", work}, ids,
                             codes) != 0)
        return -1;
    std::unordered_map<std::string_view, int> chapters;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        std::string_view code = codes[i];
        std::size_t dot = code.rfind('.');
        auto chapter = chapters.find(dot == code.npos ? "" : code.substr(0, dot));
        if (database.execute_sql({"update obrparpar set padide=?,pos=? where ide=?",
                                  chapter == chapters.end() ? 0 : chapter->second,
                                  10 * static_cast<int>(i + 1), ids[i]}) != 0)
            return -1;
        if (!code.empty())
            chapters.emplace(code, ids[i]);
    }
    return 0;
}

int fill_items(CompanyDatabase& database)
{
    std::vector<int> works;
    if (database.query_int_list("select distinct obride from obrparpar", works) != 0)
        return -1;
    for (int work : works)
        if (fill_items_of_work(database, work) != 0)
            return -1;
    return 0;
}

int create_rows(CompanyDatabase& database, std::string_view phase_column)
{
    std::vector<int> works, scopes, phases;
    if (database.query_lists(text_printf("select o.obride,o.ambide,f.fas from obramb o,auxobramb a,"
                                         "(select ide as obride,0 as fas from obr"
                                         " union all select obride,%s from obrfas) f"
                                         " where a.ide=o.ambide and f.obride=o.obride"
                                         " order by o.obride,a.pos,f.fas",
                                         phase_column),
                             works, scopes, phases) != 0)
        return -1;
    auto table = database.table("obrfasamb");
    for (std::size_t i = 0; i < works.size(); ++i)
        if (table.create_with_keys(works[i], {}, {{"amb", scopes[i]}, {"fas", phases[i]}, {"act", 1}}) == 0)
            return -1;
    return 0;
}

// Numbers that are this far from the ids of phases, as long as some columns still hold these.
constexpr int far_away = 1'000'000'000;

int number_phases(CompanyDatabase& database)
{
    std::vector<int> works, phases;
    if (database.query_lists("select obride,ide from obrfas order by obride,fecini,fecfin,ide", works,
                             phases) != 0)
        return -1;
    int number = 0;
    for (std::size_t i = 0; i < phases.size(); ++i) {
        number = i != 0 && works[i] == works[i - 1] ? number + 1 : 1;
        if (database.execute_sql({"update obrfas set fasnum=? where ide=?", far_away + number, phases[i]}) !=
            0)
            return -1;
    }
    return 0;
}

int renumber_phases(CompanyDatabase& database)
{
    struct Column {
        std::string_view table, name;
    };
    constexpr Column references[] = {
        {"obrfasamb", "fas"}, {"obrparpre", "fas"}, {"obr", "fasact"}, {"obr", "fasact2"}};

    auto bring_near = [&](Column column) {
        return database.execute_sql({text_printf("update %s set %s=%s-? where %s>?", column.table,
                                                 column.name, column.name, column.name),
                                     far_away, far_away});
    };
    if (number_phases(database) != 0)
        return -1;
    for (Column column : references) {
        std::string join = text_printf("%s.%s=obrfas.ide", column.table, column.name);
        std::string assignment = text_printf("%s=fasnum", column.name);
        if (database::update_join(database, {column.table, "obrfas", join, assignment}) != 0 ||
            bring_near(column) != 0)
            return -1;
    }
    return bring_near({"obrfas", "fasnum"});
}

} // namespace

void fill_work_item_tree(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from obrparpar where padide>0") == 0)
        upgrade.report(fill_items(upgrade.database), "obrparpar.padide");
}

void create_phase_scope_rows(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from obrfas") == 0 ||
        upgrade.count("select count(*) from obrfasamb") != 0)
        return;
    // Until phases are numbered, all refer to them by their ids.
    bool are_numbered = upgrade.count("select count(*) from obrfas where fasnum>0") != 0;
    upgrade.log("Creados registros fase-ambito");
    upgrade.report(create_rows(upgrade.database, are_numbered ? "fasnum" : "ide"), "obrfasamb");
}

void renumber_work_phases(Upgrade& upgrade)
{
    if (!upgrade.all_rows_are("obrfas", "fasnum=0"))
        return;
    upgrade.check("obr, obrfasamb, obrparpre");
    upgrade.log("Actualizando obrfas.fasnum");
    upgrade.report(renumber_phases(upgrade.database), "obrfas.fasnum");
}

} // namespace upgrade
