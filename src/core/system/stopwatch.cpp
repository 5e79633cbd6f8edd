#include "core/system/stopwatch.hpp"

#include "core/text/text_printf.hpp"

namespace core {

std::int64_t Stopwatch::elapsed_ms() const
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now() - start_).count();
}

std::string Stopwatch::elapsed_text(bool long_form, bool with_milliseconds) const
{
    return duration_text(elapsed_ms(), long_form, with_milliseconds);
}

std::string duration_text(std::int64_t milliseconds, bool long_form, bool with_milliseconds)
{
    std::int64_t seconds = milliseconds / 1000;
    std::int64_t hours = seconds / 3600;
    std::string rest = text_printf("%02d:%02d", seconds / 60 % 60, seconds % 60);
    if (with_milliseconds)
        rest += text_printf(".%03d", milliseconds % 1000);
    if (hours == 0 && !long_form)
        return rest;
    return text_printf("%0*d:%s", long_form ? 2 : 1, hours, rest);
}

} // namespace core
