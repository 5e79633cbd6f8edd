/*
 * Tests the data migrations from the versions of 2012 up to the end of 2014, once per database
 * engine. A test lays out old tables and rows, then either calls one migration function with the
 * fixture's upgrade object or lets run_step carry out the steps between two versions. The result
 * is read back with rows(), which puts a space between columns and a bar between records, so an
 * empty value shows as nothing. Several tests repeat the work, since a step that meets its own
 * results must neither duplicate rows nor undo later changes by users.
 */
#include "business/features.hpp"
#include "business/works/budgets.hpp"
#include "upgrade/migrations/budgets_upgrade.hpp"
#include "upgrade/migrations/procurement_upgrade.hpp"
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

// Holds one upgrade object at version 20120916 for tests that call a migration directly or ask
// whether a column still answers. The tables con, cab and ver are used without being created here,
// so they have to come from the base fixture.
struct Steps2012Test : UpgradeTest {
    Upgrade upgrade{company, "20120916"};
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2012Test, dictionary::all_engines);

TEST_P(Steps2012Test, LinesWithOthersBelowThemAreParents)
{
    create_tables({"dnc", "dncpro", "obr", "auxpronat"});
    run_sql("insert into dnc (ide) values (1),(2),(3)");
    run_sql("insert into dncpro (ide,dncide,pos,niv,nivpad) values (1,1,10,1,0),(2,1,30,2,0),(3,1,20,2,0),"
            "(4,1,40,1,0),(5,1,50,2,0),(6,2,10,1,0),(7,3,10,0,0),(8,3,20,0,0)");
    mark_parent_lines(upgrade);
    EXPECT_EQ(rows("select ide from dncpro where nivpad=1 order by ide"), "1|4") << trace;

    // Once somebody has used it, the mark is theirs.
    run_sql("update dncpro set nivpad=0 where ide=1");
    mark_parent_lines(upgrade);
    EXPECT_EQ(rows("select ide from dncpro where nivpad=1"), "4");
}

TEST_P(Steps2012Test, BreakdownsOfPricesToo)
{
    create_tables({"obrparpre", "obr"});
    std::vector<business::BudgetLine> lines(3);
    // Puts the middle line one level deeper, which makes the first line its parent and the
    // expected marks 100.
    lines[1].niv = 1;
    EXPECT_TRUE(company.table("obrparpre").create_record({{"des", business::lines_to_text(lines)}}, 1));
    // Reads the stored breakdown back through its own text format and gives one digit per line, 1
    // for a parent.
    auto parents = [&] {
        std::string marks;
        for (const auto& line : business::parse_lines_text(rows("select des from obrparpre")))
            marks += line.nivpad ? '1' : '0';
        return marks;
    };
    mark_parent_lines_of_breakdowns(upgrade);
    EXPECT_EQ(parents(), "000");
    // Marking depends on the feature [04]; without it the call above changed nothing. The query is
    // set by a free function and does not belong to the fixture, so it has to be cleared again
    // before other tests run.
    business::set_feature_query([](std::string_view code) { return code == "[04]"; });
    mark_parent_lines_of_breakdowns(upgrade);
    business::set_feature_query({});
    EXPECT_EQ(parents(), "100") << trace;
}

TEST_P(Steps2012Test, OffersAndMeetingsGetWhatTheirLinksHeld)
{
    create_tables({"k_ofe", "k_mof", "k_ses"});
    run_sql("alter table k_mof add impo double precision");
    run_sql("alter table k_ses add fec integer");
    run_sql("insert into k_ofe (ide,impo) values (1,5),(2,7)");
    // Offer 1 takes 100.5 from the link that has an amount, in place of its own 5; the link of
    // offer 2 holds 0, so its 7 stays. In the same way con 5 has no date and gets one from k_ses,
    // while con 6 keeps the date it has.
    run_sql("insert into k_mof (ide,ofeide,impo) values (1,1,0),(2,1,100.5),(3,2,0)");
    run_sql("insert into con (ide,tip,cod,fec) values (5,2,'A',0),(6,2,'B',20110101)");
    run_sql("insert into k_ses (ide,fec) values (5,20120101),(6,20120102)");
    // The first round drops the old columns, so the second shows that both functions cope with
    // their absence.
    for (int time = 0; time < 2; ++time) {
        move_offer_amounts(upgrade);
        move_meeting_dates(upgrade);
        EXPECT_EQ(rows("select ide,impo from k_ofe order by ide"), "1 100.5|2 7") << trace;
        EXPECT_EQ(rows("select ide,fec from con where ide>1 order by ide"), "5 20120101|6 20110101");
        EXPECT_FALSE(upgrade.answers("select impo from k_mof"));
        EXPECT_FALSE(upgrade.answers("select fec from k_ses"));
    }
}

