#pragma once

#include "database/records/table_definition.hpp"

namespace dictionary {

// SQLite stores a text that is longer than its column and other engines refuse it, so rules settle it
// before they write.
bool fits_column(const database::TableDefinition& table, std::string_view column, std::string_view text);
void cut_to_columns(const database::TableDefinition& table, std::initializer_list<std::string_view> columns,
                    database::ColumnValues& values);

} // namespace dictionary
