#include "database/sql_rewriting.hpp"

namespace database {

Statement rewrite_sql_dialect(Statement statement, EngineType)
{
    return statement;
}

} // namespace database
