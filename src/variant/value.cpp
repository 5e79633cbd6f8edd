#include "variant/value.hpp"

#include "core/text/digits.hpp"
#include "variant/bundle.hpp"

#include <charconv>
#include <limits>
#include <ostream>
#include <stdexcept>

namespace vti {

using core::is_digit;

namespace {

char lower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

bool is_number_text(std::string_view text)
{
    std::size_t position = !text.empty() && (text[0] == '+' || text[0] == '-') ? 1 : 0;
    std::size_t first_digit = position;
    while (position < text.size() && is_digit(text[position]))
        ++position;
    if (position == first_digit)
        return false;
    if (position < text.size() && text[position] == '.')
        ++position;
    while (position < text.size() && is_digit(text[position]))
        ++position;
    return position == text.size();
}

int checked_int(std::int64_t number)
{
    if (number < std::numeric_limits<int>::min() || number > std::numeric_limits<int>::max())
        throw std::out_of_range("number beyond 32 bits");
    return static_cast<int>(number);
}

int read_int(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    if (text.size() > 1 && text[0] == '+' && is_digit(text[1]))
        text.remove_prefix(1);
    int number = 0;
    std::errc error = std::from_chars(text.data(), text.data() + text.size(), number).ec;
    if (error == std::errc::invalid_argument)
        throw std::invalid_argument("text without a number");
    if (error == std::errc::result_out_of_range)
        throw std::out_of_range("number beyond 32 bits");
    return number;
}

} // namespace

bool KeyOrder::operator()(std::string_view left, std::string_view right) const noexcept
{
    std::size_t common = std::min(left.size(), right.size());
    for (std::size_t i = 0; i < common; ++i) {
        if (left[i] == right[i])
            continue;
        auto a = static_cast<unsigned char>(lower(left[i]));
        auto b = static_cast<unsigned char>(lower(right[i]));
        if (a != b)
            return a < b;
    }
    return left.size() < right.size();
}

ivariant::ivariant() noexcept = default;
template <std::same_as<bool> Boolean>
ivariant::ivariant(Boolean value)
    : value_(value)
{
}
template ivariant::ivariant(bool value);
ivariant::ivariant(char value)
    : value_(value)
{
}
ivariant::ivariant(std::int64_t value)
    : value_(value)
{
}
ivariant::ivariant(double value)
    : value_(value)
{
}
ivariant::ivariant(std::string value)
    : value_(std::move(value))
{
}
ivariant::ivariant(std::string_view value)
    : value_(std::in_place_type<std::string>, value)
{
}
ivariant::ivariant(const char* value)
    : value_(std::in_place_type<std::string>, value)
{
}
ivariant::ivariant(ibinary value)
    : value_(std::move(value))
{
}
ivariant::ivariant(imemo value)
    : value_(std::move(value))
{
}
ivariant::ivariant(icalendar value)
    : value_(value)
{
}
ivariant::ivariant(idate value)
    : value_(value)
{
}
ivariant::ivariant(itime value)
    : value_(value)
{
}
ivariant::ivariant(ibundle value)
    : value_(Box<ibundle>(std::move(value)))
{
}
ivariant::ivariant(ivarray value)
    : value_(Box<ivarray>(std::move(value)))
{
}

ivariant::ivariant(const ivariant& other) = default;
ivariant::ivariant(ivariant&& other) noexcept = default;
ivariant& ivariant::operator=(const ivariant& other) = default;
ivariant& ivariant::operator=(ivariant&& other) noexcept = default;
ivariant::~ivariant() = default;

void ivariant::set(avariant value)
{
    value_ = Box<avariant>(std::move(value));
}

void ivariant::clear()
{
    value_ = std::monostate{};
}

void ivariant::fail() const
{
    if (is_null())
        throw empty_value();
    throw std::bad_cast();
}

bool ivariant::is_number() const
{
    return is<std::int64_t>() || is<double>() || is<bool>();
}

bool ivariant::is_numeric_text() const
{
    if (const auto* text = get_if<std::string>())
        return is_number_text(*text);
    return !is_null() && !is<ibundle>() && !is<ivarray>() && is_number_text(to_string());
}

bool ivariant::is_empty_text() const
{
    if (const auto* text = get_if<std::string>())
        return text->empty();
    return !is<ibundle>() && !is<ivarray>() && to_string().empty();
}

int ivariant::to_long() const
{
    if (const auto* number = get_if<std::int64_t>())
        return checked_int(*number);
    if (const auto* text = get_if<std::string>())
        return read_int(*text);
    if (const auto* number = get_if<double>()) {
        constexpr double limit = 2147483648.0;
        if (!(*number > -limit - 1 && *number < limit))
            throw std::out_of_range("number beyond 32 bits");
        return static_cast<int>(*number);
    }
    if (const auto* date = get_if<idate>())
        return date->yyyymmdd();
    if (const auto* date = get_if<icalendar>())
        return date->yyyymmdd();
    if (const auto* time = get_if<itime>())
        return time->hhmmss();
    if (const auto* character = get_if<char>())
        return static_cast<signed char>(*character);
    if (const auto* boolean = get_if<bool>())
        return *boolean;
    if (!is_numeric_text())
        fail();
    return read_int(to_string());
}

bool ivariant::to_bool() const
{
    if (const auto* boolean = get_if<bool>())
        return *boolean;
    if (const auto* number = get_if<std::int64_t>(); number && (*number == 0 || *number == 1))
        return *number == 1;
    if (const auto* text = get_if<std::string>()) {
        for (std::string_view word : {"TRUE", "true", "1", "si", "verdadero"})
            if (*text == word)
                return true;
        for (std::string_view word : {"FALSE", "false", "0", "no", "falso"})
            if (*text == word)
                return false;
    }
    fail();
}

std::ostream& operator<<(std::ostream& output, const ivariant& value)
{
    return output << (value.is_null() ? "NULL" : value.to_string());
}

const avariant::Attributes& avariant::attributes() const
{
    static const Attributes none;
    return attributes_ ? *attributes_ : none;
}

const ivariant* avariant::find_attribute(std::string_view name) const
{
    auto attribute = attributes().find(name);
    return attribute == attributes().end() ? nullptr : &attribute->second;
}

void avariant::add_attribute(std::string_view name, ivariant value)
{
    if (!attributes_)
        attributes_ = Box<Attributes>(Attributes{});
    attributes_->try_emplace(std::string{name}, std::move(value));
}

} // namespace vti
