/*
 * Tests steps of the list steps_2005_2006 that move amounts, split dates, delete rows and rewrite
 * codes. The fixture makes no tables beyond those of UpgradeTest, so each test creates what its
 * step touches, without indexes, which lets repeated rows in. run() hands back the status, and the
 * tests check it before they compare rows.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps20052006Test : UpgradeTest {
    Status run(std::string_view from, std::string_view to) { return run_step(steps_2005_2006(), from, to); }
};

TEST_P(Steps20052006Test, AmountsAndDatesMoveToTheirNewColumns)
{
    for (std::string_view table : {"rob", "alm", "obrfas", "obr", "inv", "ham"})
        create_table(table, database::WithIndexes::no);
    run_sql("insert into obrfas (ide,fecini,ano,mes) values (1,20051231,0,0),(2,20060201,0,0)");
    run_sql("insert into obr (ide,impadj,impadjtot) values (1,100.5,0),(2,0,0)");
    run_sql("insert into inv (ide,adq) values (1,900)");
    run_sql("insert into ham (ide,invide,tip,imp) values (1,1,0,5),(2,1,1,5),(3,7,0,5)");
    // On the second pass impadj is 0 already, and must not be moved over the 100.5 that impadjtot
    // has by then.
    for (int time = 0; time < 2; ++time) { // as after an interruption
        EXPECT_TRUE(run("20060223", "20060226"));
        EXPECT_TRUE(run("20060331", "20060412"));
        EXPECT_TRUE(run("20060707", "20060710"));
        EXPECT_EQ(rows("select ano,mes from obrfas order by ide"), "2005 12|2006 2");
        EXPECT_EQ(rows("select impadj,impadjtot from obr order by ide"), "0 100.5|0 0");
        // Row 1 takes the 900 of its inv row. Row 2 has another tip and row 3 names an inv that
        // does not exist, so both keep 5.
        EXPECT_EQ(rows("select imp from ham order by ide"), "900|5|5");
    }
}

TEST_P(Steps20052006Test, OldAgreementsGoAndLinkedOnesStay)
{
    for (std::string_view table : {"e_cnvcon", "e_nivcon"})
        create_table(table, database::WithIndexes::no);
    run_sql("insert into e_cnvcon (ide,cnoide) values (1,0),(2,0)");
    run_sql("insert into e_nivcon (ide,cnoide) values (1,0),(2,5)");
    EXPECT_TRUE(run("20060611", "20060612"));
    // The tables are judged one by one: with no cnoide at all e_cnvcon is emptied, while a single
    // link in e_nivcon saves its unlinked row too.
    EXPECT_EQ(rows("select count(*) from e_cnvcon"), "0");
    EXPECT_EQ(rows("select count(*) from e_nivcon"), "2");
}

TEST_P(Steps20052006Test, PortfoliosLoseTheirRepeatedRows)
{
    for (std::string_view table : {"c_car", "c_carcta"})
        create_table(table, database::WithIndexes::no);
    run_sql("insert into c_car (ide,empide,paride,mes,eje) values"
            " (1,1,1,1,2005),(2,1,1,2,2005),(3,1,1,1,2005),(4,1,1,1,2005),(5,2,1,1,2005)");
    run_sql("insert into c_carcta (ide,empide,paride,cuepar) values (1,1,1,'20'),(2,1,1,'31'),(3,1,2,'')");
    EXPECT_TRUE(run("20060919", "20060920"));
    // Rows 1, 3 and 4 agree in empide, paride, mes and eje, and the lowest number stays.
    EXPECT_EQ(rows("select ide from c_car order by ide"), "1|2|5");
    // Rows 1 and 2 share empide and paride though cuepar differs, and here it is 2 that stays.
    EXPECT_EQ(rows("select ide from c_carcta order by ide"), "2|3");
}

TEST_P(Steps20052006Test, JournalEntriesGetNewCodes)
{
    run_sql("insert into cab (ide,emp,cod,dat) values (900,1,'asiapecod','AP')");
    run_sql("insert into con (ide,emp,tip,cod,fec) values (11,1,20,'AAAA/01/02',20060101),"
            "(12,1,20,'DIF APE/1',20050101),(13,2,20,'DIF APE/1',20060101),(14,1,11,'AAAA/01',20060101)");
    EXPECT_TRUE(run("20060919", "20060920"));
    EXPECT_TRUE(run("20061005", "20061006"));
    // Entry 11 loses its first slash. The opening differences lose their blank and take the year
    // of fec, with the code AP in front where the company has that parameter. Concept 14 is not of
    // type 20 and stays.
    EXPECT_EQ(rows("select cod from con where ide>10 order by ide"),
              "AAAA01/02|APDIFAPE/2005|DIFAPE/2006|AAAA/01");
}

INSTANTIATE_TEST_SUITE_P(Engines, Steps20052006Test, dictionary::all_engines);

} // namespace
} // namespace upgrade
