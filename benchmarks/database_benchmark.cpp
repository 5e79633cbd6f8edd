/*
 * Compares a single-value query and a walk over a thousand rows, made through the database classes
 * and directly through SQLite. Both sides use one temporary file, created and filled on first use
 * and held open by two separate handles until exit. A last benchmark times a second connection to
 * that file while the first stays open.
 */
#include "database/cursor.hpp"
#include "database/database.hpp"

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <cstdlib>
#include <filesystem>

namespace database {

namespace {

// The same questions to one file, through this room and through the library alone.
struct TestFile {
    std::string path = (std::filesystem::temp_directory_path() / "database-XXXXXX").string();
    Database db;
    sqlite3* library = nullptr;

    TestFile()
    {
        // Like a service that has sent a reply or two: from then on freed memory stays at hand.
        benchmark::DoNotOptimize(std::string(1 << 20, ' '));
        // mkstemp both creates the file and returns an open descriptor. Only the name is wanted,
        // so the descriptor is closed at once.
        close(mkstemp(path.data()));
        db.connect_database("Driver=SQLite3 ODBC Driver;Database=" + path, Database::Missing::create);
        // The index comes before the rows, and row 500 becomes 500, 1, 'CLI500', its name and
        // 625.0. A statement that fails ends the program, since timings over a half-filled file
        // would mean nothing.
        for (const char* sql :
             {"create table con (ide integer, emp integer, cod varchar(24), res varchar(255), pre float)",
              "create unique index con_indide on con(ide)",
              "with recursive n(i) as (select 1 union all select i+1 from n where i<1000) "
              "insert into con select i, 1, 'CLI'||i, 'Construcciones y Reformas Peña '||i, i*1.25 from n"})
            if (db.execute_sql(sql) != 0)
                std::abort();
        // The bare handle is opened last, when the table is already there.
        sqlite3_open(path.c_str(), &library);
    }
    ~TestFile()
    {
        // Both connections are closed before the file under them is removed.
        sqlite3_close(library);
        db.close();
        std::filesystem::remove(path);
    }
};

TestFile& file()
{
    static TestFile opened;
    return opened;
}

constexpr const char* single = "select cod from con where ide=?";
constexpr const char* all = "select ide, emp, cod, res, pre from con";

void query_text_of_the_library(benchmark::State& state)
{
    sqlite3* library = file().library;
    for (auto _ : state) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(library, single, -1, &statement, nullptr);
        // SQLite counts parameters from 1, while the columns read below count from 0.
        sqlite3_bind_int(statement, 1, 500);
        sqlite3_step(statement);
        // The copy has to be made before the finalize, which ends the life of SQLite's text.
        benchmark::DoNotOptimize(
            std::string{reinterpret_cast<const char*>(sqlite3_column_text(statement, 0))});
        sqlite3_finalize(statement);
    }
}
BENCHMARK(query_text_of_the_library);

void query_text(benchmark::State& state)
{
    Database& db = file().db;
    for (auto _ : state)
        benchmark::DoNotOptimize(db.query_text({single, 500}));
}
BENCHMARK(query_text);

void thousand_rows_of_the_library(benchmark::State& state)
{
    sqlite3* library = file().library;
    for (auto _ : state) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(library, all, -1, &statement, nullptr);
        // Every field goes into one sum, so a single DoNotOptimize per iteration keeps all the
        // reads alive.
        std::size_t size = 0;
        while (sqlite3_step(statement) == SQLITE_ROW) {
            size += sqlite3_column_int(statement, 0) + sqlite3_column_int(statement, 1);
            size += std::string{reinterpret_cast<const char*>(sqlite3_column_text(statement, 2))}.size();
            size += std::string{reinterpret_cast<const char*>(sqlite3_column_text(statement, 3))}.size();
            // Adds 1 or 0, which is enough to make the double be read.
            size += sqlite3_column_double(statement, 4) > 0;
        }
        sqlite3_finalize(statement);
        benchmark::DoNotOptimize(size);
    }
}
BENCHMARK(thousand_rows_of_the_library);

void thousand_rows(benchmark::State& state)
{
    for (auto _ : state) {
        std::size_t size = 0;
        // A new cursor for each iteration, to match the prepare and finalize of the bare version.
        DbCursor cursor{file().db};
        cursor.open_cursor(all);
        for (; !cursor.at_end(); cursor.move_next()) {
            // Fields are looked up by name here and by position in the bare version, so the cost
            // of the lookup is part of the difference.
            size += cursor.value("ide").to_int() + cursor.value("emp").to_int();
            size += cursor.value("cod").text().size() + cursor.value("res").text().size();
            size += cursor.value("pre").to_double() > 0;
        }
        benchmark::DoNotOptimize(size);
    }
}
BENCHMARK(thousand_rows);

void open_kept_connection(benchmark::State& state)
{
    for (auto _ : state) {
        // The first connection, held by file(), stays open throughout, and the second is let go at
        // the end of each iteration.
        Database second;
        second.connect_database(file().db.connection_text());
    }
}
BENCHMARK(open_kept_connection);

} // namespace

} // namespace database
