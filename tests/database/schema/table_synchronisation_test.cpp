/*
 * Creates and alters tables until they match their records, and checks that values, indexes, views
 * and triggers outlast the change. Most tests run sync_table_definition through the fixture and
 * read its trace, where an empty trace means that nothing was left to do. Others call the
 * conversion or the dropping of one column directly, or break the work at one database call after
 * another. The last test needs no database and compares a wanted field with what an engine
 * reports.
 */
#include "database/schema/table_synchronisation.hpp"

#include "database/failing_driver.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/column_replacement.hpp"
#include "database/test_database.hpp"

namespace database {
namespace {

// Has no fields, as it only serves as the target of a reference.
constexpr TableRecord other{.name = "other"};

// The names are part of the test: "mod" and "div" are operators in MySQL and MariaDB, so they must
// be quoted there. The text of 300 passes the limit of 255 that Access has.
constexpr FieldRecord all_types[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "small", .type = FieldType::small_integer},
    {.name = "mod", .type = FieldType::integer, .reference = &other},
    {.name = "div", .type = FieldType::real},
    {.name = "cod", .type = FieldType::text, .length = 300, .required = true},
    {.name = "tex", .type = FieldType::memo},
    {.name = "fot", .type = FieldType::binary},
    {.name = "fec", .type = FieldType::date},
    {.name = "hor", .type = FieldType::date_time},
};
constexpr TableRecord stock{
    .name = "Stock", .kind = TableKind::code, .key1 = "cod", .unique_key = true, .fields = all_types};

// A table before and after its columns were changed.
constexpr FieldRecord old_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "cod", .type = FieldType::text, .length = 10},
    {.name = "tex", .type = FieldType::text, .length = 40},
    {.name = "res", .type = FieldType::memo},
    {.name = "doc", .type = FieldType::memo},
};
// Against the old fields "cod" grows from 10 to 30 and becomes required, "tex" turns from text to
// memo, "res" from memo to a text of 5, "doc" from memo to binary, and "can" is new.
constexpr FieldRecord new_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "cod", .type = FieldType::text, .length = 30, .required = true},
    {.name = "tex", .type = FieldType::memo},
    {.name = "res", .type = FieldType::text, .length = 5},
    {.name = "doc", .type = FieldType::binary},
    {.name = "can", .type = FieldType::quantity},
};

