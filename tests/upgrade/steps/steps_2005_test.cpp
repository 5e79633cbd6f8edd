/*
 * Tests steps of the list steps_2005 that fill columns from related rows, number certifications
 * and rename openings. Several of them may act just once: the tests run the step, change a value
 * as a user would, run it again and expect that change to stay. run() fails on an AVISO in the
 * trace as well as on a failed step.
 */
#include "core/system/library_environment.hpp"
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2005Test : UpgradeTest {
    Steps2005Test()
        : UpgradeTest({"pro", "dncpro", "comlin", "obrcer", "iam", "ham", "apu", "auxemp"})
    {
    }

    void run(std::string_view from, std::string_view to)
    {
        EXPECT_TRUE(run_step(steps_2005(), from, to)) << error();
        EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2005Test, dictionary::all_engines);

TEST_P(Steps2005Test, LinesTakeWhatNobodyHasGivenThem)
{
    run_sql("insert into pro (ide,natide) values (1,91),(2,92)");
    run_sql("insert into dncpro (ide,dncide,proide,natide,can,pre) values (1,7,1,0,3,1.5),(2,7,2,0,4,2.5),"
            "(3,7,8,0,0,0)");
    run_sql("insert into comlin (ide,comide,dncproide,can,pre) values (1,7,2,0,0)");
    run("20050321", "20050405");
    run("20050834", "20050918");
    EXPECT_EQ(rows("select natide from dncpro order by ide"), "91|92|0");
    EXPECT_EQ(rows("select can,pre from comlin"), "4 2.5");

    // A unit that is emptied later is a choice as long as other lines have theirs, so it is not
    // filled again. The changed quantity must not reach comlin either, which has its 4 already.
    run_sql("update dncpro set natide=0,can=9 where ide=2");
    run("20050321", "20050405");
    run("20050834", "20050918");
    EXPECT_EQ(rows("select natide from dncpro order by ide"), "91|0|0");
    EXPECT_EQ(rows("select can from comlin"), "4");
}

TEST_P(Steps2005Test, CertificationsAreNumberedWhereNoneHasACode)
{
    run_sql("insert into obrcer (ide,obride,cod) values (5,7,''),(3,7,null),(9,8,null)");
    run("20051004", "20051007");
    // Empty and null codes count alike. The numbers follow ide across all works: row 9 of work 8
    // goes on with 0003.
    EXPECT_EQ(rows("select ide,cod from obrcer order by ide"), "3 0001|5 0002|9 0003");
    run_sql("update obrcer set cod=null where ide=3");
    run("20051004", "20051007");
    EXPECT_EQ(rows("select count(*) from obrcer where cod is null"), "1");
}

TEST_P(Steps2005Test, FormulasLeaveTheirOldColumn)
{
    // The brackets are needed because "for" is a reserved word of SQL. The column is added here
    // since the step expects to find it.
    run_sql("alter table iam add [for] varchar(50)");
    run_sql("insert into iam (ide,[for],frm) values (1,'a*2',''),(2,'old','new')");
    run("20051118", "20051119");
    run("20051118", "20051119");
    // The old formula is moved where frm is empty; "new" is not overwritten.
    EXPECT_EQ(rows("select frm from iam order by ide"), "a*2|new");
    // The column has to be gone, so a query on it must fail. The second pass above therefore ran
    // without it.
    EXPECT_FALSE(Upgrade(company, "").answers("select iam.[for] from iam"));
}

TEST_P(Steps2005Test, OpeningsOfOneProgramGetTheirYear)
{
    run_sql("insert into auxemp (ide,numemp) values (1,1),(2,2)");
    run_sql("insert into cab (ide,emp,cod,dat) values (901,1,'asiapecod','APE'),(902,2,'asiapecod','OPEN')");
    run_sql("insert into con (ide,tip,emp,cod,fec) values (11,20,1,'APE',20040101),(12,20,2,'APE',20040101),"
            "(13,4,1,'APE',20040101)");
    run_sql("insert into apu (ide,asiide,cod) values (1,11,'APE'),(2,12,'APE')");
    run("20051012", "20051018");
    EXPECT_EQ(rows("select distinct cod from con where ide>10"), "APE");
    // The step looks at the library that was started. The run before this had the same data and
    // changed nothing.
    core::library_start("/Vadomira.so");
    run("20051012", "20051018");
    // This setting outlives the test, so it is put back before the checks.
    core::library_start();
    // Entry 11 has the opening code of its company and gets the year of its fec. Company 2 uses
    // OPEN, so its APE is an ordinary code, and 13 is no entry of type 20.
    EXPECT_EQ(rows("select cod from con where ide>10 order by ide"), "APE/2004|APE|APE");
    EXPECT_EQ(rows("select cod from apu order by ide"), "APE/2004|APE");
}

} // namespace
} // namespace upgrade
