#pragma once

#include "ado/recordset.hpp"
#include "database/engine.hpp"
#include "database/records/table_record.hpp"

#include <string>
#include <string_view>

namespace database {

// How a database keeps its columns, beside the habits of its engine.
struct ColumnStorage {
    bool decimal = false; // real numbers as DECIMAL(28,8)
    bool unicode = false; // national character types
};

// The SQL type of a column; empty for a type that cannot be created.
std::string sql_column_type(FieldType type, int length, EngineType engine, ColumnStorage storage = {});

bool is_text_type(FieldType type);
bool is_decimal_type(FieldType type);
std::string_view default_literal(FieldType type);

// The type of a column as its engine reports it; none for those that no table of ours has.
FieldType ado_type_to_field_type(ado::DataType type, int scale);

} // namespace database
