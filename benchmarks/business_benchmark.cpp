/*
 * Times how long a stock recalculation takes after the price of the oldest purchase changes, when
 * many transfers follow it. A temporary company database is filled with two purchases and a chain
 * of transfers, and is removed when the benchmark ends. Each iteration first updates the price by
 * SQL and then recalculates, so both are in the measured time.
 */
#include "business/stock/stock_valuation.hpp"
#include "core/text/text_printf.hpp"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace business {

namespace {

// Goods that travel to and fro between two warehouses, each with a purchase of its own.
struct Travels {
    std::string folder = (std::filesystem::temp_directory_path() / "business-XXXXXX").string();
    CompanyDatabase company;

    explicit Travels(int transfers)
    {
        const std::string file = std::string{mkdtemp(folder.data())} + "/company.db";
        if (company.connect_database("Driver=SQLite3 ODBC Driver;Database=" + file,
                                     CompanyDatabase::Missing::create) != 0 ||
            !company.create_company_database())
            std::abort();
        // The recursion runs i from 2 to transfers + 1, and each i makes two movements: 2i-1 takes
        // 4 out and 2i brings 4 in. For i=2 these are ide 3, out of warehouse 1, and ide 4, into
        // warehouse 2; for i=3 the direction turns round. The date grows with i, which keeps the
        // transfers in order after the purchases. The doubled %% are single signs once formatted.
        for (const std::string& sql :
             {std::string{"insert into mov (ide,docide,linide,tip,proide,almide,fechor,canent,pre) values "
                          "(1,1,1,1,1,1,20240101,10,5),(2,1,2,1,1,2,20240101,10,9)"},
              core::text_printf("with recursive n(i) as (select 2 union all select i+1 from n where i<%d) "
                                "insert into mov (ide,docide,linide,tip,proide,almide,fechor,canent,cansal) "
                                "select 2*i-1,i,i,2,1,1+i%%2,20240102+i*1e-6,0,4 from n union all "
                                "select 2*i,i,i,1,1,2-i%%2,20240102+i*1e-6,4,0 from n",
                                transfers + 1)})
            if (company.execute_sql(sql) != 0)
                std::abort();
    }
    ~Travels()
    {
        company.close();
        std::filesystem::remove_all(folder);
    }
};

void correct_a_price_before_transfers(benchmark::State& state)
{
    Travels travels{static_cast<int>(state.range(0))};
    double price = 5;
    // The price rises in every iteration, so the update always writes a new value.
    for (auto _ : state)
        if (travels.company.execute_sql({"update mov set pre=? where ide=1", ++price}) != 0 ||
            !recalculate_from(travels.company, 1, {{1, 0}}))
            state.SkipWithError("not recalculated");
    // Counts transfers as items, so that the rates for 100, 1000 and 10000 can be compared
    // directly.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(correct_a_price_before_transfers)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace business
