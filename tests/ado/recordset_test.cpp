#include "ado/recordset.hpp"

#include "test_database.hpp"

namespace ado {

class RecordsetTest : public EngineTest {
protected:
    RecordsetTest()
    {
        execute("create table t (ide integer primary key, cod varchar(20), num smallint, imp double, fec "
                "datetime, obs text, "
                "img blob)");
        for (int ide = 1; ide <= 3; ++ide)
            execute("insert into t (ide, cod, imp) values (?, ?, ?)", {ide, ide < 3 ? "A" : "B", ide * 1.5});
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, RecordsetTest, all_engines, testing::PrintToStringParamName());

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
    EXPECT_EQ(row.value(4), Cvar(""));
    EXPECT_EQ(row.value(5), bytes);
    EXPECT_TRUE(row.value(6).is_empty());
}

TEST_P(RecordsetTest, OnlyTheRowWrittenByIdChanges)
{
    Recordset row = rows("select ide, cod from t where cod='A' order by ide", LockType::optimistic);
    row.move_next();
    row.set_value(1, "X");
    row.update();
    EXPECT_EQ(column("select cod from t order by ide"), "A X B");
}

TEST_P(RecordsetTest, OnlyTheRowWrittenByItsHiddenKeyChanges)
{
    Recordset row = rows("select cod from t where cod='A' order by ide", LockType::optimistic);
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
    std::string primary_key =
        GetParam() == Engine::mariadb ? "PRIMARY ide 1 1\n" : ""; // SQLite's is the row itself
    EXPECT_EQ(table_text(Schema::indexes), primary_key + "t_codnum cod 1 0\nt_codnum num 1 0\n");

    Recordset tables;
    tables.open_schema(connection, Schema::tables);
    EXPECT_EQ(tables.record_count(), 1); // those of other databases are not there
}

} // namespace ado
