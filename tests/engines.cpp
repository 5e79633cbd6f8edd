#include "engines.hpp"

#include "pretended_engine.hpp"

namespace database {

std::string new_database(EngineType engine, const std::string& name, const TemporaryFolder& folder)
{
    std::string file = folder / (name + ".db");
    switch (engine) {
    case EngineType::mariadb:
        return MariadbServer::new_database(name);
    case EngineType::sql_server:
    case EngineType::oracle:
        return pretended_database(engine, file);
    default:
        return "Driver=SQLite3 ODBC Driver;Database=" + file;
    }
}

} // namespace database
