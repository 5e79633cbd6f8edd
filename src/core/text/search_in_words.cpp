#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/text/tokens.hpp"
#include "core/text/wildcards.hpp"

#include <algorithm>
#include <vector>

namespace core {

namespace {

// Operators stand in an expression as control characters, the weakest one last.
constexpr char and_operator = 1;
constexpr char or_operator = 2;
constexpr char xor_operator = 3;
constexpr int deepest_nesting = 100;

char operator_of(std::string_view word)
{
    if (is_one_of(word, "y", "Y", "and", "AND", "&", "&&"))
        return and_operator;
    if (is_one_of(word, "o", "O", "or", "OR", "|", "||"))
        return or_operator;
    return is_one_of(word, "xor", "XOR", "^") ? xor_operator : '\0';
}

// An operator needs a word on both sides; the blanks between other words stay.
std::string to_expression(std::string_view search)
{
    std::string expression;
    bool after_word = false;
    while (!search.empty()) {
        const std::size_t blanks = std::ranges::find_if_not(search, is_blank) - search.begin();
        search.remove_prefix(blanks);
        const std::string_view word =
            search.substr(0, std::ranges::find_if(search, is_blank) - search.begin());
        search.remove_prefix(word.size());
        const char code = after_word && !trim_view(search).empty() ? operator_of(word) : '\0';
        if (code)
            expression += code;
        else
            expression.append(after_word ? blanks : 0, ' ').append(word);
        after_word = !code;
    }
    return expression;
}

// Without the blanks that stand beside a parenthesis. trim_view would take operators for blanks, too.
std::string_view trimmed(std::string_view expression)
{
    expression.remove_prefix(std::min(expression.find_first_not_of(' '), expression.size()));
    return expression.substr(0, expression.find_last_not_of(' ') + 1);
}

bool is_well_nested(std::string_view expression)
{
    int depth = 0;
    for (std::size_t i = 0; i < expression.size() && depth <= deepest_nesting; ++i) {
        if (expression[i] == '\\')
            ++i;
        else if (expression[i] == '(')
            ++depth;
        else if (expression[i] == ')' && depth > 0)
            --depth;
    }
    return depth == 0;
}

std::vector<std::string_view> split_outside_groups(std::string_view expression, char separator)
{
    std::vector<std::string_view> parts;
    std::size_t start = 0;
    for (std::size_t i = 0; i < expression.size(); ++i) {
        if (expression[i] == '\\') {
            ++i;
        } else if (expression[i] == '(') {
            i += strcie(expression.substr(i), Nesting::same_kind);
        } else if (expression[i] == separator) {
            parts.push_back(expression.substr(start, i - start));
            start = i + 1;
        }
    }
    parts.push_back(expression.substr(start));
    return parts;
}

bool matches(std::string_view text, std::string_view expression)
{
    expression = trimmed(expression);
    auto part_matches = [&](std::string_view part) { return matches(text, part); };
    for (char code : {xor_operator, or_operator, and_operator}) {
        std::vector<std::string_view> parts = split_outside_groups(expression, code);
        if (parts.size() == 1)
            continue;
        if (code == and_operator)
            return std::ranges::all_of(parts, part_matches);
        if (code == or_operator)
            return std::ranges::any_of(parts, part_matches);
        return std::ranges::count_if(parts, part_matches) % 2 == 1;
    }
    const bool is_negated = expression.starts_with('!');
    const std::string_view term = trimmed(expression.substr(is_negated ? 1 : 0));
    if (term.starts_with('(') && strcie(term, Nesting::same_kind) == term.size() - 1)
        return matches(text, term.substr(1, term.size() - 2)) != is_negated;
    return (wildcard_compare(text, term) == 0) != is_negated;
}

} // namespace

int pattern_compare(std::string_view text, std::string_view search)
{
    // A blank may belong to what is sought. With several words a "!" in front negates the first alone.
    if (std::ranges::none_of(search, is_blank))
        return wildcard_compare(text, search);
    if (!search.starts_with('!') && wildcard_compare(text, search) == 0)
        return 0;
    std::string expression = to_expression(search);
    return !expression.empty() && is_well_nested(expression) && matches(text, expression) ? 0 : 1;
}

} // namespace core
