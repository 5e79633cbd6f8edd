#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

using core::text_printf;
using database::EngineType;

// The engines' own locks and refusals, in steps that would lose or mix up data without their statement.
struct FailuresTest : UpgradeTest {
    FailuresTest()
        : UpgradeTest({"apu", "congeacam", "empabs", "e_cnvpag", "emp", "can", "emx", "emphis", "dir", "rcd",
                       "condir", "tar"})
    {
    }

    struct Case {
        std::string_view from, to;
        std::vector<std::string_view> statements;
        std::string_view obstacle; // the table that is locked, or what is refused
        std::string_view query, before, after;
    };

    Status run(const Case& step)
    {
        for (Steps steps : upgrade_steps())
            if (std::ranges::count(steps, step.from, &UpgradeStep::from) != 0)
                return run_step(steps, step.from, step.to);
        return Status::done;
    }

    void prepare(const Case& step)
    {
        run_sql({"update ver set ver=?", step.from});
        for (std::string_view statement : step.statements)
            run_sql(statement);
    }

    void expect_that_it_goes_on(const Case& step)
    {
        EXPECT_EQ(version(), step.from);
        EXPECT_EQ(rows(step.query), step.before);
        EXPECT_TRUE(run(step)) << error();
        EXPECT_EQ(version(), step.to);
        EXPECT_EQ(rows(step.query), step.after);
    }

    const bool is_sqlite = GetParam() == EngineType::sqlite;
};

TEST_P(FailuresTest, ALockStopsTheUpgradeUntilItIsGone)
{
    const Case cases[] = {
        {"20230314",
         "20230502",
         {"insert into congeacam (ide,est) values (1,'1')"},
         "congeacam",
         "select est from congeacam",
         "1",
         "01"},
        {"20230313",
         "20230314",
         {"insert into empabs (ide) values (1)", "alter table empabs drop column tip"},
         "empabs",
         "select ide from empabs",
         "1",
         "1"},
        {"20060610",
         "20060611",
         {"insert into e_cnvpag (ide,tpeide) values (1,5)"},
         "e_cnvpag",
         "select ide from e_cnvpag",
         "1",
         "1"},
        {"20061029",
         "20061030",
         {"insert into emphis (ide) values (1)", "insert into can (ide) values (9)"},
         "emphis",
         "select ide from can",
         "9",
         "9"},
    };
    CompanyDatabase other;
    ASSERT_EQ(other.connect_database(connection_text), 0);
    for (const Case& step : cases) {
        SCOPED_TRACE(step.from);
        prepare(step);
        ASSERT_EQ(other.execute_sql(is_sqlite ? "begin immediate"
                                              : text_printf("lock tables %s write", step.obstacle)),
                  0);
        run_sql(is_sqlite ? "pragma busy_timeout=10" : "set session lock_wait_timeout=0");
        EXPECT_FALSE(run(step));
        EXPECT_NE(error().find(is_sqlite ? "database is locked" : "Lock wait timeout"), std::string::npos)
            << error();
        if (!is_sqlite) // the server's own threads hold a table now and then
            run_sql("set session lock_wait_timeout=default");
        ASSERT_EQ(other.execute_sql(is_sqlite ? "rollback" : "unlock tables"), 0);
        expect_that_it_goes_on(step);
    }
    EXPECT_TRUE(Upgrade(company, "").answers("select tip from empabs"));
}

TEST_P(FailuresTest, ARefusalUndoesItsStep)
{
    const Case cases[] = {
        {"20210407",
         "20210414",
         {"insert into apu (ide,cla) values (1,3),(2,2)"},
         "update on apu",
         "select cla from apu order by ide",
         "3|2",
         "10|3"},
        {"20040615",
         "20040616",
         {"insert into tar (ide,can) values (1,1),(2,2)"},
         "update on tar",
         "select can from tar order by ide",
         "1|2",
         "60|120"},
        {"20020918",
         "20021018",
         {"insert into con (ide,tip,cod) values (4,4,'C1')",
          "insert into condir (ide,conide,dir1) values (7,4,'old')",
          "insert into dir (ide,tip,via) values (1,1,'a'),(2,2,'b')",
          "insert into rcd (ide,con,dir) values (1,4,1),(2,4,2)"},
         "insert on condir",
         "select dir1 from condir order by ide",
         "old",
         "a|b"},
        {"20061007",
         "20061011",
         {"insert into emphis (ide) values (1)", "insert into con (ide,tip,cod) values (5,43,'A'),(2,43,'B')",
          "insert into emp (ide,cla) values (5,0),(2,2)"},
         "insert on emx",
         "select tip from con where cod in ('A','B') order by cod",
         "43|43",
         "307|308"},
    };
    for (const Case& step : cases) {
        SCOPED_TRACE(step.from);
        prepare(step);
        // The second row is refused, after the first was written.
        company.connection()->execute(text_printf(
            "create trigger refusal before %s for each row %s", step.obstacle,
            is_sqlite ? "when new.ide=2 begin select raise(fail,'refused'); end"
                      : "if new.ide=2 then signal sqlstate '45000' set message_text='refused'; end if"));
        EXPECT_FALSE(run(step));
        EXPECT_NE(error().find("refused\n"), std::string::npos) << error();
        run_sql("drop trigger refusal");
        expect_that_it_goes_on(step);
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, FailuresTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
