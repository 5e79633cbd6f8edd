#pragma once

#include "database/schema/column_types.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace database {

// The statements that make and change tables, written for one engine. Names come from the
// dictionary or from the engine's own catalogue.

// The statements that create a table, to be run in their order: CREATE TABLE, and the unique
// index on ide where that does not declare it as the key.
std::vector<std::string> create_table_sql(const TableRecord& table, EngineType engine,
                                          ColumnStorage storage = {});
std::string id_index_statement(std::string_view table, EngineType engine);

std::string add_column_sql(std::string_view table, const FieldRecord& field, EngineType engine,
                           ColumnStorage storage = {});
std::string drop_column_sql(std::string_view table, std::string_view column, EngineType engine);
// Gives a column another type; empty on SQLite, where only another column can have one.
std::string change_column_sql(std::string_view table, const FieldRecord& field, EngineType engine,
                              ColumnStorage storage = {});
// Drops a column and gives its name to another that has taken over its values.
std::vector<std::string> replace_column_sql(std::string_view table, const FieldRecord& field,
                                            std::string_view replacement, EngineType engine,
                                            ColumnStorage storage = {});

// The columns are joined by "|" and name the index when it has no name of its own.
enum class IndexKeys { repeated, unique };
std::string index_statement(std::string_view table, std::string_view columns, std::string_view name,
                            IndexKeys keys, EngineType engine);
// The same with the index's name in full.
std::string create_index_sql(std::string_view table, std::string_view columns, std::string_view index,
                             IndexKeys keys, EngineType engine);
std::string drop_index_sql(std::string_view table, std::string_view index, EngineType engine);

// What stands before the names of new tables and sequences: "dbo." on SQL Server, unless the
// setting "nocreaespsql" of section "especial" is on.
std::string_view schema_prefix(EngineType engine);

} // namespace database
