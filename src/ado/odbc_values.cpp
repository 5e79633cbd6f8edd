#include "ado/odbc_values.hpp"

#include "core/dates/date.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ado {

namespace {

DataType data_type(SQLSMALLINT type)
{
    switch (type) {
    case SQL_BIT:
        return DataType::boolean;
    case SQL_TINYINT:
    case SQL_SMALLINT:
        return DataType::small_integer;
    case SQL_INTEGER:
        return DataType::integer;
    case SQL_BIGINT: // count(*): delivered as a double
    case SQL_REAL:
    case SQL_FLOAT:
    case SQL_DOUBLE:
        return DataType::real;
    case SQL_DECIMAL:
    case SQL_NUMERIC:
        return DataType::numeric;
    case SQL_TYPE_DATE:
        return DataType::date;
    case SQL_TYPE_TIMESTAMP:
        return DataType::timestamp;
    case SQL_BINARY:
    case SQL_VARBINARY:
    case SQL_LONGVARBINARY:
        return DataType::long_binary;
    case SQL_LONGVARCHAR:
    case SQL_WLONGVARCHAR:
        return DataType::long_wide_character;
    default:
        return DataType::variable_wide_character;
    }
}

std::string column_attribute(SQLHSTMT statement, int column, SQLUSMALLINT attribute)
{
    SQLCHAR text[256] = {};
    SQLSMALLINT length = 0;
    SQLColAttribute(statement, column + 1, attribute, text, sizeof text, &length, nullptr);
    return reinterpret_cast<const char*>(text);
}

// Reads a text or bytes of any length in pieces.
SQLRETURN add_text(RowBuffer& rows, SQLHSTMT statement, int column, const Field& field)
{
    bool is_binary = field.type == DataType::long_binary;
    std::size_t closing = is_binary ? 0 : 1; // the zero byte behind a text
    std::string text;
    std::string piece(1000, '\0');
    for (bool is_cut = true; is_cut; piece.resize(piece.size() * 4)) {
        SQLLEN length = 0;
        SQLRETURN result = SQLGetData(statement, column + 1, is_binary ? SQL_C_BINARY : SQL_C_CHAR,
                                      piece.data(), static_cast<SQLLEN>(piece.size()), &length);
        if (result == SQL_NO_DATA)
            break;
        if (!SQL_SUCCEEDED(result))
            return result;
        if (length == SQL_NULL_DATA) {
            rows.add_null();
            return result;
        }
        std::size_t room = piece.size() - closing;
        is_cut = length == SQL_NO_TOTAL || static_cast<std::size_t>(length) > room;
        text.append(piece, 0, is_cut ? room : length);
    }
    rows.add_text(is_binary ? Cvar::Type::bytes : Cvar::Type::text, text);
    return SQL_SUCCESS;
}

// Reads a value of fixed size and adds it, or NULL.
template <typename Value, typename Add>
SQLRETURN add_value(RowBuffer& rows, SQLHSTMT statement, int column, SQLSMALLINT type, Add add)
{
    Value value{};
    SQLLEN length = 0;
    SQLRETURN result = SQLGetData(statement, column + 1, type, &value, sizeof value, &length);
    if (length == SQL_NULL_DATA)
        rows.add_null();
    else
        add(value);
    return result;
}

} // namespace

Field odbc_field(SQLHSTMT statement, int column)
{
    SQLCHAR name[256] = {};
    SQLSMALLINT length = 0, type = 0, digits = 0, nullable = 0;
    SQLULEN size = 0;
    SQLDescribeCol(statement, column + 1, name, sizeof name, &length, &type, &size, &digits, &nullable);
    Field field;
    field.name = reinterpret_cast<const char*>(name);
    field.type = data_type(type);
    field.scale = field.type == DataType::numeric ? digits : 0;
    field.size = static_cast<int>(std::min<SQLULEN>(size, std::numeric_limits<int>::max()));
    field.is_long = field.type == DataType::long_wide_character || field.type == DataType::long_binary;
    field.base_table = column_attribute(statement, column, SQL_DESC_BASE_TABLE_NAME);
    field.base_column = column_attribute(statement, column, SQL_DESC_BASE_COLUMN_NAME);
    return field;
}

