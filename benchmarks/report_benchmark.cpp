// Each line ends in the ratios that reports are held to, with their limits in their names.

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/user_interface.hpp"
#include "platform/file.hpp"
#include "platform/folder.hpp"
#include "print/job.hpp"
#include "report/host.hpp"

#include <benchmark/benchmark.h>

#include <malloc.h>

#include <ctime>
#include <fstream>

namespace report {

namespace {

constexpr int to_pdf = 1041;
constexpr int to_csv = 3;
constexpr int many_rows = 10'000;

constexpr std::string_view rows =
    "for (var i = 0; i < n; i++) { for (var c = 0; c < 6; c++) p.campo('Partida ' + (i + c)); p.linea(); }";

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

void run(benchmark::State& state, int destination, std::string_view script, int count)
{
    const std::string declarations =
        core::text_printf("var destino=%d, n=%d, PDFfilsalida='%s';", destination, count, pdf_file());
    if (run_report_script("var p = impresor();" + std::string{script}, declarations) != 0)
        state.SkipWithError(core::last_error().message.c_str());
}

// Of the processor, and the best of three: the first also loads the fonts.
double seconds_of(const auto& work)
{
    std::clock_t best = std::numeric_limits<std::clock_t>::max();
    for (int round = 0; round < 3; ++round) {
        const std::clock_t start = std::clock();
        work();
        best = std::min(best, std::clock() - start);
    }
    return 1.0 * best / CLOCKS_PER_SEC;
}

double seconds_of(benchmark::State& state, int destination, std::string_view script, int count)
{
    return seconds_of([&] { run(state, destination, script, count); });
}

// The most that the whole process holds at any moment.
double peak_kilobytes_of_rows(benchmark::State& state, int count)
{
    malloc_trim(0);
    std::ofstream{"/proc/self/clear_refs"} << 5; // forgets the last peak
    run(state, to_pdf, rows, count);
    std::ifstream status{"/proc/self/status"};
    double kilobytes = 0;
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    return kilobytes;
}

void draw_texts_straight(benchmark::State& state)
{
    constexpr int rows_on_a_page = 98;
    const std::string path = pdf_file();
    print::Cimpresora job;
    int result = job.open(drawing::PrinterMode::print, path);
    for (int row = 0; row < many_rows; ++row) {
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

void rows_of_six_cells(benchmark::State& state)
{
    for (auto _ : state) {
        const double straight = seconds_of([&] { draw_texts_straight(state); });
        const double pdf = seconds_of(state, to_pdf, rows, many_rows);
        state.counters["pdf_seconds"] = pdf;
        state.counters["pdf/straight<=3"] = pdf / straight;
        state.counters["csv/pdf<=0.2"] = seconds_of(state, to_csv, rows, many_rows) / pdf;
    }
}
BENCHMARK(rows_of_six_cells)->Iterations(1)->Unit(benchmark::kSecond);

void ten_times_the_rows(benchmark::State& state)
{
    for (auto _ : state) {
        const double kilobytes = peak_kilobytes_of_rows(state, many_rows);
        state.counters["peak_kB"] = kilobytes;
        state.counters["memory<=1.5"] = peak_kilobytes_of_rows(state, 10 * many_rows) / kilobytes;
        state.counters["time<=12"] =
            seconds_of(state, to_pdf, rows, 10 * many_rows) / seconds_of(state, to_pdf, rows, many_rows);
    }
}
BENCHMARK(ten_times_the_rows)->Iterations(1)->Unit(benchmark::kSecond);

void ten_times_the_text(benchmark::State& state)
{
    constexpr std::pair<const char*, std::string_view> cells[] = {
        {"plain<=12", "p.campo(Array(n).join('Excavación de zanjas en terreno compacto. ')); p.linea();"},
        {"rtf<=12",
         R"(p.campo('{\\rtf1 ' + Array(n).join('Zanjas en {\\b terreno}.\\par ') + '}'); p.linea();)"}};
    for (auto _ : state)
        for (const auto& [name, script] : cells)
            state.counters[name] =
                seconds_of(state, to_pdf, script, 20'000) / seconds_of(state, to_pdf, script, 2000);
}
BENCHMARK(ten_times_the_text)->Iterations(1)->Unit(benchmark::kSecond);

// It may add twice what it adds to one page, and 200 bytes for each.
void a_logo_on_100_pages(benchmark::State& state)
{
    auto size_with = [&](std::string_view picture, int pages) {
        run(state, to_pdf,
            core::text_printf("var logo = temporal('logo.png'); QRCode(Array(40).join('logo '), logo);"
                              "while (n--) { p.grafico(%s, 'v20'); p.campo(n); p.linea(); p.pagina(); }",
                              picture),
            pages);
        return 1.0 * platform::read_file(pdf_file()).value_or("").size();
    };
    for (auto _ : state) {
        const double to_one = size_with("logo", 1) - size_with("''", 1);
        const double to_all = size_with("logo", 100) - size_with("''", 100);
        state.counters["bytes_on_1"] = to_one;
        state.counters["bytes_on_100"] = to_all;
        state.counters["of_allowed<=1"] = to_all / (2 * to_one + 200 * 100);
    }
}
BENCHMARK(a_logo_on_100_pages)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

} // namespace report
