#pragma once

#include "ado/names.hpp"

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

namespace ado {

// Letters of every alphabet: the bytes above ASCII belong to names.
constexpr bool is_name_character(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' ||
           c == '$' || c == '@' || static_cast<signed char>(c) < 0;
}

struct SqlToken {
    enum class Kind : std::uint8_t {
        word,        // a keyword or a bare name
        number,      // 1.5
        literal,     // 'text', with its quotes
        quoted_name, // [name], "name" or `name`, with its quotes
        marker,      // the "?" of a bound value
        open,        // (
        close,       // )
        symbol,      // any other character
    };
    Kind kind;
    std::uint32_t begin; // in the statement's text
    std::uint32_t end;
    std::uint32_t link = 0; // a marker's value, or the place of a parenthesis' other half
};

// A stretch of tokens: [first, last)
struct SqlRange {
    std::size_t first = 0;
    std::size_t last = 0;
    bool empty() const { return first >= last; }
};

// The tokens of a statement, which must live on. Keywords are found in any letter case.
class SqlTokens {
public:
    explicit SqlTokens(std::string_view text);

    // False when a quote or a parenthesis lacks its other half.
    bool is_well_formed() const { return well_formed_; }

    std::size_t size() const { return tokens_.size(); }
    SqlRange all() const { return {0, size()}; }
    const SqlToken& operator[](std::size_t index) const { return tokens_[index]; }
    std::string_view text(std::size_t index) const
    {
        return source_.substr(tokens_[index].begin, tokens_[index].end - tokens_[index].begin);
    }

    bool is_kind(std::size_t index, SqlToken::Kind kind) const
    {
        return index < size() && tokens_[index].kind == kind;
    }
    bool is_word(std::size_t index, std::string_view keyword) const
    {
        return is_kind(index, SqlToken::Kind::word) && equal_names(text(index), keyword);
    }
    bool is_symbol(std::size_t index, char symbol) const
    {
        return is_kind(index, SqlToken::Kind::symbol) && source_[tokens_[index].begin] == symbol;
    }

    // Whether no blank stands between this token and the next.
    bool is_joined(std::size_t index) const
    {
        return index + 1 < size() && tokens_[index].end == tokens_[index + 1].begin;
    }

    // The token behind this one, or behind the parentheses that it opens.
    std::size_t next(std::size_t index) const
    {
        return (is_kind(index, SqlToken::Kind::open) ? tokens_[index].link : index) + 1;
    }
    // The first such token outside inner parentheses, or the end of the range.
    std::size_t find_word(SqlRange range, std::string_view keyword) const;
    std::size_t find_symbol(SqlRange range, char symbol) const;

    bool has_name(std::string_view name) const; // bare or in quotes

private:
    void link_parentheses();

    std::string_view source_;
    std::vector<SqlToken> tokens_;
    bool well_formed_ = true;
};

} // namespace ado
