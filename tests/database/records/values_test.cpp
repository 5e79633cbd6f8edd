/*
 * Checks how values are written as literals in the SQL of each engine, with the differences in
 * times and bytes, and with missing values as NULL.
 */
#include "database/sql/sql_literal.hpp"

#include <gtest/gtest.h>

namespace database {

using core::Cvar;

TEST(SqlLiteral, IsWrittenForItsEngine)
{
    Cvar time, no_time, date, bytes;
    // Day 45443, counted from 1899-12-30, is 2024-05-31, and .75 of a day is 18:00. A time of 0
    // counts as no time.
    time.set_datetime(45443.75);
    no_time.set_datetime(0);
    date.set_date(20240531);
    // The two characters are the bytes 41 and 27 in hexadecimal.
    bytes.set_bytes("A'");
    const std::tuple<Cvar, EngineType, const char*> cases[] = {
        {5, EngineType::sqlite, "5"},
        {1.5, EngineType::sqlite, "1.5"},
        {0.1, EngineType::mariadb, "0.1"},
        {"O'Hara\\", EngineType::mariadb, "'O''Hara\\'"},
        {{}, EngineType::sqlite, "NULL"},
        {date, EngineType::access, "20240531"},
        {time, EngineType::access, "#2024-05-31 18:00:00#"},
        {time, EngineType::sqlite, "'2024-05-31 18:00:00'"},
        {time, EngineType::sql_server, "CONVERT(DATETIME,'2024-05-31 18:00:00',120)"},
        {time, EngineType::oracle, "TO_DATE('2024-05-31 18:00:00','YYYY-MM-DD HH24:MI:SS')"},
        {no_time, EngineType::sql_server, "NULL"},
        {bytes, EngineType::sqlite, "X'4127'"},
        {bytes, EngineType::sql_server, "0x4127"},
    };
    for (const auto& [value, engine, literal] : cases)
        EXPECT_EQ(sql_literal(value, engine), literal);
}

} // namespace database
