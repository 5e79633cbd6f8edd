#include "core/text/text.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::string_view digits = "0123456789";

std::string_view ltrim_view(std::string_view text)
{
    text.remove_prefix(std::find_if_not(text.begin(), text.end(), is_blank) - text.begin());
    return text;
}

std::string_view rtrim_view(std::string_view text)
{
    text.remove_suffix(std::find_if_not(text.rbegin(), text.rend(), is_blank) - text.rbegin());
    return text;
}

std::string replace_chars(std::string_view text, std::string_view searched, char replacement)
{
    std::string result{text};
    for (char& c : result) {
        if (searched.find(c) != searched.npos)
            c = replacement;
    }
    return result;
}

} // namespace

std::string_view trim_view(std::string_view text)
{
    return ltrim_view(rtrim_view(text));
}

std::string str_trim(std::string_view text)
{
    return std::string{trim_view(text)};
}

std::string str_ltrim(std::string_view text)
{
    return std::string{ltrim_view(text)};
}

std::string str_rtrim(std::string_view text)
{
    return std::string{rtrim_view(text)};
}

std::string str_remove_blanks(std::string_view text)
{
    std::string result{text};
    std::erase_if(result, is_blank);
    return result;
}

std::string str_collapse_blanks(std::string_view text)
{
    std::string result;
    for (char c : trim_view(text)) {
        if (!is_blank(c))
            result += c;
        else if (result.back() != ' ')
            result += ' ';
    }
    return result;
}

std::string str_flatten_lines(std::string_view text)
{
    return replace_chars(text, "\t\r\n", ' ');
}

int str_count_lines(std::string_view text)
{
    return static_cast<int>(std::count(text.begin(), text.end(), '\n')) + 1;
}

std::string str_double_quotes(std::string_view text)
{
    std::string result;
    result.reserve(text.size() + 2);
    for (char c : text)
        result.append(c == '\'' ? 2 : 1, c);
    return result;
}

std::string str_point_to_comma(std::string_view text)
{
    return replace_chars(text, ".", ',');
}

std::string str_increment_number(std::string_view text)
{
    std::string result = str_trim(text);
    if (result.empty())
        return "0";
    std::size_t first = result.find_last_not_of(digits) + 1;
    if (first == result.size())
        return result + "1";
    std::size_t last_below_nine = result.find_last_not_of('9');
    if (last_below_nine == result.npos || last_below_nine < first)
        last_below_nine = result.insert(first, 1, '0').find_last_not_of('9');
    ++result[last_below_nine];
    std::fill(result.begin() + last_below_nine + 1, result.end(), '0');
    return result;
}

bool is_rtf_file_name(std::string_view name)
{
    return name.size() >= 4 &&
           str_compare(name.substr(name.size() - 4), ".rtf", CompareMode::ignore_case) == 0;
}

std::string str_left(std::string_view text, int n)
{
    return std::string{text.substr(0, character_position(text, std::max(n, 0)))};
}

std::string str_right(std::string_view text, int n)
{
    std::size_t wanted = std::max(n, 0);
    std::size_t count = character_count(text);
    return std::string{text.substr(character_position(text, count - std::min(count, wanted)))};
}

std::string str_two_at(std::string_view text, int position)
{
    return str_left(text.substr(character_position(text, std::max(position, 0))), 2);
}

std::string str_strip_trailing_digits(std::string_view text)
{
    return std::string{text.substr(0, text.find_last_not_of(digits) + 1)};
}

std::string code_zero_fill(std::string_view code, int length)
{
    int missing = length - static_cast<int>(character_count(code));
    return std::string(std::max(missing, 0), '0') + str_left(code, length);
}

bool str_is_digits(std::string_view text)
{
    return !text.empty() && text.find_first_not_of(digits) == text.npos;
}

bool str_is_all_char(std::string_view text, char character)
{
    return !text.empty() && text.find_first_not_of(character) == text.npos;
}

std::size_t str_find_non_numeric(std::string_view text)
{
    return text.find_first_not_of("01234567890.,-");
}

} // namespace core
