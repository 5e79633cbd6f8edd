#pragma once

#include "core/text/text_printf.hpp"

#include <array>
#include <span>
#include <string>
#include <string_view>

namespace core {

// The system's texts are written in Spanish. This is the user's wording of one, without the note
// that a "~~" introduces, followed by the suffix.
std::string translate(std::string_view text, std::string_view suffix = {});

// A translated format whose conversions do not match the arguments gives way to the Spanish one.
std::string translate_vprintf(std::string_view format, std::span<const PrintfArgument> arguments);

template <typename... Arguments>
std::string translate_printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
{
    return translate_vprintf(format.text, std::array<PrintfArgument, sizeof...(arguments)>{arguments...});
}

// Reads the dictionary of the user's language; the start of the library calls it.
void translation_init();

// Whether the user has chosen another language and its dictionary holds anything.
bool translation_active();
bool language_is_english();

// A text may hold a mark: the part behind it (a name, a code) is nobody's to translate.
std::string translate_marked(std::string_view text);

} // namespace core
