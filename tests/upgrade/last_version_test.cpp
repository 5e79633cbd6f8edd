/*
 * Tests the newest upgrade step alone. It creates the tables as the version before had them,
 * records that version in the database, runs the steps from there, and then expects the check
 * against the current schema to find nothing left to do.
 */
#include "core/error_record.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/new_company.hpp"
#include "dictionary/schema_versions.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

// An upgrade from long ago would not show that the last step names the wrong table: earlier ones check the
// right one, too.
TEST(LastVersion, BringsAllThatANewCompanyHas)
{
    TemporaryFolder folder;
    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(dictionary::connection_string(folder / "company.db"),
                                       CompanyDatabase::Missing::create),
              0);
    database::TransactionScope scope{company};
    ASSERT_EQ(scope.begin_transaction(), 0);
    for (const database::TableRecord& table : dictionary::former_tables())
        ASSERT_EQ(database::create_table(company, table), 0) << core::last_error().message;
    // The recorded version is the same one that the upgrade is given below, so database and
    // upgrade agree on where to start.
    ASSERT_TRUE(company.table("ver").create_record({{"ver", dictionary::version_before.version}}, 1));
    ASSERT_EQ(scope.commit_transaction(), 0);

    Upgrade upgrade{company, dictionary::version_before.version};
    ASSERT_TRUE(upgrade.run_steps(upgrade_steps())) << core::last_error().message;

    std::string trace;
    // Set only now, so that the SQL of the upgrade itself is not mistaken for repairs made by the
    // check.
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(database::check_database(company), 0);
    // The output function refers to the local trace, so it must be removed before the test
    // returns.
    core::set_trace_output({});
    EXPECT_EQ(trace.find("SQL>"), trace.npos) << trace;
}

} // namespace upgrade