TEST_P(Steps2012Test, OffersLoseTheirFlagButNoRemarks)
{
    run_sql("create table k_ofe (ide integer, tex integer)");
    run_sql("insert into k_ofe (ide,tex) values (1,-1)");
    make_room_for_offer_remarks(upgrade);
    // This insert works because the first call added xpeide and lets tex hold text. In the second
    // call a lone '0' is cleared like the old flag, whereas '1 copy' is a remark although it
    // starts with a digit.
    run_sql("insert into k_ofe (ide,xpeide,tex) values (2,7,'0'),(3,7,'1 copy')");
    make_room_for_offer_remarks(upgrade);
    EXPECT_EQ(rows("select ide,tex from k_ofe order by ide"), "1 |2 |3 1 copy") << trace;
}

TEST_P(Steps2012Test, PayslipsGoToWhoHasAnAddress)
{
    create_tables({"emp"});
    // Employee 1 has both addresses and gets eletip 1, for ele. The ele of employee 2 is a mere
    // space, which counts as no address, so traele is used and eletip is 0. Empty and null
    // addresses leave 3 and 4 unmarked.
    run_sql("insert into emp (ide,ele,traele) values (1,'a@home','a@work'),(2,' "
            "','b@work'),(3,'',''),(4,null,null)");
    EXPECT_TRUE(run_step(steps_2012_2013(), "20130412", "20130427"));
    EXPECT_EQ(rows("select ide,eletip from emp where eleenv=1 order by ide"), "1 1|2 0") << trace;
}

TEST_P(Steps2012Test, WhoMadeAnOfferWasInvited)
{
    create_tables({"k_ofe", "k_oli", "k_xli"});
    run_sql("insert into k_ofe (ide,xpeide) values (1,8),(2,7),(3,8),(4,8)");
    // Each offer becomes one invitation with est 10. Offer 1 has two lines and takes licide 22,
    // the one with the lower pos; offer 4 has no line and gets 0. Within one xpeide the new pos
    // values go up by 64, hence 0, 64 and 128 for 8.
    run_sql(
        "insert into k_oli (ide,ofeide,licide,pos) values (1,1,21,20),(2,1,22,10),(3,2,21,30),(4,3,23,10)");
    for (int time = 0; time < 2; ++time) {
        invite_bidders(upgrade);
        EXPECT_EQ(rows("select xpeide,licide,pos,est from k_xli order by xpeide,pos"),
                  "7 21 0 10|8 22 0 10|8 23 64 10|8 0 128 10")
            << trace;
    }
}

TEST_P(Steps2012Test, ActsAndPostsGetNames)
{
    create_tables({"k_nac", "k_jem", "k_ise", "auxcar"});
    run_sql("alter table k_jem add caride integer");
    // The list is replaced by 26 numbered names, so row 99 disappears. Once that is done, a name
    // changed by hand survives another call.
    run_sql("insert into k_nac (ide,res,tses) values (1,'Old',0),(99,'Other',0)");
    run_sql("insert into auxcar (ide,res) values (4,'Director')");
    // The post comes from auxcar by caride, and the codes '1' and '3' in cal turn into words. A
    // cal that is already a word stays as it is.
    run_sql("insert into k_jem (ide,caride,cal) values (1,4,'1'),(2,0,'3'),(3,0,'Suplente')");
    name_administrative_acts(upgrade);
    EXPECT_EQ(rows("select count(*),min(ide),max(ide) from k_nac"), "26 1 26") << trace;
    EXPECT_EQ(rows("select res,tses from k_nac where ide=26"), "Aceptación de prórroga 9");
    run_sql("update k_nac set res='Own' where ide=2");
    name_administrative_acts(upgrade);
    EXPECT_EQ(rows("select res from k_nac where ide=2"), "Own");

    name_posts_of_board_members(upgrade);
    EXPECT_EQ(rows("select car,cal from k_jem order by ide"), "Director Presidente| Vocal| Suplente")
        << trace;
}

