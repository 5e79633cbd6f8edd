#pragma once

#include "core/expression/expression.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace core {

enum class TokenKind {
    end,
    line_end,
    word, // a number, a name or a word operator
    quoted,
    sign,
    open, // ( [ {
    close,
    separator,
};

struct Token {
    TokenKind kind;
    std::string text;
    std::size_t begin, end; // in the source
};

struct NotationMarks {
    char decimal;
    char separator;
};
NotationMarks notation_marks(Cexp::Notation notation);

// Blanks between two words are left out, so "1 000" is one number.
int read_tokens(std::string_view source, NotationMarks marks, std::vector<Token>& tokens);

// "12", "1,5" or "1,5E+3"
bool is_number(std::string_view word, char decimal);

// The first character of a word that no name may hold, empty when it is a good name.
std::string_view find_wrong_character(std::string_view name);

} // namespace core
