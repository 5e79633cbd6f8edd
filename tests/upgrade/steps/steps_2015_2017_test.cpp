/*
 * Tests the upgrade steps from June 2015 to September 2016 on each database engine. The fixtures
 * create the current tables, the tests add old columns and rows, and run or run_step applies the
 * steps between two versions. What matters beyond the converted values is that old columns go away
 * when nothing in them can be lost, and that a repeated step respects what was changed after the
 * first time. The last fixture covers the workplaces of employees, which turn from three texts
 * into a tree of places.
 */
#include "core/dates/date.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2015Test : UpgradeTest {
    Steps2015Test()
        : UpgradeTest({"rec", "mov", "obr", "prv", "dog", "sodlin", "soddog", "obrparmre", "obrcosmed",
                       "obrcosmeh", "obrfas", "roc", "roclin", "auxpronat", "auxobramb"})
    {
    }

    // Fails the test without ending it when a step fails, and shows the database error. Tests that
    // chain several calls must keep them in order of version, since later steps read what earlier
    // ones wrote.
    void run(std::string_view from, std::string_view to)
    {
        EXPECT_TRUE(run_step(steps_2015_2017(), from, to)) << error();
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2015Test, dictionary::all_engines);

TEST_P(Steps2015Test, TranslationsStayWhereThereAreSome)
{
    run_sql("create table tracam (ide integer, old integer)");
    run_sql("insert into tracam (ide) values (1)");
    run("20150609", "20150610");
    // One row is enough to leave the table untouched, old column included. Once it is empty it can
    // be made anew, with regide and without old.
    EXPECT_TRUE(Upgrade(company, "").answers("select old from tracam"));
    run_sql("delete from tracam");
    run("20150609", "20150610");
    EXPECT_FALSE(Upgrade(company, "").answers("select old from tracam"));
    EXPECT_TRUE(Upgrade(company, "").answers("select regide from tracam"));
}

TEST_P(Steps2015Test, SurchargesAreFilledOnce)
{
    run_sql("insert into rec (ide,cla,tipcyp,diavto) values (1,0,0,0),(2,4,0,0),(3,6,0,30)");
    run("20150715", "20150716");
    // Stands for a change by a user: the second run must not fill diavto of record 2 again. Record
    // 3, with cla 6, gets no tipcyp and keeps its 30 days.
    run_sql("update rec set diavto=0 where ide=2");
    run("20150715", "20150716");
    EXPECT_EQ(rows("select ide,tipcyp,tipcypnod,diavto from rec order by ide"), "1 0 0 0|2 1 1 0|3 0 0 30");
}

TEST_P(Steps2015Test, SmallerChangesOfData)
{
    run_sql("insert into mov (ide,docide,linide,tip,proide,fec,hor) values (1,1,1,1,1,20160111,235959)");
    run("20160110", "20160113");
    // Date and time are joined in one number, 20160111 before the point and 235959 as six
    // decimals. It is a floating value, so it is compared within half a unit of the last decimal.
    EXPECT_EQ(rows("select ide from mov where abs(fechor-20160111.235959)<0.0000005"), "1");

    // Rows 5, 7 and 9 share paride and usu; the lowest ide stays. Row 8 has another usu and is no
    // duplicate.
    run_sql("insert into obrparmre (ide,paride,usu) values (5,1,'A'),(7,1,'A'),(8,1,'B'),(9,1,'A')");
    run("20160330", "20160331");
    EXPECT_EQ(rows("select ide from obrparmre order by ide"), "5|8");
    EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
}

TEST_P(Steps2015Test, DocumentsAndTheLinesThatAskForThemKnowEachOther)
{
    run_sql("insert into sodlin (ide,sodide,fec) values (1,9,0),(2,9,20160101)");
    run_sql("insert into soddog (ide,sodlinide,dogide,fec,usu) values (1,1,31,20160201,'A'),"
            "(2,1,32,20160202,'B')");
    run_sql("insert into dog (ide,proccif,vrfusu) values (31,'',''),(32,'B1','')");
    // Two suppliers share B1, and the lower ide, 71, is taken. Document 31 has no cif, which must
    // not match supplier 70, whose cif is empty too.
    run_sql("insert into prv (ide,cif) values (70,''),(71,'B1'),(72,'B1')");
    run("20160511", "20160514");
    EXPECT_EQ(rows("select dogide,fec,usu from sodlin order by ide"), "32 20160202 B|0 20160101 ");
    run("20160514", "20160525");
    run("20160525", "20160527");
    run("20160603", "20160605");
    EXPECT_EQ(rows("select vrf,entide from dog order by ide"), "0 0|1 71");
    EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
}

