#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "upgrade/upgrade_test.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace upgrade {
namespace {

using namespace std::chrono_literals;

// Folders were type 0 then, and mail type 1. Nothing belonged to a company.
constexpr std::string_view first_version[] = {
    "create table ver (ide integer, ver varchar(8))",
    "insert into ver values (1,'20000000')",
    "create table cab (ide integer, cod varchar(32), dat text)",
    "create table con (ide integer, tip integer, cod varchar(24), res varchar(64), fec integer)",
    "insert into con values (1,0,'.','',0),(2,1,'mail','',0),(3,21,'PGC','',0),(4,4,'C1','Cliente',0),"
    "(5,7,'A1','Ana',0),(6,42,'W1','Obra',0),(7,41,'V1','Visita',0)",
    "create table car (ide integer, cla integer, tex text)",
    "create table cen (ide integer)",
    "insert into cen values (3)",
    "create table cli (ide integer)",
    "insert into cli values (4)",
    "insert into dir (ide,tip,via) values (1,0,'Mayor 1')",
    "insert into rcd (ide,con,dir) values (1,4,1)",
    "create table age (ide integer)",
    "insert into age values (5)",
    "create table act (ide integer, ageide integer)",
    "insert into act values (7,5)",
    "create table tar (ide integer, can float)",
    "insert into tar values (1,1.5)",
    "create table obr (ide integer, entide integer, coeact float, coegen float, coeben float, coebaj float,"
    " coe1 float, coe2 float, coe3 float, coe4 float)",
    "insert into obr values (6,4,0,13,0,0,0,0,0,0)",
    "create table obrcer (ide integer, obride integer, entide integer, fas integer, fec integer, cerobr "
    "float)",
    "insert into obrcer values (1,6,4,1,20000131,100),(2,6,4,2,20000229,250)",
};

std::set<std::string> tables_that_steps_make()
{
    std::set<std::string> names;
    for (Steps steps : upgrade_steps())
        for (const UpgradeStep& step : steps)
            for (const Action& action : step.actions)
                if (action.word == Action::Word::sync)
                    names.emplace(action.table);
                else if (action.word == Action::Word::check)
                    for (const std::string& name : core::split_at(action.text, ','))
                        names.insert(core::str_trim(name));
    return names;
}

// What no step makes has always been as it is today.
int create_first_version(const std::string& connection)
{
    CompanyDatabase old;
    database::TransactionScope scope{old};
    if (old.connect_database(connection, CompanyDatabase::Missing::create) != 0 ||
        scope.begin_transaction() != 0)
        return -1;
    std::set<std::string> later = tables_that_steps_make();
    later.insert("ver");
    for (const database::TableRecord& table : old.schema().tables)
        if (!later.contains(std::string{table.name}) &&
            database::create_table(old, table, database::WithIndexes::yes) != 0)
            return -1;
    for (std::string_view statement : first_version)
        if (old.execute_sql(statement) != 0)
            return -1;
    return scope.commit_transaction();
}

int open_database(const std::string& connection)
{
    return CompanyDatabase{}.open_company_database(connection);
}

int open_until_power_fails(const std::string& connection, std::string_view version)
{
    std::thread{[=] {
        CompanyDatabase watched;
        watched.connect_database(connection);
        while (watched.query_text("select ver from ver") < version)
            std::this_thread::sleep_for(10ms);
        raise(SIGKILL);
    }}.detach();
    return open_database(connection);
}

// It must not connect in the same words as this one has: it would share that connection.
pid_t in_another_process(const std::function<int()>& work)
{
    pid_t process = fork();
    if (process == 0) {
        alarm(900);
        _exit(work() == 0 ? 0 : 1);
    }
    return process;
}

int status_of(pid_t process)
{
    int status = -1;
    waitpid(process, &status, 0);
    return status;
}

struct WholeUpgrade : testing::Test {
    ~WholeUpgrade() override
    {
        dictionary::set_database_upgrade({});
        core::set_trace_output({});
    }
};

// Two processes open a database of the first version at once, and the power fails half way. Then two
// requests of one process do.
TEST_F(WholeUpgrade, DoesEverythingOnceWhateverHappens)
{
    TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    ASSERT_EQ(status_of(in_another_process([&] { return create_first_version(connection); })), 0);
    dictionary::set_database_upgrade(upgrade_database);

    auto interrupted = [&] { return open_until_power_fails(connection, "2006"); };
    for (pid_t process : {in_another_process(interrupted), in_another_process(interrupted)})
        EXPECT_EQ(status_of(process), SIGKILL);
    auto request = [&] { EXPECT_EQ(open_database(connection), 0) << core::last_error().message; };
    {
        std::jthread one{request}, other{request};
    }

    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(connection), 0);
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
    };
    for (auto [query, answer] : facts)
        EXPECT_EQ(company.query_text(query), answer) << query;

    // No table, column or index of today is missing.
    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(database::check_database(company), 0);
    EXPECT_EQ(trace.find("SQL>"), trace.npos) << trace;
}

TEST_F(WholeUpgrade, ProcessesTakeTurnsAtAServer)
{
    const std::string connection = MariadbServer::new_database("older");
    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(connection), 0);
    for (std::string_view statement :
         {"create table cab (emp integer, cod text, dat text)",
          "create table ver (ver text, upgrades integer)", "insert into ver values ('20230501',0)"})
        ASSERT_EQ(company.execute_sql(statement), 0);
    dictionary::set_database_upgrade([](CompanyDatabase& old, std::string_view) {
        std::this_thread::sleep_for(500ms);
        return old.execute_sql({"update ver set ver=?,upgrades=upgrades+1", dictionary::program_db_version});
    });
    pid_t other = in_another_process([&] {
        std::this_thread::sleep_for(100ms);
        return open_database(connection + "Option=0;");
    });
    EXPECT_EQ(company.open_company_database(connection), 0) << core::last_error().message;
    EXPECT_EQ(status_of(other), 0);
    EXPECT_EQ(company.query_int("select upgrades from ver"), 1);
}

} // namespace
} // namespace upgrade
