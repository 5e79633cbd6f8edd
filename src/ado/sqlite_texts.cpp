/*
 * Matches and orders text by character weights in the mode that ignores accents. A LIKE pattern is
 * turned once into a list of weights and wildcard marks, kept with the statement, and then
 * compared with the text of row after row. The collation goes by the same mode but compares whole
 * texts.
 */
#include "ado/sqlite_texts.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"

#include <sqlite3.h>

#include <algorithm>
#include <array>
#include <memory>
#include <string_view>
#include <vector>

namespace ado {

namespace {

using core::CompareMode;
using core::next_character;

// Above the last Unicode character, 10FFFF, so a missing or empty escape equals nothing in a
// pattern.
constexpr char32_t no_character = 0xFFFFFFFF;

// Searches read every row, and nearly all that they read is ASCII.
const std::array<int, 128> weights_of_ascii = [] {
    std::array<int, 128> weights;
    for (std::size_t i = 0; i < weights.size(); ++i)
        weights[i] = core::character_weight(static_cast<char32_t>(i), CompareMode::ignore_accents);
    return weights;
}();

// The table and the call use the same mode, so a character weighs the same by either way.
int weight(char32_t character)
{
    return character < weights_of_ascii.size()
               ? weights_of_ascii[character]
               : core::character_weight(character, CompareMode::ignore_accents);
}

// What a text must have, character by character.
struct Pattern {
    // Stand among the weights in one list, so they must differ from whatever character_weight
    // returns.
    static constexpr int any_character = -1, any_text = -2; // "_" and "%"

    char32_t escape;
    std::vector<int> weights;
};

// With "!" as escape, "5!%%" becomes the weights of 5 and % and then any_text. An escape at the
// very end has nothing to protect and is read like other characters.
Pattern read_pattern(std::string_view text, char32_t escape)
{
    Pattern pattern{escape, {}};
    for (std::size_t at = 0; at < text.size();) {
        char32_t character = next_character(text, at);
        if (character == escape && at < text.size())
            pattern.weights.push_back(weight(next_character(text, at)));
        else
            pattern.weights.push_back(character == '%'   ? Pattern::any_text
                                      : character == '_' ? Pattern::any_character
                                                         : weight(character));
    }
    return pattern;
}

bool is_like(std::string_view text, const std::vector<int>& pattern)
{
    // Position 0 in behind_percent means that no "%" was met, as the place behind one is at least
    // 1.
    std::size_t in_text = 0, in_pattern = 0, taken = 0, behind_percent = 0;
    while (in_text < text.size()) {
        const int wanted = in_pattern < pattern.size() ? pattern[in_pattern] : 0;
        if (wanted == Pattern::any_text) {
            // Only the last "%" is remembered: what stood before it has matched as early as
            // possible, so moving that further gains nothing. For "aab" like "%ab", the first try
            // fails at the second a, the next starts there and succeeds.
            taken = in_text;
            behind_percent = ++in_pattern;
            continue;
        }
        std::size_t next = in_text;
        const int found = weight(next_character(text, next));
        if (in_pattern < pattern.size() && (wanted == found || wanted == Pattern::any_character)) {
            in_text = next;
            ++in_pattern;
        } else if (behind_percent != 0) { // which takes one character more
            // Steps over a whole character, not a byte, to stay at the start of one in UTF-8.
            next_character(text, taken);
            in_text = taken;
            in_pattern = behind_percent;
        } else {
            return false;
        }
    }
    // What is left of the pattern must match nothing: "a" is like "a%%", but not like "a_".
    return std::all_of(pattern.begin() + in_pattern, pattern.end(),
                       [](int wanted) { return wanted == Pattern::any_text; });
}

std::string_view text_of(sqlite3_value* value)
{
    // The text is asked for before its size, since this call may convert the value and so change
    // its length.
    const unsigned char* text = sqlite3_value_text(value);
    return {reinterpret_cast<const char*>(text), static_cast<std::size_t>(sqlite3_value_bytes(value))};
}

// "text like pattern escape character" comes as (pattern, text, character).
void like(sqlite3_context* context, int count, sqlite3_value** values)
{
    // Returning without a result gives NULL, as SQL wants it.
    for (int i = 0; i < count; ++i)
        if (sqlite3_value_type(values[i]) == SQLITE_NULL)
            return;
    std::size_t start = 0;
    std::string_view escape_text = count == 3 ? text_of(values[2]) : "";
    char32_t escape = escape_text.empty() ? no_character : next_character(escape_text, start);

    // The library keeps what was made of a value for as long as the value stays the same.
    if (auto* kept = static_cast<Pattern*>(sqlite3_get_auxdata(context, 0)); kept && kept->escape == escape)
        return sqlite3_result_int(context, is_like(text_of(values[1]), kept->weights));
    auto pattern = std::make_unique<Pattern>(read_pattern(text_of(values[0]), escape));
    // Matched before the pattern is handed over, because the library may delete it at once.
    sqlite3_result_int(context, is_like(text_of(values[1]), pattern->weights));
    sqlite3_set_auxdata(context, 0, pattern.release(), [](void* old) { delete static_cast<Pattern*>(old); });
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
