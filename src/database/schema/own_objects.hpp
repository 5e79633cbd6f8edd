#pragma once

#include "database/database.hpp"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace database {

// Views, triggers and indexes that people have added to a SQLite database. It drops or renames no column that
// one of them names, and none at all while a view or a trigger is broken.

// So a change of tables runs without those that meet a condition on sqlite_schema; they come back as they
// were. Whoever calls it undoes a change that fails. On other engines it just runs.
inline constexpr std::string_view views_and_triggers = "type in ('view','trigger')";
[[nodiscard]] int without_objects(Database& database, std::string_view which,
                                  const std::function<int()>& change);

// A trigger that names what is not there refuses every change of a row: the tables where one does.
[[nodiscard]] int read_refusing_tables(Database& database, std::vector<std::string>& tables);
// So rows change without these triggers, until they are created again.
[[nodiscard]] int drop_broken_triggers(Database& database, std::vector<std::string>& statements);
[[nodiscard]] int create_objects(Database& database, const std::vector<std::string>& statements);

// Warns of those tables, and of views that no longer work.
core::Status trace_broken_objects(Database& database);

// On MariaDB, where an error of a trigger does not name it: those of all tables that a statement names.
std::string triggers_around(Database& database, std::string_view statement);

// MariaDB drops a column all the same that a trigger names.
[[nodiscard]] core::Verdict may_drop_column(const TableDefinition& table, std::string_view column);

} // namespace database
