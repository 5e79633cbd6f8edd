/*
 * Runs short lists of upgrade steps against a small company database, once per engine, and checks
 * what they leave behind: rows, stored version, error text and trace. A test declares its steps,
 * brings tables into the state it needs, and passes the version to start from to run_steps. Trace
 * text gathers in the fixture's string, so a test that wants the output of one call alone has to
 * clear it first. Statements that are set up through the connection directly are those of a
 * customer, not of the program.
 */
#include "upgrade/upgrade_test.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "dictionary/database_version.hpp"

namespace upgrade {
namespace {

// A migration that fails on purpose. The text is set before the failure is reported, and the test
// below expects it under the heading that names the step.
void give_up(Upgrade& upgrade)
{
    core::error_text("no way");
    upgrade.report(-1);
}

// Only cli is asked for here. The tests also use con and ver without naming them, and make further
// tables themselves when they need them in an odd state.
struct StepsTest : UpgradeTest {
    StepsTest()
        : UpgradeTest({"cli"})
    {
    }
};

TEST_P(StepsTest, RunWhereTheirWindowHoldsTheVersion)
{
    // A step runs if the version reached so far is not before its first date and is before its
    // second. From 20020101 the first step is already over, the second leads to 20030101, which
    // lies within the third, and that leads to 20040101. The fourth ended at 20030601, so it is
    // passed over.
    static const UpgradeStep steps[] = {
        {"20010101", "20020101", {run("insert into con (ide, cod) values (10, 'too old')")}},
        {"20020101", "20030101", {run("insert into con (ide, cod) values (11, 'first')")}},
        {"20020601", "20040101", {run("insert into con (ide, cod) values (12, 'second')")}},
        {"20030101", "20030601", {run("insert into con (ide, cod) values (13, 'passed over')")}},
    };
    EXPECT_TRUE(run_steps("20020101", steps));
    EXPECT_EQ(rows("select cod from con where ide > 9 order by ide"), "first|second");
    EXPECT_EQ(version(), "20040101");
}

// Of a step either all is stored, with the version, or nothing.
TEST_P(StepsTest, AnUpgradeThatStopsGoesOnWhereItStood)
{
    static const UpgradeStep steps[] = {
        {"20020101", "20030101", {run("update con set tip = tip + 1 where ide = 1")}},
        {"20030101",
         "20040101",
         {check("cli"), run("update con set tip = 100 where ide = 1"), migrate(give_up)}},
    };
    // The check in the second step thus meets a missing table before the update and the failure.
    run_sql("drop table cli");
    EXPECT_FALSE(run_steps("20020101", steps));
    EXPECT_EQ(error(), "La actualización se ha detenido en el paso 20030101 -> 20040101\nno way\n");
    // The first step made 2 of 1 and was stored. The 100 of the second was undone when give_up
    // failed, and the version stays at the end of the first.
    EXPECT_EQ(rows("select tip from con where ide = 1"), "2");
    EXPECT_EQ(version(), "20030101");
}

// Whatever a migration makes of the answer.
TEST_P(StepsTest, NothingIsDoneAfterAFailure)
{
    static const UpgradeStep steps[] = {
        {"20020101", "20030101", {migrate([](Upgrade& upgrade) {
             // An aggregate of an aggregate is refused here. If the failed query reads as 0, the
             // migration goes on to drop cli, and it is the upgrade that has to hold that back.
             if (upgrade.database.query_int("select max(count(*)) from con") == 0)
                 upgrade.drop_table("cli");
         })}},
    };
    EXPECT_FALSE(run_steps("20020101", steps));
    EXPECT_NE(error().find(" max(count(*)) "), std::string::npos) << error();
    // A count can only be had if the table still stands.
    EXPECT_EQ(rows("select count(*) from cli"), "0");
}

TEST_P(StepsTest, WhatIsThereAlreadyAndRowsThatFitNoIndexAreWarnings)
{
    // The first three actions make what exists already. The check then tries to add unique indexes
    // to two tables whose rows do not allow them.
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {run("create table cli (ide integer)"), run("alter table cli add ide integer"),
          run("create index con_tip on con(tip)"), check("auxzoa, bd_imp")}},
    };
    for (std::string_view table : {"auxzoa", "bd_imp"}) // the second has no ide
        create_table(table, database::WithIndexes::no);
    // Equal rows can be stored only because the tables were created without their indexes.
    run_sql("insert into auxzoa (ide,cod) values (1,'A'),(2,'A')");
    run_sql("insert into bd_imp (tab,ideori) values ('con',1),('con',1)");
    EXPECT_TRUE(run_steps("20020101", steps)) << error();
    // The search for the warning starts at the statement for the index, so that one of the earlier
    // warnings does not count.
    EXPECT_NE(trace.find("AVISO", trace.find("CREATE UNIQUE INDEX auxzoa")), trace.npos) << trace;
    // Duplicates are told by their values, their number and the range of their ide: here A, twice,
    // from 1 to 2.
    EXPECT_NE(trace.find("[0|A] (2, ide=1...2)"), trace.npos) << trace;
    EXPECT_EQ(trace.find("[ADO Error]"), trace.npos) << trace;
}

