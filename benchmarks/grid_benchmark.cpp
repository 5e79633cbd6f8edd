// Each measure stands beside what it is held against: a hundred rows, a tenth of the rows, or the bare work.

#include "core/settings/state.hpp"
#include "forms/form.hpp"
#include "grid/controls.hpp"
#include "grid/exports/texts.hpp"
#include "grid/exports/workbook.hpp"
#include "grid/list/grid_cells.hpp"
#include "grid/sheet/sheet_cells.hpp"
#include "platform/folder.hpp"
#include "window/headless_presenter.hpp"

#include <benchmark/benchmark.h>

#include <algorithm>

namespace {

using namespace grid;

constexpr Position numbers{0}, texts{1};

constexpr std::string_view grid_layout = "1 100:VCAMO4L1,,:::600,:::480\n100 Importe,1 Resumen,2";
constexpr std::string_view sheet_layout = "1 100:X,,:::600,:::480\n100 Importe,25 Resumen,50";

// Works its cells out, so that it costs the same with any number of rows.
class Stock : public forms::Cven {
public:
    explicit Stock(benchmark::State& state, std::string_view layout = grid_layout)
        : state_(state)
    {
        core::state_store().keep_in_memory();
        register_controls(forms::upper_rooms());
        this_desktop().set_presenter(&presenter_);
        create({}, "O", "stock", layout);
        show();
        find_by_id(100)->enable(true);
        fill();
        this_desktop().pump_paint();
        requests_ = 0;
    }
    ~Stock() override
    {
        state_.counters["cells"] = benchmark::Counter(requests_, benchmark::Counter::kAvgIterations);
        close();
        this_desktop().set_presenter(nullptr);
    }

    CvenVCAM& list() { return *get_child_interface<CvenVCAM>(100); }
    Csheet& sheet() { return *get_child_interface<Csheet>(100); }
    void fill() { set_list_count(100, static_cast<int>(state_.range(0)), 0); }
    void select_all()
    {
        list().owner().window().set_focus();
        this_desktop().press_key('A', {}, {.control = true});
        this_desktop().pump();
    }

