#include "core/text/characters.hpp"
#include "core/user_interface.hpp"
#include "database/cursor.hpp"
#include "database/records/joined_update.hpp"
#include "database/records/record_copy.hpp"
#include "database/test_database.hpp"
#include "database/waiting.hpp"

namespace database {

INSTANTIATE_TEST_SUITE_P(Engines, DatabaseTest, all_and_pretended_engines);

TEST_P(DatabaseTest, AnswersSingleValuesRowsAndLists)
{
    run({"insert into con (ide,cod,pre) values (?,?,?)", 1, "O'Hara; drop table con", 1234.5});
    run({"insert into con (ide,cod) values (?,?)", 2, "Ñandú"});

    EXPECT_EQ(db.query_int({"select ide from con where cod=?", "Ñandú"}), 2);
    EXPECT_EQ(db.query_text("select cod from con where ide=1"), "O'Hara; drop table con");
    EXPECT_EQ(db.query_double("select pre from con where ide=1"), 1234.5);

    Cvar code, memo;
    EXPECT_EQ(db.query_row("select cod, tex from con where ide=2", {&code, &memo}), 0);
    EXPECT_EQ(code.text(), "Ñandú");
    EXPECT_TRUE(memo.is_empty());

    std::vector<int> ids;
    std::vector<std::string> codes;
    EXPECT_EQ(db.query_lists("select ide, cod from con order by ide desc", ids, codes), 0);
    EXPECT_EQ(ids, (std::vector{2, 1}));
    EXPECT_EQ(codes[0], "Ñandú");
}

TEST_P(DatabaseTest, TellsNoRowFromAFailure)
{
    Cvar value = 7;
    EXPECT_EQ(db.query_scalar("select ide from con", value), 0);
    EXPECT_TRUE(value.is_empty());
    EXPECT_EQ(db.row_exists("con", "tip", 5), 0);

    EXPECT_EQ(db.query_scalar("select ide from nada", value), -1);
    EXPECT_EQ(db.row_exists("nada", "tip", 5), -1);
    EXPECT_EQ(db.find_first_id("nada", "tip", 5), -1);
}

TEST_P(DatabaseTest, AFailedStatementNamesItselfAndItsReason)
{
    EXPECT_EQ(db.execute_sql({"insert into nada (ide) values (?)", 1}), -1);
    EXPECT_TRUE(error().starts_with("[COM Error]\n80040e37\n")) << error();
    EXPECT_TRUE(error().ends_with("\n\ninsert into nada (ide) values (?)\n")) << error();

    DbCursor cursor{db};
    EXPECT_EQ(cursor.open_cursor("select nada from con"), -1);
    EXPECT_TRUE(error().starts_with("[ADO Error]\n80040e14\n")) << error();
    run("insert into con (ide) values (1)");
    cursor.open_cursor("select ide from con");
    cursor.move_next();
    EXPECT_EQ(cursor.move_next(), -1);
    EXPECT_EQ(error(), "[ADO]\n800a0bcd\nErrNoCurrentRecord (3021)\n");

    std::string rows = folder.write("rows.xml", "<xml");
    EXPECT_EQ(DbCursor{db}.open_cursor(rows), -1);
    EXPECT_NE(error().find("No se pueden leer los registros del archivo: " + rows), std::string::npos)
        << error();
}

TEST_P(DatabaseTest, TracesAStatementWithItsChanges)
{
    run("insert into con (ide) values (1)");
    run("insert into con (ide) values (2)");
    std::string trace;
    core::set_trace_output([&](std::string_view text) { trace += text; });
    int changed = 0;
    EXPECT_EQ(db.execute_sql({"update con set tip=?", 3}, &changed, SqlTrace::on), 0);
    core::set_trace_output({});
    EXPECT_EQ(changed, 2);
    EXPECT_EQ(trace, "SQL>\tupdate con set tip=? \t...\tOK\t2 cambios.\r\n");
}

TEST_P(DatabaseTest, ACursorWritesTheRowItStandsOnAlone)
{
    run("insert into con (ide,cod,tip) values (1,'A',1)");
    run("insert into con (ide,cod,tip) values (2,'A',1)");
    DbCursor cursor{db};
    ASSERT_EQ(cursor.open_cursor("select cod, tip, res from con order by ide", DbCursor::Use::editing), 0)
        << error();
    cursor.move_next();
    EXPECT_EQ(cursor.set_value("cod", "B"), 0);
    EXPECT_EQ(cursor.set_value("tip", "12"), 0);
    EXPECT_EQ(db.query_text("select cod from con where ide=2"), "A") << "written before update";
    EXPECT_EQ(cursor.update(), 0) << error();
    EXPECT_EQ(cursor.value("COD").text(), "B");

    std::vector<std::string> codes;
    db.query_lists("select cod from con order by ide", codes);
    EXPECT_EQ(codes, (std::vector<std::string>{"A", "B"}));
    EXPECT_EQ(db.query_int("select count(*) from con where tip=12"), 1) << "stored as a text";

    EXPECT_EQ(cursor.set_value("tip", "doce"), -1);
    EXPECT_TRUE(core::str_lower(error()).starts_with("al grabar campo: con.tip (0041.0)")) << error();
    EXPECT_EQ(cursor.set_value("nada", 1), -1);
}

TEST_P(DatabaseTest, ARefusedRowIsExplainedAndEndsNoLoop)
{
    run("insert into con (ide,tip) values (1,1)");
    run("insert into con (ide,tip) values (2,2)");
    run("create unique index con_uno on con(tip)");
    DbCursor cursor{db};
    ASSERT_EQ(cursor.open_cursor("select ide, tip, cod from con order by ide", DbCursor::Use::editing), 0);
    int failures = 0;
    for (; !cursor.at_end(); failures -= cursor.move_next())
        cursor.set_value("tip", 2);
    EXPECT_EQ(failures, 1);
    EXPECT_TRUE(error().starts_with("[COM Error]\n80040e2f\n")) << error();
    EXPECT_EQ(db.query_int("select tip from con where ide=1"), 1);

    // SQLite does not mind the length of a text.
    cursor.move_first();
    int result = cursor.write_column("cod", "Una descripción demasiado larga");
    EXPECT_EQ(result, GetParam() == EngineType::mariadb ? -1 : 0);
    if (result != 0) {
        EXPECT_NE(error().find("\"cod\" -> TAMAÑO MÁXIMO : 24"), std::string::npos) << error();
    }
}

TEST_P(DatabaseTest, ACursorWalksFindsAndDescribesItsRows)
{
    for (int id = 1; id <= 3; ++id)
        run({"insert into con (ide,cod) values (?,?)", id, std::string(1, static_cast<char>('@' + id))});
    DbCursor cursor{db};
    ASSERT_EQ(cursor.open_cursor("select ide, cod, tex, pre from con order by ide"), 0) << error();
    EXPECT_EQ(cursor.record_count(), 3);
    EXPECT_EQ(cursor.find("cod='C'"), 0);
    EXPECT_EQ(cursor.value("ide").to_int(), 3);
    cursor.find("cod='Z'");
    EXPECT_TRUE(cursor.at_end());
    cursor.move_first();
    int sum = 0;
    for (; !cursor.at_end(); cursor.move_next())
        sum += cursor.value_at(0).to_int();
    EXPECT_EQ(sum, 6);

    EXPECT_EQ(cursor.field_count(), 4);
    EXPECT_EQ(core::str_lower(cursor.field_name(1)), "cod"); // Oracle tells capitals
    EXPECT_EQ(cursor.field_type("pre"), FieldType::real);
    EXPECT_TRUE(cursor.is_long_field("tex"));
    EXPECT_EQ(cursor.base_table_name(0), "con");
}

TEST_P(DatabaseTest, AWaitingUserCanInterruptAQuery)
{
    if (GetParam() == EngineType::oracle)
        GTEST_SKIP() << "the endless query is SQLite's own";
    std::string endless = GetParam() == EngineType::mariadb
                              ? "select sleep(60)"
                              : "select * from (with recursive n(i) as (select 1 union all select i+1 from "
                                "n) select max(i) from n)";
    core::UserInterface impatient;
    impatient.show_progress = [](std::string_view, int, int) { return true; };
    impatient.escape_pressed = [] { return true; };
    core::set_user_interface(impatient);
    DbCursor cursor{db};
    for (Interruption how : {Interruption::by_progress_window, Interruption::by_escape}) {
        EXPECT_EQ(cursor.open_cursor(endless, how), -1);
        EXPECT_EQ(error(), "Operación cancelada");
    }
    core::set_user_interface({});

    EXPECT_EQ(cursor.open_cursor("select 7 as n", Interruption::by_escape), 0) << error();
    EXPECT_EQ(cursor.value("n").to_int(), 7);
    EXPECT_EQ(cursor.open_cursor("select nada from con", Interruption::by_escape), -1);
    EXPECT_TRUE(error().starts_with("[ADO Error]")) << error();
}

TEST_P(DatabaseTest, ColumnsOfOneRowAreReadAndWrittenByItsId)
{
    TableDefinition con = db.find_table("CON").value();
    run("insert into con (ide,cod) values (1,'A')");
    run("insert into con (ide,cod) values (2,'A')");
    std::string memo = "Señalización \\ 'x' ";
    while (memo.size() < 9'000'000)
        memo += memo;
    Cvar photo;
    photo.set_bytes(std::string{"\0\xFF'\\\x80", 5});

    EXPECT_TRUE(con.write_column(2, "tip", "15")) << error();
    EXPECT_TRUE(con.write_column(2, "pre", 0.1 + 0.2)) << error();
    EXPECT_TRUE(con.write_column(2, "tex", memo)) << error();
    EXPECT_TRUE(con.write_column(2, "fot", photo)) << error();
    EXPECT_EQ(db.query_int("select count(*) from con where tip=15"), 1);
    EXPECT_EQ(con.column(2, "pre").to_double(), 0.1 + 0.2);
    EXPECT_TRUE(con.column(2, "tex").text() == memo);
    EXPECT_EQ(con.column(2, "fot"), photo);
    EXPECT_TRUE(con.column(1, "tex").is_empty());

    if (GetParam() == EngineType::mariadb) { // whose server takes 16 MB
        const std::string too_long(17'000'000, 'x');
        TransactionScope scope{db};
        ASSERT_EQ(scope.begin_transaction(), 0);
        EXPECT_TRUE(con.write_column(1, "cod", "B")) << error();
        EXPECT_FALSE(con.write_column(2, "tex", too_long));
        EXPECT_EQ(db.execute_sql({"insert into con (ide,tex) values (3,?)", too_long}), -1);
        EXPECT_EQ(db.execute_sql("insert into con (ide,tex) values (3,'" + too_long + "')"), -1);
        EXPECT_EQ(scope.commit_transaction(), 0) << error();
        EXPECT_EQ(con.column(1, "cod").text(), "B");
        EXPECT_TRUE(con.column(2, "tex").text() == memo) << error();
    }

    EXPECT_TRUE(con.column(9, "cod").is_empty());
    EXPECT_FALSE(con.write_column(9, "cod", "B"));
    EXPECT_EQ(error(), "con.cod: No encontrado registro con ide (9 -> [B])");
    EXPECT_FALSE(con.write_column(9, "fot", photo)); // documents hold keys
    EXPECT_EQ(error(), "con.fot: No encontrado registro con ide (9 -> [memo.size:5])");
    EXPECT_TRUE(con.write_column(0, "cod", "B"));
}

TEST_P(DatabaseTest, ACopiedRecordKeepsWhatIdentifiesIt)
{
    run("insert into con (ide,emp,tip,cod,res,mod) values (5,1,2,'A','O''Hara',7)");
    run("insert into con (ide,emp,tip,cod,res) values (9,3,4,'B','Otro')");
    run("insert into gEm (ide) values (5)");
    TableDefinition con = db.find_table("con").value();
    EXPECT_TRUE(copy_record_between_databases(con, 5, con, 9)) << error();
    Cvar company, type, code, name;
    db.query_row("select emp, tip, cod, res from con where ide=9", {&company, &type, &code, &name});
    EXPECT_EQ(company.to_text() + type.to_text() + code.text() + name.text(), "34BO'Hara");

    EXPECT_TRUE(copy_record_between_databases(con, 5, db.find_table("gEm").value(), 5)) << error();
    EXPECT_EQ(db.query_text("select res from gEm where ide=5"), "O'Hara");
    EXPECT_EQ(db.find_table("gem")->column(5, "mod").to_int(), 7);
    EXPECT_FALSE(copy_record_between_databases(con, 5, con, 77));
}

TEST_P(DatabaseTest, AJoinedUpdateLeavesRowsWithoutPartnerAlone)
{
    run("insert into con (ide,pre) values (1,10)");
    run("insert into lin (ide,conide,pre,can) values (1,1,0,5)");
    run("insert into lin (ide,conide,pre,can) values (2,8,7,5)");
    run("insert into lin (ide,conide,pre,can) values (3,1,3,5)");
    int changed = 0;
    JoinedUpdate prices{.table = "lin",
                        .source = "con",
                        .join = "lin.conide=con.ide",
                        .assignments = "pre=pre, can=0",
                        .condition = {"lin.pre<?", 3}};
    EXPECT_EQ(update_join(db, prices, &changed), 0) << error();
    EXPECT_EQ(changed, 1);
    std::vector<double> values;
    db.query_lists("select pre from lin order by ide", values);
    EXPECT_EQ(values, (std::vector{10.0, 7.0, 3.0}));
    prices.assignments = "pre";
    EXPECT_EQ(update_join(db, prices), -1);
}

} // namespace database
