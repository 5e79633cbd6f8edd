#pragma once

#include "richtext/document.hpp"
#include "window/window.hpp"

namespace editor {

// A text on the paper and within the margins of the remembered print configuration, with its footer and
// watermark. These answer 0, or -1 with the reason; a PDF needs no printer and no window.
[[nodiscard]] int print_document(const richtext::RichDocument& document);
[[nodiscard]] int export_pdf(const richtext::RichDocument& document, std::string_view path);

// Asks for the file, and opens it afterwards. 1 when the user cancels.
[[nodiscard]] int choose_and_export_pdf(window::WindowRef owner, const richtext::RichDocument& document);

} // namespace editor
