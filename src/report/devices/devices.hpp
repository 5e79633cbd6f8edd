#pragma once

#include "report/device.hpp"

namespace report {

class PageSink;

std::unique_ptr<Cimp> new_page_device(Cimppag& host, const DocumentOptions& options); // PDF, printer, preview
std::unique_ptr<Cimp> new_page_device_with(Cimppag& host, const DocumentOptions& options,
                                           std::unique_ptr<PageSink> sink);
std::unique_ptr<Cimp> new_rtf_device(Cimppag& host, const DocumentOptions& options);
std::unique_ptr<Cimp> new_text_device(Cimppag& host, const DocumentOptions& options);
std::unique_ptr<Cimp> new_html_device(Cimppag& host, const DocumentOptions& options);

} // namespace report
