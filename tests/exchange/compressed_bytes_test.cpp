#include "core/error_record.hpp"
#include "exchange/compressed_bytes.hpp"

#include <gtest/gtest.h>

namespace exchange {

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

} // namespace exchange
