#include "variant/json_format.hpp"

#include <benchmark/benchmark.h>
#include <json.h>

namespace vti {

namespace {

// A reply of 1,000 rows of 10 members.
ibundle reply()
{
    ibundle document;
    ivarray& rows = document.child_bundle("Response").child_array("data");
    for (int row = 1; row <= 1000; ++row) {
        ibundle& bundle = rows.add_bundle();
        bundle["ide"] = row;
        bundle["cod"] = "CLI" + std::to_string(100000 + row);
        bundle["res"] = "Construcciones y Reformas Peña, S.L. " + std::to_string(row);
        bundle["dir"] = "C/ Mayor, 12 3\" izda.";
        bundle["fec"] = idate(2023, row % 12, row % 28 + 1);
        bundle["imp"] = row * 1.25;
        bundle["act"] = row % 2 == 0;
        bundle["obs"] = ivariant();
        bundle["tel"] = "600123456";
        bundle["emp"] = 1;
    }
    return document;
}

const std::string text = JsonFormat().write(reply());

void bare_parser(benchmark::State& state)
{
    for (auto _ : state)
        json_value_free(json_parse(text.data(), text.size()));
}
BENCHMARK(bare_parser);

void read_reply(benchmark::State& state)
{
    for (auto _ : state) {
        ibundle document;
        benchmark::DoNotOptimize(JsonFormat().read(text, document));
    }
}
BENCHMARK(read_reply);

void write_reply(benchmark::State& state)
{
    ibundle document = reply();
    for (auto _ : state)
        benchmark::DoNotOptimize(JsonFormat().write(document));
}
BENCHMARK(write_reply);

} // namespace

} // namespace vti
