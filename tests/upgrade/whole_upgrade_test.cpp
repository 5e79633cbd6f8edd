/*
 * Takes whole databases from the first version to that of today through the real list of steps,
 * and checks that the outcome is the same after kills, failing calls, another engine or a rival
 * process. Most tests create an old database, register upgrade_database and let
 * open_company_database run it; connect_database is used to look at a database without upgrading
 * it. Undisturbed does one calm upgrade whose rows and log serve as the measure for the others.
 * The registered upgrade and the trace output are shared by the process, so the fixture resets
 * them after a test.
 */
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/failing_driver.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "upgrade/first_version.hpp"
#include "upgrade/upgrade_test.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <future>
#include <thread>

namespace upgrade {
namespace {

using namespace std::chrono_literals;

// The company lives only for this call, so the connection is given up before the caller goes on;
// what remains is the status and the upgraded database.
core::Status open_database(const std::string& connection)
{
    return CompanyDatabase{}.open_company_database(connection);
}

// A second connection watches the version while this thread upgrades. The watcher is detached
// because it ends with the process. If the opening finishes first, the process exits normally and
// the caller sees that it was not killed.
core::Status open_until_power_fails(const std::string& connection, std::string_view version)
{
    std::thread{[=] {
        CompanyDatabase watched;
        watched.connect_database(connection);
        // Versions are compared as text, which works because the year comes first: 20051231 sorts
        // before 2006, 20060101 after it.
        while (watched.query_text("select ver from ver") < version)
            std::this_thread::sleep_for(10ms);
        // SIGKILL cannot be caught, so no destructor or rollback runs, much as when the power
        // fails.
        raise(SIGKILL);
    }}.detach();
    return open_database(connection);
}

// It must not connect in the same words as this one has: it would share that connection.
pid_t in_another_process(const std::function<core::Status()>& work)
{
    pid_t process = fork();
    if (process == 0) {
        // A child that hangs is ended by the alarm after 900 seconds, so the parent does not wait
        // for ever.
        alarm(900);
        // Unlike a return or exit, this runs no destructors or exit handlers that the child has
        // copied from its parent, such as those of the temporary folder.
        _exit(work() ? 0 : 1);
    }
    return process;
}

// The raw status is returned: 0 after a clean exit, 256 after exit code 1, and the number of the
// signal after a kill, which can thus be compared with SIGKILL. It stays -1 if waiting fails.
int status_of(pid_t process)
{
    int status = -1;
    waitpid(process, &status, 0);
    return status;
}

// But for the audit, and for the times at which they were written.
std::vector<std::string> all_rows(CompanyDatabase& company)
{
    std::vector<std::string> texts;
    for (const database::TableRecord& table : company.schema().tables) {
        ValueRows rows;
        if (table.name == "log")
            continue;
        // The list starts with a comma because the table's name stands before it as a literal:
        // select 'con',[ide],[cod] from con. A row becomes con|1|A| and so tells where it comes
        // from.
        std::string columns;
        for (const database::FieldRecord& field : table.fields)
            if (field.type != database::FieldType::modification_time)
                columns += core::text_printf(",[%s]", field.name);
        EXPECT_EQ(company.query_values(
                      core::text_printf("select '%s'%s from %s", table.name, columns, table.name), rows),
                  0);
        for (const std::vector<Cvar>& row : rows) {
            texts.emplace_back();
            for (const Cvar& value : row)
                texts.back() += value.to_text() + "|";
        }
    }
    return texts;
}

// An upgrade from the first version that nothing disturbs.
class Undisturbed : CompanyDatabase {
public:
    static const Undisturbed& upgrade()
    {
        // Created at the first call and shared by the tests. If a second thread calls meanwhile,
        // it waits until the constructor is done.
        static const Undisturbed once;
        return once;
    }

