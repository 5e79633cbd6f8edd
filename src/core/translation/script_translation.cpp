#include "core/translation/script_translation.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"

#include <map>
#include <mutex>

namespace core {

namespace {

constexpr std::string_view file_mark = "VELTRAK20070109";

using Texts = std::map<std::string, std::string, std::less<>>;

std::recursive_mutex dictionaries_lock;
std::map<std::string, Texts> dictionaries; // by the name of the file in capitals

std::string language()
{
    std::string name = state_get("estado", "lenguaje");
    return name.empty() ? "espanol" : name;
}

// The text of a call such as T("text"), else the text itself.
std::string literal_of(const std::string& text)
{
    for (std::string_view call : {"T(\"", "T( \""}) {
        std::size_t start = text.find(call);
        if (start == text.npos)
            continue;
        start += call.size();
        std::size_t end = text.find('"', start);
        if (end != text.npos && end > start)
            return text.substr(start, end - start);
    }
    return text;
}

// Behind the first line: a "~", then each text and its translation with a "~" behind.
Texts parse(std::string_view content)
{
    Texts texts;
    content.remove_prefix(std::min(content.find('~'), content.size()));
    content.remove_prefix(std::min<std::size_t>(1, content.size()));
    while (auto source = str_token(content, '~')) {
        std::string_view translation = str_token(content, '~').value_or("");
        texts.emplace(trim_view(*source), str_replace(trim_view(translation), "'", "´"));
    }
    return texts;
}

} // namespace

std::string language_file_path(std::string_view name, std::string_view extension)
{
    return data_path(path_inside("Local", language()), name, extension);
}

int script_dictionary_load(std::string_view file)
{
    if (file.empty())
        return 1;
    // A script is named by its whole path, beside which its dictionary may lie instead.
    std::string path = language_file_path(path_file_name(file), "loc");
    if (!file_exists(path))
        path = language_file_path(file, "loc");
    std::string content;
    if (file_read(path, content) != 0)
        return -1;
    std::lock_guard guard{dictionaries_lock};
    Texts& texts = dictionaries[str_upper(file)];
    texts.clear();
    if (!content.starts_with(file_mark))
        return error_text(translate("Versión incorrecta"));
    texts = parse(as_utf8(std::move(content)));
    return 0;
}

void script_dictionary_erase(std::string_view file)
{
    std::lock_guard guard{dictionaries_lock};
    if (file.empty())
        dictionaries.clear();
    else
        dictionaries.erase(str_upper(file));
}

bool translate_script_text(std::string& text, std::string_view file)
{
    text = literal_of(text);
    if (text.empty() || file.empty() || str_lower(language()) == "espanol")
        return true;
    std::lock_guard guard{dictionaries_lock};
    std::string name = str_upper(file);
    if (!dictionaries.contains(name) && script_dictionary_load(file) != 0)
        return true;
    const Texts& texts = dictionaries[name];
    auto found = texts.find(text);
    if (found == texts.end())
        return false;
    if (!found->second.empty())
        text = found->second;
    return true;
}

bool translate_script_text_any(std::string& text, std::span<const std::string> files)
{
    for (const std::string& file : files)
        if (translate_script_text(text, file))
            return true;
    return false;
}

std::string translate_text_block(std::string_view file, std::string_view text)
{
    std::string translated{text};
    if (translation_active())
        translate_script_text(translated, file);
    return translated;
}

} // namespace core
