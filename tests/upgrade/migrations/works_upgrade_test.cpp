/*
 * Tests three conversions of works: items get a parent from their code, phases get a row for each
 * scope, and phase ids are then replaced by numbers within the work. The last two depend on their
 * order, because the scope rows are created with phase ids that the renumbering has to translate
 * along with the other tables that mention phases.
 */
#include "upgrade/migrations/works_upgrade.hpp"

#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct WorksUpgradeTest : UpgradeTest {
    WorksUpgradeTest()
        : UpgradeTest({"obr", "obrparpar", "obrparpre", "obrfas", "obramb", "auxobramb"})
    {
        // Its unique index is one of the difficulties.
        create_table("obrfasamb", database::WithIndexes::yes);
        company.set_admin(true); // as while steps run, since these works are no concepts
    }

    Upgrade upgrade{company, "20050601"};
};

TEST_P(WorksUpgradeTest, ItemsGetTheChapterOfTheirCode)
{
    // The same codes exist in two works; 03.01 has no chapter.
    run_sql("insert into obrparpar (ide,obride,padide,cod) values (1,7,0,'01.01'),(2,7,0,'02'),(3,7,0,'01'),"
            "(4,7,0,'01.01.01'),(5,7,0,'03.01'),(6,8,0,'01.01'),(7,8,0,'01')");
    fill_work_item_tree(upgrade);
    // Positions go up by 10 in the order of the codes and start again in each work. In work 7,
    // 01.01.01 is third and gets 30, with item 1 (01.01) as parent; 01.01 of work 8 gets parent 7,
    // not 3.
    constexpr auto items = "select ide,padide,pos from obrparpar order by obride,cod";
    EXPECT_EQ(rows(items), "3 0 10|1 3 20|4 1 30|2 0 40|5 0 50|7 0 10|6 7 20");

    // What people have moved since stays there.
    run_sql("update obrparpar set padide=2 where ide=4");
    fill_work_item_tree(upgrade);
    EXPECT_EQ(rows("select padide from obrparpar where ide=4"), "2");
}

TEST_P(WorksUpgradeTest, PhasesGetTheirScopesAndThenTheirNumbers)
{
    run_sql("insert into obr (ide,fasact,fasact2) values (7,2,1),(8,4,0),(9,0,0)");
    run_sql("insert into auxobramb (ide,cod,pos) values (1,'B',20),(2,'A',10)");
    run_sql("insert into obramb (ide,obride,ambide) values (1,7,1),(2,7,2),(3,8,1),(4,9,1)");
    // Ids that are the number of another phase of the same work.
    run_sql("insert into obrfas (ide,obride,fasnum,fecini,fecfin) values (1,7,0,20050201,20050228),"
            "(2,7,0,20050101,20050131),(3,7,0,20050201,20050228),(4,8,0,20050101,20050131)");
    create_phase_scope_rows(upgrade);
    constexpr auto scopes = "select obride,amb,fas from obrfasamb where act=1 order by obride,amb,fas";
    // Each scope is combined with phase 0 and with every phase of its work. Work 7 has two scopes
    // and three phases, hence eight rows; work 9 has no phases and gets only the row for 0.
    EXPECT_EQ(rows(scopes), "7 1 0|7 1 1|7 1 2|7 1 3|7 2 0|7 2 1|7 2 2|7 2 3|8 1 0|8 1 4|9 1 0") << trace;

    // Keeps the old phase id in res, so that rows can still be recognised after fas has changed.
    run_sql("update obrfasamb set res=fas");
    run_sql("insert into obrparpre (ide,obride,paride,amb,fas) values (1,7,1,1,1),(2,7,1,1,2),(3,8,1,1,4)");
    for (int time = 0; time < 2; ++time) {
        // Numbers follow the start date, then the id: phase 2 begins in January and becomes 1,
        // phases 1 and 3 begin in February and become 2 and 3. Ids 1 and 2 thus change places, and
        // a row by row update would meet the unique index. A second run must not take the new
        // numbers for ids, or it would swap them back.
        renumber_work_phases(upgrade);
        EXPECT_EQ(rows("select ide,fasnum from obrfas order by ide"), "1 2|2 1|3 3|4 1") << trace;
        EXPECT_EQ(rows("select obride,res,fas from obrfasamb where amb=1 order by obride,res"),
                  "7 0 0|7 1 2|7 2 1|7 3 3|8 0 0|8 4 1|9 0 0");
        EXPECT_EQ(rows("select ide,fas from obrparpre order by ide"), "1 2|2 1|3 1");
        EXPECT_EQ(rows("select ide,fasact,fasact2 from obr order by ide"), "7 1 2|8 1 0|9 0 0");
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, WorksUpgradeTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
