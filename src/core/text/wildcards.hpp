#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace core {

// Patterns that people type. Letter case counts.
//   *         any text, also none          ?         one character
//   [a-cx]    one of these characters      {0-9}     a run of them, as long as it goes, also none
//   [!a-c]    and one, or a run, of others !*.txt    everything but that
// A pattern whose set is not closed matches nothing.

// 0 when the whole text matches.
int wildcard_compare(std::string_view text, std::string_view pattern);

// The same, or for a search in words: "casa* y (*nueva o obra 1*)". The words are y, and, &, o, or, |,
// xor and ^, with a blank on both sides; "y" binds strongest.
int pattern_compare(std::string_view text, std::string_view search);

// Renames by pattern: *.txt and *.bak make informe.bak of informe.txt. Nothing when the text does
// not match.
std::optional<std::string> wildcard_substitute(std::string_view pattern, std::string_view replacement,
                                               std::string_view text);

} // namespace core