SQLRETURN add_odbc_cell(RowBuffer& rows, SQLHSTMT statement, int column, const Field& field)
{
    switch (field.type) {
    case DataType::boolean:
    case DataType::small_integer:
    case DataType::integer:
        return add_value<SQLBIGINT>(rows, statement, column, SQL_C_SBIGINT,
                                    [&](SQLBIGINT number) { rows.add_integer(number, field.type); });
    case DataType::real:
    case DataType::numeric:
        return add_value<double>(rows, statement, column, SQL_C_DOUBLE, [&](double number) {
            if (field.type == DataType::numeric && field.scale == 0 && std::abs(number) < 1e18)
                rows.add_integer(static_cast<std::int64_t>(number), field.type);
            else
                rows.add_real(Cvar::Type::real, number);
        });
    case DataType::date:
    case DataType::timestamp:
        return add_value<SQL_TIMESTAMP_STRUCT>(
            rows, statement, column, SQL_C_TYPE_TIMESTAMP, [&](const SQL_TIMESTAMP_STRUCT& time) {
                if (time.year == 0) // MariaDB's own way to say no date
                    rows.add_null();
                else
                    rows.add_real(Cvar::Type::date_time,
                                  core::datetime_make(time.year, time.month, time.day, time.hour, time.minute,
                                                      time.second));
            });
    default:
        return add_text(rows, statement, column, field);
    }
}

void OdbcParameter::bind(SQLHSTMT statement, SQLUSMALLINT marker)
{
    const std::string& text = value_.text();
    switch (value_.type()) {
    case Cvar::Type::empty:
        return bind(statement, marker, SQL_C_CHAR, SQL_VARCHAR, nullptr, 0);
    case Cvar::Type::single:
    case Cvar::Type::real:
        real_ = value_.to_double();
        return bind(statement, marker, SQL_C_DOUBLE, SQL_DOUBLE, &real_, sizeof real_);
    case Cvar::Type::date_time: {
        core::DateTimeParts parts = core::datetime_split(value_.to_double());
        time_ = {static_cast<SQLSMALLINT>(parts.year),
                 static_cast<SQLUSMALLINT>(parts.month),
                 static_cast<SQLUSMALLINT>(parts.day),
                 static_cast<SQLUSMALLINT>(parts.hour),
                 static_cast<SQLUSMALLINT>(parts.minute),
                 static_cast<SQLUSMALLINT>(parts.second),
                 0};
        const void* time = parts.year ? &time_ : nullptr; // no date is NULL
        return bind(statement, marker, SQL_C_TYPE_TIMESTAMP, SQL_TYPE_TIMESTAMP, time, sizeof time_);
    }
    case Cvar::Type::text:
        return bind(statement, marker, SQL_C_CHAR, SQL_VARCHAR, text.data(), text.size());
    case Cvar::Type::bytes:
        return bind(statement, marker, SQL_C_BINARY, SQL_LONGVARBINARY, text.data(), text.size());
    default:
        integer_ = value_.to_int();
        return bind(statement, marker, SQL_C_SLONG, SQL_INTEGER, &integer_, sizeof integer_);
    }
}

void OdbcParameter::bind(SQLHSTMT statement, SQLUSMALLINT marker, SQLSMALLINT given, SQLSMALLINT sent,
                         const void* data, std::size_t size)
{
    if (data)
        length_ = static_cast<SQLLEN>(size);
    SQLBindParameter(statement, marker, SQL_PARAM_INPUT, given, sent, std::max<SQLULEN>(size, 1), 0,
                     const_cast<void*>(data), static_cast<SQLLEN>(size), &length_);
}

} // namespace ado
