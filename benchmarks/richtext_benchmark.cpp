#include "drawing/text_measures.hpp"
#include "richtext/editor.hpp"
#include "richtext/rtf.hpp"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>
#include <malloc.h>

namespace richtext {

namespace {

constexpr int paragraphs_in_a_megabyte = 5800;

// Every round pays the system for its pages, as opening a file does. Left to itself the allocator keeps those
// of a short text and returns those of a long one, and their times cannot be compared.
void return_freed_memory(benchmark::State& state)
{
    state.PauseTiming();
    malloc_trim(0);
    state.ResumeTiming();
}

std::string repeated(std::string_view text, std::int64_t count)
{
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

std::string letter(std::int64_t paragraphs)
{
    return R"({\rtf1\ansi{\fonttbl{\f0 Arial;}}{\colortbl;\red255\green0\blue0;}\fs20 )" +
           repeated(
               R"(\pard\qj Excavaci\'f3n de zanjas en terreno compacto, {\b con medios mec\'e1nicos}, )"
               R"(incluso carga y transporte a vertedero: {\i\cf1 1.234,50} por cada metro medido en perfil.\par )",
               paragraphs) +
           "}";
}

void bare_xml_parser(benchmark::State& state)
{
    const std::string xml =
        "<d>" +
        repeated(
            R"(<p q="j"><r>Excavación de zanjas en terreno compacto, </r><r b="1">con medios mecánicos</r>)"
            R"(<r>, incluso carga y transporte a vertedero: </r><r i="1" c="1">1.234,50</r>)"
            R"(<r> por cada metro medido en perfil.</r></p>)",
            paragraphs_in_a_megabyte) +
        "</d>";
    for (auto _ : state) {
        return_freed_memory(state);
        xmlFreeDoc(xmlReadMemory(xml.data(), static_cast<int>(xml.size()), nullptr, nullptr, 0));
    }
}
BENCHMARK(bare_xml_parser)->Unit(benchmark::kMillisecond);

// At most twice the parser's time, and twelve times its own for ten times the text.
void read_text(benchmark::State& state)
{
    const std::string rtf = letter(state.range(0) * paragraphs_in_a_megabyte);
    for (auto _ : state) {
        return_freed_memory(state);
        benchmark::DoNotOptimize(read_rtf(rtf));
    }
}
BENCHMARK(read_text)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void wrap_plain_text(benchmark::State& state)
{
    const std::string text = rtf_to_text(letter(paragraphs_in_a_megabyte));
    const drawing::Cdibdc context;
    for (auto _ : state)
        benchmark::DoNotOptimize(drawing::wrap_text(&context, drawing::Wrapping::at_blanks, text, 400));
}
BENCHMARK(wrap_plain_text)->Unit(benchmark::kMillisecond);

// At most twice that.
void lay_out(benchmark::State& state)
{
    const RichDocument document = read_rtf(letter(paragraphs_in_a_megabyte));
    for (auto _ : state)
        benchmark::DoNotOptimize(RichLayout{document, {.width = 400}}.height());
}
BENCHMARK(lay_out)->Unit(benchmark::kMillisecond);

// In the long script at most three times as long as in the short one.
void type_in_a_script(benchmark::State& state)
{
    RichEditor editor;
    editor.set_document(
        plain_document(repeated("var total = red(precio * 1.21, 2); // con IVA\n", state.range(0))));
    editor.set_syntax(source_syntax(3));
    const Position middle{editor.document().count() / 2, 9};
    editor.select(middle, middle);
    for (auto _ : state) {
        editor.type('x');
        editor.undo();
    }
}
BENCHMARK(type_in_a_script)->Arg(200)->Arg(20'000)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace richtext
