#include "database/schema/table_storage.hpp"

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
    run("create table own (ide integer) engine=MyISAM");
    run("insert into moved (ide,cod) values (1,'ANO'),(2,'AÑO')"); // one code, but for Spaniards
    const struct {
        std::string_view table, change, afterwards;
    } cases[] = {
        {"con", "engine=MyISAM", "InnoDB Dynamic utf8mb4_general_ci"},
        {"old", "row_format=redundant, collate utf8mb4_bin", "InnoDB Dynamic utf8mb4_general_ci"},
        {"moved", "modify cod varchar(9) collate utf8mb4_spanish_ci, add unique index moved_cod(cod)",
         "InnoDB Dynamic utf8mb4_general_ci"},
        {"pressed", "row_format=compressed", "InnoDB Compressed utf8mb4_general_ci"},
        {"latin", "convert to character set latin1", "InnoDB Dynamic latin1_swedish_ci"},
        {"own", "comment 'of somebody'", "MyISAM Fixed utf8mb4_general_ci"},
    };
    for (const auto& it : cases)
        run(core::text_printf("alter table %s %s", it.table, it.change));
    run("alter database collate utf8mb4_spanish_ci");

    EXPECT_EQ(renew_table_storage(db), 0) << error();
    for (const auto& it : cases)
        EXPECT_EQ(db.query_text({"select concat(engine,' ',row_format,' ',table_collation) from"
                                 " information_schema.tables where table_schema=database() and table_name=?",
                                 it.table}),
                  it.afterwards)
            << it.table;
    EXPECT_EQ(db.query_int("select count(*) from con c inner join moved m on m.cod=c.cod"), 0) << error();
    EXPECT_EQ(db.query_int("select count(*) from moved where cod='ano'"), 2);
    EXPECT_EQ(db.query_text("select @@collation_database"), "utf8mb4_general_ci");

    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(renew_table_storage(db), 0) << error();
    core::set_trace_output({});
    EXPECT_EQ(trace, "");
}

} // namespace
} // namespace database
