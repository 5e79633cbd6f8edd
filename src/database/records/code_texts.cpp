#include "database/records/code_texts.hpp"

#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace database {

bool has_wildcards(std::string_view text)
{
    return text.find_first_of("#?*[]%") != std::string_view::npos;
}

std::string wildcards_to_like(std::string_view text)
{
    std::string pattern{text};
    std::ranges::replace(pattern, '*', '%');
    std::ranges::replace_if(
        pattern, [](char c) { return c == '?' || c == '#'; }, '_');
    return pattern;
}

Statement code_list_condition(std::string_view list)
{
    std::vector<std::string> codes = core::split_to_list(list, ',', core::Trim::both_sides);
    std::erase(codes, "");
    const auto first_plain = std::stable_partition(codes.begin(), codes.end(), has_wildcards);
    const std::span<std::string> patterns{codes.begin(), first_plain}, plain{first_plain, codes.end()};
    bool has_alternatives = patterns.size() > 1 || (!patterns.empty() && !plain.empty());

    Statement condition{has_alternatives ? "(" : ""};
    for (const std::string& code : patterns)
        condition.add(&code == &codes.front() ? "" : " or ")
            .add("auxpronat.cod like ?", wildcards_to_like(code));
    if (!patterns.empty() && !plain.empty())
        condition.add(" or ");
    if (plain.size() == 1)
        condition.add("auxpronat.cod = ?", plain.front());
    if (plain.size() > 1) {
        condition.add("auxpronat.cod in (");
        for (const std::string& code : plain)
            condition.add(&code == &plain.front() ? "?" : ", ?", code);
        condition.add(")");
    }
    return condition.add(has_alternatives ? ")" : "");
}

std::string quote_to_acute(std::string_view text)
{
    std::string result;
    for (char c : text)
        c == '\'' ? result += "´" : result += c;
    return result;
}

std::string text_before_middle_dot(std::string_view text)
{
    std::size_t dot = text.find("·");
    return dot == std::string_view::npos ? std::string{} : core::str_trim(text.substr(0, dot));
}

std::string_view code_before_dot(std::string_view code)
{
    std::size_t dot = code.find('.');
    return dot == code.npos ? std::string_view{} : code.substr(0, dot);
}

std::string_view code_after_dot(std::string_view code)
{
    return code.substr(code.find('.') + 1);
}

std::string digits_of_text(std::string_view text)
{
    constexpr std::size_t most_digits = 16;
    std::string digits;
    std::ranges::copy_if(text, std::back_inserter(digits), [](char c) { return c >= '0' && c <= '9'; });
    return digits.substr(0, most_digits);
}

} // namespace database