TEST_P(Steps2012Test, WorksInTheCurrencyOfTheirCompanyNameNone)
{
    create_tables({"obr", "auxemp", "prvces", "prvblo"});
    run_sql("insert into auxemp (ide,cod,numemp) values (1,'1',1),(2,'2',2)");
    run_sql("insert into cab (ide,emp,cod,dat) values (1001,1,'divisa_cod','USD')");
    run_sql(
        "insert into con (ide,emp,tip,cod) values (11,1,42,'A'),(12,1,42,'B'),(13,2,42,'C'),(14,2,42,'D')");
    // Company 1 works in USD and company 2 has no parameter, which counts as '€'. So 11 and 14
    // name the currency of their own company and are blanked, while 12 and 13 differ from it and
    // keep theirs.
    run_sql("insert into obr (ide,divcod) values (11,'USD'),(12,'€'),(13,'USD'),(14,'€')");
    EXPECT_TRUE(run_step(steps_2012_2013(), "20121012", "20121015"));
    EXPECT_EQ(rows("select ide from obr where divcod='' order by ide"), "11|14") << trace;
}

TEST_P(Steps2012Test, DepartmentsListTheirEmployees)
{
    create_tables({"t_flu", "resres", "obr", "cat", "ppo", "res", "hmomed", "pdp", "pdpemp"});
    // The person in empide is listed with tipres 1, those who authorise with 0. Zeros name nobody
    // and give no row.
    run_sql("insert into pdp (ide,empide,empautide1,empautide2) values (1,5,6,0),(2,0,5,0)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2012_2013(), "20130221", "20130318"));
        EXPECT_EQ(rows("select pdpide,empide,tipres from pdpemp order by ide"), "1 5 1|1 6 0|2 5 0") << trace;
    }
}

TEST_P(Steps2012Test, AmountsInAnotherCurrencyFollowFromTheRate)
{
    set_parameter("UsarDECIMAL", "1", dictionary::ParameterCache::whole_database);
    ASSERT_TRUE(company.uses_decimal_columns());
    // Every pair of tables must exist for the step; just dvf gets rows, and for the others the
    // check for AVISO shows that they passed without a warning.
    for (std::string table : {"dvo", "dvp", "dva", "dvf", "dco", "dcp", "dca", "dcf", "cer", "ctr"})
        create_tables({table, table + "pro"});
    run_sql("insert into dvf (ide,divcam) values (1,4),(2,0)");
    run_sql("insert into dvfpro (ide,docide,tot,totdiv) values (1,1,10,0),(2,1,10,7),(3,2,10,0)");
    EXPECT_TRUE(run_step(steps_2012_2013(), "20130508", "20130510"));
    EXPECT_EQ(rows("select ide,totdiv from dvfpro order by ide"), "1 2.5|2 7|3 0") << trace;
    EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
}

TEST_P(Steps2012Test, MeasurementsKeepTheirNature)
{
    create_tables({"obrcosmed", "auxpronat", "roc", "roclin", "obrparpar"});
    run_sql("alter table obrcosmed add natcod varchar(24)");
    run_sql("insert into auxpronat (ide,cod) values (3,'MAT')");
    // The code MAT is replaced by the ide 3 of its nature. The row with tipaut 0 does not survive
    // the step, although its code is just as valid.
    run_sql("insert into obrcosmed (ide,obride,natcod,tipaut) values (1,1,'MAT',1),(2,1,'MAT',0)");
    EXPECT_TRUE(run_step(steps_2012_2013(), "20130606", "20130611"));
    EXPECT_EQ(rows("select ide,natide from obrcosmed"), "1 3") << trace;
    EXPECT_FALSE(upgrade.answers("select natcod from obrcosmed"));
}

TEST_P(Steps2012Test, BookmarksKeepTheirSearches)
{
    create_tables({"catmar", "ppomar"});
    // The old column is added to ppomar alone, so the step also has to accept catmar without it.
    run_sql("alter table ppomar add [sql] text");
    run_sql("insert into ppomar (ide,conide,[sql]) values (1,1,'pre>5')");
    EXPECT_TRUE(run_step(steps_2012_2013(), "20131223", "20131225"));
    EXPECT_EQ(rows("select sqlbus from ppomar"), "pre>5") << trace;
    EXPECT_FALSE(upgrade.answers("select [sql] from ppomar"));
}

