#include "ado/recordset.hpp"

#include "core/text/text_printf.hpp"

#include "test_database.hpp"

#include <cmath>

namespace ado {

class RecordsetTest : public EngineTest {
protected:
    RecordsetTest()
    {
        const std::string_view time = GetParam() == EngineType::oracle ? "timestamp" : "datetime";
        execute(core::text_printf("create table t (ide integer primary key, cod varchar(20), num smallint, "
                                  "imp double, fec %s, obs text, img blob)",
                                  time));
        for (int ide = 1; ide <= 3; ++ide)
            execute("insert into t (ide, cod, imp) values (?, ?, ?)", {ide, ide < 3 ? "A" : "B", ide * 1.5});
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, RecordsetTest, all_and_pretended_engines);

TEST_P(RecordsetTest, ValuesComeBackWithTheTypeOfTheirColumn)
{
    Cvar time, bytes;
    time.set_datetime(45443.75);
    bytes.set_bytes(std::string("\0\xff'", 3));
    execute("update t set cod=?, num=?, imp=?, fec=?, obs=?, img=? where ide=1",
            {"O'Ñ\\", 7, 0.1, time, "", bytes});
    Recordset row = rows("select cod, num, imp, fec, obs, img, null from t where ide=1");
    EXPECT_EQ(row.value(0), Cvar("O'Ñ\\"));
    EXPECT_EQ(row.value(1).type(), Cvar::Type::short_integer);
    EXPECT_EQ(row.value(2), Cvar(0.1));
    EXPECT_EQ(row.value(3), time);
    EXPECT_EQ(row.value(4), GetParam() == EngineType::oracle ? Cvar() : Cvar(""));
    EXPECT_EQ(row.value(5), bytes);
    EXPECT_TRUE(row.value(6).is_empty());
}

TEST_P(RecordsetTest, OnlyTheRowWrittenByIdChanges)
{
    Recordset row = rows("select ide, cod from t where cod='A' order by ide", Use::editing);
    row.move_next();
    row.set_value(1, "X");
    EXPECT_TRUE(row.find("cod='X'"));
    EXPECT_EQ(column("select cod from t order by ide"), "A X B");
}

TEST_P(RecordsetTest, OnlyTheRowWrittenByItsHiddenKeyChanges)
{
    Recordset row = rows("select cod from t where cod='A' order by ide", Use::editing);
    EXPECT_EQ(row.fields().size(), 1u);
    row.move_next();
    row.set_value(0, "X");
    row.update();
    EXPECT_EQ(column("select cod from t order by ide"), "A X B");
}

TEST_P(RecordsetTest, ARollbackUndoesWhatTheTransactionWrote)
{
    connection.begin();
    execute("delete from t");
    connection.rollback();
    connection.begin();
    execute("delete from t where ide=1");
    connection.commit();
    EXPECT_EQ(column("select ide from t order by ide"), "2 3");
}

TEST_P(RecordsetTest, RowsAreWalkedCountedAndFound)
{
    Recordset all = rows("select ide, cod from t order by ide");
    EXPECT_EQ(all.record_count(), 3);
    EXPECT_TRUE(all.find("cod='B'"));
    EXPECT_EQ(all.position(), 3);
    all.move(-2);
    EXPECT_EQ(all.value(all.field_index("IDE")), Cvar(1));
    EXPECT_TRUE(all.find("ide>=2"));
    EXPECT_EQ(all.position(), 2);
    EXPECT_FALSE(all.find("ide=9"));
    EXPECT_TRUE(all.eof());
    EXPECT_THROW(all.value(0), Error);
    EXPECT_THROW(all.move_next(), Error);

    Recordset none = rows("select ide from t where ide=9");
    EXPECT_TRUE(none.eof() && none.bof());
    EXPECT_FALSE(none.find("ide=9"));
}

TEST_P(RecordsetTest, AColumnTakesWhatItsTypeCanHold)
{
    Recordset row = rows("select * from t where ide=1", Use::editing);
    struct {
        const char* field;
        Cvar given;
        std::string stored;
    } cases[] = {{"num", "", "0"},    {"num", "12", "12"},   {"cod", 7, "7"},
                 {"cod", Cvar(), ""}, {"imp", "2.5", "2.5"}, {"fec", "", ""}};
    for (const auto& [field, given, stored] : cases) {
        row.set_value(row.field_index(field), given);
        row.update();
        EXPECT_EQ(column("select " + std::string(field) + " from t where ide=1"), stored) << field;
    }
    const std::pair<const char*, Cvar> refused[] = {{"num", "seven"},
                                                    {"num", "nan"},
                                                    {"imp", HUGE_VAL},
                                                    {"fec", "2023-02-29"},
                                                    {"fec", "2024-05-31 25:00"},
                                                    {"fec", 20240531}};
    for (const auto& [field, given] : refused)
        EXPECT_THROW(row.set_value(row.field_index(field), given), Error) << field << given.to_text();
    EXPECT_EQ(column("select count(*) from t where num=12"), "1");
}

TEST_P(RecordsetTest, OnlyRowsWithAKeyAreWritten)
{
    execute("create table u (ide integer primary key, t integer, res varchar(20))");
    execute("insert into u values (7, 1, 'x'), (8, 1, 'y')");
    auto written = [&](std::string_view sql, int field) {
        try {
            Recordset joined = rows(sql, Use::editing);
            joined.set_value(field, "Z");
            joined.update();
            return true;
        } catch (const Error& error) {
            EXPECT_EQ(error.code, ErrorCode::not_updatable);
            return false;
        }
    };
    std::string_view join =
        "select t.ide, t.cod, u.ide as other, u.res from t join u on t.ide=u.t order by u.ide";
    EXPECT_TRUE(written(join, 1));
    EXPECT_TRUE(written(join, 3));
    EXPECT_EQ(column("select cod from t order by ide"), "Z A B");
    EXPECT_EQ(column("select res from u order by ide"), "Z y");
    EXPECT_FALSE(written("select a.ide, b.res from u a, u b where a.ide<b.ide", 1)); // whose ide?
    EXPECT_FALSE(written("select distinct cod from t", 0));
    EXPECT_FALSE(written("select cod from t union select res from u", 0));
    EXPECT_FALSE(written("select ide, upper(cod) from t", 1));
}

TEST_P(RecordsetTest, AVanishedRowIsReported)
{
    Recordset row = rows("select ide, cod from t where ide=1", Use::editing);
    row.set_value(1, "A"); // unchanged, but there
    row.update();
    execute("delete from t where ide=1");
    row.set_value(1, "X");
    EXPECT_THROW(row.update(), Error);
    row.cancel_update();
    EXPECT_EQ(row.value(1), Cvar("A"));
}

TEST_P(RecordsetTest, TheCatalogueTellsTypesAndIndexes)
{
    execute("create unique index t_codnum on t (cod, num)");
    auto table_text = [&](Schema schema) {
        Recordset catalogue;
        std::string text;
        std::vector<std::string> restrictions(schema == Schema::indexes ? 5 : 3);
        restrictions.back() = "T";
        for (catalogue.open_schema(connection, schema, restrictions); !catalogue.eof(); catalogue.move_next())
            for (std::size_t field = 1; field < catalogue.fields().size(); ++field)
                text +=
                    catalogue.value(field).to_text() + (field + 1 < catalogue.fields().size() ? " " : "\n");
        return text;
    };
    EXPECT_EQ(table_text(Schema::columns),
              "ide 3  0\ncod 202 20 0\nnum 2  0\nimp 5  0\nfec 135  0\nobs 203  0\n"
              "img 205  0\n");
    std::string indexes = "t_codnum cod 1 0\nt_codnum num 1 0\n";
    if (GetParam() == EngineType::mariadb)
        indexes.insert(0, "PRIMARY ide 1 1\n");
    else if (GetParam() != EngineType::sqlite) // whose key is the row itself
        indexes += "t_indide ide 1 1\n";
    EXPECT_EQ(table_text(Schema::indexes), indexes);

    Recordset tables;
    tables.open_schema(connection, Schema::tables);
    EXPECT_EQ(tables.record_count(), 1); // those of other databases are not there
}

TEST(XmlRows, AreReadWithTheirTypes)
{
    TemporaryFolder folder;
    std::string path = folder.write("rows.xml", R"(<?xml version="1.0"?>
<xml xmlns:s="schema" xmlns:dt="types" xmlns:rs="rowset" xmlns:z="row">
<s:Schema id="RowsetSchema"><s:ElementType name="row" content="eltOnly">
  <s:AttributeType name="ide" rs:number="1"><s:datatype dt:type="int" dt:maxLength="4"/></s:AttributeType>
  <s:AttributeType name="c1" rs:name="año" rs:number="2"><s:datatype dt:type="string" dt:maxLength="20"/></s:AttributeType>
  <s:AttributeType name="fec"><s:datatype dt:type="dateTime"/></s:AttributeType>
  <s:AttributeType name="act"><s:datatype dt:type="boolean"/></s:AttributeType>
  <s:AttributeType name="img"><s:datatype dt:type="bin.hex" rs:long="true"/></s:AttributeType>
</s:ElementType></s:Schema>
<rs:data>
  <z:row ide="1" c1="a &amp; b" fec="2024-05-31T18:30:00" act="True" img="00ff"/>
  <rs:insert><z:row ide="2"/></rs:insert>
  <rs:update><rs:original><z:row ide="3" c1="old"/></rs:original><z:row c1="new"/></rs:update>
  <rs:delete><z:row ide="4"/></rs:delete>
</rs:data></xml>)");
    Recordset rows;
    rows.open_file(path);
    std::string text;
    for (; !rows.eof(); rows.move_next())
        for (std::size_t field = 0; field < rows.fields().size(); ++field)
            text += rows.value(field).to_text() + (field < 4 ? "|" : "\n");
    EXPECT_EQ(text, "1|a & b|45443.7708333333|1|" + std::string("\0\xff", 2) + "\n2||||\n3|new|||\n");
    EXPECT_EQ(rows.field_index("año"), 1);

    // What callers put in place of a value stays with the rows in memory.
    rows.find("ide=2");
    rows.set_value(0, 9);
    rows.update();
    EXPECT_TRUE(rows.find("ide=9"));
    EXPECT_THROW(rows.open_file(folder.write("other.xml", "<xml/>")), Error);
}

} // namespace ado
