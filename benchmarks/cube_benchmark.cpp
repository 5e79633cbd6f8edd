// Filling stands beside reading the same rows, and a large view beside a small one.

#include "ado/connection.hpp"
#include "ado/recordset.hpp"
#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "cube/cube_control.hpp"
#include "forms/form.hpp"
#include "window/headless_presenter.hpp"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <malloc.h>

namespace {

using namespace cube;

// Ten thousand cells, however many rows there are.
class Sales {
public:
    // Row 12345 gets zone 45, work 46 (246 modulo 200), year 2020, month 5 and amount 3086.25.
    // Zones and works make 50 x 200 = 10,000 pairs, all reached from 10,000 rows on. The year adds
    // no more, because 5 divides 50 and so the zone settles it.
    explicit Sales(std::int64_t rows)
    {
        // path_ is declared further down, but all members are initialized before this body runs.
        definition.connection = "Driver=SQLite3 ODBC Driver;Database=" + path_;
        definition.query = "select * from ventas";
        definition.vertical = {{"zona"}, {"obra"}};
        definition.horizontal = {{"ano"}};
        definition.outside = {{"mes"}};
        definition.facts = {{"importe"}};
        connection.open(definition.connection, ado::Connection::Missing::create);
        connection.execute("drop table if exists ventas");
        connection.execute(core::text_printf("create table ventas as with recursive n(i) as (select 0 union "
                                             "all select i + 1 from n limit %d) select "
                                             "'Zona ' || (i %% 50) zona, 'Obra ' || (i / 50 %% 200) obra, "
                                             "2020 + i %% 5 ano, i %% 10 mes, i / 4.0 importe from n",
                                             rows));
    }
    ~Sales() { std::filesystem::remove(path_); }

    Ccubo definition;
    ado::Connection connection;

private:
    static inline int made_ = 0; // idle connections stay with the file that a name had
    const std::string path_ =
        std::filesystem::temp_directory_path() / core::text_printf("cube_benchmark_%d.db", ++made_);
};

void read_rows(benchmark::State& state)
{
    Sales sales{state.range(0)};
    for (auto _ : state) {
        ado::Recordset rows;
        // Reads all five columns of every row, which is the base that fill is compared with.
        for (rows.open(sales.connection, sales.definition.query); !rows.eof(); rows.move_next())
            for (int field = 0; field < 5; ++field)
                benchmark::DoNotOptimize(rows.value(field));
    }
}

void fill(benchmark::State& state)
{
    Sales sales{state.range(0)};
    // Adds the blocks that malloc maps separately to those in its arenas, since large ones are not
    // in the first figure.
    auto in_use = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd); };
    for (auto _ : state) {
        // An optional lets the cube be destroyed inside the iteration; the drop in used memory is
        // then what the cube held.
        std::optional<CubeSite> site{std::in_place};
        if (fill_cube_from_query(*site, sales.definition) != 0)
            state.SkipWithError(core::last_error().message.c_str());
        const double with_it = in_use();
        site.reset();
        state.counters["kept_kB"] = (with_it - in_use()) / 1024;
    }
}

// With 50 rows, or opened to 10,000.
void show(benchmark::State& state, bool expanded, bool transposes)
{
    Sales sales{200'000};
    window::HeadlessPresenter presenter;
    // The state store, the controls and the presenter are set up before the form that uses them is
    // created.
    core::state_store().keep_in_memory();
    register_controls(forms::upper_rooms());
    window::this_desktop().set_presenter(&presenter);
    forms::Cven form;
    form.create({}, "O", "cube", "1 100:CUBO,,:::900,:::600");
    form.show();
    // 100 is the number given to the CUBO control in the form's text above.
    CvenCUBO& cube = *form.get_child_interface<CvenCUBO>(100);
    // Loading and expanding come before the loop, so neither is timed.
    if (cube.reload(sales.definition) != 0)
        state.SkipWithError(core::last_error().message.c_str());
    if (expanded)
        cube.site.expand_all();
    for (auto _ : state) {
        // Each transposition starts from the previous one, so the iterations alternate between the
        // two orientations. The other variants only mark the control for repainting, and
        // pump_paint() then does the work.
        transposes ? cube.site.transpose() : cube.invalidate();
        window::this_desktop().pump_paint();
    }
    // The presenter is a local, so the desktop must let go of it before this function returns, and
    // the form is closed while it is still set.
    form.close();
    window::this_desktop().set_presenter(nullptr);
}

BENCHMARK(read_rows)->Arg(200'000)->Unit(benchmark::kMillisecond);
// The 200,000 rows match read_rows; the 20,000 show how the time grows with the rows for the same
// number of cells.
BENCHMARK(fill)->Arg(20'000)->Arg(200'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(show, transpose_and_paint, true, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(show, paint_50_rows, false, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(show, paint_10000_rows, true, false)->Unit(benchmark::kMillisecond);

} // namespace
