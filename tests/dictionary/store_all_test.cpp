#include "dictionary/store_all.hpp"

#include "database/failing_driver.hpp"
#include "dictionary/new_company.hpp"

namespace dictionary {

using StoreAll = NewCompanyTest;

// Wherever a cluster undoes what was written so far, the change is stored whole and once.
TEST_F(StoreAll, RunsAgainWhatWasUndoneWithoutAWord)
{
    database.close();
    FailingDriver::insert(connection_string(file));
    ASSERT_TRUE(reopen());
    int changes = 0;
    for (bool was_undone = true; was_undone; ++changes) {
        FailingDriver::undo_at(changes + 1);
        EXPECT_TRUE(store_all(database, [&]() -> Status {
            return core::Status{database.table("cab").create_record({{"emp", changes}, {"cod", "a"}})} &&
                           database.table("cab").create_record({{"emp", changes}, {"cod", "b"}})
                       ? Status::done
                       : Status::failed;
        })) << core::last_error().message;
        was_undone = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
    }
    EXPECT_GT(changes, 4);
    EXPECT_EQ(database.query_int("select count(*) from cab where cod in ('a','b')"), 2 * changes);
}

} // namespace dictionary
