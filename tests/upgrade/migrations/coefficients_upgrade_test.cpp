/*
 * Tests the move of work coefficients from one column per number to a single text, coestr, in
 * which each coefficient has a line with code, name and value. The same conversion makes a concept
 * of type 22 for each code used in a company. The old columns may be dropped only after the
 * numbers have moved, which the second test checks by trying it too early.
 */
#include "upgrade/migrations/coefficients_upgrade.hpp"

#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct CoefficientsUpgradeTest : UpgradeTest {
    CoefficientsUpgradeTest()
        : UpgradeTest({"obr", "obrctr", "obrfasamb", "rec"})
    {
        // The old columns are added by hand to the table that the fixture has made.
        for (std::string_view column :
             {"coegen", "coeben", "coebaj", "coeact", "coe1", "coe2", "coe3", "coe4"})
            run_sql(core::text_printf("alter table obr add %s float default 0", column));
        set_parameter("emp_multiples", "1", dictionary::ParameterCache::whole_database);
        run_sql("insert into con (ide,tip,emp,cod) values (71,54,1,'W1'),(72,54,2,'W2')");
        // Company 2 has a code of its own for general expenses, so work 72 is expected to show OWN
        // where work 71, of company 1, shows $GG$.
        run_sql("insert into cab (ide,emp,cod,dat) values (900,2,'obr_rec_gg','OWN')");
    }

    Upgrade upgrade{company, "20060828"};
};

TEST_P(CoefficientsUpgradeTest, NumbersBecomeOneText)
{
    // Zeros are left out of the text: work 71 gets lines for 13 and -5.5 but none for coe4, and
    // work 73, with nothing but zeros, gets no text.
    run_sql("insert into obr (ide,coegen,coebaj,coe4) values (71,13,-5.5,0),(72,13,0,2),(73,0,0,0)");
    run_sql("insert into obrctr (ide,obride,coeact) values (1,72,1.25)");
    // This table held its coefficients as a text already, with short codes in either case: "bi=6"
    // becomes the line of $BI$ with the value 6.
    run_sql("insert into obrfasamb (ide,obride,coeficval) values (1,71,'GG=12;bi=6'),(2,71,'')");
    convert_coefficients(upgrade);
    EXPECT_EQ(rows("select ide,coestr from obr order by ide"),
              "71 $GG$|Gastos Generales|13||\r\n$BA$|Baja adjudicación|-5.5||\r\n|"
              "72 OWN|Gastos Generales|13||\r\n$C4$|Coeficiente 4|2||\r\n|73 ")
        << trace;
    EXPECT_EQ(rows("select coestr from obrctr"), "$CA$|Coeficiente actualización|1.25||\r\n");
    EXPECT_EQ(rows("select coestr from obrfasamb order by ide"),
              "$GG$|Gastos Generales|12||\r\n$BI$|Beneficio Industrial|6||\r\n|");
    // A code appears once per company however many rows use it: GG occurs in a work and in a phase
    // of company 1, yet there is one $GG$.
    EXPECT_EQ(rows("select emp,cod from con where tip=22 order by emp,cod"),
              "1 $BA$|1 $BI$|1 $GG$|2 $C4$|2 $CA$|2 OWN");

    // Coefficients that people work with are not made from old numbers again.
    run_sql("update obr set coestr=null where ide=71");
    convert_coefficients(upgrade);
    // The two are work 71, emptied just now, and work 73, which had only zeros.
    EXPECT_EQ(rows("select count(*) from obr where coestr is null"), "2");
}

TEST_P(CoefficientsUpgradeTest, TablesThatLackAColumnLoseNone)
{
    run_sql("alter table obr drop column coeact");
    run_sql("insert into obr (ide,coegen) values (71,13)");
    // Too early, since the numbers are not in coestr yet. The 13 must still be there for the
    // conversion that follows.
    drop_old_coefficients(upgrade);
    convert_coefficients(upgrade);
    EXPECT_EQ(rows("select coestr from obr"), "$GG$|Gastos Generales|13||\r\n") << trace;
    drop_old_coefficients(upgrade);
    // The query fails because the column is gone after the second attempt.
    EXPECT_FALSE(upgrade.answers("select coegen from obr"));
}

INSTANTIATE_TEST_SUITE_P(Engines, CoefficientsUpgradeTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
