#pragma once

#include <string>
#include <string_view>

namespace core {

enum class CodePageChange { none, dos_to_ansi, ansi_to_dos };

// One byte for each byte, so that a file may be changed block by block.
std::string bytes_in_code_page(std::string_view bytes, CodePageChange change);

// The same for a whole text, which may be UTF-8 in place of ANSI.
std::string text_in_code_page(std::string_view text, CodePageChange change);

} // namespace core
