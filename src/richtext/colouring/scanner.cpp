#include "core/text/characters.hpp"
#include "core/text/digits.hpp"
#include "richtext/colouring.hpp"

namespace richtext {

using core::is_digit;

namespace {

using Rules = Syntax::Rules;

constexpr std::string_view listing_separators = " %~'\"\\|&?()[]{}.,:;+-*/=!<>";

class Scanner {
public:
    Scanner(std::string_view line, const Syntax& syntax, ScanState& state)
        : line_(line)
        , syntax_(syntax)
        , state_(state)
        , is_listing_(syntax.rules == Rules::listing)
    {
    }

    std::vector<Piece> scan()
    {
        while (position_ < line_.size()) {
            if (state_.in_comment)
                scan_block_comment(0);
            else if (stands_at(position_, "/*"))
                scan_block_comment(2);
            else if (begins_comment(position_))
                add(Token::comment, line_.size(), true, false);
            else if (state_.quote != 0)
                scan_string(0);
            else if (is_quote(position_))
                scan_string(1);
            else if (is_in_word(line_[position_]))
                scan_word();
            else
                add(Token::plain, position_ + 1);
        }
        if (!is_listing_)
            state_.quote = 0;
        return std::move(pieces_);
    }

private:
    bool stands_at(std::size_t at, std::string_view text) const { return line_.substr(at).starts_with(text); }

    bool begins_comment(std::size_t at) const
    {
        return stands_at(at, "/*") || stands_at(at, syntax_.rules == Rules::sql_editor ? "--" : "//");
    }

    bool is_quote(std::size_t at) const
    {
        if (line_[at] != '"' && line_[at] != '\'')
            return false;
        const std::size_t backslashes = at - (line_.substr(0, at).find_last_not_of('\\') + 1);
        return syntax_.rules == Rules::sql_editor || (is_listing_ ? backslashes != 1 : backslashes % 2 == 0);
    }

    bool is_in_word(char byte) const
    {
        const auto code = static_cast<unsigned char>(byte);
        if (is_listing_)
            return code >= ' ' && listing_separators.find(byte) == listing_separators.npos;
        return code >= 0x80 || is_digit(byte) || byte == '_' ||
               ((code | 0x20) >= 'a' && (code | 0x20) <= 'z');
    }

    void add(Token token, std::size_t end, bool opens = true, bool closes = true)
    {
        pieces_.push_back({token, line_.substr(position_, end - position_), opens, closes});
        position_ = end;
    }

    // Of these two, the opening is the length of the sign that begins them; 0 when they go on.
    void scan_block_comment(std::size_t opening)
    {
        const std::size_t end = line_.find("*/", position_ + opening);
        state_.in_comment = end == line_.npos;
        add(Token::comment, state_.in_comment ? line_.size() : end + 2, opening > 0, !state_.in_comment);
    }

    void scan_string(std::size_t opening)
    {
        if (opening > 0)
            state_.quote = line_[position_];
        std::size_t end = position_ + opening;
        for (; state_.quote != 0 && end < line_.size() && !(is_listing_ && begins_comment(end)); ++end)
            if (line_[end] == state_.quote && is_quote(end))
                state_.quote = 0;
        add(Token::string, end, opening > 0, state_.quote == 0);
    }

    void scan_word()
    {
        const bool is_number = !is_listing_ && is_digit(line_[position_]);
        std::size_t end = position_;
        while (end < line_.size() && (is_in_word(line_[end]) || (is_number && line_[end] == '.')))
            ++end;
        const std::string_view word = line_.substr(position_, end - position_);
        if (is_listing_ ? is_number_word(word) : is_number)
            add(Token::number, end);
        else if (syntax_.keywords.contains(word))
            add(Token::keyword, end);
        else
            add(syntax_.host_names.contains(word) ? Token::host_name : Token::identifier, end);
    }

    const std::string_view line_;
    const Syntax& syntax_;
    ScanState& state_;
    const bool is_listing_;
    std::size_t position_ = 0;
    std::vector<Piece> pieces_;
};

} // namespace

WordList::WordList(std::string_view words, Case letter_case)
    : case_(letter_case)
{
    for (std::size_t start = 0, end = 0; end != words.npos; start = end + 1) {
        end = words.find(' ', start);
        words_.insert(words.substr(start, end - start));
    }
}

bool WordList::contains(std::string_view word) const
{
    return case_ == Case::any ? words_.contains(core::str_lower(word)) : words_.contains(word);
}

bool is_number_word(std::string_view word)
{
    return word.find_first_not_of("0123456789.,eE+-") == word.npos && std::ranges::any_of(word, is_digit);
}

std::vector<Piece> scan_line(std::string_view line, const Syntax& syntax, ScanState& state)
{
    return Scanner{line, syntax, state}.scan();
}

} // namespace richtext
