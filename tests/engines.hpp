#pragma once

#include "database/engine.hpp"
#include "mariadb_server.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <string>

namespace database {

inline const auto all_engines = testing::Values(EngineType::sqlite, EngineType::mariadb);
// Also those that cannot be run here.
inline const auto all_and_pretended_engines =
    testing::Values(EngineType::sqlite, EngineType::mariadb, EngineType::sql_server, EngineType::oracle);
// On Oracle codes and descriptions are kept in capitals.
inline const auto engines_with_small_letters =
    testing::Values(EngineType::sqlite, EngineType::mariadb, EngineType::sql_server);

inline bool is_pretended(EngineType engine)
{
    return engine == EngineType::sql_server || engine == EngineType::oracle;
}

// The connection text of a new, empty database.
std::string new_database(EngineType engine, const std::string& name, const TemporaryFolder& folder);

inline void PrintTo(EngineType engine, std::ostream* output)
{
    *output << (engine == EngineType::mariadb      ? "MariaDB"
                : engine == EngineType::sql_server ? "pretended_SQL_Server"
                : engine == EngineType::oracle     ? "pretended_Oracle"
                                                   : "SQLite");
}

} // namespace database
