#pragma once

#include <string_view>

namespace editor {

// A modal form that shows an RTF file and prints, exports or copies it. Answers as modal forms do, or 1 with
// the reason when the file cannot be read.
int show_rtf_preview(std::string_view rtf_path, bool shares_configurations = false);

// Needs no window and no printer. Answers 0, or 1 with the reason.
enum class Afterwards { nothing, open };
[[nodiscard]] int convert_rtf_to_pdf(std::string_view rtf_path, std::string_view pdf_path,
                                     Afterwards afterwards = Afterwards::nothing);

} // namespace editor
