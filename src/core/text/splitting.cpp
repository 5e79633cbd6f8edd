#include "core/text/splitting.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"

#include <algorithm>

namespace core {

namespace {

template <typename Items, typename Print>
std::string join(const Items& items, Print print)
{
    std::string text;
    for (const auto& item : items) {
        if (!text.empty())
            text += ',';
        text += print(item);
    }
    return text;
}

bool range_contains(std::string_view range, int number)
{
    std::size_t dash = range.find('-', 1); // a first one is a sign
    int first = text_to_int(range.substr(0, dash));
    int last = dash == range.npos ? first : text_to_int(range.substr(dash + 1));
    return first <= number && number <= last;
}

} // namespace

std::vector<std::string> split_to_list(std::string_view text, char separator, Trim trim, Skip skip)
{
    std::vector<std::string> list;
    if (separator == 0)
        return list;
    while (auto token = str_token(text, separator, skip))
        list.emplace_back(trim == Trim::both_sides ? trim_view(*token) : *token);
    return list;
}

std::vector<int> split_to_ints(std::string_view text, char separator)
{
    std::vector<int> numbers;
    while (auto token = str_token(text, separator))
        numbers.push_back(text_to_int_plain(*token));
    return numbers;
}

std::vector<std::string> split_at(std::string_view text, char separator)
{
    std::vector<std::string> list;
    while (auto token = str_token_trim(text, separator))
        list.emplace_back(*token);
    return list;
}

std::vector<std::string> split_lines(std::string_view text)
{
    return split_at(text, '\n');
}

std::string ints_to_text(std::span<const int> numbers)
{
    return join(numbers, [](int number) { return std::to_string(number); });
}

std::vector<std::string> ints_to_text_limited(std::span<const int> numbers, int per_chunk)
{
    std::vector<std::string> chunks;
    while (!numbers.empty()) {
        std::size_t count = std::min<std::size_t>(std::max(per_chunk, 1), numbers.size());
        chunks.push_back(ints_to_text(numbers.first(count)));
        numbers = numbers.subspan(count);
    }
    return chunks;
}

std::string quoted_list(std::span<const std::string> texts)
{
    return join(texts, [](const std::string& text) { return "'" + str_double_quotes(text) + "'"; });
}

bool number_list_contains(std::string_view list, int number)
{
    while (auto item = str_token_trim(list, ',')) {
        if (!item->empty() && range_contains(*item, number))
            return true;
    }
    return false;
}

bool text_list_contains(std::string_view list, std::string_view text)
{
    while (auto item = str_token_trim(list, ',')) {
        if (str_compare(*item, text, CompareMode::ignore_case) == 0)
            return true;
    }
    return false;
}

DateAndTime datetime_text_split(std::string_view text)
{
    std::size_t blank = text.find(' ');
    if (blank == text.npos)
        return {};
    return {date_parse(text.substr(0, blank)), time_parse(text.substr(blank + 1))};
}

} // namespace core
