#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

void give_up(Upgrade& upgrade)
{
    core::error_text("no way");
    upgrade.stop();
}

struct StepsTest : UpgradeTest {
    StepsTest()
        : UpgradeTest({"cli"})
    {
    }
};

TEST_P(StepsTest, RunWhereTheirWindowHoldsTheVersion)
{
    static const UpgradeStep steps[] = {
        {"20010101", "20020101", {run("insert into con (ide, cod) values (10, 'too old')")}},
        {"20020101", "20030101", {run("insert into con (ide, cod) values (11, 'first')")}},
        {"20020601", "20040101", {run("insert into con (ide, cod) values (12, 'second')")}},
        {"20030101", "20030601", {run("insert into con (ide, cod) values (13, 'passed over')")}},
    };
    EXPECT_EQ(run_steps("20020101", steps), 0);
    EXPECT_EQ(rows("select cod from con where ide > 9 order by ide"), "first|second");
    EXPECT_EQ(version(), "20040101");
}

// Of a step that must not be repeated either all is stored, with the version, or nothing.
TEST_P(StepsTest, AnUpgradeThatStopsGoesOnWhereItStood)
{
    static const UpgradeStep steps[] = {
        {"20020101", "20030101", {run("update con set tip = tip + 1 where ide = 1")}, true},
        {"20030101",
         "20040101",
         {check("cli"), run("update con set tip = 100 where ide = 1"), migrate(give_up)},
         true},
    };
    run_sql("drop table cli");
    EXPECT_EQ(run_steps("20020101", steps), -1);
    EXPECT_EQ(error(), "no way");
    EXPECT_EQ(rows("select tip from con where ide = 1"), "2");
    EXPECT_EQ(version(), "20030101");
}

TEST_P(StepsTest, AnUpgradeStopsWhereAVitalStatementFails)
{
    static const UpgradeStep steps[] = {
        {"20020101", "20030101", {run_or_stop("update con set tip = 5 where ide = 1")}},
        {"20030101", "20040101", {run_or_stop("update nothing set cod = 1")}},
    };
    EXPECT_EQ(run_steps("20020101", steps), -1);
    EXPECT_EQ(version(), "20030101");
}

TEST_P(StepsTest, FailuresAreLoggedAndHoldUpNothing)
{
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {log("Tabla cli"), quietly(drop_column("nowhere", "cli")),
          tagged("01", run("update nothing set cod = 1")), run("alter table cli add antes integer"),
          check("nowhere, cli"), add_column("cli", "despues", "integer", "ide + 1"),
          drop_column("antes", "cli")}},
    };
    EXPECT_NE(company.table("con").create_record({{"emp", 0}, {"tip", 4}, {"cod", "C1"}}, 7), 0);
    EXPECT_NE(company.table("cli").create_record({}, 7), 0);
    EXPECT_EQ(run_steps("20020101", steps), 0);
    EXPECT_NE(trace.find("VER20020101: Tabla cli."), trace.npos) << trace;
    EXPECT_NE(trace.find("AVISO: 01: "), trace.npos) << trace;
    EXPECT_EQ(trace.find("AVISO"), trace.rfind("AVISO")) << trace;
    EXPECT_EQ(rows("select despues from cli"), "8");
    EXPECT_EQ(rows("select ver from ver"), "20030101");
}

TEST_P(StepsTest, ActionsHaveConditions)
{
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {when_all("con", "res is null or res=''", run("update con set res='new'")),
          when_all("con", "res is null or res=''", run("update con set res='again'")),
          when_all("cli", "ide>0", run("update con set res='empty table'")),
          only_on(database::EngineType::oracle, run("update con set res='elsewhere'"))}},
    };
    EXPECT_EQ(run_steps("20020101", steps), 0);
    EXPECT_EQ(rows("select distinct res from con"), "new");
}

INSTANTIATE_TEST_SUITE_P(Engines, StepsTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
