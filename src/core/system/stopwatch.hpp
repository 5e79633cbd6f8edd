#pragma once

#include <chrono>
#include <cstdint>
#include <string>

namespace core {

class Stopwatch {
public:
    void start() { start_ = std::chrono::steady_clock::now(); }
    std::int64_t elapsed_ms() const;

    // Minutes and seconds, with the hours from one hour on or always in the long form (01:02:03).
    std::string elapsed_text(bool long_form = false, bool with_milliseconds = false) const;

private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

std::string duration_text(std::int64_t milliseconds, bool long_form, bool with_milliseconds);

} // namespace core
