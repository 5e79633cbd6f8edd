#include "database/failing_driver.hpp"
#include "test_company.hpp"

namespace dictionary {

// A company of today's version that comes from a Linux server, where tables were called "dVen".
struct OldTableNamesTest : CompanyTest {
    OldTableNamesTest()
        : CompanyTest({"dVen"})
    {
        EXPECT_TRUE(company.table("dVen").create_record({{"cod", "A"}}, 1)) << error();
        core::set_trace_output([this](std::string_view text) { trace += text; });
    }
    ~OldTableNamesTest() override { core::set_trace_output({}); }

    // Each process asks once for each connection text.
    std::string next_connection() { return connection_text += "Option=0;"; }

    std::string trace;
};

INSTANTIATE_TEST_SUITE_P(Engines, OldTableNamesTest, testing::Values(EngineType::mariadb));

TEST_P(OldTableNamesTest, ComeRightWhenTheCompanyIsOpened)
{
    ASSERT_EQ(company.execute_sql("rename table dven to [dVen]"), 0) << error();
    const std::string connection = next_connection();
    std::vector<std::jthread> requests;
    for (int request = 0; request < 4; ++request)
        requests.emplace_back([&] {
            CompanyDatabase database;
            EXPECT_TRUE(database.open_company_database(connection)) << error();
            EXPECT_EQ(database.query_text("select cod from dVen"), "A") << error();
        });
}

TEST_P(OldTableNamesTest, DoNotKeepAUserOutWhoMayChangeNoTables)
{
    constexpr int denied = 1142;
    int served = 0;
    bool was_denied = true;
    for (int call = 1; was_denied; ++call) {
        trace.clear();
        std::ignore = company.execute_sql("rename table dven to [dVen]"); // unless it still bears that name
        const std::string connection = next_connection();
        FailingDriver::insert(connection);
        FailingDriver::fail_at(call, denied);
        CompanyDatabase database;
        const Status opened = database.open_company_database(connection);
        was_denied = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        served += opened && trace.find("Un administrador debe ejecutar \"vtws-admin check\"") != trace.npos;
    }
    EXPECT_GE(served, 2); // neither a new table nor another name
}

} // namespace dictionary
