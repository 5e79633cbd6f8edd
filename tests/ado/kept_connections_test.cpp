#include "ado/connection_pool.hpp"
#include "ado/recordset.hpp"
#include "ado/sqlite_driver.hpp"

#include "shell.hpp"
#include "test_database.hpp"

#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <thread>

namespace ado {

namespace fs = std::filesystem;

class KeptConnections : public testing::Test {
protected:
    KeptConnections()
    {
        Connection connection;
        connection.open(text, Connection::Missing::create);
        connection.execute("create table t (n integer)");
    }

    int execute(std::string_view sql)
    {
        Connection connection;
        connection.open(text);
        return connection.execute(sql);
    }

    int count(const std::string& path)
    {
        Connection connection;
        connection.open(sqlite_text(path));
        Recordset rows;
        rows.open(connection, "select count(*) from t");
        return rows.value(0).to_int();
    }

    TemporaryFolder folder;
    std::string file = folder / "company.db";
    std::string text = sqlite_text(file);
};

TEST_F(KeptConnections, AFileThatPeopleCopyIsComplete)
{
    execute("insert into t values (1)");
    fs::copy_file(file, folder / "copy.db");
    EXPECT_EQ(count(folder / "copy.db"), 1);

    Connection reader; // the last one to come back
    reader.open(text);
    execute("insert into t values (2)");
    reader.close();
    fs::copy_file(file, folder / "later.db");
    EXPECT_EQ(count(folder / "later.db"), 2);
}

// A backup is put back under the running process: written over the file, or moved into its place.
TEST_F(KeptConnections, ARestoredFileIsNoticed)
{
    std::string backup = folder / "backup.db";
    auto copy_over = [&] { fs::copy_file(backup, file, fs::copy_options::overwrite_existing); };
    auto move_there = [&] { fs::rename(backup, file); };
    for (const auto& restore : std::vector<std::function<void()>>{copy_over, move_there}) {
        execute("insert into t values (1)");
        fs::copy_file(file, backup, fs::copy_options::overwrite_existing);
        int rows = count(file);
        execute("insert into t values (2)");
        EXPECT_EQ(count(file), rows + 1);
        restore();
        EXPECT_EQ(count(file), rows);
        execute("insert into t values (3)");
        EXPECT_EQ(count(file), rows + 1);
    }
}

// The log of the old file still lies there, and its last changes are in it alone.
TEST_F(KeptConnections, AFileMovedInPlaceOfABusyOneIsNotMixedWithIt)
{
    execute("insert into t values (1)");
    fs::copy_file(file, folder / "backup.db");
    Connection busy, idle;
    busy.open(text);
    idle.open(text);
    busy.execute("insert into t values (2)");
    idle.close();
    fs::rename(file, folder / "old.db");
    fs::rename(folder / "backup.db", file);
    EXPECT_EQ(count(file), 1);
    execute("insert into t values (3)");
    busy.execute("insert into t values (4)");
    busy.close();
    EXPECT_EQ(count(file), 2);
    EXPECT_EQ(count(folder / "old.db"), 3);
}

// Also when nobody asks for the database again, and without waiting for others that read the old file.
TEST_F(KeptConnections, NorWithOneThatCloses)
{
    execute("insert into t values (1)");
    fs::copy_file(file, folder / "backup.db");
    auto reader = std::make_unique<SqliteDriver>(file, Connection::Missing::refuse);
    auto writer = std::make_unique<SqliteDriver>(file, Connection::Missing::refuse);
    RowBuffer rows;
    reader->run("begin", {}, rows);
    reader->run("select count(*) from t", {}, rows);
    writer->run("insert into t values (2)", {}, rows);
    fs::rename(file, folder / "old.db");
    fs::rename(folder / "backup.db", file);
    const auto start = std::chrono::steady_clock::now();
    writer.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds{5});
    EXPECT_EQ(count(file), 1);
    reader->run("commit", {}, rows);
    reader.reset();
    EXPECT_EQ(count(folder / "old.db"), 2);
}