class SynchronisationTest : public DatabaseTest {
protected:
    // Answers the trace of the work.
    std::string synchronise(const TableRecord& record)
    {
        std::string trace;
        // The former output is kept and put back, because the lambda refers to a local string that
        // ends with this call.
        auto before = core::set_trace_output([&](std::string_view text) { trace += text; });
        EXPECT_EQ(sync_table_definition({db, record}), 0) << error();
        core::set_trace_output(before);
        return trace;
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, SynchronisationTest, all_and_pretended_engines);

TEST_P(SynchronisationTest, CreatesATableAndThenFindsNothingToDo)
{
    EXPECT_NE(synchronise(stock).find("Stock: Tabla no existe."), std::string::npos);
    // One row is enough to try both keys: the next insert repeats its id, the one after that its
    // code, and both must be refused.
    run("insert into Stock (ide, cod) values (1, 'A')");
    EXPECT_NE(db.execute_sql("insert into Stock (ide, cod) values (1, 'B')"), 0) << "two rows with one id";
    EXPECT_NE(db.execute_sql("insert into Stock (ide, cod) values (2, 'A')"), 0) << "two rows with one code";
    // The table just created must be read back as equal to its record. If an engine reported a
    // type in a way not recognised as the same, this second run would change it again and again.
    EXPECT_EQ(synchronise(stock), "");
}

TEST_P(SynchronisationTest, AddsAndConvertsColumnsAndKeepsTheirValues)
{
    if (is_pretended(GetParam()))
        GTEST_SKIP() << "SQLite cannot change the type of a column";
    // Not constant, since the same record is given the new fields further down; the second
    // synchronisation then sees a changed definition of an existing table.
    TableRecord table{
        .name = "old", .kind = TableKind::code, .key1 = "cod", .unique_key = true, .fields = old_fields};
    synchronise(table);
    // 'cañones' is longer than the 5 characters that "res" will have, '0012' would lose its zeros
    // if taken for a number, and the second row tries the conversions with nulls.
    run("insert into old (ide, cod, tex, res, doc) values (1, 'A', 'añejo', 'cañones', '0012'), "
        "(2, 'B', null, null, null)");
    // Somebody's own: the second view is broken.
    for (std::string_view statement :
         {"create table gone (res int)", "create view mine as select o.cod, o.res from old o",
          "create view broken as select res from gone", "drop table gone",
          "insert into con (ide, cod) values (1, '')",
          "create trigger watching after update on old for each row begin update con set cod=old.res; end"})
        run(statement);

    table.fields = new_fields;
    const std::string trace = synchronise(table);
    EXPECT_EQ(trace.find("ERROR"), std::string::npos) << trace;
    // A value that does not fit is cut, and the trace must show it in full, as it can be read
    // nowhere else afterwards.
    EXPECT_NE(trace.find("[cañones]->"), std::string::npos) << trace;
    EXPECT_EQ(synchronise(table), "");
    EXPECT_EQ(db.query_text("select cod from old where ide=1"), "A");
    EXPECT_EQ(db.query_text("select tex from old where ide=1"), "añejo");
    // The length counts characters: five bytes in UTF-8 would give only "caño".
    EXPECT_EQ(db.query_text("select res from old where ide=1"), "cañon");
    EXPECT_EQ(db.query_text("select doc from old where ide=1"), "0012");
    // The view was created on the old column and must read the converted one.
    EXPECT_EQ(db.query_text("select res from mine where cod='A'"), "cañon");
    // Both existing rows get 0 in the new column, not null.
    EXPECT_EQ(db.query_int("select count(*) from old where can=0"), 2);
    // This update fires the trigger, which copies "res" into con. The next line thus shows that
    // the trigger is still there and reads the converted column.
    run("update old set can=1 where ide=1");
    EXPECT_EQ(db.query_text("select cod from con"), "cañon");
    // The trigger "watching" reads "res", so that column must not go, while "tex" is used by
    // nobody. The trigger "reading" depends on the table only through the view "mine", which takes
    // "cod" and "res", so dropping "can" must succeed.
    if (GetParam() == EngineType::sqlite) {
        EXPECT_NE(drop_column({db, table}, "res"), 0) << "its trigger would refuse every change";
        EXPECT_EQ(drop_column({db, table}, "tex"), 0) << error();
        run("drop view broken");
        run("create trigger reading after delete on old begin select count(*) from mine; end");
        EXPECT_EQ(drop_column({db, table}, "can"), 0) << error();
    }
    // Code 'B' belongs to row 2, so the unique index must still refuse it although its column was
    // converted.
    EXPECT_NE(db.execute_sql("insert into old (ide, cod) values (3, 'B')"), 0) << "the index is gone";
}

TEST_P(SynchronisationTest, AMemoBecomesAText)
{
    // Calls the conversion directly, so pretended engines take part too, which the tests through
    // sync_table_definition skip.
    const TableDefinition table{db, test_tables[0]};
    EXPECT_TRUE(table.create_record({{"cod", "A"}, {"tex", "cañones"}}, 1)) << error();
    const FieldRecord text{.name = "tex", .type = FieldType::text, .length = 5};
    EXPECT_EQ(convert_long_column(table, text, FieldType::memo), 0) << error();
    // The seven letters are cut to five, and the column can be compared as a text.
    EXPECT_EQ(db.query_int("select count(*) from con where tex='cañon'"), 1);
}

TEST_P(SynchronisationTest, ASecretThatIsCutStaysASecret)
{
    if (is_pretended(GetParam()))
        GTEST_SKIP() << "SQLite cannot change the type of a column";
    // The record refers to this array, so the assignment to fields[1] below changes the definition
    // that the second synchronisation sees.
    FieldRecord fields[] = {old_fields[0], {.name = "pas", .type = FieldType::binary}};
    const TableRecord table{.name = "old", .fields = fields};
    synchronise(table);
    Cvar password;
    password.set_bytes("password");
    run({"insert into old (ide, pas) values (1, ?)", password});
    // The eight characters are cut to "passw", as with other texts, but a secret field must not
    // have the lost value written to the trace. Searching for the cut form also finds the full
    // one.
    fields[1] = {.name = "pas", .type = FieldType::text, .length = 5, .secret = true};
    EXPECT_EQ(synchronise(table).find("passw"), std::string::npos);
    EXPECT_EQ(db.query_text("select pas from old"), "passw");
}

TEST_P(SynchronisationTest, AFailedConversionLeavesTheColumnAlone)
{
    // The first value could become a number and the second cannot. The conversion must fail as a
    // whole and leave both as they were.
    run("insert into con (ide, cod) values (1, '12'), (2, 'twelve')");
    const FieldRecord number{.name = "cod", .type = FieldType::integer};
    EXPECT_EQ(convert_long_column({db, test_tables[0]}, number, FieldType::text), -1);
    EXPECT_EQ(db.query_text("select cod from con where ide=2"), "twelve");
    // A column made for the conversion and not removed would be reported here as a field.
    EXPECT_EQ(synchronise(test_tables[0]).find("Campo"), std::string::npos)
        << "another column was left behind";
}

// Whatever call to the database fails in the midst of the conversions.
TEST_P(SynchronisationTest, AFaultLosesNoValue)
{
    if (is_pretended(GetParam()))
        GTEST_SKIP() << "SQLite cannot change the type of a column";
    db.close();
    FailingDriver::insert(connection_text);
    ASSERT_EQ(db.connect_database(connection_text), 0) << error();
    // 'cañón' has exactly the 5 characters of the new column, unlike the value in the test above.
    // The same expectations therefore hold before, during and after the conversion.
    auto expect_all_values = [&] {
        EXPECT_EQ(db.query_text("select cod from old"), "A");
        EXPECT_EQ(db.query_text("select tex from old"), "añejo");
        EXPECT_EQ(db.query_text("select res from old"), "cañón");
    };
    bool has_failed = true;
    // Each round starts from a new table of the old form and breaks one call later; the round
    // without a failure is the last.
    for (int call = 1; has_failed; ++call) {
        SCOPED_TRACE(call);
        TableRecord table{.name = "old", .kind = TableKind::code, .key1 = "cod", .fields = old_fields};
        run("drop table if exists old");
        synchronise(table);
        run("insert into old (ide, cod, tex, res) values (1, 'A', 'añejo', 'cañón')");

        table.fields = new_fields;
        FailingDriver::fail_at(call);
        // Called directly, because synchronise() expects success and here a failure is wanted in
        // all rounds but the last.
        const int result = sync_table_definition({db, table});
        has_failed = FailingDriver::has_failed();
        EXPECT_EQ(result, has_failed ? -1 : 0);
        FailingDriver::fail_at(-1);
        // Asked before any repair: right after the failure the values must be found under the
        // usual column names. The next synchronisation then completes the work, and the one after
        // it must find nothing.
        expect_all_values();
        synchronise(table);
        expect_all_values();
        EXPECT_EQ(synchronise(table), "") << "something was left undone";
    }
}

TEST(ColumnDifference, KnowsWhatEnginesReport)
{
    // A difference counts only if the engine could do better. Access reports 255 for a wanted 300
    // and can hold no more, while SQLite with the same report has to be changed. Oracle has no
    // smaller integer to report, SQLite has. A date kept as an integer is reported as an integer
    // and is no difference.
    struct {
        EngineType engine;
        FieldRecord field;
        ReportedColumn reported;
        bool differs;
    } cases[] = {
        {EngineType::access,
         {.name = "a", .type = FieldType::text, .length = 300},
         {"a", FieldType::text, 255},
         false},
        {EngineType::sqlite,
         {.name = "a", .type = FieldType::text, .length = 300},
         {"a", FieldType::text, 255},
         true},
        {EngineType::oracle,
         {.name = "a", .type = FieldType::small_integer},
         {"a", FieldType::integer},
         false},
        {EngineType::sqlite,
         {.name = "a", .type = FieldType::small_integer},
         {"a", FieldType::integer},
         true},
        {EngineType::sqlite,
         {.name = "a", .type = FieldType::integer_date},
         {"a", FieldType::integer},
         false},
    };
    for (const auto& it : cases)
        EXPECT_EQ(column_differs(it.field, it.reported, it.engine, {}), it.differs);
}

} // namespace
} // namespace database
