#include "dictionary/secrets.hpp"

#include <gtest/gtest.h>

#include <vector>

namespace dictionary {
namespace {

TEST(ShownStatement, TellsTheRowAndNoSecret)
{
    core::Cvar bytes;
    bytes.set_bytes("key");
    const struct {
        std::string_view sql;
        std::vector<core::Cvar> values;
        std::string_view shown;
    } cases[] = {
        {"update dvfpro set docoricod=? where ide=?", {"W1.01", 200}, " [W1.01, 200]"},
        {"update cliweb set apikey=? where ide=?", {"secret", 7}, " [***, 7]"},
        {"update usu set [cla]=? where ide=?", {"secret", 7}, " [***, 7]"},
        {"update cab set dat=? where ide=?", {"secret", 7}, " [***, 7]"},
        {"update dog set ima=? where ide=?", {bytes, 7}, " [***, 7]"},
        {"delete from usu", {}, ""},
    };
    for (const auto& expected : cases)
        EXPECT_EQ(shown_statement(expected.sql, expected.values),
                  std::string{expected.sql}.append(expected.shown));
}

} // namespace
} // namespace dictionary
