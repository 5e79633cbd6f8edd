#pragma once

#include <string>
#include <string_view>

// The files that reports leave.
namespace print {

// They answer 0, 1 when cancelled, or -1 without windows. The path brings the name to propose.
int choose_output_file(std::string& path, std::string_view filter, std::string_view folder);
int choose_pdf_file(std::string& path, std::string_view folder);

// With its program, unless there are no windows. A file that cannot be opened is still a good one.
void open_document(std::string_view path);
void open_pdf(std::string_view path); // unless the user has asked not to

} // namespace print