TEST_P(Steps2015Test, MeasurementsGetTheirScopeAndTheCertifiedQuantity)
{
    // The scope given to measurements is the first by pos among those with ambcla 3, so B; C comes
    // earlier but has another class.
    run_sql("insert into auxobramb (ide,cod,ambcla,pos) values (1,'A',3,20),(2,'B',3,10),(3,'C',1,5)");
    run_sql("insert into auxpronat (ide,cod) values (4,'MO')");
    run_sql("insert into obr (ide,numedi) values (7,3),(8,0)");
    run_sql("insert into obrfas (ide,obride,fasnum,numedi) values (1,7,1,1),(2,7,2,2),(3,7,3,3)");
    // Work 7 stands at numedi 3, and its quantities come from phase 2, whose numedi is one less.
    // Hence measurement 1 gets 2.5, neither the 1 of phase 1 nor the 3 of phase 3 nor a sum.
    run_sql("insert into roc (ide,obride,fas) values (21,7,1),(22,7,2),(23,7,3),(24,8,0)");
    run_sql("insert into roclin (ide,rocide,coside,cod,epscan) values (1,21,5,'MO',1),(2,22,5,'MO',2.5),"
            "(3,23,5,'MO',3),(4,22,6,'',4),(5,24,5,'MO',5)");
    // The nature has to match as well: measurement 2 has none and finds the line with an empty
    // code, 4, while measurement 3 asks for MO under coside 6 and gets 0. Work 8 has numedi 0, so
    // measurement 4 gets 0 in spite of its line with 5.
    run_sql("insert into obrcosmed (ide,obride,coside,natide,feccamsie) values (1,7,5,4,0),(2,7,6,0,0),"
            "(3,7,6,4,0),(4,8,5,4,0)");
    run("20160420", "20160422");
    run("20160701", "20160705");
    EXPECT_EQ(rows("select ambide,cansie from obrcosmed order by ide"), "2 2.5|2 4|2 0|2 0");
    run_sql("update obrcosmed set ambide=1,cansie=9 where ide=4");
    run("20160420", "20160422");
    run("20160701", "20160705");
    EXPECT_EQ(rows("select ambide,cansie from obrcosmed order by ide"), "2 2.5|2 4|2 0|1 9");
}

// The conversion of 2006 may have failed.
TEST_P(Steps2015Test, CoefficientsStayUntilTheyAreConverted)
{
    for (std::string_view column : {"coegen", "coeben", "coebaj", "coeact", "coe1", "coe2", "coe3", "coe4"})
        run_sql(core::text_printf("alter table obr add %s float default 0", column));
    // With coestr still empty, the 13 exists in the old column alone, so dropping that column
    // would lose it.
    run_sql("insert into obr (ide,coegen) values (7,13)");
    run("20160912", "20160915");
    EXPECT_EQ(rows("select coegen from obr"), "13");
    run_sql("update obr set coestr='$GG$|Gastos Generales|13||'");
    run("20160912", "20160915");
    EXPECT_FALSE(Upgrade(company, "").answers("select coegen from obr"));
}

// Adds the three text columns that the step reads, for building, floor and office, to the current
// table of employees.
struct WorkplacesTest : UpgradeTest {
    WorkplacesTest()
        : UpgradeTest({"emp", "auxlug"})
    {
        for (std::string_view column : {"traedi", "trapla", "trades"})
            run_sql(core::text_printf("alter table emp add %s varchar(100)", column));
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, WorkplacesTest, dictionary::all_engines);

TEST_P(WorkplacesTest, BecomePlacesWithinPlaces)
{
    std::string long_name(60, 'x');
    // Employees 1 and 3 name the same place and must share it, whereas floor 1 of Sur and floor 1
    // of Norte are two places. Employee 4 names nothing and gets no place. The apostrophe of
    // employee 5 has to survive being written back in SQL.
    run_sql({"insert into emp (ide,traedi,trapla,trades) values (1,'Sur','1','A'),(2,'Norte','1',?),"
             "(3,'Sur','1','A'),(4,'','',null),(5,null,'','O''Hara')",
             long_name});
    run_sql("insert into auxlug (ide,cod,res,niv,padide) values (900,'0002','Este',0,0)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2015_2017(), "20160425", "20160428")) << error();
        // The joins demand an unbroken chain from office to floor to building. Missing upper
        // levels are filled with a placeholder, and names are cut to 48 characters.
        EXPECT_EQ(rows("select e.ide,b.res,f.res,o.res from emp e,auxlug b,auxlug f,auxlug o where "
                       "b.ide=e.traediide and f.ide=e.traplaide and o.ide=e.tradeside and b.padide=0 and "
                       "f.padide=b.ide and o.padide=f.ide order by e.ide"),
                  "1 Sur 1 A|2 Norte 1 " + long_name.substr(0, 48) +
                      "|3 Sur 1 A|5 <Desconocido> <Desconocida> O'Hara")
            << trace;
        // Nine new places join the one that exists. Its code 0002 is skipped, so ten codes run
        // from 0001 to 0010 without a clash.
        EXPECT_EQ(rows("select min(cod),max(cod),count(*) from auxlug"), "0001 0010 10");
    }
    std::string report;
    std::string path = core::temp_path(core::text_printf("lugares_%d.txt", core::date_current()));
    EXPECT_EQ(core::file_read(path, report), 0);
    EXPECT_NE(report.find("3|Sur|1|A|Ok.\n"), report.npos) << report;
    core::file_delete(path);
}

} // namespace
} // namespace upgrade
