/*
 * Lets tables whose old names have capitals take the places of their lower-case successors, on
 * MariaDB only. The fixture reconnects through a driver that can fail at a chosen call, so that
 * one test can break the renaming at one call after another and then require a second run to
 * finish it. The other test checks the case that is not resolved, two tables that both have rows.
 */
#include "database/schema/table_names.hpp"

#include "database/failing_driver.hpp"
#include "database/test_database.hpp"

namespace database {
namespace {

constexpr FieldRecord fields[] = {{.name = "ide", .type = FieldType::integer, .required = true},
                                  {.name = "cod", .type = FieldType::text, .length = 9}};
constexpr TableRecord tables[] = {
    {.name = "cli", .kind = TableKind::plain, .fields = fields},
    {.name = "dVen", .kind = TableKind::plain, .fields = fields},
    {.name = "Movimientos", .kind = TableKind::plain, .fields = fields},
};

// The order in the constructor matters: the driver is put into connection_text after the old
// connection is closed and before the new one is opened. The trace output captures this object, so
// the destructor has to take it away again.
struct TableNamesTest : DatabaseTest {
    TableNamesTest()
        : DatabaseTest({.tables = tables})
    {
        db.close();
        FailingDriver::insert(connection_text);
        EXPECT_EQ(db.connect_database(connection_text), 0) << error();
        core::set_trace_output([this](std::string_view text) { trace += text; });
    }
    ~TableNamesTest() override { core::set_trace_output({}); }

    void run_all(std::initializer_list<std::string_view> statements)
    {
        for (std::string_view statement : statements)
            run(statement);
    }
    // Sorting by binary puts capitals before small letters, which gives one fixed order for names
    // such as "CLI" and "cli" that differ in nothing else.
    std::string names(std::string_view kind)
    {
        return db.query_text({"select group_concat(table_name order by binary table_name) from"
                              " information_schema.tables where table_schema=database() and table_type=?",
                              kind});
    }

    std::string trace;
};

INSTANTIATE_TEST_SUITE_P(Engines, TableNamesTest, testing::Values(EngineType::mariadb));

// An earlier upgrade has made an empty "dven", and none of "Movimientos".
TEST_P(TableNamesTest, OldTablesTakeTheirPlacesWhateverInterruptsIt)
{
    constexpr int denied = 1142; // an administrator comes after somebody with less rights
    // Starts as true so that the loop is entered. Round n breaks the n-th call, and the first
    // round in which no failure was met ends the loop, after the renaming has run through
    // undisturbed.
    bool has_failed = true;
    for (int call = 1; has_failed; ++call) {
        SCOPED_TRACE(call);
        // Each round builds the old state anew. Views go first, because a view left under an old
        // name would block the renaming to it. Names in brackets keep their capitals, whereas a
        // plain dVen reaches dven. The old dVen has two rows and no "cod", its successor is empty,
        // and CLI is a table beside cli that must stay.
        run_all({"drop view if exists [dVen], [Movimientos]",
                 "drop table if exists dven, movimientos, own, [CLI]", "create table dven (ide integer)",
                 "insert into dven values (1),(2)", "rename table dven to [dVen]",
                 "create table dven (ide integer, cod varchar(9))",
                 "create table movimientos (ide integer, cod varchar(9), tipdoc integer, own integer)",
                 "insert into movimientos values (1,'A',1,1)", "rename table movimientos to [Movimientos]",
                 "create table [CLI] (n integer)", "create table own (n integer)",
                 "create trigger of_own after insert on own for each row"
                 " insert into Movimientos (ide,own) values (new.n,new.n)"});
        FailingDriver::fail_at(call, denied);
        // What the interrupted run answers does not matter here; the run after it, without a
        // failure, must succeed from whatever state was left.
        std::ignore = rename_tables(db);
        has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        ASSERT_EQ(rename_tables(db), 0) << error();

        EXPECT_EQ(names("BASE TABLE"), "CLI,cli,dven,movimientos,own");
        // Both rows of the old table have arrived, with nothing in the column that it did not
        // have.
        EXPECT_EQ(db.query_int("select count(*) from dVen where cod is null or cod=''"), 2) << error();
        run("alter table movimientos drop column tipdoc"); // as an upgrade does
        // The trigger still writes to Movimientos by its old name. Its row 7 must land beside row
        // 1, which came with the old table.
        run("insert into own values (7)");
        EXPECT_EQ(db.query_text("select group_concat(own order by own) from Movimientos"), "1,7") << error();
        EXPECT_FALSE(*has_tables_to_rename(db));
    }
}

TEST_P(TableNamesTest, OfTwoTablesWithRowsNeitherIsTouched)
{
    // Rows on both sides cannot be told apart as old or new, so both tables stay, the call still
    // succeeds and the trace warns. Plain names go on reading the lower-case one, hence the answer
    // 2.
    run_all({"insert into dven (ide) values (1)", "rename table dven to [dVen]",
             "create table dven (ide integer)", "insert into dven (ide) values (2)"});
    EXPECT_EQ(rename_tables(db), 0) << error();
    EXPECT_EQ(names("BASE TABLE"), "cli,dVen,dven,movimientos");
    EXPECT_EQ(db.query_int("select ide from dven"), 2);
    EXPECT_NE(trace.find("AVISO: La tabla existe dos veces, y se utiliza la segunda: dVen, dven"), trace.npos)
        << trace;
}

} // namespace
} // namespace database
