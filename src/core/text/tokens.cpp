#include "core/text/tokens.hpp"

#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::string_view line_blanks = " \t\r\n";
constexpr std::string_view digits = "0123456789";

bool is_separator(char c, char separator)
{
    return separator == 0 ? line_blanks.find(c) != line_blanks.npos : c == separator;
}

void skip_while(std::string_view& rest, std::string_view characters)
{
    rest.remove_prefix(std::min(rest.find_first_not_of(characters), rest.size()));
}

} // namespace

std::optional<std::string_view> str_token(std::string_view& rest, char separator, Skip skip)
{
    if (separator == 0)
        skip_while(rest, line_blanks);
    if (rest.empty())
        return std::nullopt;
    std::size_t end = 0;
    while (end < rest.size() && !is_separator(rest[end], separator))
        end = str_next(rest, end, skip);
    if (end == rest.npos) {
        rest = {};
        return std::nullopt;
    }
    std::string_view token = rest.substr(0, end);
    if (separator == '\n' && end < rest.size() && token.ends_with('\r'))
        token.remove_suffix(1);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return token;
}

std::optional<std::string_view> str_token_trim(std::string_view& rest, char separator, Skip skip)
{
    while (!rest.empty() && is_blank(rest.front()))
        rest.remove_prefix(1);
    std::optional<std::string_view> token = str_token(rest, separator, skip);
    if (token)
        token = trim_view(*token);
    return token;
}

std::string str_unwrap(std::string_view text)
{
    text = trim_view(text);
    constexpr std::string_view openings = "([{\"'";
    if (text.size() >= 2 && openings.find(text.front()) != openings.npos &&
        strcie(text, Nesting::all_kinds) == text.size() - 1)
        text = text.substr(1, text.size() - 2);
    return std::string{text};
}

std::optional<std::string> key_value_of(std::string_view text, std::string_view key,
                                        std::string_view terminators)
{
    std::size_t at = str_find(text, std::string{key} + "=", CompareMode::ignore_case);
    if (key.empty() || at == text.npos)
        return std::nullopt;
    text.remove_prefix(at);
    text.remove_prefix(text.find('=') + 1);
    return std::string{text.substr(0, text.find_first_of(terminators))};
}

int modifier_value(std::string_view text, char letter, int absent, int bare, int minimum, int maximum,
                   int skip)
{
    std::size_t at = text.find(letter);
    if (at == text.npos)
        return absent;
    text.remove_prefix(at + 1);
    for (; skip > 0; --skip) {
        skip_while(text, "-0123456789");
        if (!text.starts_with(':'))
            return absent;
        text.remove_prefix(1);
    }
    if (text.empty() || (text[0] != '-' && digits.find(text[0]) == digits.npos))
        return bare;
    return std::clamp(text_to_int_plain(text), minimum, maximum);
}

} // namespace core
