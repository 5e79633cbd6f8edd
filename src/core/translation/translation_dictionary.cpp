#include "core/translation/translation_dictionary.hpp"

#include "core/error_record.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/text/text_list.hpp"
#include "core/text/text_pool.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::string_view dictionary_mark = "TRASGO20001126";
constexpr std::size_t header_size = 32;

// One space at most between words and none around a line end, which may be written "\n".
std::string normalized(std::string_view text)
{
    std::string result;
    auto drop_space = [&] {
        if (result.ends_with(' '))
            result.pop_back();
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        bool line_end = text[i] == '\n' || text.substr(i, 2) == "\\n";
        if (line_end) {
            i += text[i] == '\\';
            drop_space();
            result += '\n';
        } else if (text[i] == ' ' || text[i] == '\t') {
            if (!result.empty() && result.back() != ' ' && result.back() != '\n')
                result += ' ';
        } else if (text[i] != '\r') {
            result += text[i];
        }
    }
    drop_space();
    return result;
}

} // namespace

int Ctrasgo::load(std::string_view path)
{
    entries_.clear();
    file_ = path;
    std::string bytes;
    if (file_read(path, bytes) != 0)
        return -1;
    std::string_view header = std::string_view{bytes}.substr(0, header_size);
    std::string_view entries = std::string_view{bytes}.substr(header.size());
    return trim_view(take_text(header)) == dictionary_mark ? load_entries(entries) : load_rows(path);
}

// Offsets and texts, each list behind its count; an entry is the text, a zero byte, a "t" and the
// translation.
int Ctrasgo::load_entries(std::string_view bytes)
{
    std::size_t offsets_size = static_cast<std::size_t>(std::max(number_at(bytes, 0), 0)) * 4;
    std::size_t pool_start = 4 + offsets_size + 4;
    if (pool_start <= bytes.size()) {
        int pool_size = number_at(bytes, 4 + offsets_size);
        TextPool pool{bytes.substr(4, offsets_size), bytes.substr(pool_start, std::max(pool_size, 0))};
        for (int i = 0; i < pool.count(); ++i) {
            std::optional<std::string_view> entry = pool.from(i);
            if (!entry)
                break;
            std::string text = as_utf8(std::string{take_text(*entry)});
            std::string_view translation = take_text(*entry);
            if (translation.starts_with('t'))
                entries_.emplace(std::move(text), as_utf8(std::string{translation.substr(1)}));
        }
        if (static_cast<int>(entries_.size()) == pool.count())
            return 0;
    }
    entries_.clear();
    return error_text(translate("Versión incorrecta"));
}

int Ctrasgo::load_rows(std::string_view path)
{
    Clistext texts;
    if (texts.load_catalogue(path) != 0)
        return error_text(translate("Versión incorrecta"));
    std::size_t rows = texts.size() / 3;
    for (std::size_t i = 0; i < rows; ++i) {
        std::string text = normalized(texts[i]);
        std::string translation = normalized(texts[i + 2 * rows]);
        if (!text.empty() && !translation.empty())
            entries_.emplace(std::move(text), std::move(translation));
    }
    return 0;
}

std::string Ctrasgo::lookup(std::string_view text) const
{
    if (entries_.empty())
        return std::string{text};
    std::string wanted = normalized(text);
    auto found = entries_.find(wanted);
    if (found == entries_.end() || found->second.empty())
        return wanted;
    return str_replace(found->second, "'", "´"); // which would end a quoted text in a layout or a statement
}

} // namespace core
