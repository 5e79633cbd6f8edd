#include "ado/field.hpp"

#include "ado/error.hpp"
#include "core/text_printf.hpp"
#include "core/translation.hpp"

#include <charconv>
#include <chrono>
#include <cmath>
#include <optional>

namespace ado {

using core::text_printf;
using core::translate;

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

constexpr std::chrono::sys_days first_day = std::chrono::year{1899} / 12 / 30;
constexpr int seconds_a_day = 86400;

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
                text_printf(translate("El campo %s no admite el valor: %.40s"), field.name, value.to_text()));
}

double number_for(const Field& field, const Cvar& value)
{
    if (value.type() != Cvar::Type::text)
        return value.to_double();
    if (value.text().empty())
        return 0;
    std::optional<double> number = number_of(value.text());
    if (!number)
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
    double days = 0;
    if (value.type() == Cvar::Type::date) {
        int date = value.to_int();
        if (!read_timestamp(text_printf("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100), days))
            return {};
    } else if (value.type() != Cvar::Type::text) {
        days = value.to_double();
    } else if (value.text().empty()) {
        return {};
    } else if (!read_timestamp(value.text(), days)) {
        refuse(field, value);
    }
    Cvar time;
    time.set_datetime(days);
    return time;
}

} // namespace

Field declared_field(std::string_view declaration)
{
    std::string name{declaration.substr(0, declaration.find('('))};
    for (char& letter : name)
        if (letter >= 'a' && letter <= 'z')
            letter -= 'a' - 'A';

    Field field;
    for (const TypeName& known : type_names) {
        if (name.find(known.part) == name.npos)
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
    using namespace std::chrono;
    // Before the first day the fraction still counts forward from midnight.
    double day = std::trunc(days);
    long long second = std::llround(std::abs(days - day) * seconds_a_day);
    sys_seconds time = first_day + std::chrono::days{static_cast<int>(day)} + seconds{second};
    sys_days date = floor<std::chrono::days>(time);
    year_month_day calendar{date};
    hh_mm_ss clock{time - date};
    return text_printf("%04d-%02d-%02d %02d:%02d:%02d", static_cast<int>(calendar.year()),
                       static_cast<unsigned>(calendar.month()), static_cast<unsigned>(calendar.day()),
                       clock.hours().count(), clock.minutes().count(), clock.seconds().count());
}

bool read_timestamp(std::string_view text, double& days)
{
    // "2024-05-31", "2024-05-31 18:30" and "2024-05-31T18:30:00.000".
    constexpr std::string_view separators = "--T::";
    double parts[6] = {};
    const char* next = text.data();
    const char* end = next + text.size();
    std::size_t count = 0;
    while (count < 6) {
        auto [after, error] = std::from_chars(next, end, parts[count], std::chars_format::fixed);
        if (error != std::errc{})
            return false;
        next = after;
        ++count;
        if (next == end)
            break;
        char expected = count < 6 ? separators[count - 1] : '\0';
        if (*next != expected && !(expected == 'T' && *next == ' '))
            return false;
        ++next;
    }
    using namespace std::chrono;
    year_month_day date{year{static_cast<int>(parts[0])}, month{static_cast<unsigned>(parts[1])},
                        day{static_cast<unsigned>(parts[2])}};
    if (count < 3 || next != end || !date.ok())
        return false;
    double day = (sys_days{date} - first_day).count();
    double time = (parts[3] * 3600 + parts[4] * 60 + parts[5]) / seconds_a_day;
    days = day < 0 ? day - time : day + time;
    return true;
}

} // namespace ado
