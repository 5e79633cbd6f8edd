#include "upgrade/migrations/employees_upgrade.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

#include <unordered_map>

namespace upgrade {

using namespace core;
using database::TableDefinition;

namespace {

using dictionary::type_code::candidate;
using dictionary::type_code::employee;
using dictionary::type_code::external_employee;

bool keeps_personnel_records(Upgrade& upgrade)
{
    return upgrade.count("select count(*) from emphis") != 0 ||
           upgrade.count("select count(*) from e_cnv") != 0 ||
           upgrade.count("select count(*) from auxest") != 0;
}

// The tables of people have the same columns. Answers how many were moved.
int move_people(Upgrade& upgrade, std::string_view from, std::string_view to, int type,
                std::string_view condition)
{
    CompanyDatabase& database = upgrade.database;
    std::string columns;
    for (const database::FieldRecord& field : database.table(to).record().fields)
        columns.append(columns.empty() ? "" : ",").append(field.name);
    std::string people = text_printf("from %s where (%s) and ide between ? and ?", from, condition);
    int moved = 0;
    upgrade.convert_rows(from, condition, [&](int first, int last) -> Status {
        int count = 0;
        if (database.execute_sql({text_printf("update con set tip=? where ide in (select ide %s)", people),
                                  type, first, last}) != 0 ||
            database.execute_sql(
                {text_printf("insert into %s (%s) select %s %s", to, columns, columns, people), first, last},
                &count) != 0 ||
            database.execute_sql({"delete " + people, first, last}) != 0)
            return Status::failed;
        moved += count;
        return Status::done;
    });
    return moved;
}

// Employees could belong to all companies, although each worked in one.
// Answers how many were given theirs; who has a namesake there stays in all.
int assign_companies(Upgrade& upgrade)
{
    Statement parameter{" from cab where emp=? and cod='emp_empcomunes'",
                        dictionary::ParameterCache::whole_database};
    if (upgrade.count(Statement{"select dat"}.add(parameter)) == 0)
        return 0;
    int assigned = 0;
    upgrade.convert_rows("emp", "numemp<>0", [&](int first, int last) {
        int count = 0;
        int result = upgrade.database.execute_sql(
            {"update con set emp=(select max(numemp) from emp where emp.ide=con.ide) where emp=0 and"
             " ide in (select ide from emp where numemp<>0 and ide between ? and ?)",
             first, last},
            &count);
        assigned += count;
        return result;
    });
    upgrade.run(Statement{"delete"}.add(parameter));
    return assigned;
}

void log_moved(std::string_view text, int count)
{
    trace_printf("%s  %d.\n", translate(text), count);
}

// Employees of several companies may have the same code: the others get a number behind it. Nothing
// after an error; one of them is that there is no room for the code.
core::Read<int> create_interviewer(const TableDefinition& interviewers, const std::string& code,
                                   const std::string& name)
{
    std::string free_code = code;
    for (int number = 1;; ++number) {
        if (character_count(free_code) > interviewers.record().find_field("cod")->length) {
            error_printf("%s (%s: %s)",
                         translate("No se puede crear el entrevistador porque su código superaría el número "
                                   "de caracteres que puede tener el código del entrevistador"),
                         translate("código"), free_code);
            return core::Read<int>::failed();
        }
        const core::Read<int> other = interviewers.find_id({"cod=?", free_code});
        if (!other)
            return other;
        if (*other == 0)
            break;
        free_code = text_printf("%s%04d", code, number);
    }
    return interviewers.create_record({{"cod", free_code}, {"res", name}});
}

// Answers the interviewer that each employee is, where there is room for the code.
std::unordered_map<int, int> create_interviewers(Upgrade& upgrade)
{
    std::unordered_map<int, int> interviewers;
    TableDefinition table = upgrade.database.table("auxent");
    std::vector<int> employees;
    std::vector<std::string> codes, names;
    upgrade.report(upgrade.database.query_lists(
                       "select ide,cod,res from con where ide in (select empen1ide from empent) or"
                       " ide in (select empen2ide from empent) or ide in (select empsupide from empent) or"
                       " ide in (select empide from empentseg) order by ide",
                       employees, codes, names),
                   "auxent");
    for (std::size_t i = 0; i < employees.size(); ++i)
        upgrade.convert_row(row_name("con", employees[i]), [&] {
            std::string name = str_left(names[i], table.record().find_field("res")->length);
            core::Read<int> interviewer = table.find_id({"cod=? and res=?", codes[i], name});
            if (interviewer && *interviewer == 0)
                interviewer = create_interviewer(table, codes[i], name);
            if (!interviewer)
                return -1;
            interviewers[employees[i]] = *interviewer;
            return 0;
        });
    return interviewers;
}

// Row by row: the columns of the employees have no index any more.
void name_interviewers(Upgrade& upgrade, std::string_view table, std::string_view employee_columns,
                       std::string_view update, const std::unordered_map<int, int>& interviewers)
{
    ValueRows rows;
    upgrade.report(
        upgrade.database.query_values(text_printf("select ide,%s from %s", employee_columns, table), rows),
        table);
    for (const std::vector<Cvar>& row : rows) {
        Statement statement{update};
        bool is_named = false;
        for (std::size_t i = 1; i < row.size(); ++i) {
            auto interviewer = interviewers.find(row[i].to_int());
            statement.values.push_back(interviewer == interviewers.end() ? 0 : interviewer->second);
            is_named |= interviewer != interviewers.end();
        }
        if (is_named)
            upgrade.run(statement.add("", row[0]), table);
    }
}

} // namespace

void split_employee_classes(Upgrade& upgrade)
{
    if (!keeps_personnel_records(upgrade))
        return;
    log_moved("Número de empleados/candiadatos/externos, pasados a empresas -> ", assign_companies(upgrade));
    log_moved("Número de empleados, pasados a candidatos -> ",
              move_people(upgrade, "emp", "can", candidate, "cla=0 or cla is null"));
    log_moved("Número de empleados, pasados a empleados externos -> ",
              move_people(upgrade, "emp", "emx", external_employee, "cla not in (0,1)"));
}

void merge_candidates_into_employees(Upgrade& upgrade)
{
    if ((upgrade.count("select count(*) from can") == 0 && upgrade.count("select count(*) from emx") == 0) ||
        keeps_personnel_records(upgrade))
        return;
    upgrade.check("emp, can, emx");
    log_moved("Número de candidatos pasados a empleados -> ",
              move_people(upgrade, "can", "emp", employee, "ide<>0"));
    log_moved("Número de empleados externo pasados a empleados -> ",
              move_people(upgrade, "emx", "emp", employee, "ide<>0"));
}

void migrate_interviewers(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from auxent") != 0)
        return;
    const std::unordered_map<int, int> interviewers = create_interviewers(upgrade);
    name_interviewers(upgrade, "empent", "empen1ide,empen2ide,empsupide",
                      "update empent set ent1ide=?,ent2ide=?,entsupide=? where ide=?", interviewers);
    name_interviewers(upgrade, "empentseg", "empide", "update empentseg set entide=? where ide=?",
                      interviewers);
}

} // namespace upgrade
