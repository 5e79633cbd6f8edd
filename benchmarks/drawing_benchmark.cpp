// Each of ours is followed by the bare work that it is compared with.

#include "canvas/images/image_file.hpp"
#include "core/text/text_printf.hpp"
#include "drawing/dxf/dxf.hpp"
#include "drawing/images/image.hpp"
#include "drawing/text_measures.hpp"

#include <benchmark/benchmark.h>
#include <magick/api.h>
#include <malloc.h>
#include <pango/pangocairo.h>

#include <random>

namespace {

using namespace drawing;

constexpr int side = 1000;

const std::vector<Rect>& lines()
{
    static const std::vector<Rect> all = [] {
        // Without a seed the generator gives the same numbers in every run, so the 100,000 lines
        // are the same and the times can be compared.
        std::mt19937 random;
        auto next = [&](int limit) { return static_cast<int>(random() % limit); };
        std::vector<Rect> made(100'000);
        // The first pair lies between 0 and 999, the second between -50 and 49. Braces fix the
        // order of the calls, which parentheses would not.
        for (Rect& line : made)
            line = Rect::at({next(side), next(side)}, {next(100) - 50, next(100) - 50});
        return made;
    }();
    return all;
}

// In DXF a line with a group code precedes each value: 8 is the layer, 10, 20 and 30 the start
// point, 11, 21 and 31 the end point. The fraction is added as text, so 12 becomes 12.125 and -3
// becomes -3.125.
std::string plan_text()
{
    std::string text = "0\nSECTION\n2\nENTITIES\n";
    for (Rect line : lines())
        text += core::text_printf(
            "0\nLINE\n8\n0\n10\n%d.125\n20\n%d.125\n30\n0.0\n11\n%d.125\n21\n%d.125\n31\n0.0\n", line.left,
            line.top, line.right, line.bottom);
    return text + "0\nEOF\n";
}

struct BareCairo {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, side, side);
    cairo_t* cairo = cairo_create(surface);
    ~BareCairo()
    {
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
    }
};

void read_plan(benchmark::State& state)
{
    const std::string text = plan_text();
    for (auto _ : state) {
        const std::size_t before = mallinfo2().uordblks;
        Cdxf plan;
        plan.read(text);
        // The 1 stands for the text itself, still in memory, and the rest is the growth of the
        // heap. A plan that takes one and a half times the size of its text gives 2.5.
        state.counters["memory/file"] = 1 + 1.0 * (mallinfo2().uordblks - before) / text.size();
    }
}

void strtod_of_each_line(benchmark::State& state)
{
    const std::string text = plan_text();
    for (auto _ : state)
        for (std::size_t start = 0; start < text.size(); start = text.find('\n', start) + 1)
            benchmark::DoNotOptimize(std::strtod(&text[start], nullptr));
}

void draw_plan(benchmark::State& state)
{
    Cdxf plan;
    // Reading is done once, outside the loop, so only the drawing is timed.
    plan.read(plan_text());
    Cdibdc context;
    context.bitmap(side, side);
    for (auto _ : state)
        plan.draw(context, {0, 0, side, side}, context.page());
}

void cairo_strokes(benchmark::State& state)
{
    BareCairo bare;
    cairo_set_antialias(bare.cairo, CAIRO_ANTIALIAS_NONE);
    cairo_set_line_width(bare.cairo, 1);
    for (auto _ : state)
        for (Rect line : lines()) {
            cairo_move_to(bare.cairo, line.left, line.top);
            cairo_line_to(bare.cairo, line.right, line.bottom);
            // Stroking also clears the path, so each line is a separate operation, not part of one
            // long path.
            cairo_stroke(bare.cairo);
        }
}

void measure_and_draw_texts(benchmark::State& state)
{
    Cdibdc context;
    context.bitmap(side, side);
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i) {
            const std::string text = "Partida nº " + std::to_string(i);
            // The measured width places the text against the right edge: one 70 wide starts at
            // 930. Each text is therefore measured and then drawn.
            context.text(side - text_extent(context, text).width, i, text);
        }
}

void pango_layout(benchmark::State& state)
{
    BareCairo bare;
    PangoLayout* layout = pango_cairo_create_layout(bare.cairo);
    PangoFontDescription* font = pango_font_description_from_string("DejaVu Sans 11px");
    pango_layout_set_font_description(layout, font);
    for (auto _ : state)
        for (int i = 0, width = 0; i < 1000; ++i) {
            // The number changes the text every time, so the layout is computed again for each
            // one, though the object is reused.
            pango_layout_set_text(layout, ("Partida nº " + std::to_string(i)).c_str(), -1);
            pango_layout_get_pixel_size(layout, &width, nullptr);
            cairo_move_to(bare.cairo, side - width, i);
            pango_cairo_show_layout(bare.cairo, layout);
        }
    pango_font_description_free(font);
    g_object_unref(layout);
}

const std::string& photograph()
{
    static const std::string jpeg = [] {
        Bitmap bitmap{{4000, 3000}};
        std::mt19937 random;
        canvas::Pixel shade = 0;
        // The grey goes from 0 to 199 in steps of 20 pixels, and the product copies it to three
        // bytes: a shade of 2000 gives 100, or 0x646464. The noise adds at most 15 to each byte,
        // so none passes 214 and nothing carries into the next. It keeps the picture from being a
        // smooth gradient.
        for (canvas::Pixel& pixel : bitmap.pixels_to_change())
            pixel = 0xFF000000 | (++shade % 4000 / 20 * 0x010101 + (random() & 0x0F0F0F));
        return *canvas::encode_image(bitmap, "jpg");
    }();
    return jpeg;
}

void open_jpeg(benchmark::State& state)
{
    // The picture is made in the loop's initializer, before the timing begins.
    for (const std::string& jpeg = photograph(); auto _ : state)
        Cimagen{}.open("a.jpg", jpeg);
}

void library_decodes_jpeg(benchmark::State& state)
{
    const std::string& jpeg = photograph();
    ImageInfo* info = CloneImageInfo(nullptr);
    ExceptionInfo problem;
    GetExceptionInfo(&problem);
    // The decoded image is destroyed in the same iteration, as the temporary Cimagen is above.
    for (auto _ : state)
        DestroyImage(BlobToImage(info, jpeg.data(), jpeg.size(), &problem));
    DestroyImageInfo(info);
}

BENCHMARK(read_plan)->Unit(benchmark::kMillisecond);
BENCHMARK(strtod_of_each_line)->Unit(benchmark::kMillisecond);
BENCHMARK(draw_plan)->Unit(benchmark::kMillisecond);
BENCHMARK(cairo_strokes)->Unit(benchmark::kMillisecond);
BENCHMARK(measure_and_draw_texts)->Unit(benchmark::kMillisecond);
BENCHMARK(pango_layout)->Unit(benchmark::kMillisecond);
BENCHMARK(open_jpeg)->Unit(benchmark::kMillisecond);
BENCHMARK(library_decodes_jpeg)->Unit(benchmark::kMillisecond);

} // namespace
