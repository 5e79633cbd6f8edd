/*
 * Checks how transaction scopes behave when they are nested, fail, share a connection or outlive
 * it. The tests insert rows into con, end the scopes in some order and count what was stored,
 * since a result code alone would not prove what the engine kept. Calls answer 0 on success and -1
 * from a scope that could not do its work.
 */
#include "database/transaction_scope.hpp"

#include "database/test_database.hpp"

namespace database {

class TransactionTest : public DatabaseTest {
protected:
    // Inserting the same id a second time fails, which is how a test provokes an error inside a
    // transaction.
    int insert(int id) { return db.execute_sql({"insert into con (ide) values (?)", id}); }
    int stored() { return db.query_int("select count(*) from con"); }
};

INSTANTIATE_TEST_SUITE_P(Engines, TransactionTest, all_and_pretended_engines);

TEST_P(TransactionTest, TheOutermostScopeDecides)
{
    {
        TransactionScope outer{db};
        ASSERT_EQ(outer.begin_transaction(), 0);
        // Beginning the same scope twice does no harm and needs no second commit.
        EXPECT_EQ(outer.begin_transaction(), 0);
        TransactionScope inner{db};
        ASSERT_EQ(inner.begin_transaction(), 0);
        insert(1);
        // The inner rollback reports success but undoes nothing: row 1 is still there for the
        // outer commit to store.
        EXPECT_EQ(inner.rollback_transaction(), 0);
        EXPECT_EQ(outer.commit_transaction(), 0) << error();
    }
    EXPECT_EQ(stored(), 1);
}

// Every function between the failure and the outermost scope just returns.
TEST_P(TransactionTest, AFailureInsideStoresNothingAndKeepsItsReason)
{
    // Row 2 goes in, then row 1 clashes with the one its caller has just inserted. Both must
    // vanish when the outer scope is left without a commit.
    auto save_lines = [&] {
        TransactionScope scope{db};
        if (scope.begin_transaction() != 0 || insert(2) != 0 || insert(1) != 0)
            return -1;
        return scope.commit_transaction();
    };
    auto save = [&] {
        TransactionScope scope{db};
        if (scope.begin_transaction() != 0 || insert(1) != 0 || save_lines() != 0)
            return -1;
        return scope.commit_transaction();
    };
    EXPECT_EQ(save(), -1);
    // Leaving the two scopes must not replace the first error with one of their own.
    EXPECT_TRUE(error().starts_with("[COM Error]\n80040e2f\n")) << error();
    EXPECT_EQ(stored(), 0);

    // Row 1 can be inserted again only if the failed attempt was undone. Counting after a new
    // connection shows that the commit reached the database.
    TransactionScope next{db};
    EXPECT_EQ(next.begin_transaction(), 0);
    EXPECT_EQ(insert(1), 0);
    EXPECT_EQ(next.commit_transaction(), 0) << error();
    EXPECT_EQ(db.connect_database(connection_text), 0);
    EXPECT_EQ(stored(), 1);
}

TEST_P(TransactionTest, AFailedBeginIsToldAgainAtTheEndAndHarmsNoOther)
{
    // Closing the connection behind the back of the database makes the next begin fail.
    db.connection()->close();
    TransactionScope scope{db};
    ASSERT_EQ(scope.begin_transaction(), -1);
    std::string reason = error();
    EXPECT_EQ(scope.commit_transaction(), -1);
    EXPECT_TRUE(error().ends_with("ADO: Al terminar la transacción (CommitTrans) [" + reason + "]"))
        << error();
    {
        // A scope dropped after a failed begin must leave nothing behind that would disturb the
        // begin below.
        TransactionScope forgotten{db};
        EXPECT_EQ(forgotten.begin_transaction(), -1);
    }
    db.connection()->open(connection_text);
    EXPECT_EQ(scope.begin_transaction(), 0);
    insert(1);
    EXPECT_EQ(scope.commit_transaction(), 0);
    EXPECT_EQ(stored(), 1);
}

TEST_P(TransactionTest, AnotherDatabaseOnTheConnectionDoesNotEndIt)
{
    Database other;
    ASSERT_EQ(other.attach_connection(db.connection()), 0) << error();
    TransactionScope scope{db};
    ASSERT_EQ(scope.begin_transaction(), 0);
    insert(1);
    {
        // While one database holds the transaction, another on the same connection is refused. Its
        // scope then ends without touching the transaction, or the rollback below would have
        // nothing to undo.
        TransactionScope refused{other};
        EXPECT_EQ(refused.begin_transaction(), -1);
    }
    EXPECT_EQ(scope.rollback_transaction(), 0);
    EXPECT_EQ(stored(), 0);
}

TEST_P(TransactionTest, ClosingTheDatabaseEndsItsScopes)
{
    TransactionScope scope{db};
    ASSERT_EQ(scope.begin_transaction(), 0);
    insert(1);
    // Connecting again closes the old connection, and the uncommitted row goes with it. The commit
    // has to fail rather than report as stored what was lost.
    ASSERT_EQ(db.connect_database(connection_text), 0) << error();
    EXPECT_EQ(scope.commit_transaction(), -1);
    EXPECT_EQ(stored(), 0);
}

} // namespace database
