#pragma once

#include "richtext/document.hpp"

namespace editor {

// A document of the one picture that a file holds, at its own size. Nothing, with a recorded error, when it
// holds none.
std::optional<richtext::RichDocument> picture_document(std::string bytes, std::string_view extension,
                                                       const richtext::CharacterFormat& format);

} // namespace editor
