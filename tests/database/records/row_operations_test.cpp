/*
 * Checks finding, saving, deleting and reordering rows through a table definition, against a small
 * model of articles, documents, lines, lots and links. The fixture fills the tables before each
 * test, and the tests compare rows written out as text. One test puts a driver that fails on
 * demand under the connection and repeats each operation until it gets through, to show that a
 * failure leaves the data as they were. The last test needs no database and compares the wording
 * of the statements between engines.
 */
#include "database/records/row_operations.hpp"

#include "database/failing_driver.hpp"
#include "database/test_database.hpp"

namespace database {

namespace {

// Articles stand on the lines of documents, and lines have lots. "mod" is a word of SQL.
extern const TableRecord tables[5];
// Tables and fields point at each other, so the array is declared first and these addresses are
// taken before its definition below. The numbers in them must follow the order of that definition.
const TableRecord* const article = &tables[0];
const TableRecord* const document = &tables[1];
const TableRecord* const line = &tables[2];

constexpr FieldRecord article_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "emp", .type = FieldType::integer},
    {.name = "cod", .type = FieldType::text, .length = 24},
    {.name = "pos", .type = FieldType::integer},
};
// The alternatives of "mod" name the kinds of concept it may hold; check_references compares them
// as whole words.
constexpr FieldRecord line_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "docide", .type = FieldType::integer, .reference = document},
    {.name = "mod", .type = FieldType::integer, .reference = article, .alternatives = "pro|res"},
    {.name = "pos", .type = FieldType::integer},
};
constexpr FieldRecord lot_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "linide", .type = FieldType::integer, .reference = line},
};
constexpr FieldRecord link_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "ori", .type = FieldType::integer, .reference = document},
    {.name = "des", .type = FieldType::integer, .reference = document},
};
// The fields are picked by their place in the arrays above, so a field put in before them shifts
// these references to the wrong column.
constexpr ReferenceRecord to_articles[] = {{line, &line_fields[2]}};
constexpr ReferenceRecord to_documents[] = {
    {line, &line_fields[1]}, {&tables[4], &link_fields[1]}, {&tables[4], &link_fields[2]}};
constexpr ReferenceRecord to_lines[] = {{&tables[3], &lot_fields[1]}};
// What happens to a referring row depends on the column that refers. Where it is a key of its
// table, as docide, linide, ori and des are, the row goes with the deleted one; "mod" is no key
// and is set to 0.
const TableRecord tables[5] = {
    {.name = "art",
     .description = "Artículos",
     .kind = TableKind::typed_code,
     .key1 = "emp",
     .key2 = "cod",
     .order = "pos",
     .fields = article_fields,
     .referrers = to_articles},
    {.name = "doc",
     .description = "Documentos",
     .kind = TableKind::code,
     .key1 = "cod",
     .fields = article_fields,
     .referrers = to_documents},
    {.name = "lin",
     .description = "Líneas",
     .kind = TableKind::detail,
     .key1 = "docide",
     .order = "pos",
     .parent = "docide",
     .fields = line_fields,
     .referrers = to_lines},
    {.name = "lot", .kind = TableKind::detail, .key1 = "linide", .fields = lot_fields},
    {.name = "enl", .kind = TableKind::relation, .key1 = "ori", .key2 = "des", .fields = link_fields},
};

} // namespace

class RowOperationsTest : public DatabaseTest {
protected:
    RowOperationsTest()
        : DatabaseTest({.tables = tables})
    {
        for (int id : {1, 2}) {
            run({"insert into doc (ide,cod) values (?,?)", id, "D" + std::to_string(id)});
            run({"insert into art (ide,emp,cod,pos) values (?,0,?,?)", id, "A" + std::to_string(id),
                 64 * id});
        }
        run("insert into lin (ide,docide,[mod],pos) values (11,1,1,64)");
        run("insert into lin (ide,docide,[mod],pos) values (12,1,2,128)");
        run("insert into lin (ide,docide,[mod],pos) values (21,2,1,64)");
        run("insert into lot (ide,linide) values (111,11)");
        run("insert into lot (ide,linide) values (211,21)");
        run("insert into enl (ide,ori,des) values (1,2,1)");
    }

    TableDefinition table(std::string_view name) { return db.find_table(name).value(); }

    // "1 64, 2 128": whole rows in the order of their first column.
    std::string rows(const std::string& query)
    {
        ValueRows values;
        EXPECT_EQ(db.query_values(query + " order by 1", values), 0) << error();
        std::string text;
        for (auto& row : values) {
            text += text.empty() ? "" : ", ";
            for (auto& value : row)
                text += (&value == &row.front() ? "" : " ") + value.to_text();
        }
        return text;
    }

