/*
 * Cuts a source text into the tokens that the parser walks through, and tells numbers and possible
 * names apart. read_tokens sends a TokenReader over the text once, testing each position for a
 * blank, a quote, a mark, an operator and, failing these, a word. The marks passed in decide where
 * numbers and lists divide, so one text can split differently under another notation. A reading
 * without error closes with an end token, on which the parser relies to stop.
 */
#include "core/expression/expression_tokens.hpp"

#include "core/error_record.hpp"
#include "core/expression/expression_operator.hpp"
#include "core/text/characters.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::string_view digit_set = "0123456789";

// A line feed is missing here because mark_kind makes it a line_end token. The carriage return
// counts as blank, so CR LF ends one line, not two.
bool is_space(char c)
{
    return c == ' ' || c == '\t' || c == '\r';
}

class TokenReader {
public:
    TokenReader(std::string_view source, NotationMarks marks, std::vector<Token>& tokens)
        : source_(source)
        , marks_(marks)
        , tokens_(tokens)
    {
    }

    int read()
    {
        for (std::size_t size; position_ < source_.size(); position_ += size) {
            char c = source_[position_];
            std::string_view rest = source_.substr(position_);
            // Set before the continue, which still runs the loop's step and would otherwise add an
            // unset size.
            size = 1;
            if (is_space(c))
                continue;
            if (c == '"') {
                size = quoted_size(rest);
                if (size == 0)
                    return error_printf("%s (%s)", translate("Comillas incorrectas"), source_);
                // The text goes in without its quotes, but size covers them. A backslash before an
                // inner quote stays in the text.
                add(TokenKind::quoted, rest.substr(1, size - 2), size);
            } else if (TokenKind kind = mark_kind(c); kind != TokenKind::word) {
                add(kind, rest.substr(0, 1), size);
            } else if (const OperatorSign* sign = find_operator(rest)) {
                size = sign->text.size();
                add(TokenKind::sign, sign->text, size);
            } else {
                size = word_size(rest);
                add_word(rest.substr(0, size));
            }
        }
        add(TokenKind::end, "", 0);
        return 0;
    }

private:
    TokenKind mark_kind(char c) const
    {
        if (c == '\n')
            return TokenKind::line_end;
        if (c == marks_.separator)
            return TokenKind::separator;
        if (c == '(' || c == '[' || c == '{')
            return TokenKind::open;
        if (c == ')' || c == ']' || c == '}')
            return TokenKind::close;
        // Here word means that the character is no mark; read and word_size test for it.
        return TokenKind::word;
    }

    // With both quotes; 0 when the second one is missing.
    static std::size_t quoted_size(std::string_view text)
    {
        std::size_t end = text.find('"', 1);
        // A quote right after a backslash belongs to the text, so the search goes on behind it.
        while (end != text.npos && text[end - 1] == '\\')
            end = text.find('"', end + 1);
        return end == text.npos ? 0 : end + 1;
    }

    std::size_t word_size(std::string_view text) const
    {
        // read has ruled out everything else for the first character, so a word has at least one
        // and the reader always advances.
        std::size_t end = 1;
        for (; end < text.size(); ++end) {
            char c = text[end];
            if (is_space(c) || c == '"' || mark_kind(c) != TokenKind::word)
                break;
            if (find_operator(text.substr(end)) && !is_exponent_sign(text, end))
                break;
        }
        return end;
    }

    // The sign in "1,5E+3" joins no two values.
    bool is_exponent_sign(std::string_view text, std::size_t at) const
    {
        // With a decimal comma, the "+" in 1,5E+3 has "E" before it, a digit after it and the
        // number 1,5 in front, so it stays in the word. In aE+3 the front is no number, and "+" is
        // an operator.
        return (text[at] == '+' || text[at] == '-') && (text[at - 1] == 'E' || text[at - 1] == 'e') &&
               at + 1 < text.size() && digit_set.find(text[at + 1]) != text.npos &&
               is_number(text.substr(0, at - 1), marks_.decimal);
    }

    void add(TokenKind kind, std::string_view text, std::size_t size)
    {
        // position_ still stands at the start of the token, because the loop adds the size
        // afterwards.
        tokens_.push_back({kind, std::string{text}, position_, position_ + size});
    }

    void add_word(std::string_view word)
    {
        // Word operators are kept apart, so a y b stays three tokens instead of becoming one name.
        bool joins = !tokens_.empty() && tokens_.back().kind == TokenKind::word &&
                     !find_word_operator(word) && !find_word_operator(tokens_.back().text);
        if (!joins)
            return add(TokenKind::word, word, word.size());
        tokens_.back().text += word;
        // The end moves past the blanks left out of the text, so messages cut from the source show
        // them as written.
        tokens_.back().end = position_ + word.size();
    }

    std::string_view source_;
    NotationMarks marks_;
    std::vector<Token>& tokens_;
    std::size_t position_ = 0;
};

} // namespace

NotationMarks notation_marks(Cexp::Notation notation)
{
    // The two marks of a notation must differ, since a word ends at the separator: with a comma
    // for both, 1,5 would become three tokens.
    switch (notation) {
    case Cexp::Notation::point_and_comma:
        return {'.', ','};
    case Cexp::Notation::point_and_colon:
        return {'.', ':'};
    default:
        return {number_separators.decimal, number_separators.list};
    }
}

int read_tokens(std::string_view source, NotationMarks marks, std::vector<Token>& tokens)
{
    return TokenReader{source, marks, tokens}.read();
}

bool is_number(std::string_view word, char decimal)
{
    // Shortens word itself and returns how many digits went, so the checks below look at what is
    // left.
    auto skip_digits = [&word] {
        std::size_t digits = std::min(word.find_first_not_of(digit_set), word.size());
        word.remove_prefix(digits);
        return digits;
    };
    std::size_t digits = skip_digits();
    if (word.starts_with(decimal)) {
        word.remove_prefix(1);
        // Digits on either side of the mark are enough: "5," and ",5" pass with a decimal comma, a
        // lone "," does not.
        digits += skip_digits();
    }
    if (digits > 0 && (word.starts_with('E') || word.starts_with('e'))) {
        word.remove_prefix(1);
        if (word.starts_with('+') || word.starts_with('-'))
            word.remove_prefix(1);
        // The count starts afresh, so an exponent needs digits of its own and "1E" or "1E+" is no
        // number.
        digits = skip_digits();
    }
    return digits > 0 && word.empty();
}

std::string_view find_wrong_character(std::string_view name)
{
    constexpr std::u32string_view further = U"_.$@:'ÁÉÍÓÚÜáéíóúüñÑµ";
    for (std::size_t position = 0; position < name.size();) {
        std::size_t start = position;
        // next_character moves position past a whole character, so an accented letter is compared,
        // and returned if wrong, in one piece. Digits are accepted in first place too.
        char32_t c = next_character(name, position);
        bool is_plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
        if (!is_plain && further.find(c) == further.npos)
            return name.substr(start, position - start);
    }
    return {};
}

} // namespace core
