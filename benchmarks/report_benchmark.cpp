#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "platform/folder.hpp"
#include "print/job.hpp"
#include "report/host.hpp"

#include <benchmark/benchmark.h>

namespace report {

namespace {

struct Home {
    std::string folder = "/tmp/report-benchmark-XXXXXX";

    Home()
    {
        mkdtemp(folder.data());
        platform::create_folder(folder + "/Temporales");
        core::set_no_window_mode(true);
        core::library_start(folder + "/obras");
        core::state_store().keep_in_memory();
    }
    ~Home() { platform::remove_tree(folder); }
};

std::string pdf_file()
{
    static const Home home;
    return home.folder + "/out.pdf";
}

void run(benchmark::State& state, int destination, std::string_view script)
{
    const std::string declarations =
        core::text_printf("var destino=%d, n=%d, PDFfilsalida='%s';", destination,
                          static_cast<int>(state.range(0)), pdf_file());
    for (auto _ : state)
        if (run_report_script("var p = impresor();" + std::string{script}, declarations) != 0)
            state.SkipWithError(core::last_error().message.c_str());
}

void texts_straight_to_pdf(benchmark::State& state)
{
    constexpr int rows_on_a_page = 98;
    const std::string path = pdf_file();
    for (auto _ : state) {
        print::Cimpresora job;
        int result = job.open(drawing::PrinterMode::print, path);
        for (int row = 0; row < state.range(0); ++row) {
            if (row % rows_on_a_page == 0) {
                result |= job.start_page();
                job.font = job.fonts[1];
            }
            for (int cell = 0; cell < 6; ++cell)
                job.font.text_out(470 + 700 * cell, 240 + 66 * (row % rows_on_a_page),
                                  "Partida " + std::to_string(row + cell));
        }
        if (result != 0 || job.end_document() != 0)
            state.SkipWithError(core::last_error().message.c_str());
    }
}
BENCHMARK(texts_straight_to_pdf)->Arg(10'000)->Unit(benchmark::kMillisecond);

constexpr std::string_view rows =
    "for (var i = 0; i < n; i++) { for (var c = 0; c < 6; c++) p.campo('Partida ' + (i + c)); p.linea(); }";

// At most three times that, and twelve times its own for ten times the rows.
void rows_to_pdf(benchmark::State& state)
{
    run(state, 1041, rows);
}
BENCHMARK(rows_to_pdf)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);

// At most a fifth of that.
void rows_to_csv(benchmark::State& state)
{
    run(state, 3, rows);
}
BENCHMARK(rows_to_csv)->Arg(10'000)->Unit(benchmark::kMillisecond);

// These two take at most twelve times as long for ten times the text.
void one_long_text(benchmark::State& state)
{
    run(state, 1041, "p.campo(Array(n).join('Excavación de zanjas en terreno compacto. ')); p.linea();");
}
BENCHMARK(one_long_text)->Arg(2000)->Arg(20'000)->Unit(benchmark::kMillisecond);

void one_long_rich_text(benchmark::State& state)
{
    run(state, 1041,
        R"(p.campo('{\\rtf1 ' + Array(n).join('Zanjas en {\\b terreno} compacto.\\par ') + '}'); p.linea();)");
}
BENCHMARK(one_long_rich_text)->Arg(2000)->Arg(20'000)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace report
