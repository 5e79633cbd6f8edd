#pragma once

#include "core/verdict.hpp"

namespace database {

class Database;

// MySQL and MariaDB under Linux tell the table "dVen" from "dven". The program before made its tables with
// the names of the dictionary, while our statements name them in small letters.

// One quick question: whether tables wait for what follows, also because it was interrupted.
core::Read<bool> has_tables_to_rename(Database& database);

// Gives them the names of our statements, in place of the empty ones that an upgrade has made beside them
// because it did not see them. Where both have rows, nobody knows whose are right: they stay, with a warning.
// Somebody's own views, triggers, events and routines may use an old name: a view bears it from then on. To
// be called by one process at a time.
[[nodiscard]] int rename_tables(Database& database);
// After a call that failed: the user, or everybody on this server, may change no tables.
bool was_denied(const Database& database);

} // namespace database
