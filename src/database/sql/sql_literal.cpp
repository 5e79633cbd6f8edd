#include "database/sql/sql_literal.hpp"

#include "core/dates/date.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"

#include <charconv>

namespace database {

using namespace core;

namespace {

std::string number_literal(double number)
{
    char text[32]; // the shortest one that reads back as the same number
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

std::string time_literal(double days, EngineType engine)
{
    DateTimeParts parts = datetime_split(days);
    if (parts.year == 0)
        return "NULL"; // as a bound value without a date
    std::string time = text_printf("%04d-%02d-%02d %02d:%02d:%02d", parts.year, parts.month, parts.day,
                                   parts.hour, parts.minute, parts.second);
    switch (engine) {
    case EngineType::access:
        return text_printf("#%s#", time);
    case EngineType::sql_server:
    case EngineType::local_db:
    case EngineType::sql_server_ole:
        return text_printf("CONVERT(DATETIME,'%s',120)", time); // in any language of the server
    case EngineType::oracle:
        return text_printf("TO_DATE('%s','YYYY-MM-DD HH24:MI:SS')", time);
    default:
        return text_printf("'%s'", time);
    }
}

std::string bytes_literal(std::string_view bytes, EngineType engine)
{
    std::string digits;
    for (unsigned char byte : bytes)
        digits += text_printf("%02X", byte);
    switch (engine) {
    case EngineType::access:
    case EngineType::sql_server:
    case EngineType::local_db:
    case EngineType::sql_server_ole:
        return "0x" + digits;
    case EngineType::oracle:
        return text_printf("HEXTORAW('%s')", digits);
    default:
        return text_printf("X'%s'", digits);
    }
}

} // namespace

std::string sql_literal(const Cvar& value, EngineType engine)
{
    switch (value.type()) {
    case Cvar::Type::empty:
        return "NULL";
    case Cvar::Type::single:
    case Cvar::Type::real:
        return number_literal(value.to_double());
    case Cvar::Type::date_time:
        return time_literal(value.to_double(), engine);
    case Cvar::Type::bytes:
        return bytes_literal(value.text(), engine);
    case Cvar::Type::text:
        return text_printf("'%s'", str_double_quotes(value.text()));
    default:
        return text_printf("%d", value.to_int());
    }
}

} // namespace database
