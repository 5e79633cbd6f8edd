#pragma once

#include <optional>
#include <string>

namespace grid {

bool has_script_host();

// Writes separated lines to "defecto.txt" and has the script host load them into the spreadsheet program with
// the macro "vcam2xls.js". A grid tells the macro how many of the lines are captions.
[[nodiscard]] int hand_to_spreadsheet_macro(std::string_view lines, std::optional<int> caption_lines = {});

} // namespace grid
