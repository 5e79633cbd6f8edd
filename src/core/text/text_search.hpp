#pragma once

#include "core/text/collation.hpp"

#include <string>
#include <string_view>

namespace core {

// Positions are bytes from the start of the text; std::string_view::npos is "not found".

// What a search or a split passes over whole. Every kind but the first takes a backslash as
// "the next character is an ordinary one".
enum class Skip {
    nothing,
    escapes,
    quotes,      // "double quotes"
    parentheses, // and (parentheses) and 'single quotes'
    groups,      // and [brackets] and {braces}
};

std::size_t str_find_char(std::string_view text, char32_t character, CompareMode mode = CompareMode::exact,
                          Skip skip = Skip::nothing);
std::size_t str_find(std::string_view text, std::string_view needle, CompareMode mode = CompareMode::exact,
                     Skip skip = Skip::nothing);
std::size_t str_find_last(std::string_view text, std::string_view needle,
                          CompareMode mode = CompareMode::exact);

enum class Occurrences { first, all };

// Letter case is ignored in the search. A text that a replacement brings about is replaced
// too ("  " by " " leaves no double space), unless the replacement itself holds the needle.
std::string str_replace(std::string_view text, std::string_view needle, std::string_view replacement,
                        Occurrences occurrences = Occurrences::all);

enum class Nesting {
    same_kind, // "(a[b)c]" closes at its ")"
    all_kinds, // every group inside is passed over whole first
};

// The closing partner of the bracket or quote that begins the text; npos and a recorded error
// when there is none.
std::size_t strcie(std::string_view text, Nesting nesting);

// Where reading goes on behind the character at a position, or behind the escape or group that
// begins there; npos and a recorded error when the group is not closed.
std::size_t str_next(std::string_view text, std::size_t position, Skip skip);

} // namespace core