    // A picture of the whole database, one line for each table, to be compared before and after an
    // operation.
    std::string everything()
    {
        std::string text;
        for (auto& table : tables)
            text += rows("select * from " + std::string{table.name}) + '\n';
        return text;
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, RowOperationsTest, all_and_pretended_engines);

TEST_P(RowOperationsTest, FindsRowsByWhatNamesThem)
{
    TableDefinition art = table("art");
    EXPECT_EQ(*art.create_with_keys(3, "O'Hara", {}, 7), 7) << error();
    EXPECT_EQ(*art.create_with_keys(0, "O'Hara"), 8);
    // Rows 1, 2 and 8 have an emp below 3; the first in the given order is the answer.
    EXPECT_EQ(*art.find_id({"emp<? order by ide desc", 3}), 8);
    EXPECT_EQ(*art.find_id_by_keys(3, "O'Hara"), 7);
    // Finding nothing is a success with id 0, whereas a statement that fails, as with the unknown
    // column below, gives no value at all.
    EXPECT_EQ(*art.find_id_by_keys(3, "A1"), 0);
    EXPECT_EQ(*art.find_id_by_code_in_company("O'Hara"), 8);
    EXPECT_EQ(*table("doc").find_id_by_code("D2"), 2);
    EXPECT_EQ(*table("doc").find_id_by_code(""), 0);
    EXPECT_FALSE(art.find_id("nada=1"));

    Cvar code, position;
    EXPECT_TRUE(art.read_by_id(2, "cod,pos", {&code, &position}));
    // The variables are filled in the order of the columns: "A2" and 128.
    EXPECT_EQ(code.text() + position.to_text(), "A2128");
}

TEST_P(RowOperationsTest, SavesIntoARowThatExists)
{
    EXPECT_TRUE(table("art").save_record(1, {{"cod", "it's"}, {"POS", "7"}})) << error();
    EXPECT_EQ(rows("select ide,cod,pos from art"), "1 it's 7, 2 A2 128");
    // Saving does not insert a row that is missing.
    EXPECT_FALSE(table("art").save_record(9, {{"cod", "x"}}));
    EXPECT_EQ(error(), "art. El registro no existe al grabar datos (ide=9)");

    db.set_editable(false);
    // Without editing, saving and deleting one record report success and change nothing, while
    // deleting by condition is refused.
    EXPECT_TRUE(table("art").save_record(1, {{"cod", "x"}}));
    EXPECT_TRUE(table("art").delete_record(1));
    EXPECT_FALSE(table("art").delete_where(""));
    EXPECT_EQ(error(), "No hay edición");
    EXPECT_EQ(rows("select ide,cod,pos from art"), "1 it's 7, 2 A2 128");
}

TEST_P(RowOperationsTest, KeepsARowThatOthersReferTo)
{
    std::string before = everything();
    EXPECT_FALSE(table("art").delete_record(1, {.check_references = true}));
    EXPECT_EQ(error(), "art: Existen referencias al registro: Tabla lin (Líneas.mod)");
    EXPECT_FALSE(table("art").delete_records(std::array{9, 2}, {.check_references = true}));
    EXPECT_EQ(everything(), before);

    // What is excluded or refers to another kind of concept does not count.
    std::string_view lines[] = {"LIN"};
    EXPECT_EQ(table("art").check_references(1, "", lines), Verdict::allowed);
    EXPECT_EQ(table("art").check_references(1, "res"), Verdict::refused);
    // "re" is only a part of "res", so it matches no alternative.
    EXPECT_EQ(table("art").check_references(1, "re"), Verdict::allowed);

    // Without the table the search for references fails, and that must count as a refusal.
    run("drop table lin");
    EXPECT_FALSE(table("art").delete_record(1, {.check_references = true}));
    EXPECT_EQ(*table("art").find_id("ide=1"), 1) << "deleted although nobody knows who refers to it";
}

TEST_P(RowOperationsTest, ClearsTheReferencesToADeletedRow)
{
    EXPECT_TRUE(table("art").delete_record(1, {.clear_references = true})) << error();
    EXPECT_EQ(rows("select ide,[mod] from lin"), "11 0, 12 2, 21 0");
    EXPECT_TRUE(table("doc").delete_record(1, {.clear_references = true})) << error();
    EXPECT_EQ(rows("select ide from lin"), "21");
    EXPECT_EQ(rows("select ide from lot"), "211");
    EXPECT_EQ(rows("select ide from enl"), "");
}

TEST_P(RowOperationsTest, DeletesByCondition)
{
    int deleted = 0;
    // Deletes the lots whose line belongs to document 1, which is lot 111.
    EXPECT_TRUE(table("lot").delete_joined("lin", "linide", {"docide=?", 1})) << error();
    EXPECT_EQ(rows("select ide from lot"), "211");
    EXPECT_TRUE(table("lin").delete_where({"docide=?", 1}, &deleted)) << error();
    EXPECT_EQ(deleted, 2);
    EXPECT_TRUE(table("lin").delete_where("", &deleted)) << error();
    EXPECT_EQ(deleted, 1);
}

TEST_P(RowOperationsTest, MovesRowsWithinTheirList)
{
    run("delete from lin");
    // Rebuilds the list of document 1 with ids from 1 upwards. Row 99 of document 2 stays, to show
    // that the neighbouring list is not touched.
    auto list = [&](std::initializer_list<int> positions) {
        run("delete from lin where docide=1");
        for (int id = 0; int position : positions)
            run({"insert into lin (ide,docide,pos) values (?,1,?)", ++id, position});
    };
    run("insert into lin (ide,docide,pos) values (99,2,64)");
    // The last id is the row before which the others go, and 0 means the end of the list. In the
    // first case rows 3 and 4 share the room from 0 to 64 in steps of 64 / 3 = 21, which gives 21
    // and 42. In the second there is no room between 10 and 11, so row 2 moves to 35 and the gap
    // of 25 gives steps of 8: 18 and 26. At the end the steps are 64: 320 and 384.
    struct {
        std::initializer_list<int> positions;
        std::vector<int> ids;
        std::string result;
    } cases[] = {
        {{64, 128, 192, 256}, {3, 4, 1}, "1 64, 2 128, 3 21, 4 42, 99 64"},
        {{10, 11, 192, 256}, {4, 3, 2}, "1 10, 2 35, 3 26, 4 18, 99 64"}, // no room: the others give way
        {{64, 128, 192, 256}, {2, 1, 0}, "1 384, 2 320, 3 192, 4 256, 99 64"},
    };
    for (auto& [positions, ids, result] : cases) {
        list(positions);
        EXPECT_TRUE(table("lin").move_ordered_rows(ids, 1)) << error();
        EXPECT_EQ(rows("select ide,pos from lin"), result);
    }
    // A single id names only the destination and leaves nothing to move.
    EXPECT_FALSE(table("lin").move_ordered_rows(std::array{1}, 1));

    // A table of typed codes has a list for each group.
    run("insert into art (ide,emp,cod,pos) values (5,3,'A5',1000)");
    EXPECT_TRUE(table("art").move_row(1, 0, 0)) << error();
    EXPECT_EQ(rows("select ide,pos from art where emp=0"), "1 1064, 2 128");
}

// Whatever call to the database fails: the operation says so, and nothing of it is stored.
TEST_P(RowOperationsTest, StoresAllOrNothing)
{
    // The operations run one after another on the same data, each starting from what the one
    // before stored. Deleting document 1 has already removed lot 111 when the lots are deleted, so
    // lot 211 makes the difference there.
    const std::pair<const char*, std::function<Status()>> operations[] = {
        {"create",
         [&] {
             return table("lin").create_record({{"docide", 1}});
         }},
        {"save",
         [&] {
             return table("art").save_record(1, {{"cod", "x"}, {"pos", 1}});
         }},
        {"delete", [&] { return table("doc").delete_record(1, {.clear_references = true}); }},
        {"delete unused",
         [&] {
             return table("lot").delete_records(std::array{111, 211}, {true, true});
         }},
        {"reorder",
         [&] {
             return table("art").move_ordered_rows(std::array{2, 1}, 0);
         }},
    };
    // The connection has to be closed first: the failing driver wraps an idle connection of the
    // pool, and opening again then gets the wrapped one.
    db.close();
    FailingDriver::insert(connection_text);
    ASSERT_EQ(db.connect_database(connection_text), 0) << error();
    for (auto& [name, operation] : operations) {
        std::string before = everything();
        for (int call = 1; call < 100; ++call) {
            core::last_error() = {};
            FailingDriver::fail_at(call);
            const Status status = operation();
            // Has to be read before the next line, which overwrites the counter it looks at.
            bool has_failed = FailingDriver::has_failed();
            // Switches the counting off, so that the queries of everything() cannot be the ones
            // that fail.
            FailingDriver::fail_at(-1);
            // Holds in both directions: a swallowed failure and an error without a cause are both
            // found.
            EXPECT_EQ(!status, has_failed) << name << ", call " << call;
            if (!has_failed)
                break;
            EXPECT_NE(error().find("made to fail"), std::string::npos) << name << ": " << error();
            EXPECT_EQ(everything(), before) << name << ", call " << call;
        }
        // The round that got through must have changed something, or the comparisons above would
        // prove nothing.
        EXPECT_NE(everything(), before) << name;
    }
}

TEST(RowStatements, AreWrittenForEachEngine)
{
    // Access joins both tables in the statement where the others use a subquery. The value stays a
    // parameter in each case, so the text keeps its question mark.
    const std::tuple<EngineType, const char*, const char*> cases[] = {
        {EngineType::access, "delete * from lin",
         "delete lin.* from lin,doc where lin.docide=doc.ide and cod=?"},
        {EngineType::sqlite, "delete from lin",
         "delete from lin where docide in (select ide from doc where cod=?)"},
        {EngineType::sql_server, "delete lin",
         "delete lin where docide in (select ide from doc where cod=?)"},
    };
    for (auto& [engine, simple, joined] : cases) {
        EXPECT_EQ(delete_sql("lin", engine), simple);
        EXPECT_EQ(delete_joined_sql("lin", "doc", "docide", {"cod=?", "x"}, engine).text, joined);
    }
}

} // namespace database
