#pragma once

#include "forms/types.hpp"

namespace forms {

// Shows an HTML text: in the editor page that is installed beside the program, else as a preview. With
// Ctrl and Shift held its source is edited. Answers 0 only when the text was saved.
int edit_html_field(WindowRef owner, std::string& html, bool editable);

} // namespace forms
