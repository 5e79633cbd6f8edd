#include "ado/sql_tokens.hpp"

#include "core/text/digits.hpp"
#include "core/text/text.hpp"

#include <algorithm>
#include <utility>

namespace ado {

using core::is_digit;

namespace {

using core::is_blank;
using Kind = SqlToken::Kind;

// Behind the closing quote; a doubled quote stays inside.
std::size_t end_of_quotes(std::string_view text, std::size_t begin, char closing)
{
    for (std::size_t end = text.find(closing, begin + 1); end != std::string_view::npos;
         end = text.find(closing, end + 2))
        if (text.substr(end + 1, 1) != std::string_view{&closing, 1})
            return end + 1;
    return std::string_view::npos;
}

SqlToken::Kind kind_of(char c)
{
    switch (c) {
    case '\'':
        return Kind::literal;
    case '[':
    case '"':
    case '`':
        return Kind::quoted_name;
    case '?':
        return Kind::marker;
    case '(':
        return Kind::open;
    case ')':
        return Kind::close;
    default:
        if (is_digit(c))
            return Kind::number;
        return is_name_character(c) ? Kind::word : Kind::symbol;
    }
}

std::size_t end_of_token(std::string_view text, std::size_t begin, Kind kind)
{
    std::size_t end = begin + 1;
    switch (kind) {
    case Kind::literal:
    case Kind::quoted_name:
        return end_of_quotes(text, begin, text[begin] == '[' ? ']' : text[begin]);
    case Kind::word:
    case Kind::number:
        while (end < text.size() &&
               (is_name_character(text[end]) || (kind == Kind::number && text[end] == '.')))
            ++end;
        return end;
    default:
        return end;
    }
}

} // namespace

SqlTokens::SqlTokens(std::string_view text)
    : source_(text)
{
    tokens_.reserve(text.size() / 4 + 8);
    std::uint32_t markers = 0;
    for (std::size_t position = 0; position < text.size();) {
        if (is_blank(text[position])) {
            ++position;
            continue;
        }
        Kind kind = kind_of(text[position]);
        std::size_t end = end_of_token(text, position, kind);
        if (end == std::string_view::npos) {
            well_formed_ = false;
            return;
        }
        tokens_.push_back({kind, static_cast<std::uint32_t>(position), static_cast<std::uint32_t>(end),
                           kind == Kind::marker ? markers++ : 0});
        position = end;
    }
    link_parentheses();
}

void SqlTokens::link_parentheses()
{
    // The open ones form a chain through their links until they are closed.
    constexpr std::uint32_t none = ~std::uint32_t{0};
    std::uint32_t innermost = none;
    for (std::uint32_t i = 0; i < tokens_.size(); ++i) {
        if (tokens_[i].kind == Kind::open) {
            tokens_[i].link = std::exchange(innermost, i);
        } else if (tokens_[i].kind == Kind::close) {
            if (innermost == none) {
                well_formed_ = false;
                return;
            }
            tokens_[i].link = innermost;
            innermost = std::exchange(tokens_[innermost].link, i);
        }
    }
    well_formed_ = innermost == none;
}

std::size_t SqlTokens::find_word(SqlRange range, std::string_view keyword) const
{
    std::size_t i = range.first;
    while (i < range.last && !is_word(i, keyword))
        i = next(i);
    return std::min(i, range.last);
}

std::size_t SqlTokens::find_symbol(SqlRange range, char symbol) const
{
    std::size_t i = range.first;
    while (i < range.last && !is_symbol(i, symbol))
        i = next(i);
    return std::min(i, range.last);
}

bool SqlTokens::has_name(std::string_view name) const
{
    for (std::size_t i = 0; i < size(); ++i)
        if (is_word(i, name) || (is_kind(i, SqlToken::Kind::quoted_name) &&
                                 equal_names(text(i).substr(1, text(i).size() - 2), name)))
            return true;
    return !well_formed_ && contains_name(source_, name); // behind an apostrophe in a comment
}

} // namespace ado
