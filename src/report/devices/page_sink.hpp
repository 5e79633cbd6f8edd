#pragma once

#include "report/device.hpp"

namespace report {

// Where the pages of a job go; this one takes them nowhere. Operations answer 0, or -1 with the reason.
// Destroyed without `finish`, a sink leaves nothing.
class PageSink {
public:
    virtual ~PageSink() = default;

    [[nodiscard]] virtual int open(print::Cimpresora& job) { return job.open(drawing::PrinterMode::measure); }
    // Gives the job a canvas, if the page is wanted.
    [[nodiscard]] virtual int begin_page(int /*number*/) { return 0; }
    [[nodiscard]] virtual int end_page(int /*number*/, bool /*last*/) { return 0; }
    [[nodiscard]] virtual int finish() { return 0; }
};

std::unique_ptr<PageSink> new_page_sink(Cimppag& host, const DocumentOptions& options);

} // namespace report
