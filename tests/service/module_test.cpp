#include "service/module.hpp"

#include "database/failing_driver.hpp"
#include "dictionary/new_company.hpp"
#include "service/call.hpp"

namespace service {
namespace {

using dictionary::connection_string;

// Begins its reply before it knows whether all goes well, and remembers the row that it made.
constexpr Command add_row{
    .title = "",
    .description = "",
    .execute =
        [](Call& call) {
            call.reply().data().child_array("rows").add(1);
            int row = 0;
            call.in_transaction([&] {
                row = call.save_record("cab", row, {{"cod", call.parameters().get_string("cod")}});
                call.save_record("cab", row, {{"dat", "new"}});
            });
        },
};
constexpr CommandEntry commands[] = {{"AddRow", Credentials::none, add_row}};

using ModuleTest = dictionary::NewCompanyTest;

TEST_F(ModuleTest, ACommandWhoseWritingWasUndoneBeginsAnew)
{
    database.close();
    FailingDriver::insert(connection_string(file));
    folder.write("test.ini", "DB.DATA=" + connection_string(file) + "|1\n");
    const Module module{"APP", "test", "1", commands};
    int requests = 0;
    for (bool was_undone = true; was_undone; ++requests) {
        const std::string body = core::text_printf(
            R"({"request":{"parameters":{"application":"APP","version":10,"command":"AddRow","cod":"%d"}}})",
            requests);
        FailingDriver::undo_at(requests + 1);
        std::string reply =
            module.execute({.body = body, .path = folder.path, .command = "app"}).value_or("");
        was_undone = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, R"("rows":[1])", reply);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, R"("text":"SUCCESS")", reply);
    }
    EXPECT_GT(requests, 4);
    ASSERT_TRUE(reopen());
    EXPECT_EQ(database.query_int("select count(*) from cab where dat='new'"), requests);
}

} // namespace
} // namespace service
