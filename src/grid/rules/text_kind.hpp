#pragma once

#include "grid/cells.hpp"

namespace grid {

// What a text stands for.
enum class TextKind {
    number, // as it is shown to people: 1250, 1.250,50
    code,   // digits that no number is shown with: 01.02, 1.10, 0012
    date,
    hours,  // 9:30, 23:05:10; they may pass a day: 168:00
    moment, // a day with its hour
    word,   // anything else
};

// Of a text by itself. What a column holds is for `ColumnKind` to say.
TextKind text_kind(std::string_view text, CellAlignment alignment = CellAlignment::by_value);

// What a column holds, judged by all of its texts in whatever order. Sorting, filters, totals and workbooks
// ask it alike, or "1.100" would be a number to one of them and a code to another.
class ColumnKind {
public:
    // Answers what the text is by itself. A cell that the window gives as a number is one, whatever unit
    // stands behind it, and says nothing about the texts beside it.
    TextKind add(const Cell& cell, std::string_view text);

    // How its cells compare: as numbers, dates, hours or moments, or else as words. One word or code makes
    // words of all, but among moments it is only itself. In a numbering, 100 follows 99 although it began
    // with 01.
    TextKind comparison() const;

    // Then its texts are codes too, but for those with decimals. Words beside them do not count.
    bool holds_codes() const { return holds(TextKind::code); }

private:
    bool holds(TextKind kind) const { return (held_ & 1 << static_cast<int>(kind)) != 0; }

    int held_ = 0;             // a bit for each kind
    bool is_numbering_ = true; // its numbers and codes are digits alone
};

bool has_decimals(std::string_view text);

// Of a text that compares as anything but a word: what grows as its meaning does. A day is a whole number,
// and its hour a fraction.
double magnitude(std::string_view text, TextKind comparison);

// In small letters and without accents.
std::string folded(std::string_view text);

// Bytes that compare as the folded texts do in a dictionary.
std::string collation_key(std::string_view text);

} // namespace grid