    std::string log;
    std::vector<std::string> rows;

private:
    Undisturbed()
    {
        TemporaryFolder folder;
        const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
        EXPECT_EQ(create_first_version(connection), 0);
        // It only connects, and runs the steps itself below, so the result does not depend on
        // which upgrade is registered at that moment.
        EXPECT_EQ(connect_database(connection), 0);
        core::set_trace_output([this](std::string_view text) { log += text; });
        EXPECT_TRUE(upgrade::Upgrade(*this, "20000000").run_steps(upgrade_steps()))
            << core::last_error().message;
        core::set_trace_output({});
        rows = all_rows(*this);
        // This object outlives the constructor, but the folder does not: the file has to be closed
        // before the folder goes.
        close();
    }
};

struct WholeUpgrade : testing::Test {
    ~WholeUpgrade() override
    {
        dictionary::set_database_upgrade({});
        // The output may still refer to a local string of the test that has just ended.
        core::set_trace_output({});
    }
};

// By this name it runs first: a process that is forked later may inherit a lock that some thread held.
using WholeUpgradeDeathTest = WholeUpgrade;

// Two processes open a database of the first version at once, and the power fails half way. Then two
// requests of one process do.
TEST_F(WholeUpgradeDeathTest, DoesEverythingOnceWhateverHappens)
{
    TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    // Even the first version is made in a child, so that this process has not worked with the
    // database before it forks again.
    ASSERT_EQ(status_of(in_another_process([&] { return create_first_version(connection); })), 0);
    dictionary::set_database_upgrade(upgrade_database);

    auto interrupted = [&] { return open_until_power_fails(connection, "2006"); };
    // Both processes are started before the first is waited for. Each has its own watcher, so the
    // one that waits for its turn is killed as well once the version reaches 2006.
    for (pid_t process : {in_another_process(interrupted), in_another_process(interrupted)})
        EXPECT_EQ(status_of(process), SIGKILL);
    auto request = [&] { EXPECT_TRUE(open_database(connection)) << core::last_error().message; };
    {
        // Leaving the block joins both threads, so the facts are read after both requests are
        // done.
        std::jthread one{request}, other{request};
    }

    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(connection), 0);
    // Each query is compared by its first value as text. Counts and sums are among them because
    // work done twice would show there, as a 2 for the log entry.
    const std::pair<std::string_view, std::string_view> facts[] = {
        {"select ver from ver", dictionary::program_db_version},
        {"select count(*) from log where ope=25", "1"},
        {"select tip from con where cod='.'", "1"},
        {"select tip from con where cod='mail'", "37"},
        {"select cod from con,car where car.ide=con.ide and cla=1", "PGC"},
        {"select dir1 from cli", "Mayor 1"},
        {"select cod from con,act where ageide=con.ide and con.tip=43", "A1"},
        {"select can from tar", "90"},
        {"select coestr from obr", "$GG$|Gastos Generales|13||\r\n"},
        {"select sum(totbas) from cer", "250"},
        {"select length(datant) from cab where cod='dirfis_tex'", "1200"},
        {"select length(datbin) from cab where cod='dirfis_tex'", "1200"},
        {"select count(*) from db", "2"},
        {"select ban from cob", "06 2110352612"},
        {"select regnum from prvblo", "3"},
        {"select pereje from conbatuz", "2021"},
    };
    for (auto [query, answer] : facts)
        EXPECT_EQ(company.query_text(query), answer) << query;

