#pragma once

#include <string>
#include <string_view>

namespace richtext {

constexpr int western_code_page = 1252;

// Of fonts of signs. The letters of Symbol are Greek.
constexpr int symbol_code_page = 42, wingdings_code_page = 43, wingdings_2_code_page = 44;

constexpr bool is_of_signs(int code_page)
{
    return code_page >= symbol_code_page && code_page <= wingdings_2_code_page;
}

int code_page_of_signs(std::string_view face); // 0 for a font of letters

// The sign that has a number there, which may also count from 0xF000.
std::string sign_at(int number, int code_page);

// That of a font's character set; 0 when it is the document's.
int code_page_of_character_set(int character_set);

// A page that this machine does not know is read as the western one.
std::string code_page_to_utf8(std::string_view bytes, int code_page);

} // namespace richtext
