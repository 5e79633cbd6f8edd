#include "upgrade/migrations/employees_upgrade.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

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

// The tables of people have the same columns.
int move_people(CompanyDatabase& database, std::string_view from, std::string_view to, int type,
                std::string_view condition, int& moved)
{
    std::string columns;
    for (const database::FieldRecord& field : database.table(to).record().fields)
        columns.append(columns.empty() ? "" : ",").append(field.name);
    std::string people = text_printf("from %s where %s", from, condition);
    if (database.execute_sql(
            {text_printf("update con set tip=? where ide in (select ide %s)", people), type}) != 0 ||
        database.execute_sql(text_printf("insert into %s (%s) select %s %s", to, columns, columns, people),
                             &moved) != 0)
        return -1;
    return database.execute_sql("delete " + people);
}

// Employees could belong to all companies, although each worked in one.
int assign_companies(CompanyDatabase& database, int& assigned)
{
    Statement parameter{" from cab where emp=? and cod='emp_empcomunes'",
                        dictionary::ParameterCache::whole_database};
    Cvar shared;
    if (database.query_scalar(Statement{"select dat"}.add(parameter), shared) != 0)
        return -1;
    if (shared.to_int() == 0)
        return 0;
    if (database.execute_sql("update con set emp=(select numemp from emp where emp.ide=con.ide)"
                             " where emp=0 and ide in (select ide from emp where numemp<>0)",
                             &assigned) != 0)
        return -1;
    return database.execute_sql(Statement{"delete"}.add(parameter));
}

void log_moved(std::string_view text, int count)
{
    trace_printf("%s  %d.\n", translate(text), count);
}

struct InterviewerColumn {
    std::string_view table;
    std::string_view employee;
    std::string_view interviewer;
};
constexpr InterviewerColumn interviewer_columns[] = {{"empent", "empen1ide", "ent1ide"},
                                                     {"empent", "empen2ide", "ent2ide"},
                                                     {"empent", "empsupide", "entsupide"},
                                                     {"empentseg", "empide", "entide"}};

// Employees of several companies may have the same code: the others get a number behind it. 0 when
// there is no room for the code, -1 after an error.
int create_interviewer(const TableDefinition& interviewers, const std::string& code, const std::string& name)
{
    std::string free_code = code;
    for (int number = 1;; ++number) {
        if (character_count(free_code) > interviewers.record().find_field("cod")->length) {
            trace_printf("%s (%s: %s).\n",
                         translate("No se puede crear el entrevistador porque su código superaría el número "
                                   "de caracteres que puede tener el código del entrevistador"),
                         translate("código"), free_code);
            return 0;
        }
        int other = interviewers.find_id({"cod=?", free_code});
        if (other < 0)
            return -1;
        if (other == 0)
            break;
        free_code = text_printf("%s%04d", code, number);
    }
    int id = interviewers.create_record({{"cod", free_code}, {"res", name}});
    return id == 0 ? -1 : id;
}

int name_interviewers(CompanyDatabase& database)
{
    TableDefinition interviewers = database.table("auxent");
    std::string query = "select ide,cod,res from con where ide in (0";
    for (const InterviewerColumn& column : interviewer_columns)
        query += text_printf(") or ide in (select %s from %s", column.employee, column.table);
    std::vector<int> employees;
    std::vector<std::string> codes, names;
    if (database.query_lists(query + ") order by ide", employees, codes, names) != 0)
        return -1;
    for (std::size_t i = 0; i < employees.size(); ++i) {
        std::string name = str_left(names[i], interviewers.record().find_field("res")->length);
        int interviewer = interviewers.find_id({"cod=? and res=?", codes[i], name});
        if (interviewer == 0)
            interviewer = create_interviewer(interviewers, codes[i], name);
        if (interviewer < 0)
            return -1;
        for (const InterviewerColumn& column : interviewer_columns)
            if (database.execute_sql({text_printf("update %s set %s=? where %s=?", column.table,
                                                  column.interviewer, column.employee),
                                      interviewer, employees[i]}) != 0)
                return -1;
    }
    return 0;
}

} // namespace

void split_employee_classes(Upgrade& upgrade)
{
    if (!keeps_personnel_records(upgrade))
        return;
    CompanyDatabase& database = upgrade.database;
    int assigned = 0, candidates = 0, externals = 0;
    if (!upgrade.report(assign_companies(database, assigned)) ||
        !upgrade.report(move_people(database, "emp", "can", candidate, "cla=0 or cla is null", candidates)) ||
        !upgrade.report(move_people(database, "emp", "emx", external_employee, "cla<>1", externals)))
        return;
    log_moved("Número de empleados/candiadatos/externos, pasados a empresas -> ", assigned);
    log_moved("Número de empleados, pasados a candidatos -> ", candidates);
    log_moved("Número de empleados, pasados a empleados externos -> ", externals);
}

void merge_candidates_into_employees(Upgrade& upgrade)
{
    if ((upgrade.count("select count(*) from can") == 0 && upgrade.count("select count(*) from emx") == 0) ||
        keeps_personnel_records(upgrade))
        return;
    upgrade.check("emp, can, emx");
    CompanyDatabase& database = upgrade.database;
    int candidates = 0, externals = 0;
    if (!upgrade.report(move_people(database, "can", "emp", employee, "ide<>0", candidates)) ||
        !upgrade.report(move_people(database, "emx", "emp", employee, "ide<>0", externals)))
        return;
    log_moved("Número de candidatos pasados a empleados -> ", candidates);
    log_moved("Número de empleados externo pasados a empleados -> ", externals);
}

void migrate_interviewers(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from auxent") == 0)
        upgrade.report(name_interviewers(upgrade.database), "auxent");
}

} // namespace upgrade
