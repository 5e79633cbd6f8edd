#include "ado/recordset.hpp"

#include "test_database.hpp"

namespace ado {

// Every behaviour of connections and rows, on every engine.
class Engines : public testing::Test {
protected:
    Engines()
    {
        connection.open(sqlite_text(folder.file("test.db")), Connection::Missing::create);
        connection.execute(
            "create table t (ide integer, cod varchar(20), num smallint, imp double, fec datetime, "
            "obs text, img blob)");
        for (int ide = 1; ide <= 3; ++ide)
            connection.execute("insert into t (ide, cod, imp) values (?, ?, ?)",
                               std::vector<Cvar>{ide, ide < 3 ? "A" : "B", ide * 1.5});
    }

    Recordset rows(std::string_view sql, LockType lock = LockType::read_only)
    {
        Recordset rows;
        rows.open(connection, sql, {}, CursorType::keyset, lock);
        return rows;
    }

    // The first column, one letter or number after the other.
    std::string column(std::string_view sql)
    {
        std::string text;
        for (std::vector<Cvar>& row : rows(sql).take_rows())
            text += (text.empty() ? "" : " ") + row[0].to_text();
        return text;
    }

    TemporaryFolder folder;
    Connection connection;
};

TEST_F(Engines, ValuesComeBackWithTheTypeOfTheirColumn)
{
    Cvar time, bytes;
    time.set_datetime(45443.75);
    bytes.set_bytes(std::string("\0\xff'", 3));
    connection.execute("update t set cod=?, num=?, imp=?, fec=?, obs=?, img=? where ide=1",
                       std::vector<Cvar>{"O'Ñ\\", 7, 0.1, time, "", bytes});
    Recordset row = rows("select cod, num, imp, fec, obs, img, null from t where ide=1");
    EXPECT_EQ(row.value(0), Cvar("O'Ñ\\"));
    EXPECT_EQ(row.value(1).type(), Cvar::Type::short_integer);
    EXPECT_EQ(row.value(2), Cvar(0.1));
    EXPECT_EQ(row.value(3), time);
    EXPECT_EQ(row.value(4), Cvar(""));
    EXPECT_EQ(row.value(5), bytes);
    EXPECT_TRUE(row.value(6).is_empty());
}

TEST_F(Engines, OnlyTheRowWrittenByIdChanges)
{
    Recordset row = rows("select ide, cod from t where cod='A' order by ide", LockType::optimistic);
    row.move_next();
    row.set_value(1, "X");
    row.update();
    EXPECT_EQ(column("select cod from t order by ide"), "A X B");
}

TEST_F(Engines, OnlyTheRowWrittenByItsHiddenKeyChanges)
{
    Recordset row = rows("select cod from t where cod='A' order by ide", LockType::optimistic);
    EXPECT_EQ(row.fields().size(), 1u);
    row.move_next();
    row.set_value(0, "X");
    row.update();
    EXPECT_EQ(column("select cod from t order by ide"), "A X B");
}

TEST_F(Engines, ARollbackUndoesWhatTheTransactionWrote)
{
    connection.begin();
    connection.execute("delete from t");
    connection.rollback();
    connection.begin();
    connection.execute("delete from t where ide=1");
    connection.commit();
    EXPECT_EQ(column("select ide from t order by ide"), "2 3");
}

} // namespace ado
