#pragma once

#include "ado/recordset.hpp"
#include "mariadb_server.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <ostream>
#include <string>

namespace ado {

inline std::string sqlite_text(const std::string& path)
{
    return "Driver=SQLite3 ODBC Driver;Database=" + path;
}

enum class Engine { sqlite, mariadb };

inline void PrintTo(Engine engine, std::ostream* output)
{
    *output << (engine == Engine::sqlite ? "sqlite" : "mariadb");
}

// A test that runs on every engine, with an open connection to an empty database of its own.
class EngineTest : public testing::TestWithParam<Engine> {
protected:
    EngineTest()
        : text(GetParam() == Engine::sqlite ? sqlite_text(folder / "test.db")
                                            : MariadbServer::new_database("test"))
    {
        connection.open(text, Connection::Missing::create);
    }

    int execute(std::string_view sql, std::vector<Cvar> values = {})
    {
        return connection.execute(sql, values);
    }

    Recordset rows(std::string_view sql, Use use = Use::reading)
    {
        Recordset rows;
        rows.open(connection, sql, {}, use);
        return rows;
    }

    // The first column of all rows: "1 2 3".
    std::string column(std::string_view sql)
    {
        std::string text;
        for (const std::vector<Cvar>& row : rows(sql).take_rows())
            text += (text.empty() ? "" : " ") + row[0].to_text();
        return text;
    }

    TemporaryFolder folder;
    std::string text;
    Connection connection;
};

inline const auto all_engines = testing::Values(Engine::sqlite, Engine::mariadb);

} // namespace ado
