/*
 * Checks how new records get their id, their position and their defaults, and that a failed
 * creation leaves nothing behind. A small database class with two tables of its own stands in for
 * a full one, and a switch in it chooses whether ids come from a counter table. The tests go from
 * one writer to several at once and end with a fault put into one statement after another.
 */
#include "database/schema/database_creation.hpp"
#include "database/statement_faults.hpp"
#include "database/test_database.hpp"

#include <thread>

namespace database {

namespace {

constexpr FieldRecord step_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "tip", .type = FieldType::integer},
    {.name = "cod", .type = FieldType::text, .length = 24},
    {.name = "docide", .type = FieldType::integer},
    {.name = "pos", .type = FieldType::integer},
};
constexpr FieldRecord counter_fields[] = {
    {.name = "cod", .type = FieldType::text, .length = 24},
    {.name = "ideult", .type = FieldType::integer},
};
// Unique, so that two writers cannot both add a counter row with the same cod.
constexpr IndexRecord counter_indexes[] = {{.name = "cod", .columns = "cod", .unique = true}};
// With typed_code and unique_key, tip and cod together may occur once. Records created without a
// cod all get "new", so the tests give them different values of tip.
constexpr TableRecord tables[] = {
    {.name = "step",
     .kind = TableKind::typed_code,
     .key1 = "tip",
     .key2 = "cod",
     .order = "pos",
     .parent = "docide",
     .unique_key = true,
     .fields = step_fields},
    {.name = "tal_ides", .kind = TableKind::system, .fields = counter_fields, .indexes = counter_indexes},
};

// Writes a default after each insertion, as the tables of a company do.
class StepDatabase : public Database {
public:
    StepDatabase()
        : Database({.tables = tables})
    {
    }
    bool uses_id_counter_table() const override { return counts; }
    // Writes only when the caller gave no cod. This adds a statement to the creation, which must
    // be undone with the rest if it fails.
    Status new_record_defaults(const TableRecord& table, int id, const ColumnValues& given) override
    {
        return given.find("cod") ? Status::done
                                 : TableDefinition{*this, table}.write_column(id, "cod", "new");
    }
    TableDefinition steps() { return find_table("step").value(); }
    int count() { return query_int("select count(*) from step"); }

    bool counts = false;
};

} // namespace

class RecordCreationTest : public DatabaseTest {
protected:
    // Opens a second connection to the database of the base fixture, so that its run() and steps
    // work on the same tables.
    RecordCreationTest()
    {
        EXPECT_EQ(steps.connect_database(connection_text), 0) << error();
        EXPECT_EQ(create_all_tables(steps), 0) << error();
    }

    StepDatabase steps;
};

class RecordCreationThreads : public RecordCreationTest {};

INSTANTIATE_TEST_SUITE_P(Engines, RecordCreationTest, all_and_pretended_engines);
INSTANTIATE_TEST_SUITE_P(Engines, RecordCreationThreads, all_and_pretended_engines);

TEST_P(RecordCreationTest, PutsRecordsAtTheEndOfTheirList)
{
    // Positions go up in steps of 64 within a list, which is made of the rows with the same tip
    // and docide. The second row of tip 1 and docide 5 gets 128, while another tip or docide
    // starts again at 64. A given position is kept, and "POS" shows that the case of a column name
    // does not matter.
    struct {
        ColumnValues values;
        int position;
    } cases[] = {
        {{{"tip", 1}, {"cod", "a"}, {"docide", 5}}, 64},
        {{{"tip", 1}, {"cod", "b"}, {"docide", 5}}, 128},
        {{{"tip", 2}, {"cod", "a"}, {"docide", 5}}, 64},
        {{{"tip", 1}, {"cod", "c"}, {"docide", 6}}, 64},
        {{{"tip", 1}, {"cod", "d"}, {"docide", 5}, {"POS", 7}}, 7},
        {{{"tip", 3}}, 64},
    };
    int last_id = 0;
    for (auto& [values, position] : cases) {
        int id = *steps.steps().create_record(values);
        EXPECT_EQ(id, last_id + 1) << error();
        EXPECT_EQ(steps.steps().column(id, "pos").to_int(), position) << id;
        last_id = id;
    }
    EXPECT_EQ(steps.steps().column(last_id, "cod").text(), "new");

    // Neither an id nor a key is given twice.
    EXPECT_FALSE(steps.steps().create_record({{"tip", 9}, {"cod", "x"}}, last_id));
    // The id is free here, but the pair 1 and "a" is taken since the first case.
    EXPECT_FALSE(steps.steps().create_record({{"tip", 1}, {"cod", "a"}}));
    EXPECT_TRUE(error().starts_with("No se pudo crear registro (step)")) << error();
    EXPECT_EQ(steps.count(), last_id);
}

