#pragma once

#include "ado/recordset.hpp"
#include "engines.hpp"

#include <string>

namespace ado {

inline std::string sqlite_text(const std::string& path)
{
    return "Driver=SQLite3 ODBC Driver;Database=" + path;
}

using database::all_and_pretended_engines;
using database::EngineType;

// A test that runs on every engine, with an open connection to an empty database of its own.
class EngineTest : public testing::TestWithParam<EngineType> {
protected:
    EngineTest()
        : text(database::new_database(GetParam(), "test", folder))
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

} // namespace ado
