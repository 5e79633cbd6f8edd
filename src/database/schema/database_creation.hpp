#pragma once

#include "database/database.hpp"

#include <string_view>

namespace database {

// Making the databases and tables of a dictionary and keeping them in shape. All answer 0, or -1
// with the reason recorded; they show their progress and write a trace.

// Makes a database on a SQL Server.
enum class Existing { accept, refuse };
[[nodiscard]] int create_sqlserver_database(std::string_view server_connection, std::string_view name,
                                            Existing existing);

// Makes a database of the local SQL Server in this file, in place of one with its name. That
// server has no driver here: the answer is -1 with this reason recorded.
[[nodiscard]] int create_localdb_database(std::string_view path);

// Makes one table, with its sequence where new rows get their ids from one.
enum class WithIndexes { no, yes };
[[nodiscard]] int create_table(Database& database, const TableRecord& table,
                               WithIndexes indexes = WithIndexes::yes, SqlTrace trace = SqlTrace::off);

// Makes every table of the dictionary in an open database that has none of them yet. A failure
// ends it, or is traced and leaves that table out.
enum class OnFailure { stop, trace };
[[nodiscard]] int create_all_tables(Database& database, WithIndexes indexes = WithIndexes::yes,
                                    OnFailure on_failure = OnFailure::stop);

// Drops the indexes of every table, or of one, and makes them anew. The keys of the engine and
// the index of ide stay.
enum class Regenerate { drop_and_create, drop_only };
[[nodiscard]] int regenerate_indexes(Database& database, Regenerate what = Regenerate::drop_and_create,
                                     std::string_view table = {});

} // namespace database
