#pragma once

#include "grid/cells.hpp"

namespace grid {

// What the texts of a column stand for, and so how they compare.
enum class TextKind { number, date, text, date_and_time };

// The kind of a column after one more of its texts; it starts as a number. Once text, always text.
TextKind text_kind(std::string_view text, TextKind so_far, CellAlignment alignment = CellAlignment::by_value);

// Of a text of any kind but `text`: what grows as its meaning does.
double magnitude(std::string_view text, TextKind kind);

// In small letters and without accents.
std::string folded(std::string_view text);

// Bytes that compare as the folded texts do in a dictionary.
std::string collation_key(std::string_view text);

} // namespace grid
