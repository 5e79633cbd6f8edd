#pragma once

#include "grid/exports/table.hpp"

// A list as texts for other programs. Each is nothing when the user interrupts.
namespace grid {

// `var campos="widths¶captions¶row¶row¶";` for the script "campos.xjs". A row holds the text and the
// alignment of each cell.
std::optional<std::string> script_declaration(const ExportTable& table, char separator = '|');

enum class Captions { with, without };

// A grid's lines: groups, captions and rows, with the separator ("|" or a tab) behind every field.
std::optional<std::string> separated_text(const ExportTable& table, char separator, Captions captions);

// A sheet's lines: captions and rows with "|" behind every field, and no other change.
std::optional<std::string> plain_separated_text(const ExportTable& table);

} // namespace grid
