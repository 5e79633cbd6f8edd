#include "business/prices/typed_number.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

namespace business {

using namespace core;

namespace {

constexpr std::string_view digits = "0123456789";

// "1.234" and "1.234.567", but neither "12.5" nor "0.125"
bool separates_thousands(std::string_view number, std::size_t separator, Typed kind)
{
    std::string_view rest = number.substr(separator + number_separators.thousands.size());
    const bool is_single = rest.find(number_separators.thousands) == rest.npos;
    if (is_single && (kind == Typed::percentage || (kind == Typed::factor && !rest.starts_with("000"))))
        return false;
    std::size_t group = std::min(rest.find_first_not_of(digits), rest.size());
    std::size_t first = number.find_first_of(digits);
    return group == 3 && first < separator && number[first] != '0';
}

} // namespace

double typed_number(std::string_view text, Typed kind)
{
    std::string number{trim_view(text)};
    number.resize(
        std::min(number.find_first_not_of("0123456789.,+-()" + number_separators.thousands), number.size()));
    std::size_t separator = number.find(number_separators.thousands);
    if (separator != number.npos && number.find(number_separators.decimal) == number.npos &&
        !separates_thousands(number, separator, kind))
        number.replace(separator, number_separators.thousands.size(), 1, number_separators.decimal);
    return text_to_double(number);
}

} // namespace business
