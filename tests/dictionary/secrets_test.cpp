#include "dictionary/secrets.hpp"

#include "database/cursor.hpp"
#include "test_company.hpp"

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

class Secrets : public CompanyTest {
protected:
    Secrets()
        : CompanyTest({"per"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, Secrets, database::all_engines);

TEST_P(Secrets, AnErrorAboutTheirLengthShowsNone)
{
    ASSERT_TRUE(company.table("per").create_record({}, 1));
    database::DbCursor cursor{company};
    ASSERT_EQ(cursor.open_cursor("select ide, etalpas from per", database::DbCursor::Use::editing), 0);
    const std::string long_secret = "Secreto" + std::string(100, 'x');
    if (cursor.write_column("etalpas", long_secret) != 0) { // SQLite does not mind the length
        EXPECT_NE(error().find("etalpas"), std::string::npos) << error();
        EXPECT_EQ(error().find("Secreto"), std::string::npos) << error();
    }
}

} // namespace
} // namespace dictionary
