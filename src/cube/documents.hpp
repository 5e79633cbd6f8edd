#pragma once

#include "cube/table.hpp"

// A table as a document. Each replaces its file as a whole or not at all, and answers 0 or -1.
namespace cube {

[[nodiscard]] int write_workbook(const Table& table, std::string_view path);

// The picture is a JPEG file's bytes, or empty. It goes into a Word file (RTF), and beside an HTML file.
[[nodiscard]] int write_word_file(const Table& table, std::string_view path, std::string_view picture = {});
[[nodiscard]] int write_html_file(const Table& table, std::string_view path, std::string_view picture = {});

// Page by page, with the headings on each: into a PDF file, or without a path on the printer.
[[nodiscard]] int print_table(const Table& table, std::string_view path = {});

} // namespace cube
