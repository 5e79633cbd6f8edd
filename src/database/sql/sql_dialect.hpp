#pragma once

#include "database/engine.hpp"
#include "database/statement.hpp"

#include <string_view>

namespace database {

// The dialects that the SQL translator tells apart; connections name theirs by the provider.
enum class SqlDialect {
    none = 0,
    local_db = 1,
    sql_server_ole = 2,
    sql_server = 3,
    mariadb = 4,
    odbc = 5, // MySQL or SQLite behind a data source
    access = 6,
    oracle = 7,
    sqlite = 8,
    informix = 9,
};

SqlDialect dialect_of_provider(std::string_view provider); // compared whole
SqlDialect dialect_of_engine(EngineType engine);

// The gate that every statement passes on its way to the connection: MySQL, MariaDB and Oracle
// get it in their own dialect, the others as it is.
Statement translate_sql_if_needed(Statement statement, SqlDialect dialect);

} // namespace database
