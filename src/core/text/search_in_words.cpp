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

// Joins the words; an operator needs a word on both sides.
std::string to_expression(std::string_view search)
{
    std::string expression;
    bool after_word = false;
    while (auto word = str_token(search, 0)) {
        char code = after_word && !search.empty() ? operator_of(*word) : '\0';
        if (code)
            expression += code;
        else
            expression += *word;
        after_word = !code;
    }
    return expression;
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
    std::string_view group = expression.substr(expression.starts_with('!') ? 1 : 0);
    if (group.starts_with('(') && strcie(group, Nesting::same_kind) == group.size() - 1)
        return matches(text, group.substr(1, group.size() - 2)) == (group.size() == expression.size());
    return wildcard_compare(text, expression) == 0;
}

} // namespace

int pattern_compare(std::string_view text, std::string_view search)
{
    if (std::ranges::none_of(search, is_blank))
        return wildcard_compare(text, search);
    std::string expression = to_expression(search);
    return !expression.empty() && is_well_nested(expression) && matches(text, expression) ? 0 : 1;
}

} // namespace core
