/*
 * Tests steps of the list steps_2006_2007, most of which compute a new column from older ones or
 * from related tables. fill() creates the tables and then runs the statements, which may add old
 * columns before they insert. upgrade_from() crosses a span twice and wants both passes to succeed
 * without an AVISO, so the rows compared afterwards are those of a repeated step.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2006Test : UpgradeTest {
    // All tables are made before the first statement runs, so statements may name them in any
    // order.
    void fill(std::initializer_list<std::string_view> tables,
              std::initializer_list<std::string_view> statements)
    {
        for (std::string_view table : tables)
            create_table(table, database::WithIndexes::no);
        for (std::string_view statement : statements)
            run_sql(statement);
    }
    // Twice, as after an interruption.
    void upgrade_from(std::string_view from, std::string_view to)
    {
        // Tests call this several times, and a notice from an earlier span must not count against
        // this one.
        trace.clear();
        for (int time = 0; time < 2; ++time)
            EXPECT_TRUE(run_step(steps_2006_2007(), from, to)) << error();
        EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
    }
};

TEST_P(Steps2006Test, LinesKnowWhatWasDoneUpToThem)
{
    fill({"cerpro", "dcfpro"},
         {"insert into cerpro (ide,docide,can,canoriant,tot,imporiant,imppropar,impproant) values "
          "(1,1,2,3,20,30,200,300),(2,1,1,0,5,0,7,0)",
          "insert into dcfpro (ide,docide,can,canoriant,canoriori) values (1,1,2,3,9),(2,1,2,3,0)"});
    upgrade_from("20061011", "20061012");
    // The total is the line plus what came before it: 2 + 3 = 5, 20 + 30 = 50 and 200 + 300 = 500.
    EXPECT_EQ(rows("select canoriori,imporiori,impproori from cerpro order by ide"), "5 50 500|1 5 7");
    // Row 2 would get 2 + 3 = 5, but the 9 in row 1 shows that the column is in use, so the table
    // is left as it is.
    EXPECT_EQ(rows("select canoriori from dcfpro order by ide"), "9|0");
}

TEST_P(Steps2006Test, RecordCardsGetTheNamesOfTheirConcepts)
{
    fill({"dVen"},
         {"insert into con (ide,emp,tip,cod,res) values (10,0,200,'CARD','Card'),(11,0,4,'C','Customer')",
          "insert into dVen (ide) values (10)"});
    upgrade_from("20061030", "20061107");
    // Code and name now stand in the card itself and its concept is deleted. The second pass finds
    // no concept any more and must not empty them.
    EXPECT_EQ(rows("select cod,res from dVen"), "CARD Card");
    EXPECT_EQ(rows("select cod from con where ide>1"), "C");
}

TEST_P(Steps2006Test, ColumnsAreReplaced)
{
    fill({"empabs", "taralq", "dmppro"},
         {"alter table empabs add ingit integer", "alter table taralq add nueusu integer",
          "insert into empabs (ide,empide,ingit) values (1,1,3),(2,1,0)",
          "insert into taralq (ide,nueusu) values (1,2)"});
    // The later span runs first, so it cannot count on anything the earlier one does.
    upgrade_from("20070315", "20070319");
    upgrade_from("20061028", "20061029");
    EXPECT_EQ(rows("select ignit from empabs order by ide"), "3|0");
    EXPECT_FALSE(Upgrade(company, "").answers("select ingit from empabs"));
    EXPECT_EQ(rows("select nueusa from taralq"), "2");
}

TEST_P(Steps2006Test, NewColumnsAreComputed)
{
    // The rows for all the cases are put in at once. c_semopi is not among the tables, because its
    // step has to create it.
    fill({"ctrpro", "ctrprodes", "ctapro", "hgvres", "hmores", "hpcpro", "pro", "rco", "cob", "c_opeico"},
         {"insert into ctrpro (ide,docide,canser) values (1,1,5),(2,1,7)",
          "insert into ctrprodes (ide,docproide,can,docdestip) values (1,1,2,14),(2,1,1.5,14),(3,1,9,15)",
          "insert into ctapro (ide,docide,can,cancan,pre) values (1,1,5,2,1.111)",
          "insert into hgvres (ide,hgvide,fec,ano,mes) values (1,1,20071231,0,0),(2,1,20070101,0,0)",
          "insert into hpcpro (ide,hpcide,proide,natide) values (1,1,8,0),(2,1,9,0)",
          "insert into pro (ide,natide) values (8,6)", "insert into rco (ide,efeide) values (1,0),(2,0)",
          "insert into cob (ide,remide,efeide) values (10,1,4),(11,1,3),(12,2,5)",
          "insert into c_opeico (ide,empide,mesimp,eje) values (1,1,2,2006),(2,1,2,2006),(3,1,3,2006)"});
    struct {
        std::string_view from, to, query, expected;
    } cases[] = {
        {"20061021", "20061028", "select efeide from rco order by ide", "4|5"},
        {"20061201", "20061202", "select canser from ctrpro order by ide", "3.5|0"},
        {"20061229", "20070117", "select empide,mesimp,eje from c_semopi order by mesimp",
         "1 2 2006|1 3 2006"},
        {"20070410", "20070411", "select tot from ctapro", "3.33"},
        {"20070612", "20070613", "select ano,mes from hgvres order by ide", "2007 12|2007 1"},
        {"20071211", "20071216", "select natide from hpcpro order by ide", "6|0"},
    };
    for (auto& [from, to, query, expected] : cases) {
        upgrade_from(from, to);
        // The start version is printed to tell which case has failed.
        EXPECT_EQ(rows(query), expected) << from;
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, Steps2006Test, dictionary::all_engines);

} // namespace
} // namespace upgrade
