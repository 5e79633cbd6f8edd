#pragma once

#include "richtext/document.hpp"

namespace richtext {

// A part of a document as one of its own. Rows that are in it whole stay rows.
RichDocument fragment_of(const RichDocument& document, Range range);

// The paragraphs that take the place of those of a range when a fragment is put there.
struct Replacement {
    std::vector<Paragraph> paragraphs;
    Position end; // behind what was put in
};

// A row goes only as a whole: of one that the range holds in part, the cells are emptied. Inside a cell, the
// rows of the fragment become paragraphs.
Replacement replacement_of(const RichDocument& document, Range range, std::vector<Paragraph> fragment);

} // namespace richtext
