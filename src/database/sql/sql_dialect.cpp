#include "database/sql/sql_dialect.hpp"

#include "database/sql/sql_translator.hpp"
#include "variant/logger.hpp"

namespace database {

namespace {

struct ProviderDialect {
    std::string_view provider;
    SqlDialect dialect;
};

constexpr ProviderDialect provider_dialects[] = {
    {"SQLOLEDB", SqlDialect::sql_server},
    {"MSOLEDBSQL", SqlDialect::sql_server_ole},
    {"SQLite", SqlDialect::sqlite},
    {"MariaDB", SqlDialect::mariadb},
    {"MSDASQL.1", SqlDialect::odbc},
    {"Microsoft.Jet.OLEDB.4.0", SqlDialect::access},
    {"OraOLEDB.Oracle.1", SqlDialect::oracle},
    {"SQLLOCALDB", SqlDialect::local_db},
    {"Informix", SqlDialect::informix},
};

} // namespace

SqlDialect dialect_of_provider(std::string_view provider)
{
    for (const ProviderDialect& entry : provider_dialects)
        if (entry.provider == provider)
            return entry.dialect;
    return SqlDialect::none;
}

SqlDialect dialect_of_engine(EngineType engine)
{
    switch (engine) {
    case EngineType::access:
        return SqlDialect::access;
    case EngineType::sql_server:
        return SqlDialect::sql_server;
    case EngineType::informix:
        return SqlDialect::informix;
    case EngineType::oracle:
        return SqlDialect::oracle;
    case EngineType::mysql:
        return SqlDialect::odbc;
    case EngineType::sqlite:
        return SqlDialect::sqlite;
    case EngineType::local_db:
        return SqlDialect::local_db;
    case EngineType::mariadb:
        return SqlDialect::mariadb;
    case EngineType::sql_server_ole:
        return SqlDialect::sql_server_ole;
    default:
        return SqlDialect::none;
    }
}

Statement translate_sql_if_needed(Statement statement, SqlDialect dialect)
{
    if (dialect != SqlDialect::mariadb && dialect != SqlDialect::odbc && dialect != SqlDialect::oracle)
        return statement;
    statement = translate_sql(std::move(statement), dialect);
    vti::Logger::of_thread().sql(statement.text);
    return statement;
}

} // namespace database
