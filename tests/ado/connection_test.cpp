#include "ado/connection.hpp"

#include "core/text/text_printf.hpp"

#include "test_database.hpp"

#include <thread>

namespace ado {

class ConnectionTest : public EngineTest {
protected:
    // What the call throws, or the empty text.
    template <typename Call>
    std::string error_of(Call call)
    {
        try {
            call();
        } catch (const Error& error) {
            return core::text_printf("%08X", static_cast<unsigned>(error.code));
        }
        return {};
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, ConnectionTest, all_and_pretended_engines);

TEST_P(ConnectionTest, ErrorsHaveTheSameCodesOnEveryEngine)
{
    execute("create table t (ide integer primary key, cod varchar(20) not null)");
    execute("insert into t values (1, 'A')");
    const std::pair<const char*, const char*> cases[] = {
        {"select from where", "80040E14"},
        {"select missing from t", "80040E14"},
        {"select * from missing", "80040E37"},
        {"insert into t values (1, 'B')", "80040E2F"},
        {"insert into t values (2, null)", "80040E2F"},
        {"insert into t values (3, 'C'); delete from t", "80040E14"},
        {"insert into t values (?, 'C')", "80040E14"},
    };
    for (const auto& [sql, code] : cases)
        EXPECT_EQ(error_of([&] { execute(sql); }), code) << sql;
    EXPECT_EQ(error_of([&] { execute("delete from t", {1}); }), "80040E14");
    EXPECT_EQ(column("select ide from t"), "1");
    EXPECT_EQ(error_of([&] { connection.open(text); }), "800A0E79");
    connection.close();
    EXPECT_EQ(error_of([&] { execute("delete from t"); }), "800A0E78");
    EXPECT_EQ(error_of([&] { connection.commit(); }), "800A0E78");
}

TEST_P(ConnectionTest, ChangedRowsAreThoseThatWereFound)
{
    execute("create table t (n integer)");
    execute("insert into t values (1)");
    EXPECT_EQ(execute("update t set n=1"), 1);
    EXPECT_EQ(execute("update t set n=2 where n=5"), 0);
    EXPECT_EQ(execute("create table u (n integer)"), 0);
}

// An interrupt on SQLite and a deadlock on MariaDB end the whole transaction. What the program
// still does in it must not be stored alone.
TEST_P(ConnectionTest, ATransactionThatTheEngineUndidStoresNothing)
{
    execute("create table t (ide integer primary key, n integer)");
    execute("insert into t values (1, 0), (2, 0)");
    connection.begin();
    execute("update t set n=1 where ide=1");
    std::thread other;
    Connection rival;
    if (GetParam() != EngineType::mariadb) {
        other = std::thread([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds{100});
            connection.cancel();
        });
        EXPECT_THROW(execute("insert into t with recursive r(i) as (select 3 union all select i+1 from r) "
                             "select i, i from r"),
                     Error);
    } else {
        rival.open(text);
        rival.begin();
        rival.execute(
            "insert into t values (3, 0), (4, 0), (5, 0)"); // so that the smaller one has to give way
        rival.execute("update t set n=2 where ide=2");
        other = std::thread([&] { rival.execute("update t set n=2 where ide=1"); });
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
        EXPECT_THROW(execute("update t set n=1 where ide=2"), Error);
    }
    other.join();
    rival.close();
    EXPECT_THROW(execute("update t set n=1 where ide=2"), Error);
    EXPECT_THROW(connection.commit(), Error);
    EXPECT_EQ(column("select n from t"), "0 0");
    execute("update t set n=1");
    EXPECT_EQ(column("select n from t"), "1 1");
}

TEST_P(ConnectionTest, AStatementCanBeCancelledFromAnotherThread)
{
    std::thread other([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
        connection.cancel();
    });
    // Each engine counts to a number that it would need minutes for in its own way.
    EXPECT_THROW(execute(GetParam() == EngineType::mariadb
                             ? "select max(a.seq*b.seq) from seq_1_to_100000 a, seq_1_to_100000 b"
                             : "with recursive r(i) as (select 1 union all select i+1 from r where i < 1e10) "
                               "select max(i) from r"),
                 Error);
    other.join();
    EXPECT_EQ(column("select 1"), "1");
}

TEST_P(ConnectionTest, WhoReceivesItsRowsCannotUseIt)
{
    RowBuffer rows;
    int refusals = 0;
    connection.run("select 1", {}, rows, [&](const RowBuffer&) {
        refusals += !error_of([&] { execute("create table t (n integer)"); }).empty();
    });
    EXPECT_GT(refusals, 0);
    EXPECT_EQ(column("select 1"), "1");
}

TEST_P(ConnectionTest, WhoReceivesItsRowsCanUndoTheTransaction)
{
    execute("create table t (n integer)");
    connection.begin();
    execute("insert into t values (1)");
    RowBuffer rows;
    connection.run("select n from t", {}, rows, [&](const RowBuffer&) { connection.rollback(); });
    connection.begin();
    execute("insert into t values (2)");
    connection.commit();
    EXPECT_EQ(column("select n from t"), "2");
}

// A window that stays open overnight has no time limit.
TEST(MariadbConnection, WaitsLongerThanTheServerWould)
{
    const std::string text = MariadbServer::new_database("patient");
    Connection administrator, window;
    administrator.open(text);
    administrator.execute("set global wait_timeout=1");
    window.open(text);
    administrator.execute("set global wait_timeout=default");
    std::this_thread::sleep_for(std::chrono::milliseconds{1500});
    EXPECT_NO_THROW(window.execute("create table t (n integer)"));
}

} // namespace ado
