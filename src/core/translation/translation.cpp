#include "core/translation/translation.hpp"

#include "core/files/path.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation_dictionary.hpp"

namespace core {

namespace {

// Constant once the library has started, so that no text waits for another thread.
Ctrasgo dictionary;
bool shows_both = false;
bool is_started = false;

} // namespace

void translation_init()
{
    std::string language = state_get("estado", "lenguaje");
    Ctrasgo chosen;
    if (!language.empty() && str_lower(language) != "espanol")
        chosen.load(path_inside(library_environment().program_folder, language + ".len"));
    dictionary = std::move(chosen);
    shows_both = state_get_int("estado", "traduccion_ambos") != 0;
    is_started = true;
}

std::string translate(std::string_view text, std::string_view suffix)
{
    if (!is_started)
        return std::string{text} += suffix;
    std::string translated = dictionary.lookup(text);
    if (shows_both && translated != text)
        return text_printf("%s%s @ %s%s", translated, suffix, text, suffix);
    translated.resize(std::min(translated.find("~~"), translated.size()));
    return translated += suffix;
}

std::string translate_vprintf(std::string_view format, std::span<const PrintfArgument> arguments)
{
    const std::string translated = translate(format);
    return text_vprintf(printed_arguments(translated, arguments) < 0 ? format : translated, arguments);
}

bool translation_active()
{
    return !dictionary.empty();
}

bool language_is_english()
{
    if (!translation_active())
        return false;
    std::string_view file = dictionary.file();
    return str_find(file, "ingles", CompareMode::ignore_accents) != file.npos ||
           str_find(file, "english", CompareMode::ignore_accents) != file.npos;
}

std::string translate_marked(std::string_view text)
{
    constexpr std::string_view mark = "·";
    std::size_t position = text.find(mark);
    if (position == text.npos)
        return translate(text);
    std::string_view name = text.substr(position + mark.size());
    return position == 0 ? std::string{name} : translate(text.substr(0, position), name);
}

} // namespace core
