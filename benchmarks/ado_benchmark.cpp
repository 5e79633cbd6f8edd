// The cost of the layer over the bare SQLite library, with the same statements in one run.

#include "ado/recordset.hpp"

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <cstdlib>
#include <filesystem>

namespace {

using ado::Cvar;

constexpr const char* thousand_rows = "select ide, cod, res, imp from con order by ide";

// The file is built on the first call and shared by the benchmarks after it. As a function-local
// static it is removed at normal program exit.
const std::string& database_file()
{
    static const struct File {
        File()
        {
            // mkdtemp writes the final name over the six X's in place, so it needs a modifiable
            // string.
            std::string folder = (std::filesystem::temp_directory_path() / "adoXXXXXX").string();
            path = std::string{mkdtemp(folder.data())} + "/company.db";
            ado::Connection connection;
            connection.open("Driver=SQLite3 ODBC Driver;Database=" + path, ado::Connection::Missing::create);
            connection.execute(
                "create table con (ide integer, cod varchar(20), res varchar(64), imp double)");
            connection.execute("create unique index con_ide on con (ide)");
            // One transaction holds the thousand inserts. Outside it SQLite would commit every row
            // separately, which would make the setup far slower.
            connection.begin();
            // Row 500, for example, holds 500, "C500", the fixed name and 250.0.
            for (int ide = 1; ide <= 1000; ++ide)
                connection.execute(
                    "insert into con values (?, ?, ?, ?)",
                    std::vector<Cvar>{ide, "C" + std::to_string(ide), "A name of usual length", ide * 0.5});
            connection.commit();
        }
        // The parent of the file is the temporary folder itself, so anything SQLite leaves beside
        // the database goes too.
        ~File() { std::filesystem::remove_all(std::filesystem::path{path}.parent_path()); }
        std::string path;
    } file;
    return file.path;
}

std::string connection_text()
{
    return "Driver=SQLite3 ODBC Driver;Database=" + database_file();
}

void bare_thousand_rows(benchmark::State& state)
{
    sqlite3* database = nullptr;
    sqlite3_open(database_file().c_str(), &database);
    for (auto _ : state) {
        // The statement is prepared and finalized inside the timed loop, since the recordset below
        // is also opened anew in each iteration.
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(database, thousand_rows, -1, &statement, nullptr);
        while (sqlite3_step(statement) == SQLITE_ROW) {
            benchmark::DoNotOptimize(sqlite3_column_int(statement, 0));
            // The text belongs to SQLite and lasts only until the next step or the finalize, so it
            // is copied, as a real caller would have to.
            std::string code = reinterpret_cast<const char*>(sqlite3_column_text(statement, 1));
            std::string name = reinterpret_cast<const char*>(sqlite3_column_text(statement, 2));
            benchmark::DoNotOptimize(code);
            benchmark::DoNotOptimize(name);
            benchmark::DoNotOptimize(sqlite3_column_double(statement, 3));
        }
        sqlite3_finalize(statement);
    }
    sqlite3_close(database);
}
BENCHMARK(bare_thousand_rows);

void thousand_rows_of_a_recordset(benchmark::State& state)
{
    // The connection is opened before the loop, so the time is that of opening, walking and
    // destroying a recordset.
    ado::Connection connection;
    connection.open(connection_text());
    for (auto _ : state) {
        ado::Recordset rows;
        for (rows.open(connection, thousand_rows); !rows.eof(); rows.move_next())
            for (int field = 0; field < 4; ++field)
                benchmark::DoNotOptimize(rows.value(field));
    }
}
BENCHMARK(thousand_rows_of_a_recordset);

constexpr const char* one_text = "select res from con where ide=500";

void bare_single_query(benchmark::State& state)
{
    sqlite3* database = nullptr;
    sqlite3_open(database_file().c_str(), &database);
    for (auto _ : state) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(database, one_text, -1, &statement, nullptr);
        // One step is enough: the index on ide is unique, so the condition matches the single row
        // 500.
        sqlite3_step(statement);
        std::string name = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
        benchmark::DoNotOptimize(name);
        sqlite3_finalize(statement);
    }
    sqlite3_close(database);
}
BENCHMARK(bare_single_query);

void single_query_of_a_recordset(benchmark::State& state)
{
    ado::Connection connection;
    connection.open(connection_text());
    for (auto _ : state) {
        ado::Recordset row;
        row.open(connection, one_text);
        benchmark::DoNotOptimize(row.value(0));
    }
}
BENCHMARK(single_query_of_a_recordset);

void a_kept_connection(benchmark::State& state)
{
    // The connection is destroyed at the end of each iteration, so opening and letting go are
    // timed together, with the building of the connection text.
    for (auto _ : state) {
        ado::Connection connection;
        connection.open(connection_text());
    }
}
BENCHMARK(a_kept_connection);

} // namespace
