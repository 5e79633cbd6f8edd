#pragma once

#include "richtext/document.hpp"

#include <functional>

namespace drawing {
class Cdibfon;
}

namespace richtext {

bool is_rtf(std::string_view text); // begins with "{\rtf", in any case

// Is told now and then how many bytes have been read; false ends the reading there.
using ReadingProgress = std::function<bool(std::size_t bytes)>;

// Never fails: of a damaged text it gives what could be read. Bytes above 127 that stand unescaped may be
// UTF-8, as in a text that came from a database.
RichDocument read_rtf(std::string_view rtf, const ReadingProgress& progress = {});
std::string write_rtf(const RichDocument& document);

// The paragraphs of a document for a cell in somebody else's file, whose fonts and colours are named by
// number. The last is not ended. Its tables stand inside that cell.
struct RtfSurroundings {
    std::function<int(std::string_view face)> font;
    std::function<int(Colour)> colour;
    int table_level = 1; // of the cell: 2 for one in a table inside another
    int width = 0;       // of the cell, to which wider tables shrink
};
std::string rtf_table_words(int level); // that a paragraph in a table begins with
std::string write_rtf_paragraphs(const RichDocument& document, const RtfSurroundings& surroundings);

// The plain text of one that begins with "{\rtf", trimmed at its end. Any other stays as it is.
std::string rtf_to_text(std::string_view text);

// For those who write RTF of their own, in code page 1252. Tabs and line ends stay as they are.
std::string rtf_escaped(std::string_view text);
std::string rtf_font_entry(const drawing::Cdibfon& font, int number);

} // namespace richtext
