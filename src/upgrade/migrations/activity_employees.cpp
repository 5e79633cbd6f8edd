/*
 * Moves the activities in act from agents to employees. For each agent that act refers to, the
 * employee is taken from the link in age, then from an emp row that points back, then from a
 * concept with the same code, and is created as the last resort. Then both agent columns of act
 * are rewritten. An agent that has been replaced is no longer found by the query, so a further run
 * takes up only those that are left.
 */
#include "upgrade/migrations/activity_employees.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using namespace dictionary;

namespace {

struct Agent {
    int id = 0;
    int company = 0;
    std::string code;
    std::string description;
};

// 0 when there is none.
core::Read<int> find_employee(CompanyDatabase& database, const Agent& agent)
{
    // The order puts the highest ide first where several employees point to the same agent.
    const core::Read<int> id = database.table("emp").find_id({"ageide=? order by ide desc", agent.id});
    // A failed read is returned as it is; only a successful one that found nothing goes on to the
    // code.
    return !id || *id != 0 ? id
                           : find_concept_by_code(database, agent.code, type_code::employee, agent.company);
}

core::Read<int> create_employee(CompanyDatabase& database, const Agent& agent)
{
    // The employee gets the code, description and company of the agent. The writes below then link
    // the two in both directions, emp.ageide and age.empide.
    const core::Read<int> id = find_or_create_concept(database, {.type = type_code::employee,
                                                                 .code = agent.code,
                                                                 .description = agent.description,
                                                                 .company = agent.company,
                                                                 .known_id = 0});
    if (!id ||
        !database.table("emp").write_columns(*id, {{"res", agent.description}, {"ageide", agent.id}}) ||
        database.execute_sql({"update age set empide=? where ide=?", *id, agent.id}) != 0)
        return core::Read<int>::failed();
    return id;
}

Status replace_agent(Upgrade& upgrade, int agent, int employee)
{
    // Column names cannot be bound and go into the text, while the ids are bound. For agent 7 and
    // employee 31 the first pass sets ageide to 31 where it was 7.
    for (std::string_view column : {"ageide", "ageasiide"})
        if (!upgrade.run_counted(
                text_printf("%s act.%s %d->%d", translate("Cambios"), column, agent, employee),
                {text_printf("update act set %s=? where %s=?", column, column), employee, agent}))
            return Status::failed;
    return Status::done;
}

} // namespace

void give_activities_to_employees(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    ValueRows rows;
    // The left join keeps agents that have no row in age.
    if (!upgrade.report(database.query_values(
            {"select c.ide,c.emp,c.cod,c.res,a.empide from con c left join age a on a.ide=c.ide where c.tip=?"
             " and (c.ide in (select ageide from act) or c.ide in (select ageasiide from act)) order by "
             "c.ide",
             type_code::agent},
            rows)))
        return;
    for (const std::vector<Cvar>& row : rows) {
        Agent agent{row[0].to_int(), row[1].to_int(), row[2].to_text(), row[3].to_text()};
        core::Read<int> employee = row[4].to_int();
        upgrade.convert_row(row_name("con", agent.id), [&] {
            if (*employee == 0)
                employee = find_employee(database, agent);
            // A failed search must not lead to a new employee, as one may exist already; it ends
            // in the failed status below.
            if (employee && *employee == 0)
                employee = create_employee(database, agent);
            return employee ? replace_agent(upgrade, agent.id, *employee) : Status::failed;
        });
    }
}

} // namespace upgrade
