#include "ado/select_shape.hpp"

#include "ado/names.hpp"

#include <algorithm>

namespace ado {

namespace {

constexpr std::string_view quotes = "'\"`[";

bool is_name(char letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
           (letter >= '0' && letter <= '9') || letter == '_' || (letter & 0x80);
}

// The words, signs, literals and whole parentheses of a statement.
class Words {
public:
    explicit Words(std::string_view text)
        : text_(text)
    {
    }

    bool next()
    {
        begin_ = text_.find_first_not_of(" \t\r\n", at_);
        if (begin_ == text_.npos)
            return false;
        at_ = begin_;
        int depth = 0;
        do {
            char first = text_[at_++];
            if (quotes.find(first) != quotes.npos)
                at_ = std::min(text_.find(first == '[' ? ']' : first, at_), text_.size() - 1) + 1;
            else if (is_name(first))
                while (at_ < text_.size() && is_name(text_[at_]))
                    ++at_;
            depth += (first == '(') - (first == ')');
        } while (depth > 0 && at_ < text_.size());
        return true;
    }

    bool is_before(char sign) const { return at_ < text_.size() && text_[at_] == sign; }
    std::size_t begin() const { return begin_; }
    std::string text() const { return std::string{text_.substr(begin_, at_ - begin_)}; }
    bool is(std::string_view word) const { return equal_names(text_.substr(begin_, at_ - begin_), word); }

    std::string name() const // without its quotes
    {
        std::string word = text();
        return quotes.find(word.front()) != quotes.npos && word.size() > 1 ? word.substr(1, word.size() - 2)
                                                                           : word;
    }

private:
    std::string_view text_;
    std::size_t at_ = 0;
    std::size_t begin_ = 0;
};

} // namespace

SelectShape select_shape(std::string_view sql)
{
    SelectShape shape;
    Words words{sql};
    if (!words.next() || !words.is("select"))
        return shape;
    enum class Part { list, table, after_table, rest } part = Part::list;
    while (words.next()) {
        if (words.is("union") || words.is("intersect") || words.is("except")) {
            shape.is_compound = true;
        } else if (words.is("group")) {
            shape.is_grouped = true;
            part = Part::rest;
        } else if (part == Part::list) {
            shape.is_grouped |= words.is("distinct");
            shape.may_select_ide |= words.is("*") || equal_names(words.name(), "ide");
            if (words.is("from")) {
                shape.list_end = words.begin();
                part = Part::table;
            }
        } else if (part == Part::table) {
            shape.is_compound |= words.name().starts_with('(');
            std::string schema;
            while (words.is_before('.')) {
                schema += words.text() + ".";
                words.next();
                words.next();
            }
            shape.tables.push_back({schema + words.text(), words.name()});
            part = Part::after_table;
        } else if (part == Part::after_table) {
            if (words.is(",") || words.is("join"))
                part = Part::table;
            else if (words.is("where") || words.is("order") || words.is("having") || words.is("limit"))
                part = Part::rest;
        }
    }
    return shape;
}

} // namespace ado
