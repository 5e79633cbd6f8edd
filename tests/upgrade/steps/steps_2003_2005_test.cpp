/*
 * Runs steps of the list steps_2003_2005 on hand-made rows and compares what they leave, mostly
 * after two passes, since a step that was interrupted is run again from its start. Rows are chosen
 * in groups: one that has to change and neighbours that differ from it in a single respect and
 * have to stay. Where a step reads a layout older than the one the fixture makes, the test drops
 * the table and creates it in the old form.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2004Test : UpgradeTest {
    Steps2004Test()
        : UpgradeTest({"act", "age", "emp", "auxtar", "auxtarcli", "pro", "tar", "tartar", "obr"})
    {
    }

    // Beyond success, this asks that the step has written no AVISO, so a step that passes over a
    // failed statement with such a notice fails the test.
    void run(std::string_view from, std::string_view to)
    {
        EXPECT_TRUE(run_step(steps_2003_2005(), from, to)) << error();
        EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2004Test, dictionary::all_engines);

TEST_P(Steps2004Test, LongParametersAreKept)
{
    std::string text(2000, 'x');
    run_sql("drop table cab");
    run_sql("create table cab (ide integer, emp integer, cod varchar(32), dat text)");
    run_sql({"insert into cab (ide,emp,cod,dat) values (1,0,'long',?),(2,0,'dirfis_tex','Calle Ñ 1')", text});
    EXPECT_TRUE(run_step(steps_2003_2005(), "20040128", "20040129"));
    // The copy in datant was made by the first pass. The second must not replace it with the value
    // that has been written since.
    run_sql("update cab set dat='new' where ide=1");
    EXPECT_TRUE(run_step(steps_2003_2005(), "20040128", "20040129"));
    EXPECT_EQ(rows("select datant from cab order by ide"), text + "|Calle Ñ 1");
    run("20040213", "20040214");
    EXPECT_EQ(rows("select ide,datbin from cab where datbin is not null"), "2 Calle Ñ 1");
}

TEST_P(Steps2004Test, ActivitiesGoFromAgentsToTheirEmployees)
{
    // Each agent (type 7) finds its employee (type 43) in another way: 11 by its own empide, 12 by
    // the ageide of employee 32, 13 by the code it shares with 33 in company 1. For 14 the code
    // "new" exists in company 1 alone, so an employee is created in company 2.
    run_sql("insert into con (ide,tip,emp,cod,res) values (11,7,1,'own','Ana'),(12,7,1,'linked','Eva'),"
            "(13,7,1,'same','Luis'),(14,7,2,'new','Mar'),(15,7,1,'idle','Leo'),(33,43,1,'same','Luis'),"
            "(34,43,1,'new','Mar')");
    run_sql("insert into age (ide,empide) values (11,31),(12,0),(13,0),(14,0),(15,0)");
    run_sql("insert into emp (ide,ageide) values (31,0),(32,12),(33,0)");
    // Activity 4 names employee 34 already and has to keep it.
    run_sql("insert into act (ide,ageide,ageasiide) values (1,11,12),(2,13,13),(3,14,0),(4,34,11)");
    for (int time = 0; time < 2; ++time) { // an interrupted upgrade repeats the step
        run("20040218", "20040219");
        int created = company.query_int("select ide from con where tip=43 and emp=2");
        EXPECT_EQ(rows("select ageide,ageasiide from act order by ide"),
                  core::text_printf("31 32|33 33|%d 0|34 31", created));
        EXPECT_EQ(rows({"select ageide,res from emp where ide=?", created}), "14 Mar");
        EXPECT_EQ(rows("select empide from age where ide=14"), std::to_string(created));
        // These are 33, 34 and the created one: agent 15 has no activities and gets no employee,
        // and the second pass adds none.
        EXPECT_EQ(rows("select count(*) from con where tip=43"), "3");
    }
}

TEST_P(Steps2004Test, ProductsAreSoldAndBoughtUnlessTheyTell)
{
    // With no product marked, all ten become sold and bought. One mark is enough to show that the
    // data tell, and then nothing changes.
    for (int marked : {0, 1}) {
        run_sql("delete from pro");
        for (int id = 1; id <= 10; ++id)
            run_sql({"insert into pro (ide,tipven,tipcom) values (?,?,0)", id, id <= marked ? 1 : 0});
        run("20040405", "20040416");
        EXPECT_EQ(rows("select sum(tipven),sum(tipcom) from pro"), marked == 0 ? "10 10" : "1 0");
    }
}

TEST_P(Steps2004Test, TasksKeepWhatPrecedesThem)
{
    run_sql("drop table tartar");
    run_sql("create table tartar (ide integer, tarant integer not null, tarsig integer not null)");
    // The old columns are indexed and not null, so they stand in the way of both their removal and
    // new rows.
    run_sql("create unique index tartar_tarantsig on tartar (tarant,tarsig)");
    run_sql("insert into tartar (ide,tarant,tarsig) values (1,71,72),(2,71,73)");
    run("20040612", "20040615");
    run("20040612", "20040615");
    // The pair (71,72) meant that 71 comes before 72, so tarsig becomes taride and tarant becomes
    // tarpre.
    EXPECT_EQ(rows("select taride,tarpre from tartar order by ide"), "72 71|73 71");
    // The new row gives no tarant or tarsig, and would be refused if these were still required.
    EXPECT_TRUE(company.table("tartar").create_record({{"taride", 74}, {"tarpre", 73}})) << error();
}

TEST_P(Steps2004Test, RentalReportsArePairedWithTheirInvoices)
{
    run_sql("insert into obr (ide,entide) values (7,4),(8,5)");
    for (std::string_view table : {"dmm", "dmmdvf", "dvf", "cob", "pag", "dcf", "hmo", "hmores"})
        create_table(table, database::WithIndexes::no);
    run_sql("insert into con (ide,tip,emp,cod,fec) values (21,11,0,'a',20050101),(22,11,0,'b',20050101),"
            "(23,11,0,'c',20050102),(24,11,0,'d',20050101)");
    // Report 1 fits invoices 22 and 24 and gets the lower number. Invoice 21 is no rental and 23
    // has another date.
    run_sql("insert into dvf (ide,tipalq,entide,obride,cenide) values (21,0,4,7,51),(22,1,4,7,0),"
            "(23,1,4,7,0),(24,1,4,7,0)");
    run_sql("insert into dmm (ide,obride,fecult) values (1,7,20050101),(2,8,20050101),(3,9,20050101),"
            "(4,7,0)");
    run_sql("insert into cob (ide,conide,cenide) values (1,21,0),(2,99,0),(3,21,52)");
    run_sql("insert into hmo (ide,obride) values (1,7)");
    run_sql("insert into hmores (ide,hmoide,obride) values (1,1,null),(2,1,8),(3,2,null)");
    run("20041231", "20050225");
    // Report 2 finds no invoice and is still written, with 0. Report 3 names a work that is not in
    // obr, so it keeps its fecult.
    EXPECT_EQ(rows("select dmmide,dvfide,fecult from dmmdvf order by dmmide"), "1 22 20050101|2 0 20050101");
    EXPECT_EQ(rows("select ide,fecult from dmm where fecult>0"), "3 20050101");
    // The centre comes from document 21. Document 99 does not exist and leaves 0, and a centre
    // already given, 52, stays.
    EXPECT_EQ(rows("select cenide from cob order by ide"), "51|0|52");
    // A null is filled from hmo, 8 is kept, and a row whose hmo does not exist gets 0 instead of
    // null.
    EXPECT_EQ(rows("select obride from hmores order by ide"), "7|8|0");
}

TEST_P(Steps2004Test, SmallerChangesOfData)
{
    run_sql("alter table auxtar drop column fecbaj"); // newer than the step
    run_sql("insert into auxtar (ide,cod,res,pos) values (5,'T','Tariff',64)");
    for (int time = 0; time < 2; ++time) {
        run("20040224", "20040225");
        EXPECT_EQ(rows("select ide,cod,res,pos from auxtarcli"), "5 T Tariff 64");
    }
    run_sql("insert into tar (ide,can) values (1,1.5)");
    run("20040615", "20040616");
    // The amount is multiplied by 60: 1.5 becomes 90.
    EXPECT_EQ(rows("select can from tar"), "90");
}

} // namespace
} // namespace upgrade
