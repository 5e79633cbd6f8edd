#pragma once

#include "drawing/font.hpp"
#include "richtext/document.hpp"

namespace editor {

// Between the fonts of settings and dialogs and those of a text. Black is no colour.
richtext::CharacterFormat format_of(const drawing::FontRecord& font);
drawing::FontRecord record_of(const richtext::CharacterFormat& format);

// Sorted: those of this machine, and the usual ones of documents, for which it has stand-ins.
std::vector<std::string> offered_faces();

} // namespace editor
