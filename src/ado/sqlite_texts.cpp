#include "ado/sqlite_texts.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"

#include <sqlite3.h>

#include <array>
#include <string_view>

namespace ado {

namespace {

using core::CompareMode;
using core::next_character;

constexpr char32_t no_character = 0xFFFFFFFF;

// Searches read every row, and nearly all that they read is ASCII.
const std::array<int, 128> weights_of_ascii = [] {
    std::array<int, 128> weights;
    for (std::size_t i = 0; i < weights.size(); ++i)
        weights[i] = core::character_weight(static_cast<char32_t>(i), CompareMode::ignore_accents);
    return weights;
}();

int weight(char32_t character)
{
    return character < weights_of_ascii.size()
               ? weights_of_ascii[character]
               : core::character_weight(character, CompareMode::ignore_accents);
}

// Where a pattern and a text part, the last "%" takes one character more.
bool is_like(std::string_view text, std::string_view pattern, char32_t escape)
{
    std::size_t in_text = 0, in_pattern = 0, taken = text.npos, behind_percent = 0;
    while (in_text < text.size()) {
        bool fits = false;
        std::size_t next_in_text = in_text, next_in_pattern = in_pattern;
        if (in_pattern < pattern.size()) {
            char32_t wanted = next_character(pattern, next_in_pattern);
            bool is_escaped = wanted == escape && next_in_pattern < pattern.size();
            if (is_escaped)
                wanted = next_character(pattern, next_in_pattern);
            if (wanted == '%' && !is_escaped) {
                taken = in_text;
                behind_percent = in_pattern = next_in_pattern;
                continue;
            }
            char32_t found = next_character(text, next_in_text);
            fits = (wanted == '_' && !is_escaped) || weight(found) == weight(wanted);
        }
        if (!fits) {
            if (taken == text.npos)
                return false;
            next_character(text, taken);
            next_in_text = taken;
            next_in_pattern = behind_percent;
        }
        in_text = next_in_text;
        in_pattern = next_in_pattern;
    }
    return pattern.find_first_not_of('%', in_pattern) == pattern.npos;
}

std::string_view text_of(sqlite3_value* value)
{
    const unsigned char* text = sqlite3_value_text(value);
    return {reinterpret_cast<const char*>(text), static_cast<std::size_t>(sqlite3_value_bytes(value))};
}

// "text like pattern escape character" comes as (pattern, text, character).
void like(sqlite3_context* context, int count, sqlite3_value** values)
{
    for (int i = 0; i < count; ++i)
        if (sqlite3_value_type(values[i]) == SQLITE_NULL)
            return;
    std::size_t start = 0;
    std::string_view escape = count == 3 ? text_of(values[2]) : "";
    sqlite3_result_int(context, is_like(text_of(values[1]), text_of(values[0]),
                                        escape.empty() ? no_character : next_character(escape, start)));
}

int compare(void*, int size, const void* text, int other_size, const void* other)
{
    return core::str_compare({static_cast<const char*>(text), static_cast<std::size_t>(size)},
                             {static_cast<const char*>(other), static_cast<std::size_t>(other_size)},
                             CompareMode::ignore_accents);
}

} // namespace

void add_text_functions(sqlite3* database)
{
    for (int count : {2, 3})
        sqlite3_create_function(database, "like", count, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, like,
                                nullptr, nullptr);
    sqlite3_create_collation(database, "PEOPLE", SQLITE_UTF8, nullptr, compare);
}

} // namespace ado
