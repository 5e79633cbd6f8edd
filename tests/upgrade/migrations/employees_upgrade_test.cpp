/*
 * Tests two changes to employees. In the first, the class of an employee decides which of the
 * tables emp, can and emx holds the row, and a merge brings all of them back into emp. In the
 * second, interviewers that were concepts become rows of auxent, and the interviews refer to those
 * instead. Both are run twice where a second run must change nothing.
 */
#include "upgrade/migrations/employees_upgrade.hpp"

#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct EmployeesUpgradeTest : UpgradeTest {
    EmployeesUpgradeTest()
        : UpgradeTest({"emp", "can", "emx", "emphis", "e_cnv", "auxest", "auxent", "empent", "empentseg"})
    {
    }

    void add_employees()
    {
        set_parameter("emp_empcomunes", "1", dictionary::ParameterCache::whole_database);
        run_sql("insert into con (ide,emp,tip,cod) values (10,0,43,'A'),(11,0,43,'B'),(12,1,43,'C'),"
                "(13,0,43,'D')");
        // Class 1 stays in emp, 2 goes to emx, and both 0 and null go to can. Concepts without a
        // company take the one in numemp: 10 moves from 0 to 2 and 11 to 3, while 12 keeps its 1
        // although numemp says 3.
        run_sql(
            "insert into emp (ide,cla,numemp,nomnom) values (10,1,2,'Ana'),(11,0,3,'Luis'),(12,2,3,'Eva'),"
            "(13,null,0,'Juan')");
        run_sql("insert into auxest (ide,cod) values (1,'E')");
    }

    static constexpr auto concepts = "select ide,tip,emp from con where ide>9 order by ide";
    // Adds the name of the table to each person, so that one result shows where everybody is.
    static constexpr auto people =
        "select 'emp',ide,nomnom from emp union all select 'can',ide,nomnom from can"
        " union all select 'emx',ide,nomnom from emx order by 2";

    Upgrade upgrade{company, "20061007"};
};

TEST_P(EmployeesUpgradeTest, ClassesOfEmployeesBecomeTablesAndComeBack)
{
    add_employees();
    // Nothing has been split yet, so this must leave the employees ready for the split.
    merge_candidates_into_employees(upgrade);
    for (int time = 0; time < 2; ++time) {
        split_employee_classes(upgrade);
        EXPECT_EQ(rows(concepts), "10 43 2|11 307 3|12 308 1|13 307 0") << trace;
        EXPECT_EQ(rows(people), "emp 10 Ana|can 11 Luis|emx 12 Eva|can 13 Juan");
    }
    // The split uses up this parameter, whose work is done once each concept has its company.
    EXPECT_EQ(rows("select dat from cab where cod='emp_empcomunes'"), "");

    // With a row in auxest the merge does nothing, and emp keeps its single employee. Once that
    // table is empty the merge goes ahead. Types return to 43, but the companies assigned by the
    // split remain.
    merge_candidates_into_employees(upgrade);
    EXPECT_EQ(rows("select count(*) from emp"), "1");
    run_sql("delete from auxest");
    merge_candidates_into_employees(upgrade);
    EXPECT_EQ(rows(concepts), "10 43 2|11 43 3|12 43 1|13 43 0") << trace;
    EXPECT_EQ(rows(people), "emp 10 Ana|emp 11 Luis|emp 12 Eva|emp 13 Juan");
}

TEST_P(EmployeesUpgradeTest, InterviewsNameInterviewers)
{
    std::string long_name(60, 'x');
    // Each concept is a different difficulty: 10 and 11 share a code across companies, so the
    // second becomes ABC0001; the code of 12 has 17 characters and does not fit; the name of 13
    // has 60 characters and is cut to 48.
    run_sql({"insert into con (ide,emp,tip,cod,res) values (10,1,43,'ABC','Ana'),(11,2,43,'ABC','O''Hara'),"
             "(12,1,43,'12345678901234567','too long'),(13,1,43,'D',?)",
             long_name});
    // 99 does not exist any more.
    run_sql(
        "insert into empent (ide,empide,empen1ide,empen2ide,empsupide) values (1,5,10,11,0),(2,5,10,12,99),"
        "(3,5,13,null,13)");
    run_sql("insert into empentseg (ide,empentide,empide) values (1,1,11)");
    for (int time = 0; time < 2; ++time) {
        migrate_interviewers(upgrade);
        EXPECT_EQ(rows("select cod,res from auxent order by cod"),
                  "ABC Ana|ABC0001 O'Hara|D " + long_name.substr(0, 48))
            << trace;
    }
    EXPECT_NE(trace.find("AVISO: con (ide=12): "), trace.npos) << trace;
    // The join shows only interviews whose interviewer was found. Those that named concept 12, the
    // missing 99, zero or null are therefore absent from the results.
    auto interviewers = [&](std::string_view column, std::string_view table) {
        return rows(core::text_printf("select t.ide,a.cod from %s t,auxent a where t.%s=a.ide order by t.ide",
                                      table, column));
    };
    EXPECT_EQ(interviewers("ent1ide", "empent"), "1 ABC|2 ABC|3 D");
    EXPECT_EQ(interviewers("ent2ide", "empent"), "1 ABC0001");
    EXPECT_EQ(interviewers("entsupide", "empent"), "3 D");
    EXPECT_EQ(interviewers("entide", "empentseg"), "1 ABC0001");
}

INSTANTIATE_TEST_SUITE_P(Engines, EmployeesUpgradeTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
