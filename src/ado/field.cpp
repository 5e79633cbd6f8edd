#include "ado/field.hpp"

#include "ado/error.hpp"
#include "core/dates/date.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace ado {

using core::text_printf;
using core::translate_printf;

namespace {

struct TypeName {
    std::string_view part; // of the declared name
    DataType type;
};

// The first part found decides. 64-bit numbers are delivered as doubles.
constexpr TypeName type_names[] = {
    {"TINYINT", DataType::small_integer},
    {"SMALLINT", DataType::small_integer},
    {"BIGINT", DataType::real},
    {"INT", DataType::integer},
    {"BOOL", DataType::boolean},
    {"BIT", DataType::boolean},
    {"CHAR", DataType::variable_wide_character},
    {"TEXT", DataType::long_wide_character},
    {"CLOB", DataType::long_wide_character},
    {"BLOB", DataType::long_binary},
    {"BINARY", DataType::long_binary},
    {"IMAGE", DataType::long_binary},
    {"DATETIME", DataType::timestamp},
    {"TIMESTAMP", DataType::timestamp},
    {"DATE", DataType::date},
    {"FLOA", DataType::real},
    {"DOUB", DataType::real},
    {"REAL", DataType::real},
    {"DEC", DataType::numeric},
    {"NUM", DataType::numeric},
    {"MONEY", DataType::real},
};

std::optional<double> number_of(std::string_view text)
{
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc{} || end != text.data() + text.size())
        return {};
    return number;
}

[[noreturn]] void refuse(const Field& field, const Cvar& value)
{
    throw Error(ErrorCode::other, "ado",
                translate_printf("El campo %s no admite el valor: %.40s", field.name, value.to_text()));
}

double number_for(const Field& field, const Cvar& value)
{
    if (value.type() == Cvar::Type::text && value.text().empty())
        return 0;
    std::optional<double> number =
        value.type() == Cvar::Type::text ? number_of(value.text()) : value.to_double();
    if (!number || !std::isfinite(*number)) // a quotient by zero, say
        refuse(field, value);
    return *number;
}

Cvar whole_number_for(const Field& field, const Cvar& value)
{
    double number = std::round(number_for(field, value));
    if (std::abs(number) > std::numeric_limits<int>::max())
        return number;
    return static_cast<int>(number);
}

Cvar time_for(const Field& field, const Cvar& value)
{
    std::optional<double> days = value.type() == Cvar::Type::date   ? core::date_to_datetime(value.to_int())
                                 : value.type() == Cvar::Type::text ? read_timestamp(value.text())
                                                                    : value.to_double();
    const bool is_beyond_calendar = days && !(std::abs(*days) < 1) && timestamp_text(*days).empty();
    if (is_beyond_calendar || (!days && !value.text().empty()))
        refuse(field, value);
    Cvar time;
    if (days.value_or(0) != 0)
        time.set_datetime(*days);
    return time;
}

} // namespace

Field declared_field(std::string_view declaration)
{
    std::string_view name = declaration.substr(0, declaration.find('('));
    Field field;
    for (const TypeName& known : type_names) {
        if (!contains_name(name, known.part))
            continue;
        field.type = known.type;
        break;
    }
    if (std::size_t open = declaration.find('('); open != declaration.npos) {
        const char* end = declaration.data() + declaration.size();
        const char* after = std::from_chars(declaration.data() + open + 1, end, field.size).ptr;
        if (after != end && *after == ',')
            std::from_chars(after + 1, end, field.scale);
    }
    if (field.type == DataType::variable_wide_character && field.size == 0)
        field.type = DataType::long_wide_character; // VARCHAR(MAX)
    field.is_long = field.type == DataType::long_wide_character || field.type == DataType::long_binary;
    return field;
}

Cvar value_for(const Field& field, const Cvar& value)
{
    if (value.is_empty())
        return value;
    switch (field.type) {
    case DataType::small_integer:
    case DataType::integer:
        return whole_number_for(field, value);
    case DataType::numeric:
        return field.scale ? Cvar(number_for(field, value)) : whole_number_for(field, value);
    case DataType::real:
        return number_for(field, value);
    case DataType::boolean:
        return number_for(field, value) != 0 ? 1 : 0;
    case DataType::date:
    case DataType::timestamp:
        return time_for(field, value);
    case DataType::variable_wide_character:
    case DataType::long_wide_character:
        return value.to_text();
    case DataType::long_binary: {
        Cvar bytes;
        bytes.set_bytes(value.to_text());
        return bytes;
    }
    default:
        return value;
    }
}

std::string timestamp_text(double days)
{
    core::DateTimeParts time = core::datetime_split(days);
    if (time.year == 0)
        return {};
    return text_printf("%04d-%02d-%02d %02d:%02d:%02d", time.year, time.month, time.day, time.hour,
                       time.minute, time.second);
}

std::optional<double> read_timestamp(std::string_view text)
{
    constexpr std::string_view separators = "--T::";
    constexpr int most[6] = {9999, 12, 31, 23, 59, 59};
    int parts[6] = {}; // year, month, day, hour, minute, second
    std::size_t count = 0;
    const char* next = text.data();
    const char* end = next + text.size();
    while (true) {
        auto [after, error] = std::from_chars(next, end, parts[count]);
        if (error != std::errc{} || parts[count] < 0 || parts[count] > most[count])
            return {};
        next = after;
        if (++count == 6 || next == end)
            break;
        char separator = *next == ' ' ? 'T' : *next;
        if (separator != separators[count - 1])
            return {};
        ++next;
    }
    auto [year, month, day, hour, minute, second] = parts;
    bool is_whole = next == end || *next == '.'; // fractions of a second are left out
    constexpr int first_year = 200;              // those before it would count from 1900
    if (!is_whole || count < 3 || year < first_year || day < 1 || day > core::days_in_month(month, year))
        return {};
    return core::datetime_make(year, month, day, hour, minute, second);
}

} // namespace ado
