/*
 * Times what a request needs from the company database: building the object, opening it on an
 * existing file, and creating a record. The file is made on first use in a temporary folder,
 * shared by the benchmarks that open it, and removed at exit.
 */
#include "dictionary/company_database.hpp"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace dictionary {

namespace {

struct CompanyFile {
    std::string folder = (std::filesystem::temp_directory_path() / "dictionary-XXXXXX").string();
    // Must stay below folder, as members are initialized in order. mkdtemp also changes folder
    // itself to the real name, which the destructor then removes.
    std::string connection_text =
        "Driver=SQLite3 ODBC Driver;Database=" + std::string{mkdtemp(folder.data())} + "/company.db";

    CompanyFile()
    {
        CompanyDatabase database;
        if (database.connect_database(connection_text, CompanyDatabase::Missing::create) != 0 ||
            !database.create_company_database())
            std::abort();
    }
    ~CompanyFile() { std::filesystem::remove_all(folder); }
};

const std::string& company()
{
    static CompanyFile file;
    return file.connection_text;
}

// Both happen on every request.
void build_company_database(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(CompanyDatabase{});
}
BENCHMARK(build_company_database);

void open_company_database(benchmark::State& state)
{
    // Stays open during the loop, so the openings that are timed are never the first one to the
    // file.
    CompanyDatabase kept;
    if (!kept.open_company_database(company()))
        return state.SkipWithError("the database does not open");
    for (auto _ : state) {
        CompanyDatabase database;
        if (!database.open_company_database(company()))
            state.SkipWithError("the database does not open");
    }
}
BENCHMARK(open_company_database);

void create_record(benchmark::State& state)
{
    CompanyDatabase database;
    if (!database.open_company_database(company()))
        return state.SkipWithError("the database does not open");
    // Each iteration leaves one more row in the log table, so the table grows during the run.
    for (auto _ : state)
        if (!database.table("log").create_record({{"cod", "x"}, {"res", "y"}}))
            state.SkipWithError("no record");
}
BENCHMARK(create_record);

} // namespace

} // namespace dictionary
