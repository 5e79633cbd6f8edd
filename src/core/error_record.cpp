#include "core/error_record.hpp"

#include <cerrno>
#include <system_error>
#include <utility>

namespace core {

namespace {

thread_local Cerror error;
thread_local TraceOutput trace_output;

} // namespace

Cerror& last_error()
{
    return error;
}

int error_text(std::string_view message, std::source_location where)
{
    if (error.muted)
        return -1;
    error.message = message;
    error.file = where.file_name();
    error.line = static_cast<int>(where.line());
    return -1;
}

int error_sys(std::string_view message, std::source_location where)
{
    std::string reason = std::generic_category().message(errno);
    return error_text(message.empty() ? reason : std::string{message} + "\n" + reason, where);
}

TraceOutput set_trace_output(TraceOutput output)
{
    return std::exchange(trace_output, std::move(output));
}

bool is_tracing()
{
    return static_cast<bool>(trace_output);
}

// Every line ends in CR LF, whatever ended it before.
void trace_text(std::string_view text)
{
    if (!trace_output)
        return;
    std::string lines;
    for (char c : text) {
        if (c == '\n')
            lines += "\r\n";
        else if (c != '\r')
            lines += c;
    }
    trace_output(lines);
}

} // namespace core
