#include "ado/cluster_session.hpp"

#include "ado/odbc_driver.hpp"
#include "ado/odbc_text.hpp"
#include "test_database.hpp"

namespace ado {

// The server does not tell when it undoes what was written while it prepares a statement.
TEST(ClusterSession, KnowsATransactionThatWasUndoneWithoutAWord)
{
    const std::string text = MariadbServer::new_database("node");
    OdbcDriver node{odbc_texts(ConnectionText{text})};
    RowBuffer rows;
    auto run = [&](std::string_view sql) {
        node.run(sql, {}, rows);
        return rows.size();
    };
    run("create table t (n integer)");
    ClusterSession session{node};
    for (bool is_undone : {false, true}) {
        node.begin();
        session.begin();
        run("insert into t values (1)");
        EXPECT_FALSE(session.is_undone());
        if (is_undone)
            run("rollback");
        run("insert into t values (2)");
        if (is_undone) {
            EXPECT_TRUE(session.is_undone());
            EXPECT_THROW(session.prepare_commit(), Error);
            node.rollback();
        } else {
            session.prepare_commit();
            node.commit();
        }
        EXPECT_EQ(session.last_commit().is_stored(node), !is_undone);
    }
    EXPECT_EQ(run("select n from t"), 2u);
}

} // namespace ado