    // No table, column or index of today is missing.
    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(database::check_database(company), 0);
    // A check that had to create something would also return 0, but would leave its statement in
    // the trace.
    EXPECT_EQ(trace.find("SQL>"), trace.npos) << trace;
}

TEST_F(WholeUpgrade, GoesOnAfterEveryFailureToTheSameRows)
{
    auto undisturbed = std::async(std::launch::async, Undisturbed::upgrade);
    TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    ASSERT_EQ(create_first_version(connection), 0);
    dictionary::set_database_upgrade(upgrade_database);
    // The failing driver is put in after the first version is made, so only the upgrade meets
    // failures.
    FailingDriver::insert(connection);

    CompanyDatabase company;
    std::string version;
    int failures = 0;
    for (int repeats = 0;; ++failures) {
        // The place of the failure jumps about: 1, 138, 275, then 11, since 3 * 137 is 411 and 411
        // % 401 is 10. Failing again at the same version adds 10, 40, 90 and so on, until a step
        // gets through.
        FailingDriver::fail_at(1 + failures * 137 % 401 + repeats * repeats * 10); // a long step ends at last
        const core::Status status = company.open_company_database(connection);
        const bool has_failed = FailingDriver::has_failed();
        // Switched off before the version is read below, which must not fail.
        FailingDriver::fail_at(-1);
        // This goes both ways: a failure that the upgrade swallowed is as wrong as an error that
        // nobody provoked.
        ASSERT_EQ(!status, has_failed) << version << core::last_error().message;
        if (!has_failed)
            break;
        ASSERT_NE(core::last_error().message.find("made to fail"), std::string::npos)
            << core::last_error().message;
        ASSERT_EQ(company.connect_database(connection), 0);
        // The new version is stored and the previous one returned. If they are equal, no step was
        // completed since the last failure.
        const std::string before = std::exchange(version, company.query_text("select ver from ver"));
        repeats = version == before ? repeats + 1 : 0;
    }
    // Guards against a run that passes because hardly anything was made to fail.
    EXPECT_GT(failures, 100);
    EXPECT_EQ(all_rows(company), undisturbed.get().rows);
}

TEST_F(WholeUpgrade, WarnsOfNothingWhenAllIsWell)
{
    for (const std::string& line : core::split_lines(Undisturbed::upgrade().log))
        EXPECT_TRUE(line.find("AVISO") == line.npos && line.find("ERROR") == line.npos) << line;
}

// On engines that cannot be run here. Under the sanitizer the regular expressions of what stands in for them
// take many minutes, for the steps that the other tests run there.
#ifndef __SANITIZE_ADDRESS__
struct PretendedUpgrade : WholeUpgrade, testing::WithParamInterface<database::EngineType> {};

INSTANTIATE_TEST_SUITE_P(Engines, PretendedUpgrade,
                         testing::Values(database::EngineType::sql_server, database::EngineType::oracle));

TEST_P(PretendedUpgrade, StoresTheSameRows)
{
    TemporaryFolder folder;
    const std::string connection = database::new_database(GetParam(), "company", folder);
    ASSERT_EQ(create_first_version(connection), 0) << core::last_error().message;
    dictionary::set_database_upgrade(upgrade_database);
    CompanyDatabase company;
    ASSERT_TRUE(company.open_company_database(connection)) << core::last_error().message;
    std::vector<std::string> rows = all_rows(company), expected = Undisturbed::upgrade().rows;
    // Codes and descriptions are in capitals there, and standard coefficients have codes without "$".
    if (GetParam() == database::EngineType::oracle)
        for (std::vector<std::string>* of_engine : {&rows, &expected})
            for (std::string& row : *of_engine) {
                // Both codes have four characters. The expected rows are changed in the same way,
                // so only real differences remain.
                if (std::size_t code = row.find("$GG$"); code != row.npos)
                    row.replace(code, 4, "CFGG");
                row = core::str_upper(row);
            }
    if (GetParam() == database::EngineType::oracle) { // where memos are bytes
        EXPECT_EQ(company.query_int("select count(*) from cab where typeof(datant)='text'"), 0);
    }
    // The engines may return rows in another order, and the capitals change the order too.
    std::ranges::sort(rows);
    std::ranges::sort(expected);
    // Runs to the end of the longer list and takes a missing row as empty, so that a surplus row
    // is shown with its text.
    for (std::size_t i = 0; i < std::max(rows.size(), expected.size()); ++i)
        EXPECT_EQ(i < rows.size() ? rows[i] : "", i < expected.size() ? expected[i] : "");

    // Nor do they lack a word of what a step does with rows that this company never had.
    for (Steps steps : upgrade_steps())
        for (const UpgradeStep& step : steps)
            for (const Action& action : step.actions)
                if (action.word == Action::Word::run && company.execute_sql(action.text) != 0) {
                    // Other errors are accepted, as the statements are run out of turn on a
                    // finished database. They change rows, so this comes after the comparison.
                    EXPECT_EQ(core::last_error().message.find("unknown here"), std::string::npos)
                        << action.text << core::last_error().message;
                }
}
#endif

// Lets two processes open one old database and counts the upgrades. The first starts at once and
// takes 500 ms; the second comes after 100 ms, finds it under way, and has to wait and then see
// that nothing is left to do. Without turns the count would be 2.
void take_turns(const std::string& connection, const std::string& same_in_other_words)
{
    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(connection), 0);
    for (std::string_view statement :
         {"create table cab (emp integer, cod text, dat text)",
          "create table ver (ver text, upgrades integer)", "insert into ver values ('20230501',0)"})
        ASSERT_EQ(company.execute_sql(statement), 0);
    // Registered before the fork, so that the child has it as well. It raises the count in the
    // same statement as the version.
    dictionary::set_database_upgrade([](CompanyDatabase& old, std::string_view) {
        std::this_thread::sleep_for(500ms);
        return old.execute_sql({"update ver set ver=?,upgrades=upgrades+1", dictionary::program_db_version});
    });
    pid_t other = in_another_process([&] {
        std::this_thread::sleep_for(100ms);
        return open_database(same_in_other_words);
    });
    EXPECT_TRUE(company.open_company_database(connection)) << core::last_error().message;
    EXPECT_EQ(status_of(other), 0);
    EXPECT_EQ(company.query_int("select upgrades from ver"), 1);
}

TEST_F(WholeUpgrade, ProcessesTakeTurnsAtAServer)
{
    const std::string connection = MariadbServer::new_database("older");
    // The added option changes the wording of the connection, not the database that it leads to.
    take_turns(connection, connection + "Option=0;");
    TemporaryFolder folder;
    const std::string oracle = database::new_database(database::EngineType::oracle, "oracle", folder);
    take_turns(oracle, oracle);
}

} // namespace
} // namespace upgrade