TEST_P(RecordCreationTest, CountsIdsInATable)
{
    EXPECT_TRUE(steps.steps().create_record({{"tip", 1}}, 7));
    steps.counts = true;
    // The counter has given nothing yet and goes on from the highest id in the table, 7.
    EXPECT_EQ(*steps.steps().create_record({{"tip", 2}}), 8) << error();
    run("delete from step");
    // The table is empty now; 9 shows that the counter does not start again from the rows that are
    // left.
    EXPECT_EQ(*steps.steps().create_record({{"tip", 3}}), 9) << error();

    // An id that a row brought along is skipped.
    EXPECT_TRUE(steps.steps().create_record({{"tip", 4}}, 10)) << error();
    EXPECT_EQ(*steps.steps().create_record({{"tip", 5}}), 11) << error();
}

TEST_P(RecordCreationThreads, GiveEachRecordAnIdAndAPositionOfItsOwn)
{
    constexpr int writers = 6;
    constexpr int records = 10;
    for (bool counts : {false, true}) {
        // The keys repeat in the second round, so the rows of the first must go.
        run("delete from step");
        std::vector<std::jthread> threads;
        // The number of the writer is captured by value because the loop changes it while the
        // threads run.
        for (int writer = 1; writer <= writers; ++writer)
            threads.emplace_back([&, writer] {
                StepDatabase own;
                own.counts = counts;
                ASSERT_EQ(own.connect_database(connection_text), 0) << error();
                for (int record = 0; record < records; ++record)
                    EXPECT_TRUE(own.steps().create_record(
                        {{"tip", 1}, {"cod", core::text_printf("%d.%d", writer, record)}}))
                        << error();
            });
        // Destroying a jthread joins it, so the writers have ended before the rows are counted.
        threads.clear();
        EXPECT_EQ(steps.query_int("select count(distinct ide) from step"), writers * records) << counts;
        // The rows share tip 1 and have no docide, so they compete for positions in one list.
        EXPECT_EQ(steps.query_int("select count(distinct pos) from step"), writers * records) << counts;
    }
}

TEST(RecordCreation, StoresAllOrNothingWhenAStatementFails)
{
    StatementFaults faults;
    TemporaryFolder folder;
    StepDatabase steps;
    ASSERT_EQ(steps.connect_database("Driver=SQLite3 ODBC Driver;Database=" + folder / "steps.db",
                                     Database::Missing::create),
              0);
    ASSERT_EQ(create_all_tables(steps), 0);
    steps.counts = true;
    int failures = 0;
    // Each round lets a later statement fail. The first round in which no fault strikes has got
    // past the last statement, and its record is the one that stays.
    for (int statement = 1;; ++statement) {
        faults.fail_at(statement);
        bool is_created{steps.steps().create_record({{"tip", statement}})};
        if (!faults.has_struck())
            break;
        ++failures;
        EXPECT_FALSE(is_created) << statement;
        EXPECT_EQ(steps.count(), 0) << statement;
    }
    // Keeps the test from passing when the loop ends at once because no fault ever struck.
    EXPECT_GT(failures, 5);
    EXPECT_EQ(steps.count(), 1);
}

} // namespace database
