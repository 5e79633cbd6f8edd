/*
 * Tests the upgrade steps from May 2017 to November 2018 on each database engine. All tests share
 * one set of tables and go through run, which wants the step to succeed and to leave no warning in
 * the trace; the rows then show which records were changed and, as important, which were left
 * alone.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2017Test : UpgradeTest {
    Steps2017Test()
        : UpgradeTest({"rec", "ppopro", "ppoest", "catpro", "catest", "consii", "regiva", "auxemp", "obrest",
                       "obrestpar", "obramb", "auxobramb", "obrparpre"})
    {
    }

    // A step can succeed and still report trouble, so the word AVISO in the trace also fails the
    // test.
    void run(std::string_view from, std::string_view to)
    {
        EXPECT_TRUE(run_step(steps_2017_2019(), from, to)) << error();
        EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2017Test, dictionary::all_engines);

TEST_P(Steps2017Test, BudgetsAndCataloguesHangFromOneRoot)
{
    run_sql("insert into con (ide,tip,emp,cod) values (11,83,0,'B1'),(12,83,0,'B2'),(13,73,0,'C1')");
    run_sql("insert into ppopro (ide,conide,cod) values (5,11,'.'),(6,12,'A')");
    run_sql("insert into ppoest (ide,conide,padide,proide) values (1,11,0,9),(2,12,0,6),(3,12,6,9)");
    run_sql("insert into catest (ide,conide,padide,proide) values (1,13,0,9)");
    for (int time = 0; time < 2; ++time) {
        run("20170514", "20170515");
        EXPECT_EQ(rows("select conide,cod,res from ppopro where ide>6"), "12 . Raíz");
        EXPECT_EQ(rows("select e.ide,p.cod from ppoest e,ppopro p where p.ide=e.padide order by e.ide"),
                  "1 .|2 .|3 A");
        EXPECT_EQ(rows("select p.cod,p.conide from catest e,catpro p where p.ide=e.padide"), ". 13");
    }
}

TEST_P(Steps2017Test, WithholdingsFromEarnedIncomeAreMarked)
{
    // Extra characters after 190A do no harm, but sharing the digits is not enough: 190E is not
    // marked.
    run_sql("insert into con (ide,tip,emp,cod) values (11,14,0,'190A1'),(12,14,0,'V96D'),(13,14,0,'390A'),"
            "(14,14,0,'197A'),(15,14,0,'190E')");
    run_sql("insert into rec (ide) values (11),(12),(13),(14),(15)");
    run("20170701", "20170716");
    EXPECT_EQ(rows("select ide from rec where rentra=1 order by ide"), "11|12");
}

TEST_P(Steps2017Test, IssuersOfInvoicesAreYesOrNo)
{
    run_sql("insert into consii (ide,emiter) values (1,'1'),(2,'0'),(3,null)");
    run("20171127", "20171130");
    EXPECT_EQ(rows("select emiter from consii order by ide"), "S|N|N");
}

TEST_P(Steps2017Test, IncludedStrategiesShowTheirItems)
{
    run_sql("insert into auxobramb (ide,cod,ambcla,pos) values (1,'A',5,20),(2,'B',5,10),(3,'C',1,5)");
    run_sql("insert into obramb (ide,obride,ambide) values (1,7,1),(2,7,2),(3,7,3)");
    run_sql("insert into obrest (ide,obride,tipinc,tipcon,tip) values (1,7,1,0,3),(2,7,0,0,3)");
    run_sql("insert into obrestpar (ide,obrestide,paride,tipeli) values (1,1,51,0),(2,1,52,1),(3,2,53,0)");
    // Row 1 alone meets every condition: its strategy is included, its item is not eliminated,
    // phase is 0 and amb is 2, the first by pos with ambcla 5. Row 2 is eliminated, 3 belongs to a
    // strategy not included, 4 has another amb and 5 another phase.
    run_sql("insert into obrparpre (ide,obride,paride,amb,fas,tipdes) values (1,7,51,2,0,0),(2,7,52,2,0,1),"
            "(3,7,53,2,0,0),(4,7,51,1,0,0),(5,7,51,2,1,0)");
    run("20180102", "20180103");
    EXPECT_EQ(rows("select tipdes from obrparpre order by ide"), "0|1|0|0|0");
    // Without this parameter the first run had to leave all five rows as they were.
    set_parameter("taliroeps_modo", "2", dictionary::ParameterCache::whole_database);
    run("20180102", "20180103");
    EXPECT_EQ(rows("select tipdes from obrparpre order by ide"), "1|0|0|0|0");
}

TEST_P(Steps2017Test, TaxRecordsGetTheAgencyOfTheirCompany)
{
    run_sql("insert into auxemp (ide,cod,numemp) values (1,'A',1),(2,'B',2),(3,'C',3)");
    run_sql("insert into cab (ide,emp,cod,dat) values (901,1,'sii_num_age_tri','4'),"
            "(902,2,'sii_num_age_tri','0')");
    run_sql("insert into con (ide,tip,emp,cod) values (11,15,1,'X'),(12,15,2,'X'),(13,15,3,'X')");
    run_sql("insert into regiva (ide,docide) values (21,11),(22,12)");
    // The company is found through conide or, where that is 0, through the document of regivaide:
    // record 4 goes by 21 to 11 and so to company 1, with agency 4. Company 3 has no parameter and
    // gives 0.
    run_sql("insert into consii (ide,conide,regivaide) values (1,11,0),(2,12,0),(3,13,0),(4,0,21),(5,0,22)");
    run("20181109", "20181119");
    EXPECT_EQ(rows("select agetri from consii order by ide"), "4|0|0|4|0");
}

} // namespace
} // namespace upgrade
