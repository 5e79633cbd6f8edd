#pragma once

#include "core/text/text_printf.hpp"

#include <string_view>

namespace core {

// Long work shows its progress in one window: the first scope opens it, inner ones write into
// it. Without windows nothing opens and nobody interrupts.
class ProgressScope {
public:
    explicit ProgressScope(std::string_view title, std::string_view text = {}, bool interruptible = true);
    ~ProgressScope() { end(); }
    ProgressScope(const ProgressScope&) = delete;
    ProgressScope& operator=(const ProgressScope&) = delete;

    int end(); // the interruption state of the work, 0 in an inner scope

private:
    bool opened_;
};

// Answers 1 when the user has interrupted the work, else 0.
int progress_text(std::string_view text, int done = 0, int total = 0);

template <typename... Arguments>
int progress_printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
{
    return progress_text(text_printf(format, arguments...));
}

template <typename... Arguments>
int progress_printf_percent(int done, int total, PrintfFormat<Arguments...> format,
                            const Arguments&... arguments)
{
    return progress_text(text_printf(format, arguments...), done, total);
}

} // namespace core