TEST_F(KeptConnections, NorWithOneThatNobodyHasClosedAndThatComesBack)
{
    execute("insert into t values (1)");
    fs::copy_file(file, folder / "backup.db");
    Connection busy;
    busy.open(text);
    busy.execute("insert into t values (2)");
    fs::rename(file, folder / "old.db");
    fs::rename(folder / "backup.db", file);
    EXPECT_EQ(count(file), 1);
    execute("insert into t values (3)");
    busy.execute("insert into t values (4)");
    EXPECT_EQ(count(file), 2);

    fs::rename(folder / "old.db", file);
    std::future<int> rows = std::async([&] { return count(file); });
    EXPECT_EQ(rows.wait_for(std::chrono::milliseconds{300}), std::future_status::timeout); // the log is apart
    busy.close();
    EXPECT_EQ(rows.get(), 3);
}

TEST_F(KeptConnections, AMovedFileIsWholeThoughAnotherProcessReadsIt)
{
    fs::copy_file(file, folder / "backup.db");
    const std::string is_reading = folder / "reading";
    std::jthread reader{[&] {
        shell("sqlite3 " + file + " begin 'select * from t' '.shell touch " + is_reading +
              "; sleep 1' commit");
    }};
    while (!fs::exists(is_reading))
        std::this_thread::sleep_for(std::chrono::milliseconds{10});
    auto writer = std::make_unique<SqliteDriver>(file, Connection::Missing::refuse);
    RowBuffer rows;
    writer->run("insert into t values (1)", {}, rows);
    fs::rename(file, folder / "old.db");
    fs::rename(folder / "backup.db", file);
    writer.reset();
    EXPECT_EQ(count(file), 0);
    EXPECT_EQ(count(folder / "old.db"), 1);
}

// It is empty until all is written.
TEST_F(KeptConnections, ABackupThatIsWrittenInPlaceIsLeftAlone)
{
    execute("vacuum into '" + folder / "backup.db" + "'");
    fs::remove(file);
    folder.write("company.db", "");
    const std::string busy = text + ";Time Limit=9";
    EXPECT_THROW(Connection().open(busy), Error);
    Connection backup;
    backup.open(sqlite_text(folder / "backup.db"));
    backup.execute("vacuum into '" + file + "'");
    EXPECT_NO_THROW(Connection().open(busy));
    EXPECT_EQ(count(file), 0);
}

TEST_F(KeptConnections, WhoHasNoLogYetTakesNoneOfAnotherFile)
{
    execute("vacuum into '" + folder / "backup.db" + "'");
    fs::copy_file(folder / "backup.db", folder / "next.db");
    fs::rename(folder / "backup.db", file);
    SqliteDriver late{file, Connection::Missing::refuse};
    fs::rename(folder / "next.db", file);
    EXPECT_THROW(late.keep_log(), Error);
}

TEST_F(KeptConnections, WhatAnotherProcessWritesToARestoredFileStays)
{
    execute("insert into t values (1)");
    fs::copy_file(file, folder / "backup.db");
    fs::rename(folder / "backup.db", file);
    std::FILE* other = popen(("sqlite3 " + file + " >" + folder / "written").c_str(), "w");
    std::fputs("insert into t values (2);\nselect 'done';\n", other);
    std::fflush(other);
    while (!fs::exists(folder / "written") || fs::file_size(folder / "written") == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds{5});
    execute("insert into t values (3)");
    std::fputs("insert into t values (4);\n", other);
    EXPECT_EQ(pclose(other), 0);
    EXPECT_EQ(count(file), 4);
}

TEST_F(KeptConnections, WhoReadsARestoredFileDelaysItsLogOnly)
{
    execute("vacuum into '" + folder / "backup.db" + "'");
    fs::rename(folder / "backup.db", file);
    SqliteDriver reader{file, Connection::Missing::refuse};
    RowBuffer rows;
    reader.run("begin", {}, rows);
    reader.run("select count(*) from t", {}, rows);
    Connection writer;
    writer.open(text + ";Time Limit=9");
    EXPECT_FALSE(fs::exists(file + "-wal"));
    writer.execute("select count(*) from t");
    reader.run("commit", {}, rows);

    // While he waits for his turn to make it, he keeps out nobody who has it.
    SqliteFile::Turn turn = SqliteFile::turn_at(writer.property("Current Catalog"));
    auto writing = std::async(std::launch::async, [&] { writer.begin(); });
    EXPECT_NO_THROW({
        reader.run("begin exclusive", {}, rows);
        reader.run("rollback", {}, rows);
    });
    turn.unlock();
    writing.get();
    EXPECT_TRUE(fs::exists(file + "-wal"));
}