// Its rows were converted since by steps that do not come again.
TEST_P(StepsTest, AnIndexThatAnInterruptedUpgradeLeftOutIsMade)
{
    create_table("auxzoa", database::WithIndexes::no);
    // The start is the version of today and the list is empty, so the index is made although no
    // step runs.
    EXPECT_TRUE(run_steps(dictionary::program_db_version, {})) << error();
    EXPECT_EQ(lacks_unique_index(company.table("auxzoa")), 0);
}

TEST_P(StepsTest, AColumnKeepsItsTypeForAValueThatHasNoOther)
{
    static const UpgradeStep steps[] = {{"20020101", "20030101", {check("cli")}}};
    // The column is made anew as text, since its usual type would not take 'none'. The check must
    // then leave the type alone rather than lose the value or fail.
    run_sql("alter table cli drop column munide");
    run_sql("alter table cli add munide varchar(10)");
    run_sql("insert into cli (ide,munide) values (1,'none')");
    EXPECT_TRUE(run_steps("20020101", steps)) << error();
    EXPECT_EQ(rows("select count(*) from cli where munide='none'"), "1");
}

TEST_P(StepsTest, WhatIsNotThereHoldsUpNothing)
{
    // The first actions name things that do not exist. Then antes is added, indexed and dropped
    // again at the end: SQLite refuses to drop a column that an index uses, so the index has to go
    // before it.
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {log("Tabla cli"), drop_column("nowhere", "cli"), drop_index("nowhere", "cli"),
          drop_table("nowhere"), quietly(run("update cli set nowhere = 1")),
          tagged("01", run("update nowhere set cod = 1")), run("alter table cli add antes integer"),
          run("create index cli_antes on cli(antes)"), check("nowhere, cli"),
          add_column("cli", "despues", "integer", "ide + 1"), drop_column("antes", "cli")}},
    };
    EXPECT_TRUE(company.table("con").create_record({{"emp", 0}, {"tip", 4}, {"cod", "C1"}}, 7));
    // With ide 7, the expression ide + 1 of add_column gives the 8 that is expected in despues.
    EXPECT_TRUE(company.table("cli").create_record({}, 7));
    EXPECT_TRUE(run_steps("20020101", steps));
    EXPECT_NE(trace.find("VER20020101: Tabla cli."), trace.npos) << trace;
    EXPECT_NE(trace.find("AVISO: 01: "), trace.npos) << trace;
    // The first warning is also the last: the tagged statement gives one, while the quiet one and
    // the drops of missing things give none.
    EXPECT_EQ(trace.find("AVISO"), trace.rfind("AVISO")) << trace;
    EXPECT_EQ(rows("select despues from cli"), "8");
    EXPECT_FALSE(Upgrade(company, "").answers("select antes from cli"));
    EXPECT_EQ(rows("select ver from ver"), "20030101");
}

