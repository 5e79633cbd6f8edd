#include "core/variable.hpp"

#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <cmath>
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
    value_ = Real{days};
}

void Cvar::set_double(double value, int decimals)
{
    type_ = Type::real;
    decimals_ = static_cast<std::int8_t>(decimals);
    value_ = Real{round_to_decimals(decimals, value)};
}

void Cvar::set_bytes(std::string value)
{
    type_ = Type::bytes;
    decimals_ = -1;
    value_ = std::move(value);
}

void Cvar::set_unit(std::string_view unit, double divisor)
{
    Real* real = std::get_if<Real>(&value_);
    if (!real)
        return;
    real->divisor = divisor;
    real->unit = {};
    str_left(unit, 4).copy(real->unit.data(), real->unit.size());
}

int Cvar::to_int() const
{
    if (const int* number = std::get_if<int>(&value_))
        return *number;
    if (const Real* real = std::get_if<Real>(&value_))
        return double_to_int(real->value);
    return text_to_int(text());
}

double Cvar::to_double() const
{
    if (const int* number = std::get_if<int>(&value_))
        return *number;
    if (const Real* real = std::get_if<Real>(&value_))
        return real->value;
    return text_to_double(text());
}

std::string Cvar::to_text() const
{
    if (const int* number = std::get_if<int>(&value_))
        return std::to_string(*number);
    if (const Real* real = std::get_if<Real>(&value_))
        return double_to_text_plain(real->value);
    return text();
}

const std::string& Cvar::text() const
{
    static const std::string empty;
    const std::string* held = std::get_if<std::string>(&value_);
    return held ? *held : empty;
}

int Cvar::get_text_list(std::string& result) const
{
    result = text();
    if (is_empty() || std::holds_alternative<std::string>(value_))
        return 0;
    return error_printf("%s (%s<>%d)", translate("Error en tipo de dato"), "Clis*", static_cast<int>(type_));
}

std::string Cvar::format(Form form, Digits digits) const
{
    bool is_shown = form == Form::shown;
    switch (type_) {
    case Type::short_integer:
    case Type::integer:
    case Type::boolean:
    case Type::character:
        if (to_int() == 0)
            return {};
        return digits == Digits::plain ? to_text() : int_to_text_grouped(to_int());
    case Type::single:
    case Type::real:
        return format_real(form, digits);
    case Type::date_time:
        return datetime_to_text(DateTimeForm::date_time, to_double());
    case Type::date:
        return date_to_text(to_int(), is_shown ? "" : "dd/mm/aaaa");
    case Type::time:
        return to_int() == 0 ? "" : time_to_text(to_int(), is_shown ? "" : "hh:mm:ss");
    default:
        return text();
    }
}

std::string Cvar::format_real(Form form, Digits digits) const
{
    constexpr double nothing = 0.00001;
    const Real& real = std::get<Real>(value_);
    if (std::abs(real.value) < nothing)
        return {};
    int decimals = form == Form::shown ? decimals_ : -1;
    if (digits == Digits::plain)
        return double_to_text(real.value, decimals);

    double value = form == Form::shown ? round_to_decimals(6, real.value) : real.value;
    if (real.unit[0] == 0)
        return double_to_text_grouped(value, decimals);
    if (std::abs(real.divisor) >= nothing)
        value /= real.divisor;
    return double_to_text_grouped(value, decimals) + " " +
           std::string(real.unit.data(), real.unit.size()).c_str();
}

Cvar::Alignment Cvar::default_alignment() const
{
    return type_ == Type::date_time || type_ == Type::text ? Alignment::left : Alignment::right;
}

} // namespace core
