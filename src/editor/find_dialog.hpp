#pragma once

#include "editor/text_window.hpp"

namespace editor {

enum class Searching { find, replace };

// A modeless form that searches a text window from its selection on. Null when there are no windows.
window::WindowRef open_find_dialog(TextWindow& text, Searching searching);

} // namespace editor
