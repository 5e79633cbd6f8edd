// Each measure of the host stands beside the same in the bare interpreter.

#include "script/engine/context.hpp"
#include "script/engine/source_pass.hpp"
#include "script/functions/functions.hpp"
#include "script/host.hpp"

#include <benchmark/benchmark.h>
#include <js/PropertyAndElement.h>
#include <malloc.h>

namespace script {

namespace {

constexpr char plain_loop[] = "var sum = 0; for (var i = 0; i < 1e7; i++) sum = (sum + i * 3) % 1000; sum";
constexpr char million_calls[] = "var sum = 0; for (var i = 0; i < 1e6; i++) sum += fecdia(i); sum";
constexpr char expression[] = "2 * (3 + 4)";

bool bare_day(JSContext*, unsigned count, JS::Value* values)
{
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    arguments.rval().setInt32(arguments[0].toInt32() % 100);
    return true;
}

void in_bare_realm(benchmark::State& state, const char* code)
{
    JSContext* context = this_context().get();
    for (auto _ : state) {
        {
            JS::RootedObject global{context, this_context().new_global()};
            JSAutoRealm entered{context, global};
            JS::RootedValue result{context};
            if (!JS_DefineFunction(context, global, "fecdia", bare_day, 1, 0) ||
                !run_text(context, code, "", &result))
                state.SkipWithError("the script failed");
        }
        this_context().realm_closed();
    }
}

void run_in_new_host(benchmark::State& state, const char* code)
{
    Corbex host;
    if (host.create_script_engine() != 0 || host.run_script_text(code) != 0)
        state.SkipWithError("the script failed");
}

void in_host(benchmark::State& state, const char* code)
{
    for (auto _ : state)
        run_in_new_host(state, code);
}

BENCHMARK_CAPTURE(in_bare_realm, plain_loop, plain_loop)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(in_host, plain_loop, plain_loop)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(in_bare_realm, million_calls, million_calls)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(in_host, million_calls, million_calls)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(in_bare_realm, expression, expression)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(in_host, expression, expression)->Unit(benchmark::kMicrosecond);

void prepare_kilobytes(benchmark::State& state)
{
    Names names;
    add_built_in_names(names);
    std::string text;
    while (std::ssize(text) < state.range(0) * 1000)
        text += "if (obra.final < hoy) prinl('Retraso de ' + fecdias(obra.final, hoy) + ' días');\n";
    for (auto _ : state)
        benchmark::DoNotOptimize(mark_reads(text += ' ', names)->marked()); // never one that was met before
}
BENCHMARK(prepare_kilobytes)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

void memory_after_hosts(benchmark::State& state)
{
    for (auto _ : state)
        for (int hosts = 1; hosts <= 5000; ++hosts) {
            run_in_new_host(state, "cronometro.final + hoy");
            if (hosts == 500 || hosts == 5000)
                state.counters["after " + std::to_string(hosts)] =
                    mallinfo2().uordblks + JS_GetGCParameter(this_context().get(), JSGC_BYTES);
        }
}
BENCHMARK(memory_after_hosts)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace script
