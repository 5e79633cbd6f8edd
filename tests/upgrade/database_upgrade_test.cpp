#include "core/user_interface.hpp"
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct DatabaseUpgradeTest : UpgradeTest {
    DatabaseUpgradeTest()
    {
        core::set_no_window_mode(false);
        core::UserInterface user;
        user.show_message = [this](const core::Message& message) {
            return message.kind == core::MessageKind::question ? answers.at(asked++) : 0;
        };
        core::set_user_interface(user);
    }
    ~DatabaseUpgradeTest() override { core::set_user_interface({}); }

    std::vector<int> answers;
    std::size_t asked = 0;
};

TEST_P(DatabaseUpgradeTest, TheUserDecides)
{
    constexpr int yes = 0, no = 1, cancel = 2;
    struct {
        std::string_view stored;
        std::vector<int> answers;
        Status result;
        std::string_view version, audit;
        bool is_editable;
    } cases[] = {
        {"20230501", {yes}, Status::done, dictionary::program_db_version, "25", true},
        {"20230501", {no, yes}, Status::done, "20230501", "26", false},
        {"20230501", {no, no}, Status::failed, "20230501", "26", true},
        {"20230501", {cancel}, Status::failed, "20230501", "26", true},
        {"29990101", {}, Status::done, "29990101", "", true},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(testing::PrintToString(expected.answers));
        company.set_editable(true);
        run_sql("delete from log");
        run_sql({"update ver set ver=?", expected.stored});
        answers = expected.answers;
        asked = 0;
        EXPECT_EQ(upgrade_database(company, expected.stored), expected.result) << error();
        EXPECT_EQ(asked, answers.size());
        EXPECT_EQ(version(), expected.version);
        EXPECT_EQ(rows("select ope from log where ope in (25,26)"), expected.audit);
        EXPECT_EQ(company.is_editable(), expected.is_editable);
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, DatabaseUpgradeTest, testing::Values(database::EngineType::sqlite));

} // namespace
} // namespace upgrade
