/*
 * Tests steps of the list steps_2007_2009 that complete bank accounts, correct references, set
 * base currencies and split stock movements. Several of these changes would do damage if applied
 * twice, because the new value is also a valid old one, so those tests repeat the step and expect
 * the same rows. The tables divmon, divcam and alq are created by hand, with just the columns that
 * their tests need.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2007Test : UpgradeTest {
    Steps2007Test()
        : UpgradeTest({"auxban", "cli", "prv", "ref", "fab", "emp", "cta", "auxpag", "auxcob", "auxefp",
                       "auxefc", "auxemp", "mov", "rpa", "pag"})
    {
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2007Test, dictionary::all_engines);

TEST_P(Steps2007Test, AccountsGetTheirMissingText)
{
    run_sql("insert into auxban (ide,cod) values (1,'0049'),(2,'00491234')");
    // Row 2 shows that null counts as empty and that an absent bandig is left out. Row 4 has a
    // branch that does not exist, and gets no text at all instead of a partial one.
    run_sql("insert into prv (ide,banban,bansuc,bandig,bancue,ban) values (1,1,2,'06','2110',''),"
            "(2,1,2,'','2110',null),(3,1,2,'06','2110','kept'),(4,1,99,'06','2110','')");
    EXPECT_TRUE(run_step(steps_2007_2009(), "20080114", "20080115"));
    EXPECT_EQ(rows("select ide,ban from prv order by ide"), "1 0049 1234 06 2110|2 0049 1234 2110|3 kept|4 ");
}

TEST_P(Steps2007Test, RentalPaymentsAreRepairedOnce)
{
    // The references hold numbers of auxpag and auxefp and have to hold those of auxcob and auxefc
    // with the same code: 1 is "30" and becomes 2, 2 is "60" and becomes 3. Number 3, "other", has
    // no counterpart and stays.
    run_sql("insert into auxpag (ide,cod) values (1,'30'),(2,'60'),(3,'other')");
    run_sql("insert into auxcob (ide,cod) values (2,'30'),(3,'60')");
    run_sql("insert into auxefp (ide,cod) values (1,'CHQ')");
    run_sql("insert into auxefc (ide,cod) values (5,'CHQ')");
    run_sql("insert into cli (ide,alqpagide1,alqpagide2) values (1,1,2),(2,3,0)");
    run_sql("insert into cta (ide,pagide,efeide) values (1,2,1)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2007_2009(), "20080521", "20080522"));
        // A second change would turn the new 2 into 3, as 2 is a number of auxpag too. The step
        // has to know that it has been done.
        EXPECT_EQ(rows("select alqpagide1,alqpagide2 from cli order by ide"), "2 3|3 0") << trace;
        EXPECT_EQ(rows("select pagide,efeide from cta"), "3 5");
    }
}

TEST_P(Steps2007Test, CurrenciesStandToTheEuro)
{
    run_sql("create table divmon (ide integer, cod varchar(16), cam float)");
    run_sql("insert into divmon (ide,cod) values (1,'USD'),(2,'GBP')");
    run_sql("create table divcam (ide integer, cod varchar(16), fec integer)");
    run_sql("insert into divcam (ide,cod) values (1,'USD')");
    run_sql("insert into auxemp (ide,cod,numemp) values (1,'a',1),(2,'b',2),(3,'c',3),(4,'d',4)");
    // Company 1 is known by the sign, 3 by the name "Euro" beside its own code E, and 4 has no
    // currency parameters; all three count as euro. Company 2 works in USD and gets no
    // divisa_divbas.
    run_sql({"insert into cab (ide,emp,cod,dat) values (101,1,'divisa_cod',?),(102,1,'divisa_res','Euros'),"
             "(103,2,'divisa_cod','USD'),(104,3,'divisa_cod','E'),(105,3,'divisa_res','Euro')",
             "€"});
    EXPECT_TRUE(run_step(steps_2007_2009(), "20080802", "20080827"));
    // The left join keeps GBP, which has no row in divcam and so shows an empty last column.
    EXPECT_EQ(
        rows("select m.cod,m.divbas,c.divbas from divmon m left join divcam c on c.cod=m.cod order by m.ide"),
        "USD EUR EUR|GBP EUR ");
    EXPECT_EQ(rows("select emp,dat from cab where cod='divisa_divbas' order by emp"), "1 EUR|3 EUR|4 EUR");
}

TEST_P(Steps2007Test, NewColumnsAreFilled)
{
    run_sql("insert into pag (ide,remide,cla) values (1,1,4),(2,2,4),(3,2,1)");
    run_sql("insert into rpa (ide,clanom) values (1,0),(2,0)");
    EXPECT_TRUE(run_step(steps_2007_2009(), "20090211", "20090212"));
    // The only payment of remittance 1 has cla 4, which gives 2. Remittance 2 mixes cla 4 and 1
    // and stays 0.
    EXPECT_EQ(rows("select clanom from rpa order by ide"), "2|0");
    run_sql("insert into auxban (ide,cod,tipsuc) values (1,'0049',0),(2,'00491234',0)");
    EXPECT_TRUE(run_step(steps_2007_2009(), "20090323", "20090324"));
    // The longer code, that of a bank and its branch, is marked as a branch.
    EXPECT_EQ(rows("select tipsuc from auxban order by ide"), "0|1");
    run_sql("insert into emp (ide,tipdoc,tipnif) values (1,2,''),(2,0,'')");
    EXPECT_TRUE(run_step(steps_2007_2009(), "20081213", "20081215"));
    EXPECT_EQ(rows("select tipnif from emp order by ide"), "2|0");
}

TEST_P(Steps2007Test, BillingUnitsChangePlaces)
{
    run_sql("create table alq (ide integer, facuni integer)");
    run_sql("insert into alq (ide,facuni) values (1,0),(2,1),(3,2),(4,3)");
    // The first of these makes the table as it is today; the last finds a version that was set back.
    for (auto [from, to] : {std::pair{"20080916", "20080926"},
                            {"20081124", "20081203"},
                            {"20081213", "20081215"},
                            {"20081124", "20081203"}})
        EXPECT_TRUE(run_step(steps_2007_2009(), from, to)) << error();
    // 0 and 1 have changed places, 2 has become 1 and 3 is as before. Crossing the span again
    // would put 0 and 1 back if the step did not see that it was done.
    EXPECT_EQ(rows("select facuni from alq order by ide"), "1|0|1|3");
}

TEST_P(Steps2007Test, TransfersBecomeAnExitAndAnEntry)
{
    constexpr auto columns =
        "insert into mov (ide,docide,linide,proide,tip,oritip,oriide,destip,deside,canent,"
        "cansal,almide) values ";
    // Movement 1 is a transfer (tip 3) from 20 to 30; 2 is an entry and 3 an exit.
    run_sql(std::string{columns} + "(1,7,8,9,3,2,20,2,30,5,5,0),(2,7,8,9,1,0,0,2,30,4,0,0),"
                                   "(3,7,8,9,2,1,50,0,0,0,3,0)");
    for (int time = 0; time < 2; ++time) { // an interrupted upgrade repeats the step
        EXPECT_TRUE(run_step(steps_2007_2009(), "20090314", "20090317"));
        // The transfer stays as the exit from 20 and a new row 4 is its entry into 30, with the
        // same docide. almide takes the side that the movement touches, but stays 0 for 3, whose
        // oritip is 1 and not 2. A second pass finds no tip 3 and must not add a fifth row.
        EXPECT_EQ(rows("select ide,docide,tip,oriide,deside,canent,cansal,almide from mov order by ide"),
                  "1 7 2 20 0 0 5 20|2 7 1 0 30 4 0 30|3 7 2 50 0 0 3 0|4 7 1 0 30 5 0 30")
            << trace;
    }
}

} // namespace
} // namespace upgrade
