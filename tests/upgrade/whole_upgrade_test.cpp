#include "ado/sql_tokens.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/failing_driver.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "database/sql/sql_dialect.hpp"
#include "database/sql/sql_rewriting.hpp"
#include "upgrade/upgrade_test.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <future>
#include <thread>

namespace upgrade {
namespace {

using namespace std::chrono_literals;

// Folders were type 0 then, and mail type 1. Nothing belonged to a company.
constexpr std::string_view first_version[] = {
    "create table ver (ide integer, ver varchar(8))",
    "insert into ver values (1,'20000000')",
    "create table cab (ide integer, cod varchar(32), dat text)",
    "insert into cab values (1,'dirfis_tex',hex(zeroblob(600)))",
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
    "create table obr (ide integer, entide integer, coegen float, coeben float, coebaj float,"
    " coe1 float, coe2 float, coe3 float, coe4 float)",
    "insert into obr values (6,4,13,0,0,0,0,0,0)",
    "create table obrcer (ide integer, obride integer, entide integer, fas integer, fec integer, cerobr "
    "float)",
    "insert into obrcer values (1,6,4,1,20000131,100),(2,6,4,2,20000229,250)",
    "insert into con values (8,43,'E1','Eva',0),(9,43,'E2','Luis',0),(10,73,'CAT','Precios',0)",
    "insert into dir (ide,tip,via,per) values (2,1,'Puerto 2','Mar')",
    "insert into rcd (ide,con,dir) values (2,4,2)",
    "create table emp (ide integer, cla integer default 0, traedi varchar(20), nummat integer)",
    "insert into emp values (8,1,'Sede',1),(9,2,'',2)",
    "create table emphis (ide integer, nundia integer)",
    "insert into emphis values (1,1)",
    "create table prvblo (ide integer)",
    "insert into prvblo values (3)",
    "create table apu (ide integer, cla integer)",
    "insert into apu values (1,2),(2,3)",
    "create table cob (ide integer, bandig varchar(2), bancue varchar(10))",
    "insert into cob values (1,'06','2110352612')",
    "create table mov (ide integer, tip integer, oriide integer, deside integer)",
    "insert into mov values (1,3,1,2)",
    "create table obrparpar (ide integer, obride integer, cod varchar(24))",
    "insert into obrparpar values (1,6,'1'),(2,6,'1.1')",
    "create table obrfas (ide integer, obride integer, fecini integer)",
    "insert into obrfas values (5,6,20000201),(6,6,20000101)",
    "create table alqcon (ide integer, codcli varchar(24))",
    "insert into alqcon values (1,'C1')",
    "create table contbai (ide integer, conide integer, fecope integer)",
    "insert into contbai values (1,4,20211117)",
    "create table congeacam (ide integer, est varchar(2))",
    "insert into congeacam values (1,'1')",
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

// But for the audit, and for the times at which they were written.
std::vector<std::string> all_rows(CompanyDatabase& company)
{
    std::vector<std::string> texts;
    for (const database::TableRecord& table : company.schema().tables) {
        ValueRows rows;
        if (table.name == "log")
            continue;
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
        static const Undisturbed once;
        return once;
    }

    std::string log;
    std::vector<std::string> rows;
    mutable std::set<std::string> statements; // as they were written

private:
    Undisturbed()
    {
        TemporaryFolder folder;
        const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
        EXPECT_EQ(create_first_version(connection), 0);
        EXPECT_EQ(connect_database(connection), 0);
        core::set_trace_output([this](std::string_view text) { log += text; });
        EXPECT_EQ(upgrade::Upgrade(*this, "20000000").run_steps(upgrade_steps()), 0)
            << core::last_error().message;
        core::set_trace_output({});
        rows = all_rows(*this);
        close();
    }

    Statement in_engine_sql(Statement statement) const override
    {
        statements.insert(statement.text);
        return CompanyDatabase::in_engine_sql(std::move(statement));
    }
};

// The first word of a statement that an engine does not know in that form.
std::string foreign_word(const std::string& statement, database::EngineType engine)
{
    using namespace database;
    const Statement sent =
        translate_sql_if_needed(rewrite_sql_dialect(statement, engine), dialect_of_engine(engine));
    const bool is_oracle = engine == EngineType::oracle;
    const std::string_view lacking = is_oracle ? "limit,ifnull,isnull,mid,len,substring,top,left"
                                               : "limit,ifnull,mid,length,substr,mod,nvl";
    ado::SqlTokens tokens{sent.text};
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        bool is_call = tokens.is_kind(i + 1, ado::SqlToken::Kind::open);
        if ((is_call || tokens.is_kind(i + 1, ado::SqlToken::Kind::number)) &&
            core::text_list_contains(lacking, tokens.text(i)))
            return std::string{tokens.text(i)};
        if (is_oracle && is_call && tokens.is_word(i, "concat")) {
            std::size_t end = tokens[i + 1].link;
            if (tokens.find_symbol({tokens.find_symbol({i + 2, end}, ',') + 1, end}, ',') != end)
                return "concat";
        }
    }
    return {};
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
    EXPECT_EQ(trace.find("SQL>"), trace.npos) << trace;
}

TEST_F(WholeUpgrade, GoesOnAfterEveryFailureToTheSameRows)
{
    auto undisturbed = std::async(std::launch::async, Undisturbed::upgrade);
    TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    ASSERT_EQ(create_first_version(connection), 0);
    dictionary::set_database_upgrade(upgrade_database);
    FailingDriver::insert(connection);

    CompanyDatabase company;
    std::string version;
    int failures = 0;
    for (int repeats = 0;; ++failures) {
        FailingDriver::fail_at(1 + failures * 137 % 401 + repeats * repeats * 10); // a long step ends at last
        const int result = company.open_company_database(connection);
        const bool has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        ASSERT_EQ(result, has_failed ? -1 : 0) << version << core::last_error().message;
        if (!has_failed)
            break;
        ASSERT_NE(core::last_error().message.find("made to fail"), std::string::npos)
            << core::last_error().message;
        ASSERT_EQ(company.connect_database(connection), 0);
        const std::string before = std::exchange(version, company.query_text("select ver from ver"));
        repeats = version == before ? repeats + 1 : 0;
    }
    EXPECT_GT(failures, 100);
    EXPECT_EQ(all_rows(company), undisturbed.get().rows);
}

TEST_F(WholeUpgrade, WarnsOfNothingWhenAllIsWell)
{
    for (const std::string& line : core::split_lines(Undisturbed::upgrade().log))
        EXPECT_TRUE(line.find("AVISO") == line.npos && line.find("ERROR") == line.npos) << line;
}

TEST_F(WholeUpgrade, SaysNothingThatSqlServerOrOracleLack)
{
    std::set<std::string> statements = Undisturbed::upgrade().statements;
    // What the database layer words for each engine by itself.
    std::erase_if(statements, [](const std::string& text) { return text.ends_with("]=? LIMIT 1"); });
    for (Steps steps : upgrade_steps())
        for (const UpgradeStep& step : steps)
            for (const Action& action : step.actions)
                if (action.word == Action::Word::run)
                    statements.emplace(action.text);
    for (const std::string& statement : statements)
        for (auto engine : {database::EngineType::sql_server, database::EngineType::oracle})
            EXPECT_EQ(foreign_word(statement, engine), "") << statement;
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
