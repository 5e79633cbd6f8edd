/*
 * Checks that changes made wholly or not at all can be nested within a transaction, and that
 * undoing the outer one leaves earlier work in place.
 */
#include "database/savepoint.hpp"

#include "database/test_database.hpp"

namespace database {

class SavepointTest : public DatabaseTest {};

INSTANTIATE_TEST_SUITE_P(Engines, SavepointTest, all_and_pretended_engines);

TEST_P(SavepointTest, OneMayLieWithinAnother)
{
    auto insert = [&](int id) { return db.execute_sql({"insert into con (ide) values (?)", id}); };
    TransactionScope scope{db};
    ASSERT_EQ(scope.begin_transaction(), 0);
    ASSERT_EQ(insert(1), 0);
    // The inner change succeeds, but the -1 of the outer one undoes rows 2 and 3 together; row 1
    // was there before and is committed.
    EXPECT_EQ(change_wholly(db,
                            [&] {
                                EXPECT_EQ(insert(2), 0);
                                EXPECT_EQ(change_wholly(db, [&] { return insert(3); }), 0) << error();
                                return -1;
                            }),
              -1);
    EXPECT_EQ(scope.commit_transaction(), 0) << error();
    EXPECT_EQ(db.query_int("select count(*) from con"), 1);
}

} // namespace database
