/*
 * Puts marks into script source, takes them out again and maps places between the two.
 * names_to_mark and has_semicolon_after_brace scan a text to tell whether it needs a parse at all.
 * The insertions found by the parse then drive marked(), and source_column uses them to lead back
 * to the source. Both rely on insertions sorted by line and column.
 */
#include "script/engine/marked_text.hpp"

#include "core/text/characters.hpp"
#include "core/text/text_search.hpp"

#include <algorithm>
#include <unordered_set>

namespace script {

namespace {

// Goes through a text by the lines and columns that the parser counts.
class Reader {
public:
    explicit Reader(std::string_view text)
        : text_(text)
    {
    }

    // Never goes back: for a place already passed it answers the current position. A column beyond
    // the end of its line stops at the start of the next, as (1, 0) is greater than (0, 99).
    std::size_t advance_to(int line, int column)
    {
        while (position_ < text_.size() && std::pair{line_, column_} < std::pair{line, column}) {
            const char32_t character = core::next_character(text_, position_);
            // In a carriage return with a line feed after it, only the line feed ends the line, so
            // the pair counts once.
            const bool ends_line = character == '\n' || character == U'\u2028' || character == U'\u2029' ||
                                   (character == '\r' && !text_.substr(position_).starts_with('\n'));
            line_ += ends_line;
            column_ = ends_line ? 0 : column_ + 1;
        }
        return position_;
    }

private:
    std::string_view text_;
    std::size_t position_ = 0;
    int line_ = 0;
    int column_ = 0;
};

bool is_in_word(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '$';
}

// Where one is closed that was opened before that position. Those in quotes do not count.
std::size_t end_of_parenthesis(std::string_view text, std::size_t at)
{
    char quote = 0;
    // Starts at 1 for the parenthesis already open: in `f(x)) + 1` from 0, the depth goes to 2, 1
    // and 0, and the answer is 4.
    for (int depth = 1; at < text.size(); ++at) {
        const char c = text[at];
        if (quote != 0 && c == '\\')
            ++at;
        else if (quote != 0)
            quote = c == quote ? 0 : quote;
        else if (c == '"' || c == '\'' || c == '`')
            quote = c;
        else if ((depth += (c == '(') - (c == ')')) == 0)
            return at;
    }
    return text.size();
}

} // namespace

std::string MarkedText::marked() const
{
    std::string text;
    Reader reader{source};
    std::size_t copied = 0;
    for (const Insertion& insertion : insertions) {
        const std::size_t position = reader.advance_to(insertion.line, insertion.column);
        text.append(source, copied, position - copied).append(insertion.text);
        copied = position;
    }
    return text.append(source, copied);
}

std::string unmarked(std::string text)
{
    for (std::string_view mark : {read_mark, eval_mark})
        for (std::size_t at; (at = text.find(mark)) != text.npos;) {
            // `$read(hoy) + 1` turns into `(hoy) + 1`, then `hoy) + 1`, then `hoy + 1`. With no
            // parenthesis after it, as in `x.pag$read`, the mark alone goes.
            text.erase(at, mark.size());
            if (at == text.size() || text[at] != '(')
                continue;
            text.erase(at, 1);
            if (const std::size_t end = end_of_parenthesis(text, at); end < text.size())
                text.erase(end, 1);
        }
    return core::str_replace(text, "/*;*/", ";");
}

std::string_view MarkedText::source_line(int line) const
{
    Reader reader{source};
    const std::size_t start = reader.advance_to(line, 0);
    return std::string_view{source}.substr(start, reader.advance_to(line + 1, 0) - start);
}

int MarkedText::source_column(int line, int marked_column) const
{
    // In `x = $read(hoy) + y` the last `y` is at 17: the mark at 4 takes off 6, the parenthesis at
    // 7 takes off 1, and 10 is left. A column inside a mark is held at the place of insertion.
    int column = marked_column;
    for (const Insertion& insertion : insertions)
        if (insertion.line == line && insertion.column < column)
            column = std::max(insertion.column, column - static_cast<int>(insertion.text.size()));
    return column;
}

std::vector<std::string> names_to_mark(std::string_view text, const Names& member_names)
{
    std::vector<std::string> names;
    std::unordered_set<std::string_view> seen;
    for (auto end = text.begin(); end != text.end();) {
        const auto start = std::find_if(end, text.end(), is_in_word);
        end = std::find_if_not(start, text.end(), is_in_word);
        const std::string_view word{start, end};
        const bool is_eval = word == "eval";
        const bool is_called = end != text.end() && *end == '(';
        // Words that begin with a digit or `$` drop out here, as both sort no higher than '9'. The
        // insert into `seen` comes last, so that `hoy(1)` does not hide a later plain `hoy`.
        if (word.empty() || word[0] <= '9' || (is_called && !is_eval) || !seen.insert(word).second)
            continue;
        if (is_eval || std::ranges::any_of(member_names, [&](auto name) { return is_same_name(name, word); }))
            names.emplace_back(word);
    }
    return names;
}

bool has_semicolon_after_brace(std::string_view text)
{
    for (std::size_t at = text.find('}'); at != text.npos; at = text.find('}', at)) {
        at = text.find_first_not_of(" \t\r\n", at + 1);
        if (at != text.npos && text[at] == ';')
            return true;
    }
    return false;
}

} // namespace script
