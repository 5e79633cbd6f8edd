#include "script/components/timer.hpp"

namespace script {

namespace {

using core::Stopwatch;

Outcome start(Stopwatch& stopwatch, Call&)
{
    stopwatch.start();
    return Outcome::done;
}

Outcome milliseconds(Stopwatch& stopwatch, Call& call)
{
    return call.answer(static_cast<double>(stopwatch.elapsed_ms()));
}

Outcome time_text(Stopwatch& stopwatch, Call& call)
{
    return call.answer(stopwatch.elapsed_text(call.integer(0) != 0, call.integer(1, 1) != 0));
}

constexpr Member<Stopwatch> table[] = {
    {"inicia", "", start},
    {"final", "", milliseconds},
    {"tiempo", "|v|vv", time_text},
};

} // namespace

Members<Stopwatch> Ccronometro::members()
{
    return table;
}

} // namespace script
