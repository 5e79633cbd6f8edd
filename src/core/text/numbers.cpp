#include "core/text/numbers.hpp"

#include "core/text/text.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace core {

namespace {

std::string fixed_text(double value, int decimals)
{
    char buffer[400]; // the longest double has 309 digits before the point
    auto [end, error] =
        std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, decimals);
    return {buffer, end};
}

constexpr int shown_digits = 15;

std::string trimmed_text(double value, int decimals)
{
    std::string text = fixed_text(value, std::max(decimals, 0));
    if (text.find('.') != text.npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.')
            text.pop_back();
    }
    return text == "-0" ? "0" : text;
}

// std::from_chars knows neither blanks nor "+" in front.
std::string_view number_start(std::string_view text)
{
    while (!text.empty() && is_blank(text.front()))
        text.remove_prefix(1);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    return text;
}

// Amounts in parentheses are amounts all the same.
std::string without_grouping(std::string_view text)
{
    std::string plain{text};
    const std::string& separator = number_separators.thousands;
    for (std::size_t found = 0; (found = plain.find(separator, found)) != plain.npos;)
        plain.erase(found, separator.size());
    std::erase_if(plain, [](char c) { return c == '(' || c == ')'; });
    return plain;
}

} // namespace

std::string number_localize(std::string_view number, Grouping grouping)
{
    if (number.starts_with('*'))
        return std::string{number};
    std::size_t whole = std::min(number.find('.'), number.size());
    std::string text;
    for (std::size_t i = 0; i < whole; ++i) {
        if (grouping == Grouping::thousands && i > 0 && (whole - i) % 3 == 0 && number[i - 1] != '-')
            text += number_separators.thousands;
        text += number[i];
    }
    if (whole < number.size())
        text.append(1, number_separators.decimal).append(number.substr(whole + 1));
    return text;
}

std::string double_to_text(double value, int decimals)
{
    if (!(std::abs(value) <= 1e25) || decimals > 16 || decimals < -16)
        return std::string(24, '*');
    if (decimals == -1)
        return trimmed_text(value, shown_digits - static_cast<int>(fixed_text(value, 0).size()));
    return fixed_text(round_to_decimals(decimals, value), std::abs(decimals));
}

std::string double_to_text_grouped(double value, int decimals, Grouping grouping)
{
    return number_localize(double_to_text(value, decimals), grouping);
}

std::string int_to_text_grouped(int value)
{
    return number_localize(std::to_string(value));
}

std::string double_to_text_plain(double value)
{
    const double magnitude = std::isnormal(value) ? std::floor(std::log10(std::abs(value))) : 0;
    return trimmed_text(value, shown_digits - 1 - static_cast<int>(magnitude));
}

double round_to_decimals(int decimals, double value)
{
    if (decimals == -1)
        return value;
    double scale = std::pow(10.0, decimals >= 0 ? decimals : -(decimals + 1));
    double scaled = std::abs(value) * scale;
    if (!(scaled < 0x1p53)) // no fraction left to round
        return value;
    double whole = std::floor(scaled);
    double fraction = scaled - whole;
    if (decimals >= 0)
        whole += fraction > 0.49999 ? 1 : 0;
    else
        whole += fraction > 0.74999 ? 1 : fraction > 0.24999 ? 0.5 : 0;
    return whole == 0 ? 0 : std::copysign(whole / scale, value);
}

int double_to_int(double value)
{
    constexpr double limit = std::numeric_limits<int>::max();
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp(std::round(value), -limit, limit));
}

int text_to_int(std::string_view text)
{
    bool grouped = text.find(number_separators.thousands) != text.npos;
    return text_to_int_plain(grouped ? without_grouping(text) : text);
}

double text_to_double(std::string_view text)
{
    if (text.starts_with("0x") || text.starts_with("0X"))
        return 0;
    std::string plain = without_grouping(text);
    if (std::size_t decimal = plain.find(number_separators.decimal); decimal != plain.npos)
        plain[decimal] = '.';
    return text_to_double_plain(plain);
}

int text_to_int_plain(std::string_view text)
{
    text = number_start(text);
    int value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc::result_out_of_range)
        return text.starts_with('-') ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    return value;
}

double text_to_double_plain(std::string_view text)
{
    text = number_start(text);
    std::size_t first = text.starts_with('-') ? 1 : 0;
    if (first == text.size() || std::string_view{"0123456789."}.find(text[first]) == std::string_view::npos)
        return 0; // not "inf" and "nan" either
    double value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc::result_out_of_range)
        return std::strtod(std::string{text.data(), end}.c_str(), nullptr);
    return value;
}

} // namespace core