TEST_P(Steps2012Test, WebContentsHaveATreeOfTheirOwn)
{
    create_tables({"rcc", "cwwcww"});
    run_sql("insert into con (ide,tip,cod) values (11,66,'A'),(12,66,'B'),(13,66,'C'),(14,1,'D')");
    // Link 3 starts at 14, whose tip is 1 instead of 66, and is left out. The other two are copied
    // with their order by pos, so 13 comes before 12.
    run_sql("insert into rcc (ide,com,des,pos) values (1,11,12,20),(2,11,13,10),(3,14,12,10)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2012_2013(), "20131225", "20131226"));
        EXPECT_EQ(rows("select cww1,cww2 from cwwcww order by pos"), "11 13|11 12") << trace;
    }
}

TEST_P(Steps2012Test, CountriesOfCompaniesAreIsoCodes)
{
    create_tables({"auxpai"});
    run_sql("insert into auxpai (ide,cod,codiso) values (1,'ESP','ES'),(2,'XXX','')");
    // ESP is translated through codiso. XXX has no ISO code and FR is no cod of auxpai, so both
    // stay, as does the ESP stored under another parameter.
    run_sql("insert into cab (ide,emp,cod,dat) values (1001,1,'pais_cod','ESP'),(1002,2,'pais_cod','XXX'),"
            "(1003,3,'pais_cod','FR'),(1004,1,'other','ESP')");
    EXPECT_TRUE(run_step(steps_2013_2015(), "20140413", "20140414"));
    EXPECT_EQ(rows("select dat from cab where ide>1000 order by ide"), "ES|XXX|FR|ESP") << trace;
}

TEST_P(Steps2012Test, MunicipalitiesAndWebLinksAreFilledOnce)
{
    create_tables({"auxmun", "auxpro", "e_cralin", "cww", "cwwcww"});
    run_sql("insert into auxpro (ide,cod,paiide) values (1,'A',34)");
    run_sql("insert into auxmun (ide,cod,proide) values (1,'A',1),(2,'B',0)");
    run_sql("insert into cww (ide,tiprep,tipsec,tipali) values (5,1,2,3)");
    // A link takes its three values from cww2: link 1 points to 5 and gets 1 2 3, while link 2
    // starts at 5 but points to 6, which has no row, and gets zeros.
    run_sql("insert into cwwcww (ide,cww1,cww2) values (1,4,5),(2,5,6)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2013_2015(), "20140327", "20140330"));
        EXPECT_TRUE(run_step(steps_2013_2015(), "20140414", "20140417"));
        EXPECT_EQ(rows("select paiide from auxmun order by ide"), "34|0") << trace;
        EXPECT_EQ(rows("select count(*) from auxmun where paiide=0"), "1");
        EXPECT_EQ(rows("select tiprep,tipsec,tipali from cwwcww order by ide"), "1 2 3|0 0 0");
        // The sources change after the first round, so a second filling would show as 33 and 9.
        run_sql("update auxpro set paiide=33");
        run_sql("update cww set tiprep=9");
    }
}

// Without it the unique index of the table cannot be made.
TEST_P(Steps2012Test, TheUpgradeStopsWhereBaselinesCannotBeCleaned)
{
    EXPECT_TRUE(run_step(steps_2013_2015(), "20141129", "20141201")) << "no table, nothing to clean";
    // Set back by hand so that the check after the failing step can tell that the version did not
    // move on.
    run_sql("update ver set ver='20141129'");
    run_sql("create view obrlbatar as select min(ide)-1 as taride from con"); // its rows cannot be deleted
    EXPECT_FALSE(run_step(steps_2013_2015(), "20141129", "20141201"));
    EXPECT_EQ(version(), "20141129");
    run_sql("drop view obrlbatar");
    create_tables({"obrlbatar"});
    // Rows with taride 0 are the ones to be cleaned away; the row with 5 stays.
    run_sql("insert into obrlbatar (ide,taride) values (1,0),(2,5)");
    EXPECT_TRUE(run_step(steps_2013_2015(), "20141129", "20141201"));
    EXPECT_EQ(rows("select ide from obrlbatar"), "2");
}

} // namespace
} // namespace upgrade
