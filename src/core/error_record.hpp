#pragma once

#include "core/text/text_printf.hpp"

#include <functional>
#include <source_location>
#include <string>
#include <string_view>

namespace core {

// The last error of a thread. Lower floors answer -1 and leave the reason here; the caller
// passes the -1 on, or reads the message to show, log or wrap it.
struct Cerror {
    std::string message;
    std::string file;
    int line = 0;
    bool muted = false;
};

Cerror& last_error();

// While one lives, errors of this thread are not recorded: a failure is expected here.
class Cerror_mute {
public:
    Cerror_mute()
        : was_muted_(last_error().muted)
    {
        last_error().muted = true;
    }
    ~Cerror_mute() { last_error().muted = was_muted_; }
    Cerror_mute(const Cerror_mute&) = delete;
    Cerror_mute& operator=(const Cerror_mute&) = delete;

private:
    bool was_muted_;
};

// Records a message with the caller's position and answers -1, so that a failing function
// returns the result of this call.
int error_text(std::string_view message, std::source_location where = std::source_location::current());

// For a failed call of the operating system: the message, a line end and the system's reason.
int error_sys(std::string_view message, std::source_location where = std::source_location::current());

// A format that remembers where it was written.
template <typename... Arguments>
struct CheckedPositionedFormat {
    PrintfFormat<Arguments...> text;
    std::source_location where;

    template <typename Text>
    consteval CheckedPositionedFormat(const Text& format,
                                      std::source_location position = std::source_location::current())
        : text(format)
        , where(position)
    {
    }
};

template <typename... Arguments>
using PositionedFormat = CheckedPositionedFormat<std::type_identity_t<Arguments>...>;

template <typename... Arguments>
int error_printf(PositionedFormat<Arguments...> format, const Arguments&... arguments)
{
    return error_text(text_printf(format.text, arguments...), format.where);
}

// The trace: where long work and the database layer write their progress, one output for
// each thread, none at first.
using TraceOutput = std::function<void(std::string_view)>;
TraceOutput set_trace_output(TraceOutput output); // answers the one before
bool is_tracing();
void trace_text(std::string_view text);

template <typename... Arguments>
void trace_printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
{
    if (is_tracing())
        trace_text(text_printf(format, arguments...));
}

} // namespace core
