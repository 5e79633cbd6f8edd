#include "database/ado_cursors.hpp"

#include "core/user_interface.hpp"
#include "database/cursor.hpp"
#include "database/test_database.hpp"

namespace database {

class AdoCursorTest : public DatabaseTest {};
INSTANTIATE_TEST_SUITE_P(Engines, AdoCursorTest, all_and_pretended_engines);

TEST_P(AdoCursorTest, GoToRowsByTheirNumber)
{
    for (int id = 1; id <= 4; ++id)
        run({"insert into con (ide,cod) values (?,?)", id, std::string(1, static_cast<char>('@' + id))});
    CADODatabase connection{db.connection()};
    Ccursor cursor{connection};
    cursor.SetQuery("con", "cod>'A'", "cod desc");
    EXPECT_EQ(cursor.build_cursor_select(), "SELECT * FROM con WHERE cod>'A' ORDER BY cod desc");
    ASSERT_EQ(cursor.Load(), 0) << error();
    EXPECT_EQ(cursor.Count(), 3);
    EXPECT_EQ(AdoFieldRef(cursor.Row(0), "ide").value().to_int(), 4);
    EXPECT_EQ(cursor.Find("cod='B'"), 2);
    EXPECT_EQ(cursor.Find("cod='Z'"), -1);
    EXPECT_EQ(AdoFieldRef(cursor, "cod").value().text(), "B");
    EXPECT_EQ(cursor.Goto(3), -1);
    EXPECT_EQ(cursor.Load("select nada from con"), -1);
    EXPECT_EQ(cursor.Count(), 0);

    CQcursor rows{connection};
    EXPECT_EQ(rows.Open({"select ide, tex from con where ide>?", 2}), 0);
    EXPECT_EQ(rows.Count(), 2);
    EXPECT_EQ(rows.Value(1, 0).to_int(), 4);
    EXPECT_TRUE(rows.Value(1, 1).is_empty());
    EXPECT_TRUE(rows.Value(2, 0).is_empty());
    EXPECT_EQ(rows.Open("select nada from con"), -1);
}

TEST_P(AdoCursorTest, ShowOnlyTheErrorsThatAreForTheUser)
{
    std::string shown;
    core::set_user_interface({.show_fault = [&](const core::FaultReport& fault) { shown += fault.place; }});
    run("insert into con (ide) values (1),(2)");
    CADODatabase connection{db.connection()};
    Ccursor cursor{connection};
    ASSERT_EQ(cursor.Load("select ide from con order by ide"), 0) << error();
    EXPECT_EQ(cursor.Goto(1), 0);
    EXPECT_EQ(cursor.Goto(2), -1);
    EXPECT_EQ(cursor.current_row(), 1);
    cursor.Rewind();
    EXPECT_EQ(AdoFieldRef(cursor.Row(cursor.current_row() + 1), "ide").value().to_int(), 1);

    EXPECT_EQ(cursor.Load("select nada from con where cod like '%s'", Ccursor::Errors::silent), -1);
    EXPECT_TRUE(error().ends_with("\nselect nada from con where cod like '%s'")) << error();
    EXPECT_EQ(shown, "");
    EXPECT_EQ(cursor.Load("select nada from con"), -1);
    EXPECT_EQ(shown, "Ccursor::Open");
    core::set_user_interface({});
}

TEST_P(AdoCursorTest, EveryCursorOpensAFileOfSavedRows)
{
    std::string path = folder.write("filas.XML", R"(<xml xmlns:s="s" xmlns:rs="rs" xmlns:z="z" xmlns:dt="dt">
<s:Schema><s:ElementType name="row">
  <s:AttributeType name="ide"><s:datatype dt:type="int"/></s:AttributeType>
</s:ElementType></s:Schema>
<rs:data><z:row ide="7"/></rs:data></xml>)");
    DbCursor cursor{db};
    EXPECT_EQ(cursor.open_cursor(path), 0) << error();
    EXPECT_EQ(cursor.value("ide").to_int(), 7);
    CADODatabase connection{db.connection()};
    CQcursor rows{connection};
    EXPECT_EQ(rows.Open(path), 0) << error();
    EXPECT_EQ(rows.Value(0, 0).to_int(), 7);
}

} // namespace database
