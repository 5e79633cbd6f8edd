#include "variant/text_checks.hpp"

#include "core/text/digits.hpp"
#include "core/text/text.hpp"

#include <algorithm>
#include <string>

namespace dutil {

using core::is_digit;

namespace {

using core::str_is_digits;

char to_capital(char c)
{
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

bool is_letter(char c)
{
    return to_capital(c) >= 'A' && to_capital(c) <= 'Z';
}

bool is_one_of_set(char c, std::string_view set)
{
    return set.find(c) != set.npos;
}

// Takes the part up to the next point away from the front.
std::string_view take_label(std::string_view& rest)
{
    std::size_t end = std::min(rest.find('.'), rest.size());
    std::string_view label = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return label;
}

template <typename Test>
bool is_made_of(std::string_view text, Test belongs)
{
    return !text.empty() && std::ranges::all_of(text, belongs);
}

bool is_mailbox(std::string_view text)
{
    if (text.ends_with('.'))
        return false;
    auto belongs = [](char c) { return is_letter(c) || is_digit(c) || c == '_' || c == '-'; };
    if (!is_made_of(take_label(text), [&](char c) { return belongs(c) || c == '+'; }))
        return false;
    while (!text.empty()) {
        if (!is_made_of(take_label(text), belongs))
            return false;
    }
    return true;
}

bool is_mail_domain(std::string_view text)
{
    std::size_t last = text.rfind('.');
    if (last == text.npos || text.size() - last < 3 || !is_made_of(text.substr(last + 1), is_letter))
        return false;
    text = text.substr(0, last);
    if (text.ends_with('.') ||
        !is_made_of(take_label(text), [](char c) { return is_letter(c) || is_digit(c) || c == '-'; }))
        return false;
    while (!text.empty()) {
        if (!is_made_of(take_label(text), [](char c) { return is_letter(c) || is_digit(c); }))
            return false;
    }
    return true;
}

} // namespace

bool is_integer_text(std::string_view text)
{
    return str_is_digits(text.substr(text.starts_with('-') ? 1 : 0));
}

bool is_decimal_text(std::string_view text)
{
    std::size_t point = text.find('.');
    return is_integer_text(text.substr(0, point)) &&
           (point == text.npos || str_is_digits(text.substr(point + 1)));
}

bool is_email(std::string_view text)
{
    std::size_t at = text.find('@');
    return at != text.npos && is_mailbox(text.substr(0, at)) && is_mail_domain(text.substr(at + 1));
}

bool check_dni(std::string_view text)
{
    constexpr std::string_view control_letters = "TRWAGMYFPDXBNJZSQVHLCKE";
    if (text.size() < 2 || !str_is_digits(text.substr(0, text.size() - 1)))
        return false;
    int remainder = 0;
    for (char digit : text.substr(0, text.size() - 1))
        remainder = (remainder * 10 + (digit - '0')) % static_cast<int>(control_letters.size());
    return to_capital(text.back()) == control_letters[remainder];
}

bool check_nie(std::string_view text)
{
    if (text.size() != 9)
        return false;
    std::size_t digit = std::string_view{"XYZ"}.find(to_capital(text[0]));
    return digit != text.npos && check_dni(std::to_string(digit).append(text.substr(1)));
}

bool check_cif(std::string_view text)
{
    if (text.size() != 9)
        return false;
    char kind = to_capital(text[0]);
    char control = text.back();
    if (is_one_of_set(kind, "ABEH"))
        return is_digit(control);
    return !is_one_of_set(kind, "KPQS") || (control >= 'A' && control <= 'Z');
}

bool check_nif(std::string_view text)
{
    if (text.size() < 4)
        return false;
    char kind = to_capital(text[0]);
    if (is_digit(kind))
        return check_dni(text);
    if (is_one_of_set(kind, "XYZ"))
        return check_nie(text);
    if (is_one_of_set(kind, "KLM"))
        return check_dni(text.substr(1));
    return is_one_of_set(kind, "ABCDEFGHJNPQRSUVW") && check_cif(text);
}

} // namespace dutil
