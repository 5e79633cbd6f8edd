#pragma once

namespace database {

// The engine of a database. The codes stand in stored descriptors' derivations and messages.
enum class EngineType {
    none = 0,
    access = 1,
    sql_server = 2,
    informix = 3,
    oracle = 4,
    connection_string = 5, // given whole, engine not known yet
    mysql = 6,
    sqlite = 7,
    local_db = 8,
    mariadb = 9,
    sql_server_ole = 11, // known to the SQL translator only
};

constexpr bool is_mysql(EngineType engine)
{
    return engine == EngineType::mysql || engine == EngineType::mariadb;
}

} // namespace database