    int handle_event(EventMessage& event) override
    {
        if (auto* request = event.record<forms::CellRequest>()) {
            ++requests_;
            int mixed = static_cast<int>(request->row * 2654435761u % 1'000'000);
            request->value =
                request->field == 101 ? core::Cvar{mixed / 100.0, 2} : "Artículo " + std::to_string(mixed);
            return handled;
        }
        return event.record<forms::CellReport>() ? handled : pass_on;
    }

private:
    benchmark::State& state_;
    window::HeadlessPresenter presenter_;
    double requests_ = 0;
};

void scroll_a_page(benchmark::State& state, std::string_view layout)
{
    Stock stock{state, layout};
    Window& rows = stock.get_child_interface<forms::ListInterface>(100)->owner().window();
    bool down = true;
    for (auto _ : state) {
        rows.send(message::vertical_scroll,
                  std::exchange(down, !down) ? forms::scroll::to_end : forms::scroll::to_start);
        this_desktop().pump_paint();
    }
}
BENCHMARK_CAPTURE(scroll_a_page, grid, grid_layout)->Arg(100)->Arg(1'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(scroll_a_page, sheet, sheet_layout)
    ->Arg(100)
    ->Arg(1'000'000)
    ->Unit(benchmark::kMillisecond);

void bare_pass(benchmark::State& state, Position position)
{
    Stock stock{state};
    GridCells cells{stock.list()};
    Column column = cells.column(position);
    for (auto _ : state) {
        for (ViewRow row; cells.has(row); ++row)
            benchmark::DoNotOptimize(cells.text(row, column));
    }
}

void bare_pass_and_stable_sort(benchmark::State& state, Position position)
{
    Stock stock{state};
    GridCells cells{stock.list()};
    Column column = cells.column(position);
    for (auto _ : state) {
        std::vector<std::pair<double, ViewRow>> amounts;
        std::vector<std::pair<std::string, ViewRow>> words;
        for (ViewRow row; cells.has(row); ++row) {
            core::Cvar value = cells.cell(row, column).value;
            std::string text = value.format();
            if (position == numbers)
                amounts.emplace_back(value.to_double(), row);
            else
                words.emplace_back(std::move(text), row);
        }
        std::ranges::stable_sort(amounts, {}, &decltype(amounts)::value_type::first);
        std::ranges::stable_sort(words, {}, &decltype(words)::value_type::first);
    }
}

void sort(benchmark::State& state, Position position)
{
    Stock stock{state};
    for (auto _ : state) {
        stock.fill();
        stock.list().header()->request_sort(position.value + 1);
    }
}

void reverse(benchmark::State& state, Position position)
{
    Stock stock{state};
    CvenH& header = *stock.list().header();
    header.request_sort(position.value + 1);
    for (auto _ : state)
        header.request_sort(-header.sort_column());
}

void filter(benchmark::State& state, Position position)
{
    Stock stock{state};
    for (auto _ : state) {
        stock.list().quick_filter(0, "", "");
        stock.list().quick_filter(position.value + 1, position == numbers ? "5.000" : "55",
                                  position == numbers ? ">" : "Contiene");
    }
}

void select_all(benchmark::State& state)
{
    Stock stock{state};
    for (auto _ : state) {
        stock.fill();
        stock.select_all();
        benchmark::DoNotOptimize(stock.list().selected_rows());
    }
}

void select_and_delete_sorted(benchmark::State& state)
{
    Stock stock{state};
    for (auto _ : state) {
        state.PauseTiming();
        stock.fill();
        stock.list().header()->request_sort(1);
        state.ResumeTiming();
        stock.select_all();
        if (stock.list().delete_rows() != 0 || stock.list().count() != 0)
            state.SkipWithError("rows were left");
    }
}

void export_lines(benchmark::State& state)
{
    Stock stock{state};
    GridCells cells{stock.list()};
    for (auto _ : state)
        benchmark::DoNotOptimize(separated_text(ExportTable{cells}, '\t', Captions::with));
}

void export_workbook(benchmark::State& state)
{
    Stock stock{state};
    GridCells cells{stock.list()};
    std::string folder = "/tmp/grid-benchmark-XXXXXX";
    mkdtemp(folder.data());
    for (auto _ : state) {
        if (write_workbook(ExportTable{cells}, folder + "/stock.xls") != 0)
            state.SkipWithError("no workbook was written");
    }
    platform::remove_tree(folder);
}

// From the first row to the last, with Shift.
void select_all_of_sheet(benchmark::State& state)
{
    Stock stock{state, sheet_layout};
    Csheet& sheet = stock.sheet();
    Point second_line = sheet.window().to_screen({50, 3 * sheet.row_height() / 2});
    for (auto _ : state) {
        second_line.x ^= 16; // or it would be a double click
        sheet.select(0);
        sheet.window().send(message::vertical_scroll, forms::scroll::to_end);
        for (int step : {message::left_down, message::left_up})
            this_desktop().add_input({.message = step, .modifiers = {.shift = true}, .point = second_line});
        this_desktop().pump();
        if (std::ssize(*sheet.selected_rows()) <= sheet.first_row())
            state.SkipWithError("rows were left out");
    }
}

void export_sheet(benchmark::State& state)
{
    Stock stock{state, sheet_layout};
    SheetCells cells{stock.sheet()};
    for (auto _ : state)
        benchmark::DoNotOptimize(plain_separated_text(ExportTable{cells}));
}

void many_rows(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(bare_pass_and_stable_sort, numbers, numbers)->Apply(many_rows);
BENCHMARK_CAPTURE(sort, numbers, numbers)->Apply(many_rows);
BENCHMARK_CAPTURE(bare_pass_and_stable_sort, texts, texts)->Apply(many_rows);
BENCHMARK_CAPTURE(sort, texts, texts)->Apply(many_rows);
BENCHMARK_CAPTURE(reverse, texts, texts)->Apply(many_rows);
BENCHMARK_CAPTURE(bare_pass, numbers, numbers)->Apply(many_rows);
BENCHMARK_CAPTURE(filter, numbers, numbers)->Apply(many_rows);
BENCHMARK_CAPTURE(bare_pass, texts, texts)->Apply(many_rows);
BENCHMARK_CAPTURE(filter, texts, texts)->Apply(many_rows);
BENCHMARK(select_all)->Apply(many_rows);
BENCHMARK(select_and_delete_sorted)->Apply(many_rows);
BENCHMARK(export_lines)->Apply(many_rows);
BENCHMARK(export_workbook)->Arg(6'000)->Arg(60'000)->Unit(benchmark::kMillisecond); // a sheet holds no more
BENCHMARK(select_all_of_sheet)->Apply(many_rows);
BENCHMARK(export_sheet)->Apply(many_rows);

} // namespace
