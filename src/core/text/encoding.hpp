#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace core {

// Texts are UTF-8 inside. These turn what files and other programs hold into it and back.

// The length in bytes of the valid UTF-8 sequence that begins a text, 0 when none does.
std::size_t utf8_sequence_length(std::string_view text);
bool is_utf8(std::string_view text);

// A text read from outside: valid UTF-8 stays (without its byte-order mark), anything else is
// taken as Windows-1252.
std::string as_utf8(std::string bytes);

// The ANSI code page is Windows-1252, the DOS one 850. What a page lacks becomes the nearest
// sign that it has (a frame line "¦", a dash "-"), or "?".
std::string ansi_to_utf8(std::string_view bytes);
std::string utf8_to_ansi(std::string_view text);
std::string dos_to_utf8(std::string_view bytes);
std::string utf8_to_dos(std::string_view text);

char32_t ansi_character(char byte);
int ansi_byte(char32_t character); // -1 when the page lacks it

// UTF-16, with surrogate pairs; half a pair becomes U+FFFD.
std::u16string utf8_to_wide(std::string_view text);
std::string wide_to_utf8(std::u16string_view text);

} // namespace core
