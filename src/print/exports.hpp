#pragma once

#include "print/job.hpp"
#include "print/page_store.hpp"

namespace print {

// What becomes of all pages of a report. The numbers are those of scripts; any other does nothing.
enum class Export {
    none = 0,
    print_all = 1,
    mail_viewer = 1002,
    viewer_to_diskette = 1012,
    open_viewer = 1022,
    bundle = 1032,
    pdf = 1041,
    print_one_by_one = 1042,
    mail_pdf = 1043,
};

// Asks for the file. The job is the one that recorded the pages. Answers 0, also when the user cancels, or
// -1 with the reason.
[[nodiscard]] int export_pages(Export what, const PageStore& pages, const Cimpresora& job,
                               std::string_view pdf_recipients = {});

} // namespace print
