#pragma once

#include "core/files/file_stream.hpp"
#include "core/progress.hpp"
#include "core/system/stopwatch.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace core {

// The log of a long piece of work: while it lives, everything that this thread traces goes to a
// file of the temporary folder, and a progress window is open where there are windows. An inner
// log writes into the outer one.
class Cprocess_log {
public:
    enum class Window { none, progress };
    enum class Summary { none, show };

    // The file is "name.log", or "name1.log" or "name2.log" while others use it, and keeps what earlier work
    // has written there. The further file, when there is one, is shown to the user at the end.
    Cprocess_log(std::string_view title, std::string_view name, Window window = Window::progress,
                 std::string_view further_file = {});
    ~Cprocess_log(); // work that was not finished leaves a line that says so
    Cprocess_log(const Cprocess_log&) = delete;
    Cprocess_log& operator=(const Cprocess_log&) = delete;

    void finish(std::string_view heading, Summary summary = Summary::none);

    const std::string& path() const { return file_.name(); } // empty in an inner log
    std::int64_t beginning() const { return beginning_; }    // of this log in its file

private:
    int open(std::string_view name);
    void close();
    void show_summary(std::string_view heading, const std::string& elapsed);

    std::string further_file_;
    bool is_outermost_;
    bool is_running_ = true;
    Stopwatch stopwatch_;
    std::optional<ProgressScope> progress_;
    Cfil file_;
    std::int64_t beginning_ = 0;
    int lines_ = 0;
    TraceOutput previous_output_;
};

} // namespace core
