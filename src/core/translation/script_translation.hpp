#pragma once

#include <span>
#include <string>
#include <string_view>

namespace core {

// Scripts and reports have dictionaries of their own, one for each file, in the folder of the
// language. They are read when first needed.

// Replaces the text of a script by its translation; T("text") stands for its text. Answers
// whether there is nothing left to look for: false when the file's dictionary lacks the text.
bool translate_script_text(std::string& text, std::string_view file);
bool translate_script_text_any(std::string& text, std::span<const std::string> files);

// The same for a text that is shown only when the user has chosen another language.
std::string translate_text_block(std::string_view file, std::string_view text);

int script_dictionary_load(std::string_view file);
void script_dictionary_erase(std::string_view file = {}); // all without a file

std::string language_file_path(std::string_view name, std::string_view extension);

} // namespace core
