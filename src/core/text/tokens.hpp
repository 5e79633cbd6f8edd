#pragma once

#include "core/text/text_search.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace core {

// Each call takes the next token from the front of the rest:
//     while (auto token = str_token(rest, ','))
// Separator 0 means any run of blanks, tabs and line ends. Empty tokens between two separators
// count, but not one behind the last separator. A group that is not closed is a recorded error
// and ends the tokens.
std::optional<std::string_view> str_token(std::string_view& rest, char separator, Skip skip = Skip::nothing);

// The same without the blanks around each token; blank lines give no token.
std::optional<std::string_view> str_token_trim(std::string_view& rest, char separator,
                                               Skip skip = Skip::nothing);

// Separators inside quotes and brackets do not cut.
inline std::optional<std::string_view> str_token_quoted(std::string_view& rest, char separator,
                                                        Skip skip = Skip::groups)
{
    return str_token(rest, separator, skip);
}

inline std::optional<std::string_view> str_token_quoted_trim(std::string_view& rest, char separator)
{
    return str_token_trim(rest, separator, Skip::groups);
}

// The text without blanks around it and without one pair of brackets or quotes that encloses it.
std::string str_unwrap(std::string_view text);

// What follows "key=" in a text, up to the first of the terminators.
std::optional<std::string> key_value_of(std::string_view text, std::string_view key,
                                        std::string_view terminators);

// The number behind a letter in an option text such as "n5m2:3": "absent" without the letter,
// "bare" when no number follows it, else kept between the limits. Skip passes over that many
// numbers that end in ":".
int modifier_value(std::string_view text, char letter, int absent, int bare, int minimum, int maximum,
                   int skip = 0);

} // namespace core
