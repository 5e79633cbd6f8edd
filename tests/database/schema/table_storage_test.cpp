/*
 * Brings tables with old engines, row formats and collations to the present form on MariaDB, and
 * checks what is kept on the way. The first test gives each table another old form, renews all at
 * once and expects a second run to find nothing to do. The other two are about foreign keys, which
 * must survive a failure at whichever call it comes, or stay off while the rows contradict them.
 * The state is read back from information_schema and SHOW CREATE TABLE.
 */
#include "database/schema/table_storage.hpp"

#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "database/failing_driver.hpp"
#include "database/test_database.hpp"

namespace database {
namespace {

constexpr FieldRecord fields[] = {{.name = "ide", .type = FieldType::integer, .required = true},
                                  {.name = "cod", .type = FieldType::text, .length = 9}};
constexpr TableRecord tables[] = {
    {.name = "con", .kind = TableKind::plain, .fields = fields},
    {.name = "old", .kind = TableKind::plain, .fields = fields},
    {.name = "moved", .kind = TableKind::plain, .fields = fields},
    {.name = "pressed", .kind = TableKind::plain, .fields = fields},
    {.name = "latin", .kind = TableKind::plain, .fields = fields},
};

struct TableStorageTest : DatabaseTest {
    TableStorageTest()
        : DatabaseTest({.tables = tables})
    {
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, TableStorageTest, testing::Values(EngineType::mariadb));

TEST_P(TableStorageTest, TablesOfOldServersBecomeAsNewOnesAre)
{
    run("set global innodb_file_per_table=on"); // compressed tables need it
    // The tables own, sorted and family are not among the records of the fixture, so they stand
    // for tables that somebody else has added. Such a table keeps its engine, MyISAM here.
    run("create table own (ide integer) engine=MyISAM");
    run("create table sorted (cod varchar(9)) engine=MyISAM");
    run("create table family (cod varchar(9) unique, parent varchar(9), foreign key (parent) references"
        " family(cod)) collate utf8mb4_spanish_ci");
    // The two codes are equal under utf8mb4_general_ci and different under utf8mb4_spanish_ci. The
    // unique index added to "moved" below can therefore exist only while the column is Spanish,
    // and the renewal has to cope with it.
    run("insert into moved (ide,cod) values (1,'ANO'),(2,'AÑO')"); // one code, but for Spaniards
    // "change" ages the table and "afterwards" is its engine, row format and collation once
    // renewed. Not all is made alike: compression stays, latin1 keeps its character set, and
    // "sorted", whose column has another collation than the table itself, keeps its Spanish one.
    const struct {
        std::string_view table, change, afterwards;
    } cases[] = {
        {"con", "engine=MyISAM", "InnoDB Dynamic utf8mb4_general_ci"},
        {"old", "row_format=redundant, collate utf8mb4_bin", "InnoDB Dynamic utf8mb4_general_ci"},
        {"moved", "modify cod varchar(9) collate utf8mb4_spanish_ci, add unique index moved_cod(cod)",
         "InnoDB Dynamic utf8mb4_general_ci"},
        {"pressed", "row_format=compressed", "InnoDB Compressed utf8mb4_general_ci"},
        {"latin", "convert to character set latin1", "InnoDB Dynamic latin1_swedish_ci"},
        {"own", "collate utf8mb4_spanish_ci", "MyISAM Fixed utf8mb4_general_ci"}, // as the database
        {"family", "comment 'of somebody'", "InnoDB Dynamic utf8mb4_general_ci"},
        {"sorted", "collate utf8mb4_spanish_ci, modify cod varchar(9) collate utf8mb4_bin",
         "MyISAM Dynamic utf8mb4_spanish_ci"},
    };
    for (const auto& it : cases)
        run(core::text_printf("alter table %s %s", it.table, it.change));
    run("alter database collate utf8mb4_spanish_ci");
    // A trigger remembers the collation that the database had when it was created, so this has to
    // come after the change of the database.
    run("create trigger of_somebody after update on con for each row set @n=1"); // its variables are Spanish

    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(renew_table_storage(db), 0) << error();
    // The trigger has to be named in the trace.
    EXPECT_NE(trace.find("disparador: of_somebody"), trace.npos) << trace;
    for (const auto& it : cases)
        EXPECT_EQ(db.query_text({"select concat(engine,' ',row_format,' ',table_collation) from"
                                 " information_schema.tables where table_schema=database() and table_name=?",
                                 it.table}),
                  it.afterwards)
            << it.table;
    // con has no rows, so the count is 0 anyway; the point is the comparison, which the server
    // refuses for columns of two different collations.
    EXPECT_EQ(db.query_int("select count(*) from con c inner join moved m on m.cod=c.cod"), 0) << error();
    // Both rows are still there, and both equal 'ano' now that case and tilde no longer count.
    EXPECT_EQ(db.query_int("select count(*) from moved where cod='ano'"), 2);
    EXPECT_EQ(db.query_text("select @@collation_database"), "utf8mb4_general_ci");

    // A second run must trace nothing, which shows that the tables left as they were do not count
    // as unfinished work.
    trace.clear();
    EXPECT_EQ(renew_table_storage(db), 0) << error();
    core::set_trace_output({});
    EXPECT_EQ(trace, "");
}

// The server changes no text that such a key joins.
TEST_P(TableStorageTest, KeysOfCustomersAreThereAfterwardsWhateverInterruptsTheChange)
{
    // Joins the definitions of the three tables into one text. The old collation is replaced by
    // the new one, so that the texts before and after differ only if something else, such as a key
    // or its rules, was lost or altered.
    auto definitions = [&] {
        std::string text;
        for (std::string_view table : {"own", "[order]", "old"}) {
            Cvar name, definition;
            EXPECT_EQ(db.query_row(core::text_printf("show create table %s", table), {&name, &definition}),
                      0);
            text += definition.to_text();
        }
        return core::str_replace(text, "utf8mb4_bin", "utf8mb4_general_ci");
    };
    db.close();
    FailingDriver::insert(connection_text);
    ASSERT_EQ(db.connect_database(connection_text), 0) << error();
    bool has_failed = true;
    // Breaks one call later in each round, until a round passes without meeting the failure.
    for (int call = 1; has_failed; ++call) {
        SCOPED_TRACE(call);
        // Dropping goes from the referring table to the one referred to, and creating goes the
        // other way, or the foreign keys would forbid it. The keys are awkward on purpose: one
        // table refers to itself, two names differ only by an accent, one has a space, one table
        // is called by a reserved word, and the rules on delete and update vary.
        for (std::string_view statement :
             {"drop table if exists [order],old,own",
              "create table own (cod varchar(9) unique, parent varchar(9), index (parent),"
              " constraint parents foreign key (parent) references own(cod) on delete set null,"
              " constraint párents foreign key (parent) references own(cod)) collate utf8mb4_bin",
              "create table old (ide integer, cod varchar(9) unique, constraint `of own` foreign key (cod)"
              " references own(cod) on delete cascade on update no action) collate utf8mb4_bin",
              "create table [order] (n integer primary key, cod varchar(9), constraint orders foreign key"
              " (cod) references old(cod) on update cascade) collate utf8mb4_bin",
              "insert into own values ('A',null),('B','A')", "insert into old values (1,'A'),(2,'B')",
              "insert into [order] values (1,'B')"})
            run(statement);
        const std::string before = definitions();
        FailingDriver::fail_at(call);
        // The answer of the broken run is ignored; the next one has to complete the work and bring
        // back the keys taken off before the failure.
        std::ignore = renew_table_storage(db);
        has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        EXPECT_EQ(renew_table_storage(db), 0) << error();
        EXPECT_EQ(definitions(), before);
        EXPECT_EQ(db.query_int("select count(*) from information_schema.columns where table_schema=database()"
                               " and collation_name='utf8mb4_bin'"),
                  0);
        // Five tables of the fixture, with "old" made anew, plus own and order make 7. One more
        // would be a helper left behind.
        EXPECT_EQ(
            db.query_int("select count(*) from information_schema.tables where table_schema=database()"), 7);
    }
}

TEST_P(TableStorageTest, AKeyThatItsRowsNoLongerAllowStaysOffUntilTheyDo)
{
    // 'A' and 'a' are two codes under utf8mb4_bin but one under the new collation. The unique
    // index that the foreign key rests on is then impossible, and so is the key.
    for (std::string_view statement :
         {"create table own (cod varchar(9) collate utf8mb4_bin unique)",
          "alter table old modify cod varchar(9) collate utf8mb4_bin,"
          " add constraint of_own foreign key (cod) references own(cod)",
          "insert into own values ('A'),('a')", "insert into old values (1,'a')"})
        run(statement);
    const std::string keys = "select count(*) from information_schema.referential_constraints where"
                             " constraint_schema=database() and constraint_name='of_own'";
    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(renew_table_storage(db), 0) << error();
    core::set_trace_output({});
    EXPECT_EQ(db.query_int(keys), 0);
    // The whole definition must be in the trace, not just the name, so that a reader learns which
    // key is off.
    EXPECT_NE(trace.find("CONSTRAINT `of_own` FOREIGN KEY (`cod`) REFERENCES `own` (`cod`)"), trace.npos)
        << trace;
    // Now 'a' is the only code and the row in "old" refers to it. The test hands over nothing
    // about the key, so the second run has to find what the first one left of its definition.
    run("delete from own where cod='A'");
    EXPECT_EQ(renew_table_storage(db), 0) << error();
    EXPECT_EQ(db.query_int(keys), 1);
}

} // namespace
} // namespace database
