#pragma once

#include <string>
#include <string_view>

namespace richtext {

constexpr int western_code_page = 1252;
constexpr int symbol_code_page = 42; // of the font Symbol, whose letters are Greek

// That of a font's character set; 0 when it is the document's.
int code_page_of_character_set(int character_set);

// A page that this machine does not know is read as the western one.
std::string code_page_to_utf8(std::string_view bytes, int code_page);

} // namespace richtext
