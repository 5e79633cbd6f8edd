#pragma once

#include <string_view>

namespace script {

// Pictures for 300 dots an inch, with their quiet zones, in the format of the file's extension (PNG for one
// that cannot be written). Both answer 0, the barcode library's number for a text that it refuses, or -1.
[[nodiscard]] int make_qr_code(std::string_view text, std::string_view path);
// "(01)…" or bare data, which is also printed under the bars. What follows a "|" becomes a two-dimensional
// part above them (CC-C).
[[nodiscard]] int make_ean128(std::string_view text, std::string_view path);

} // namespace script
