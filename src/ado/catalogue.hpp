#pragma once

#include "ado/connection.hpp"

#include <span>
#include <string>

namespace ado {

enum class Schema { columns = 4, indexes = 12, tables = 20 };

// What the connected database says of its tables, in the same columns on every engine:
//   tables    TABLE_NAME
//   columns   TABLE_NAME, COLUMN_NAME, DATA_TYPE, CHARACTER_MAXIMUM_LENGTH, NUMERIC_SCALE
//   indexes   TABLE_NAME, INDEX_NAME, COLUMN_NAME, UNIQUE, PRIMARY_KEY; a row for each column
// Of one table, named in any letter case, or of all.
RowBuffer read_catalogue(Connection& connection, Schema schema, const std::string& table = {});

} // namespace ado
