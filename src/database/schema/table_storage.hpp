#pragma once

#include <string_view>

namespace database {

class Database;

// On MySQL and MariaDB. The older formats have no room for the columns of some tables.
inline constexpr std::string_view format_of_new_tables = "engine=InnoDB, row_format=dynamic";

// Old servers of MySQL made tables that know no transactions, or in a format without room for today's
// columns, and a move to another server leaves texts behind that cannot be compared with each other. Such
// tables of the dictionary become as new ones are, each in one statement, which may take long: the trace
// tells. What an interrupted call left undone the next one does. Other engines have nothing of the kind.
// Before all that, tables get the names of our statements (table_names.hpp).
[[nodiscard]] int renew_table_storage(Database& database);

} // namespace database