TEST_F(KeptConnections, AnUnfinishedTransactionIsNotHandedOn)
{
    {
        Connection connection;
        connection.open(text);
        connection.begin();
        connection.execute("insert into t values (1)");
    }
    EXPECT_EQ(count(file), 0);
    execute("insert into t values (1)"); // nobody holds a lock
    EXPECT_EQ(count(file), 1);
}

TEST_F(KeptConnections, ANewFileHasNoLogToAskFor)
{
    Connection connection;
    EXPECT_NO_THROW(
        connection.open(sqlite_text(folder / "new.db") + ";Time Limit=9", Connection::Missing::create));
}

TEST_F(KeptConnections, AMissingFileIsNotMade)
{
    fs::remove(file);
    EXPECT_THROW(execute("insert into t values (1)"), Error);
    EXPECT_FALSE(fs::exists(file));
    EXPECT_THROW(Connection().open(sqlite_text("")), Error);
    EXPECT_THROW(
        Connection().open(sqlite_text(folder.write("letter.txt", "Dear Sir or Madam, this is no database"))),
        Error);
}

// What others write meanwhile is for the next phase: it begins behind a write, and when the connection
// is opened again. A backup that was put in place comes without the log that this needs.
TEST_F(KeptConnections, ThoseWithATimeLimitReadInPhases)
{
    execute("vacuum into '" + folder / "backup.db" + "'");
    fs::rename(folder / "backup.db", file);
    Connection connection;
    auto rows = [&] {
        Recordset rows;
        rows.open(connection, "select count(*) from t");
        return rows.value(0).to_int();
    };
    auto open = [&] { connection.open(text + ";Time Limit=9"); };
    open();
    EXPECT_EQ(rows(), 0);
    execute("insert into t values (1)");
    EXPECT_EQ(rows(), 0);
    connection.execute("insert into t values (2)");
    EXPECT_EQ(rows(), 2);
    const std::string state = connection.property("Data State");
    execute("insert into t values (3)");
    EXPECT_EQ(connection.property("Data State"), state);
    connection.begin(); // another's change would be lost if this one went on in the past
    EXPECT_EQ(rows(), 3);
    connection.execute("insert into t values (4)");
    connection.rollback();
    EXPECT_EQ(rows(), 3);
    execute("insert into t values (5)");
    connection.close();
    open();
    EXPECT_EQ(rows(), 4);
    EXPECT_NE(connection.property("Data State"), state);
}

TEST(KeptConnectionsOfAServer, ADeadOneIsNotHandedOut)
{
    std::string server = MariadbServer::new_database("kept");
    auto connection_id = [](Connection& connection) {
        Recordset id;
        id.open(connection, "select connection_id()");
        return id.value(0).to_text();
    };
    Connection first, second;
    first.open(server);
    second.open(server);
    std::string id = connection_id(first);
    first.close();
    first.open(server);
    EXPECT_EQ(connection_id(first), id);
    first.close();
    second.execute("kill " + id);
    first.open(server);
    EXPECT_NE(connection_id(first), id);
}

// Until those that nobody asks for any more are closed by the clock.
TEST(KeptConnectionsOfAServer, ANewOneIsWaitedFor)
{
    std::string server = MariadbServer::new_database("full"), database = MariadbServer::new_database("other");
    Connection first, late;
    first.open(server);
    first.execute("set global max_connections = 10");
    {
        std::vector<Connection> others(9); // beside the one that made the databases; the server takes 11
        for (Connection& other : others)
            other.open(database);
    }
    EXPECT_NO_THROW(late.open(server));
    first.execute("set global max_connections = default");
}

TEST(KeptConnectionsOfAServer, ThoseThatItsUserMayHaveAreWaitedForToo)
{
    int attempts = 0;
    auto open = [&]() -> std::unique_ptr<Driver> {
        if (++attempts == 1)
            throw Error(ErrorCode::other, "MariaDB", "exceeded the 'max_user_connections' resource", 1226);
        return nullptr;
    };
    ConnectionPool::instance().give("limited", ConnectionPool::instance().take("limited", open));
    EXPECT_EQ(attempts, 2);
}

// Opens nothing, and is counted.
class CountedDriver : public Driver {
public:
    static inline int opened = 0, open = 0;
    CountedDriver() { ++opened, ++open; }
    ~CountedDriver() override { --open; }
    int run(std::string_view, std::span<const Cvar>, RowBuffer&, const RowReceiver&) override { return 0; }
    void begin() override {}
    void commit() override {}
    void rollback() override {}
    bool in_transaction() const override { return false; }
    void cancel() override {}
    std::string property(std::string_view) const override { return {}; }
    char quote() const override { return '"'; }
    bool is_alive() override { return true; }
};

