#pragma once

#include "richtext/layout/measures.hpp"

namespace richtext {

using Length = std::int64_t; // a long text in large letters is higher than an int counts

struct Line {
    enum class Kind { text, marker, page_break }; // a marker is a page break that is shown

    int first = 0; // its characters
    int end = 0;
    std::size_t first_byte = 0; // in the text of all runs, which colouring may cut anew
    Kind kind = Kind::text;
    int left = 0;
    int width = 0;  // without the blanks at its end
    Length top = 0; // in its block
    int ascent = 0; // from there to the baseline
    int height = 0;

    Length bottom() const { return top + height; }
};

// Where paragraphs stand: the whole width, or the inside of a cell.
struct Column {
    int left = 0;
    int width = 0;
    std::optional<Colour> ground = {}; // of the cell
};

struct SetParagraph {
    Column column;
    std::vector<Line> lines;   // at least one
    std::vector<int> advances; // of each character, with what tabs and justification make of them
    Length height = 0;         // with the space before and after
};

constexpr std::string_view bullet_text = "•";

// Breaks a paragraph into lines. A page break at the very start of a document has no page to end: on paper
// it is printed as its marker.
enum class Place { start_of_document, further_on };
SetParagraph set_paragraph(const Paragraph& paragraph, Place place, Column column, Measures& measures);

// The stop that a tab at some distance from the column's left edge goes to; null for a default one.
const Tab* tab_stop_after(Length x, const ParagraphFormat& format, const Measures& measures);

} // namespace richtext
