// Each of ours is followed by the work that it is compared with.

#include "core/settings/state.hpp"
#include "core/text/text_printf.hpp"
#include "drawing/interface_style.hpp"
#include "forms/dialogs.hpp"
#include "forms/form.hpp"
#include "window/headless_presenter.hpp"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

using namespace forms;

constexpr int rows = 40;
constexpr Size form_size{800, 1000};

void open(Cven& form, std::string_view layout)
{
    core::state_store().keep_in_memory();
    form.create({}, "Os2", "benchmark", layout);
    form.show(false);
    form.window().move(Rect::at({}, form_size));
    form.show();
}

std::string two_hundred_controls()
{
    std::string layout;
    for (int row = 0; row < rows; ++row)
        layout += core::text_printf("1,TH %d:S,'Código' E,'Obra %d' S,'Importe' E,'1.234,50' B,'Busca'\n",
                                    100 + 5 * row, row);
    return layout;
}

void create_and_paint_a_form(benchmark::State& state)
{
    const std::string layout = two_hundred_controls();
    for (auto _ : state) {
        Cven form;
        open(form, layout);
        pump_messages();
    }
}
BENCHMARK(create_and_paint_a_form);

void draw_its_texts_and_boxes(benchmark::State& state)
{
    for (auto _ : state) {
        Cdibdc context;
        context.bitmap(form_size.width, form_size.height);
        context.fill(Rect::at({}, form_size), system_colour::button_face);
        context.font = drawing::interface_font(1);
        for (int row = 0; row < rows; ++row)
            for (int column = 0; const char* text : {"Código", "Obra 12", "Importe", "1.234,50", "Busca"}) {
                if (column != 0 && column != 2)
                    context.rectangle(160 * column, 24 * row, 160 * column + 158, 24 * row + 20);
                context.text(160 * column++ + 2, 24 * row + 2, text);
            }
    }
}
BENCHMARK(draw_its_texts_and_boxes);

void type_a_character(benchmark::State& state)
{
    Cven form;
    open(form, two_hundred_controls());
    for (int count = 0; [[maybe_unused]] auto _ : state) {
        const bool erases = ++count % 2 == 0;
        this_desktop().press_key(erases ? key::backspace : 'A', erases ? "" : "a");
        pump_messages();
    }
}
BENCHMARK(type_a_character);

void repaint_the_form(benchmark::State& state)
{
    Cven form;
    open(form, two_hundred_controls());
    for (auto _ : state) {
        form.invalidate();
        pump_messages();
    }
}
BENCHMARK(repaint_the_form);

void turn_a_page_of_a_list(benchmark::State& state)
{
    Cven form;
    open(form, "1 10:LMo1");
    form.set_list_count(10, static_cast<int>(state.range()), 0);
    for (int count = 0; [[maybe_unused]] auto _ : state) {
        this_desktop().press_key(++count % 2 == 0 ? key::home : key::end);
        pump_messages();
    }
}
BENCHMARK(turn_a_page_of_a_list)->Arg(1'000'000)->Arg(100);

void open_and_close_dialogs(benchmark::State& state)
{
    window::HeadlessPresenter presenter;
    this_desktop().set_presenter(&presenter);
    auto memory_after = [&](int count) {
        while (count-- > 0) {
            presenter.add_steps("key enter");
            ask_question({}, "Pregunta", "¿Continúa?");
        }
        return static_cast<double>(mallinfo2().uordblks);
    };
    const double at_first = memory_after(100);
    for (auto _ : state)
        state.counters["bytes_grown"] = memory_after(9900) - at_first;
    this_desktop().set_presenter(nullptr);
}
BENCHMARK(open_and_close_dialogs)->Iterations(1);

} // namespace
