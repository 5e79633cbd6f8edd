#include "core/error_record.hpp"
#include "database/compressed_bytes.hpp"
#include "database/sql/sql_literal.hpp"

#include <gtest/gtest.h>

namespace database {

using core::Cvar;

TEST(CompressedBytes, ComeBackAsTheyWere)
{
    std::string long_text;
    for (int i = 0; i < 20000; ++i)
        long_text += static_cast<char>(i * i % 251);
    for (const std::string& bytes : {std::string{}, std::string{"a"}, std::string("\0\xFF\0", 3), long_text})
    {
        std::string packed, unpacked;
        EXPECT_EQ(compress_bytes(bytes, packed), 0);
        EXPECT_TRUE(packed.starts_with("\x15\xCD\x5B\x07"));
        std::string again;
        EXPECT_EQ(compress_bytes(packed, again), 0);
        EXPECT_EQ(again, packed);
        EXPECT_EQ(decompress_bytes(packed, unpacked), 0);
        EXPECT_TRUE(unpacked == bytes) << bytes.size();
    }
}

TEST(CompressedBytes, DamagedOnesLeaveTheResultAsItWas)
{
    std::string result = "antes";
    EXPECT_EQ(decompress_bytes("\x15\xCD\x5B\x07 no es un flujo", result), -1);
    EXPECT_EQ(core::last_error().message, "pk: Error en datos");
    EXPECT_EQ(result, "antes");
    EXPECT_EQ(decompress_bytes("\x15\xCD\x5B", result), 0);
    EXPECT_EQ(result, "\x15\xCD\x5B");
}

TEST(SqlLiteral, IsWrittenForItsEngine)
{
    Cvar time, no_time, date, bytes;
    time.set_datetime(45443.75);
    no_time.set_datetime(0);
    date.set_date(20240531);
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
