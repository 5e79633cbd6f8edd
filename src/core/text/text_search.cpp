#include "core/text/text_search.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <array>

namespace core {

namespace {

constexpr std::size_t npos = std::string_view::npos;

constexpr std::string_view openings = "([{\"'";
constexpr std::string_view closings = ")]}\"'";
constexpr std::array<std::string_view, 5> unclosed = {"Paréntesis incorrectos", "Corchetes incorrectos",
                                                      "Llaves incorrectas", "Comillas incorrectas",
                                                      "Apóstrofo sin cerrar"};

std::string_view skipped_openings(Skip skip)
{
    switch (skip) {
    case Skip::quotes:
        return "\"";
    case Skip::parentheses:
        return "(\"'";
    case Skip::groups:
        return openings;
    default:
        return "";
    }
}

std::size_t matched_size(std::string_view text, std::size_t at, std::size_t characters)
{
    return character_position(text.substr(at), characters);
}

} // namespace

std::size_t strcie(std::string_view text, Nesting nesting)
{
    std::size_t kind = text.empty() ? npos : openings.find(text[0]);
    if (kind == npos) {
        error_printf("strcie: %s", translate("En caracter inicial"));
        return npos;
    }
    std::string awaited{closings[kind]};
    for (std::size_t i = 1; i < text.size(); ++i) {
        char c = text[i];
        if (c == '\\') {
            ++i;
        } else if (c == awaited.back()) {
            awaited.pop_back();
            if (awaited.empty())
                return i;
        } else if (awaited.back() != '"' && awaited.back() != '\'') {
            std::size_t inner = openings.find(c);
            if (inner != npos && (inner == kind || nesting == Nesting::all_kinds))
                awaited += closings[inner];
        }
    }
    error_text(translate(unclosed[closings.find(awaited.back())]));
    return npos;
}

std::size_t str_next(std::string_view text, std::size_t position, Skip skip)
{
    if (skip != Skip::nothing && text[position] == '\\') {
        ++position;
    } else if (skipped_openings(skip).find(text[position]) != npos) {
        std::size_t closing = strcie(text.substr(position), Nesting::all_kinds);
        return closing == npos ? npos : position + closing + 1;
    }
    if (position < text.size())
        next_character(text, position);
    return position;
}

std::size_t str_find_char(std::string_view text, char32_t character, CompareMode mode, Skip skip)
{
    std::string needle;
    append_character(needle, character);
    return str_find(text, needle, mode, skip);
}

std::size_t str_find(std::string_view text, std::string_view needle, CompareMode mode, Skip skip)
{
    if (needle.empty())
        return npos;
    if (skip == Skip::nothing && (mode == CompareMode::exact || mode == CompareMode::bytes))
        return text.find(needle);
    int characters = static_cast<int>(character_count(needle));
    for (std::size_t at = 0; at < text.size(); at = str_next(text, at, skip)) {
        if (str_compare(text.substr(at), needle, mode, characters) == 0)
            return at;
    }
    return npos;
}

std::size_t str_find_last(std::string_view text, std::string_view needle, CompareMode mode)
{
    std::size_t last = npos;
    std::size_t from = 0;
    for (std::size_t at; (at = str_find(text.substr(from), needle, mode)) != npos;) {
        last = from + at;
        from = str_next(text, last, Skip::nothing);
    }
    return last;
}

std::string str_replace(std::string_view text, std::string_view needle, std::string_view replacement,
                        Occurrences occurrences)
{
    std::size_t characters = character_count(needle);
    std::string result;
    std::size_t at;
    while ((at = str_find(text, needle, CompareMode::ignore_case)) != npos) {
        result.append(text.substr(0, at)).append(replacement);
        text.remove_prefix(at + matched_size(text, at, characters));
        if (occurrences == Occurrences::first)
            break;
    }
    result += text;
    if (occurrences == Occurrences::first || str_find(replacement, needle, CompareMode::ignore_case) != npos)
        return result;

    // What the replacements brought about. The limit is for pairs that grow without end ("ab" by "bbaa").
    std::size_t from = 0;
    for (int left = 10'000; left > 0; --left) {
        at = str_find(std::string_view{result}.substr(from), needle, CompareMode::ignore_case);
        if (at == npos)
            break;
        at += from;
        result.replace(at, matched_size(result, at, characters), replacement);
        from = at - std::min(at, needle.size());
        while (from > 0 && (result[from] & 0xC0) == 0x80)
            --from;
    }
    return result;
}

} // namespace core
