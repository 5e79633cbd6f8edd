#pragma once

#include "database/sql/sql_dialect.hpp"
#include "database/statement.hpp"

namespace database {

// A statement written as for Access and SQL Server ("select top 5 [a] from t") in the words of
// a dialect. Comes back as it stands for a dialect without a style of its own, and when its
// text makes no sense here: the engine will judge it.
Statement translate_sql(Statement statement, SqlDialect dialect);

} // namespace database
