/*
 * Recreates the sequences of a database and checks that numbering goes on behind the ids already
 * stored, even when the table of a sequence has gone.
 */
#include "database/schema/sequences.hpp"

#include "database/test_database.hpp"

namespace database {

class SequenceTest : public DatabaseTest {};
INSTANTIATE_TEST_SUITE_P(Engines, SequenceTest, testing::Values(EngineType::mariadb)); // SQLite has none

TEST_P(SequenceTest, GoOnBehindTheHighestId)
{
    // With 41 as the highest id con_seq must give 42, while the empty lin starts at 1.
    run("insert into con (ide) values (41)");
    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(manage_sequences(db, SequenceWork::recreate, "LIN"), 0);
    EXPECT_EQ(db.query_int("select nextval(con_seq)"), 42) << trace;
    EXPECT_EQ(db.query_int("select nextval(lin_seq)"), 1) << trace;
    run("drop table lin");
    EXPECT_EQ(manage_sequences(db, SequenceWork::recreate), 0);
    EXPECT_EQ(db.query_int("select nextval(lin_seq)"), 2) << "began anew although its table was not read";
    core::set_trace_output({});
}

} // namespace database