TEST(KeptConnectionsToManyDatabases, StayOpenUpToABound)
{
    auto ask_each = [](int databases) {
        for (int i = 0; i < databases; ++i) {
            const std::string target = "database " + std::to_string(i);
            ConnectionPool& pool = ConnectionPool::instance();
            pool.give(target, pool.take(target, [] { return std::make_unique<CountedDriver>(); }));
        }
    };
    ask_each(100);
    ask_each(100);
    EXPECT_EQ(CountedDriver::opened, 100);
    ask_each(1000);
    EXPECT_LE(CountedDriver::open, 200);
}

#ifndef __SANITIZE_ADDRESS__ // the sanitizer keeps what is freed
long resident_bytes()
{
    long size = 0, resident = 0;
    std::ifstream{"/proc/self/statm"} >> size >> resident;
    return resident * ::sysconf(_SC_PAGESIZE);
}

TEST(KeptConnectionsToManyDatabases, GiveTheirMemoryBackWhenTheyAreClosed)
{
    constexpr long memory = 100'000'000, piece = 50'000;
    struct LargeDriver : CountedDriver {
        std::vector<std::string> pieces;
    };
    std::vector<std::string> between;
    auto open = [&] {
        auto driver = std::make_unique<LargeDriver>();
        for (long taken = 0; taken < memory / 100; taken += piece) {
            driver->pieces.emplace_back(piece, 'x');
            between.emplace_back(100, 'x');
        }
        return driver;
    };
    const long before = resident_bytes();
    std::vector<std::unique_ptr<Driver>> busy;
    for (int i = 0; i < 100; ++i)
        busy.push_back(ConnectionPool::instance().take("large", open));
    EXPECT_GT(resident_bytes() - before, memory / 2);
    for (std::unique_ptr<Driver>& driver : busy)
        ConnectionPool::instance().give("large", std::move(driver));
    for (int tries = 0; tries < 100 && resident_bytes() - before > memory / 2; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
    EXPECT_LT(resident_bytes() - before, memory / 2);
}
#endif

using KeptConnectionsThreads = KeptConnections;

TEST_F(KeptConnectionsThreads, SixWritersAndAReaderLoseNothing)
{
    constexpr int writers = 6, rounds = 50;
    std::atomic<int> working = writers;
    auto write = [&] {
        for (int round = 0; round < rounds; ++round) {
            Connection connection;
            connection.open(text);
            connection.begin();
            Recordset last;
            last.open(connection, "select max(n) from t");
            connection.execute("insert into t values (?)", std::vector<Cvar>{last.value(0).to_int() + 1});
            connection.commit();
        }
        --working;
    };
    std::vector<std::thread> threads;
    for (int writer = 0; writer < writers; ++writer)
        threads.emplace_back(write);
    for (int seen = 0; working > 0;) {
        int now = count(file);
        EXPECT_GE(now, seen);
        seen = now;
    }
    for (std::thread& thread : threads)
        thread.join();
    Connection connection;
    connection.open(text);
    Recordset rows;
    rows.open(connection, "select count(*), count(distinct n), max(n) from t");
    for (int column = 0; column < 3; ++column)
        EXPECT_EQ(rows.value(column), Cvar(writers * rounds));
}

TEST_F(KeptConnectionsThreads, NoMoreAreOpenedThanReadAtOnce)
{
    constexpr int readers = 4, rounds = 500;
    std::atomic<int> opened = 0;
    auto open = [&] {
        ++opened;
        return std::make_unique<SqliteDriver>(file, Connection::Missing::refuse);
    };
    auto read = [&] {
        for (int round = 0; round < rounds; ++round) {
            std::unique_ptr<Driver> driver = ConnectionPool::instance().take(file, open);
            RowBuffer rows;
            driver->run("select count(*) from t", {}, rows, {});
            ConnectionPool::instance().give(file, std::move(driver));
        }
    };
    {
        std::vector<std::jthread> threads;
        for (int reader = 0; reader < readers; ++reader)
            threads.emplace_back(read);
    }
    EXPECT_LE(opened, readers);
}

} // namespace ado
