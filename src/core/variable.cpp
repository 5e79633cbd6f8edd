#include "core/variable.hpp"

#include "core/text_printf.hpp"

#include <cmath>
#include <cstdlib>
#include <limits>

namespace core {

void Cvar::set(Type type, int value)
{
    type_ = type;
    decimals_ = -1;
    value_ = value;
}

void Cvar::set_datetime(double days)
{
    type_ = Type::date_time;
    decimals_ = -1;
    value_ = days;
}

void Cvar::set_double(double value, int decimals)
{
    type_ = Type::real;
    decimals_ = static_cast<std::int8_t>(decimals);
    value_ = value;
}

void Cvar::set_bytes(std::string value)
{
    type_ = Type::bytes;
    decimals_ = -1;
    value_ = std::move(value);
}

int Cvar::to_int() const
{
    if (const int* number = std::get_if<int>(&value_))
        return *number;
    double limit = std::numeric_limits<int>::max();
    double number = std::round(to_double());
    return static_cast<int>(std::clamp(number, -limit, limit));
}

double Cvar::to_double() const
{
    if (const int* number = std::get_if<int>(&value_))
        return *number;
    if (const double* number = std::get_if<double>(&value_))
        return *number;
    return std::strtod(text().c_str(), nullptr);
}

std::string Cvar::to_text() const
{
    if (const int* number = std::get_if<int>(&value_))
        return std::to_string(*number);
    if (const double* number = std::get_if<double>(&value_))
        return text_printf("%.15g", *number);
    return text();
}

const std::string& Cvar::text() const
{
    static const std::string empty;
    const std::string* held = std::get_if<std::string>(&value_);
    return held ? *held : empty;
}

} // namespace core
