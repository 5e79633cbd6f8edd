/*
 * Turns the dictionary's field types into SQL column types and default values for an engine, and
 * the types that ADO reports back into field types. sql_column_type settles the decimal types
 * first and leaves bytes, memos and texts to helpers that choose by engine. The way back is
 * coarser: ado_type_to_field_type never answers small_code, integer_date or integer_time, so a
 * column read back can differ from its dictionary type without having changed.
 */
#include "database/schema/column_types.hpp"

#include "core/text/text_printf.hpp"

namespace database {

using core::text_printf;

namespace {

std::string_view binary_type(EngineType engine)
{
    if (engine == EngineType::oracle)
        return "BLOB";
    if (engine == EngineType::access)
        return "LONGBINARY";
    // A plain BLOB in MySQL ends at 64 KB, hence the long form.
    return is_mysql(engine) ? "LONGBLOB" : "IMAGE";
}

std::string_view memo_type(EngineType engine, bool unicode)
{
    if (engine == EngineType::oracle)
        return "BLOB";
    if (is_mysql(engine))
        return "LONGTEXT"; // TEXT ends after 64 KB
    return unicode ? "NVARCHAR(MAX)" : "TEXT";
}

std::string text_type(int length, EngineType engine, bool unicode)
{
    // Access refuses text columns of more than 255 characters, so a length of 300 becomes 255.
    if (engine == EngineType::access)
        length = std::min(length, 255);
    // With " char" Oracle counts characters; counted in bytes, accented letters could fill the
    // column early. A length of 40 gives VARCHAR(40 char) there, and NVARCHAR(40) on SQL Server
    // with unicode.
    return text_printf("%sVARCHAR(%d%s)", unicode ? "N" : "", length,
                       engine == EngineType::oracle ? " char" : "");
}

} // namespace

std::string sql_column_type(FieldType type, int length, EngineType engine, ColumnStorage storage)
{
    bool has_small_types = engine == EngineType::informix || engine == EngineType::oracle || is_mysql(engine);
    // Must come before the switch, which has no cases for these types and would answer an empty
    // string.
    if (is_decimal_type(type)) {
        if (storage.decimal)
            return "DECIMAL(28,8)";
        // FLOAT in MySQL has only single precision, about 7 digits.
        return is_mysql(engine) ? "DOUBLE" : "FLOAT";
    }
    switch (type) {
    case FieldType::small_integer:
    case FieldType::small_code:
        return has_small_types ? "SMALLINT" : "TINYINT";
    case FieldType::integer:
    case FieldType::integer_date:
    case FieldType::integer_time:
        return "INTEGER";
    case FieldType::date:
        return has_small_types ? "DATE" : "DATETIME";
    case FieldType::date_time:
        return engine == EngineType::oracle ? "DATE" : "DATETIME"; // which has the time there
    case FieldType::text:
        return text_type(length, engine, storage.unicode);
    case FieldType::binary:
        return std::string{binary_type(engine)};
    case FieldType::memo:
        return std::string{memo_type(engine, storage.unicode)};
    default:
        return {};
    }
}

bool is_text_type(FieldType type)
{
    return type == FieldType::text || type == FieldType::memo;
}

bool is_decimal_type(FieldType type)
{
    switch (type) {
    case FieldType::real:
    case FieldType::amount:
    case FieldType::price:
    case FieldType::quantity:
    case FieldType::percentage:
    // Kept as a number, so its column gets a decimal or floating type and the default 0.
    case FieldType::modification_time:
    case FieldType::second_quantity:
        return true;
    default:
        return false;
    }
}

std::string_view default_literal(FieldType type)
{
    switch (type) {
    case FieldType::date:
    case FieldType::binary:
    case FieldType::memo:
    case FieldType::date_time:
        // Zero is no date, and MySQL takes no plain literal as the default of a LONGTEXT or
        // LONGBLOB.
        return "NULL";
    case FieldType::text:
        return "''";
    default:
        return "0";
    }
}

FieldType ado_type_to_field_type(ado::DataType type, int scale)
{
    using ado::DataType;
    switch (type) {
    case DataType::small_integer:
    case DataType::tiny_integer:
        return FieldType::small_integer;
    case DataType::numeric:
        // A DECIMAL(28,8) column has scale 8 and becomes real; with scale 0 it becomes integer.
        return scale != 0 ? FieldType::real : FieldType::integer;
    case DataType::integer:
    case DataType::variable_numeric:
        return FieldType::integer;
    case DataType::single:
    case DataType::real:
        return FieldType::real;
    case DataType::date:
        return FieldType::date;
    case DataType::character:
    case DataType::wide_character:
    case DataType::variable_character:
    case DataType::variable_wide_character:
        return FieldType::text;
    case DataType::binary:
    case DataType::long_binary:
        return FieldType::binary;
    case DataType::long_character:
    case DataType::long_wide_character:
        return FieldType::memo;
    case DataType::timestamp:
        return FieldType::date_time;
    default:
        return FieldType::none;
    }
}

} // namespace database