TEST_P(StepsTest, WhatCustomersHaveAddedStopsNothing)
{
    // The trigger on cli reads antes, so that column has to stay. Only a view reads visto, so it
    // is dropped and the view is left broken.
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {drop_column("antes", "cli"), drop_column("visto", "cli"), run("update con set tip=7 where ide=1"),
          only_on(database::EngineType::mariadb, run("delete from cli where ide=1"))}},
    };
    const bool is_sqlite = GetParam() == database::EngineType::sqlite;
    for (std::string_view statement :
         {"alter table cli add antes integer", "alter table cli add visto integer",
          "create table own (n integer)", "create view own_view as select visto from cli",
          "create view Own_and_whole as select ide from cli", "insert into cli (ide) values (1)",
          is_sqlite
              ? "create trigger own_trigger after update on cli begin insert into own values (old.antes); end"
              : "create trigger own_trigger after update on cli for each row insert into own values "
                "(old.antes)",
          is_sqlite ? "create trigger own_broken after update on con begin insert into gone values (1); end"
                    : "create table own_child (cliide integer, foreign key (cliide) references cli(ide))"})
        company.connection()->execute(statement);
    // This row refers to the one in cli, so the foreign key stands against the delete in the step.
    // The updates of cli further down need that row, so the delete must have been given up without
    // stopping the step.
    if (!is_sqlite)
        run_sql("insert into own_child values (1)");

    EXPECT_TRUE(run_steps("20020101", steps)) << error();
    EXPECT_EQ(rows("select tip from con where ide=1"), "7");
    EXPECT_FALSE(Upgrade(company, "").answers("select visto from cli"));
    run_sql("update cli set antes=5"); // its trigger would refuse that without the column
    // The trigger stores the old value: nothing at the first update, 5 at the second.
    run_sql("update cli set antes=6");
    EXPECT_EQ(rows("select max(n) from own"), "5");

    trace.clear();
    EXPECT_TRUE(trace_broken_objects(company)) << error();
    EXPECT_NE(trace.find("own_view"), trace.npos) << trace;
    EXPECT_EQ(trace.find("Own_and_whole"), trace.npos) << trace;
    // So far the trigger that fails on con exists on SQLite only; the other engines got the child
    // table in its place.
    EXPECT_EQ(trace.find("impide modificar la tabla: con") != trace.npos, is_sqlite) << trace;
    if (!is_sqlite) { // where a trigger cannot be put aside for one step
        company.connection()->execute(
            "create trigger own_broken after update on con for each row insert into co values (1)");
        // The same steps start again from 20020101, and now the update of con sets off a trigger
        // that fails. The run has to fail too, or the version would move on without the change.
        EXPECT_FALSE(run_steps("20020101", steps)) << "its rows would stay as they were";
    }
}

TEST_P(StepsTest, ANewColumnMayBreakATriggerThatCopiesRows)
{
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {migrate([](Upgrade& upgrade) {
              upgrade.check("cli");
              upgrade.run("update cli set ide=2");
          }),
          run("update cli set munide=3")}},
    };
    // The order matters: own is copied from cli while munide is missing. Once the check adds the
    // column, cli has one more than own, and the trigger's insert no longer fits.
    for (std::string_view statement :
         {"alter table cli drop column munide", "insert into cli (ide) values (1)",
          "create table own as select * from cli",
          "create trigger own_copies after update on cli for each row"
          " begin insert into own select * from cli; end"})
        company.connection()->execute(statement);
    const bool is_sqlite = GetParam() == database::EngineType::sqlite;
    EXPECT_EQ(static_cast<bool>(run_steps("20020101", steps)), is_sqlite) << error();
    // On SQLite both updates pass, the one inside the migration and the one that is an action.
    // Elsewhere the first fails and ide stays 1, though the column that the check added remains.
    EXPECT_EQ(rows("select ide,munide from cli"), is_sqlite ? "2 3" : "1 0");
    EXPECT_EQ(error().find("own_copies") != std::string::npos, !is_sqlite) << error();
    // A trigger that was put aside has to be back after the step.
    EXPECT_EQ(rows("select count(*) from " + std::string{is_sqlite ? "sqlite_schema where type='trigger'"
                                                                   : "information_schema.triggers"}),
              "1");
}

TEST_P(StepsTest, ActionsHaveConditions)
{
    // The first action finds res empty in all rows of con and fills it, so the condition of the
    // second no longer holds. An empty table such as cli does not count as fulfilling its
    // condition, though no row contradicts it.
    static const UpgradeStep steps[] = {
        {"20020101",
         "20030101",
         {when_all("con", "res is null or res=''", run("update con set res='new'")),
          when_all("con", "res is null or res=''", run("update con set res='again'")),
          when_all("cli", "ide>0", run("update con set res='empty table'")),
          only_on(database::EngineType::oracle, run("update con set res='elsewhere'"))}},
    };
    EXPECT_TRUE(run_steps("20020101", steps));
    EXPECT_EQ(rows("select distinct res from con"), "new");
}

INSTANTIATE_TEST_SUITE_P(Engines, StepsTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
