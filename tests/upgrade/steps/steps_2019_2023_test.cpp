/*
 * Tests the upgrade steps from June 2019 to July 2022 on each database engine, and three
 * migrations that are called on their own: series parameters, chart databases and the recovery of
 * tables that an upgrade passed over. One base fixture supplies run and run_all; the fixtures
 * derived from it differ in the tables they create. Most tests write rows in an old layout, run a
 * step and compare the new tables. The last group moves exchanges of invoices from two old tables
 * into conbatuz, where losing or repeating a row would matter most.
 */
#include "upgrade/migrations/chart_databases.hpp"
#include "upgrade/migrations/passed_over_tables.hpp"
#include "upgrade/migrations/series_parameters.hpp"
#include "upgrade/upgrade_test.hpp"

#include <filesystem>

namespace upgrade {
namespace {

// Has no tests or tables itself. Each derived fixture hands its list of tables to the inherited
// constructor and needs its own instantiation to run on the engines.
struct Steps2019Test : UpgradeTest {
    using UpgradeTest::UpgradeTest;

    // Passes the result on unchecked, so each test has to assert it.
    Status run(std::string_view from, std::string_view to) { return run_step(steps_2019_2023(), from, to); }
    void run_all(std::initializer_list<std::string_view> statements)
    {
        for (std::string_view statement : statements)
            run_sql(statement);
    }
};

struct WorksAndCustomers2019Test : Steps2019Test {
    WorksAndCustomers2019Test()
        : Steps2019Test({"obr", "obrx", "cli", "cliweb", "conb2b", "confaceb2b", "alqcon", "alqcli"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, WorksAndCustomers2019Test, dictionary::all_engines);

TEST_P(WorksAndCustomers2019Test, WorksAreExtendedOnce)
{
    run_sql("insert into obr (ide) values (5),(6)");
    EXPECT_TRUE(run("20190601", "20190608"));
    EXPECT_EQ(rows("select ide from obrx order by ide"), "5|6");
    // Work 5 still lacks its extension after this, but the second run must not bring it back.
    run_sql("delete from obrx where ide=5");
    EXPECT_TRUE(run("20190601", "20190608"));
    EXPECT_EQ(rows("select ide from obrx order by ide"), "6");
}

TEST_P(WorksAndCustomers2019Test, WebApplicationsLeaveTheirCustomers)
{
    for (std::string_view column : {"wsurl varchar(255)", "cnx varchar(255)", "empbdcli integer",
                                    "pews varchar(255)", "utlgm integer", "matide integer"})
        run_sql(core::text_printf("alter table cli add %s", column));
    // The index is part of the test: SQLite and SQL Server refuse to drop a column that is
    // indexed. Customer 7 has data for the web and is moved; the blanks and zeros of 8 and the
    // nulls of 9 are not worth a row.
    run_all({"create index cli_matide on cli (matide)",
             "insert into cli (ide,wsurl,empbdcli,matide) values (7,'https://a.example',2,9),(8,'',0,0)",
             "insert into cli (ide) values (9)"});
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run("20190916", "20190917"));
        EXPECT_EQ(rows("select conide,wsurl,empbdcli,matide from cliweb"), "7 https://a.example 2 9");
        // In the second round the old columns are gone, and the step must accept that and keep the
        // row already moved.
        EXPECT_FALSE((Upgrade{company, "20190917"}.answers("select matide from cli")));
    }
    EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
}

TEST_P(WorksAndCustomers2019Test, RegistrationsOfInvoicesAreKept)
{
    for (std::string_view column : {"usu varchar(48)", "fec integer", "hor integer", "numreg varchar(16)"})
        run_sql(core::text_printf("alter table conb2b add %s", column));
    // Row 3 has a registration number and moves, its date and time becoming fecreg and horreg. Row
    // 4 has none and gives no record.
    run_sql("insert into conb2b (ide,numreg,fec,hor) values (3,'R1',20200110,930),(4,'',0,0)");
    EXPECT_TRUE(run("20200211", "20200218"));
    EXPECT_EQ(rows("select ide,numreg,fecreg,horreg from confaceb2b"), "3 R1 20200110 930");
    EXPECT_FALSE((Upgrade{company, "20200218"}.answers("select numreg from conb2b")));
}

TEST_P(WorksAndCustomers2019Test, ChargesOfRentalsNameTheirCustomers)
{
    // Charge 1 looks for C1 among the customers of rental 1 and finds 21 twice; 31 wins by its
    // lower pos. Con 20 has the same code but is not linked to the rental. C3 has tip 5 instead of
    // 4, so charge 4 stays at 0. Charges 2 and 5 already name a customer and keep it.
    run_all(
        {"insert into con (ide,emp,tip,cod) values (20,1,4,'C1'),(21,2,4,'C1'),(22,1,4,'C2'),(23,1,5,'C3')",
         "insert into alqcli (ide,alqide,entide,pos) values (30,1,21,128),(31,1,21,64),(32,2,22,64),"
         "(33,1,23,192)",
         "insert into alqcon (ide,alqide,codcli,alqcliide) values (1,1,'C1',0),(2,1,'C2',5),(3,2,'C2',0),"
         "(4,1,'C3',0),(5,1,'',6)"});
    EXPECT_TRUE(run("20201202", "20201214"));
    EXPECT_EQ(rows("select ide,alqcliide from alqcon order by ide"), "1 31|2 5|3 32|4 0|5 6");
    // One day past the version that was asked for.
    EXPECT_EQ(version(), "20201215");
}

TEST_P(WorksAndCustomers2019Test, RequisitionsAreMadeAnewUnlessThereAreSome)
{
    run_all({"create table rqs (ide integer,old integer not null)",
             "create table rqspro (ide integer,ao integer)", "insert into rqspro (ide,ao) values (1,0)"});
    EXPECT_TRUE(run("20201116", "20201117"));
    // Works because the empty table was replaced: rev exists now, and the old column, which
    // allowed no null, would have refused this row.
    run_sql("insert into rqs (ide,rev) values (1,1)");
    EXPECT_TRUE(run("20201129", "20201130"));
    // The line of rqspro was there from the start and survives both runs; its ao of 0 has become
    // null.
    EXPECT_EQ(rows("select ide,ao from rqspro"), "1 ");
}

struct Accounting2021Test : Steps2019Test {
    Accounting2021Test()
        : Steps2019Test({"apu", "c_cns", "c_empper", "c_emp", "c_car", "auxemp"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, Accounting2021Test, dictionary::all_engines);

TEST_P(Accounting2021Test, LinesOfSpecialEntriesHaveClasses)
{
    // Codes are compared by their beginning and per company: APE/2020 matches APE, but company 2
    // uses X, so its APE does not count. The empty asiregcod must not match everything. The % is a
    // plain character, so C%1 matches and CIE does not.
    run_all({"insert into cab (ide,emp,cod,dat) values (100,1,'asiapecod','APE'),(101,1,'asiregcod',''),"
             "(102,1,'asiciecod','C%'),(103,2,'asiapecod','X')",
             "insert into con (ide,emp,tip,cod) values (10,1,20,'APE/2020'),(11,1,20,'CIE'),(12,1,20,'C%1'),"
             "(13,2,20,'APE')",
             "insert into apu (ide,asiide) values (1,10),(2,11),(3,12),(4,13)"});
    EXPECT_TRUE(run("20210201", "20210218"));
    EXPECT_EQ(rows("select ide,cla from apu order by ide"), "1 -1|2 0|3 3|4 0");
    run_sql("update apu set cla=2 where ide=2");
    EXPECT_TRUE(run("20210407", "20210414"));
    EXPECT_EQ(rows("select ide,cla from apu order by ide"), "1 -1|2 3|3 10|4 0");
}

TEST_P(Accounting2021Test, ConsolidationHasPeriods)
{
    run_all(
        {"insert into cab (ide,emp,cod,dat) values (100,3,'divisa_cod','USD')",
         "insert into c_emp (ide,numdes,niv) values (1,3,2),(2,4,1)",
         "insert into c_cns (ide,empide,cod) values (1,1,'430'),(2,1,'570')",
         "insert into c_car (ide,empide,paride,mes,eje) values (1,1,1,0,0),(2,1,1,12,2021),(3,1,1,1,2021),"
         "(4,1,2,1,2021)"});
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run("20220720", "20220727"));
        EXPECT_EQ(rows("select ide,cod,mes,eje from c_cns order by ide"),
                  "1 430 0 0|2 570 0 0|3 430 1 2021|4 570 1 2021|5 430 12 2021|6 570 12 2021");
        // Each company gets a row per period with its level. The currency comes from the parameter
        // of the company in numdes; 4 has none, so it stays blank.
        EXPECT_EQ(rows("select empide,niv,divcod,mes from c_empper order by ide"),
                  "1 2 USD 0|2 1  0|1 2 USD 1|2 1  1|1 2 USD 12|2 1  12");
    }
}

TEST_P(Accounting2021Test, CompaniesDecideOnTheirSeries)
{
    // The values stored under -99 go to each company. Company 2 ends with 1 in place of its own 0,
    // and without a second row. A value of 0 is not handed down, nor is tippedser, which lacks the
    // prefix and the number.
    run_all({"insert into auxemp (ide,cod,numemp) values (1,'A',1),(2,'B',2)",
             "insert into cab (ide,emp,cod,dat) values (100,-99,'dvftippedser_1','1'),"
             "(101,-99,'dvftipserbor_1','1'),(102,-99,'dvftippedser_2','0'),(103,-99,'tippedser','1'),"
             "(104,2,'dvftippedser_1','0')"});
    Upgrade upgrade{company, "20220212"};
    migrate_series_parameters(upgrade);
    EXPECT_EQ(rows("select emp,cod,dat from cab where emp>0 order by emp,cod"),
              "1 dvftippedser_1 1|1 dvftipserbor_1 1|2 dvftippedser_1 1|2 dvftipserbor_1 1");
}

TEST_P(Accounting2021Test, ChartsElsewhereFollow)
{
    std::string path = folder / "charts.db";
    // The charts lie in SQLite whatever engine the company uses, and their table starts without
    // the column guid.
    CompanyDatabase charts;
    ASSERT_EQ(charts.connect_database("Driver=SQLite3 ODBC Driver;Database=" + path,
                                      CompanyDatabase::Missing::create),
              0);
    ASSERT_EQ(charts.execute_sql("create table gra (ide integer)"), 0) << error();
    // One of the two databases cannot be reached; that must be reported without keeping the other
    // from being upgraded.
    set_parameter("gra_cnxext", (folder / "missing.db") + " (SQLITE)", 1);
    set_parameter("gra_cnxext", path + " (SQLITE)", 2);
    Upgrade upgrade{company, "20211015"};
    check_gra_tables(upgrade);
    EXPECT_EQ(charts.execute_sql("insert into gra (ide,guid) values (1,'new')"), 0) << trace;
    EXPECT_NE(trace.find("missing.db: NO se puede conectar"), trace.npos) << trace;
    // SQLite would by default create a file that is not there, and an empty database would then
    // hide the wrong path.
    EXPECT_FALSE(std::filesystem::exists(folder / "missing.db"));
}

struct Characteristics2020Test : Steps2019Test {
    Characteristics2020Test()
        : Steps2019Test({"relelecar", "auxcartec", "catprocar", "ppoprocar", "emp"})
    {
        // The two kinds of value: COLOR, with valtip 0, is kept as text in valt, and WIDTH, with
        // valtip 2, as a number in vali.
        run_sql("insert into auxcartec (ide,cod,valtip) values (1,'COLOR',0),(2,'WIDTH',2)");
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, Characteristics2020Test, dictionary::all_engines);

TEST_P(Characteristics2020Test, ValuesOfLinesGoToTheTableOfAllElements)
{
    // The new rows follow pos, so red comes before the width although its ide is higher. The
    // decimal comma of '1,5' is understood as 1.5. Characteristic 9 is not defined, and its value
    // is dropped.
    run_all({"insert into catprocar (ide,proide,caride,val,pos) values (1,5,2,'1,5',128),(2,5,1,'red',64),"
             "(3,5,9,'unknown',1)",
             "insert into ppoprocar (ide,proide,caride,val) values (1,5,1,'blue')"});
    EXPECT_TRUE(run("20200912", "20200913"));
    // The origin is kept in tipele, 73 for catprocar and 83 for ppoprocar, since both use the same
    // proide.
    EXPECT_EQ(rows("select tipele,proide,codcar,valt,vali from relelecar order by ide"),
              "73 5 COLOR red 0|73 5 WIDTH  1.5|83 5 COLOR blue 0");
    EXPECT_EQ(rows("select ide from catprocar"), "");
}

TEST_P(Characteristics2020Test, FirstValuesWereTexts)
{
    run_all({"alter table relelecar add val varchar(128)",
             "insert into relelecar (ide,caride,proide,val) values (1,1,5,'red')"});
    EXPECT_TRUE(run("20200723", "20200730"));
    EXPECT_EQ(rows("select valt from relelecar"), "red");
}

// Creates the two old tables by hand. Document 1 has three versions, inserted out of order, and
// the one with the highest ide, 9, is the one that counts. Document 2 was never sent.
struct TicketbaiUpgradeTest : Steps2019Test {
    TicketbaiUpgradeTest()
        : Steps2019Test({"conbatuz", "tbai", "iva"})
    {
        run_all(
            {"create table contbai (ide integer,conide integer,fecope integer,claope varchar(2),desope"
             " varchar(255),emiter integer,essimp integer,sussimp integer,clarect varchar(2),tiprect"
             " varchar(2),seride integer,tbaianu integer,genxml integer,idefacant integer)",
             "create table tbaiwslog (ide integer,conide integer,agetri integer,tipenvtbai integer,capilroe"
             " varchar(5),subcapilroe varchar(5),modelo varchar(5),usu varchar(48),fecrec integer,horrec"
             " integer,estenv varchar(50),csv varchar(50),estreg varchar(20),coderr varchar(11),txterr"
             " varchar(255),est integer,xmlreq text,xmlres text,resval text)",
             "insert into contbai (ide,conide,fecope,desope,genxml) values (5,1,20211117,'old',1),"
             "(9,1,20210317,'new',1),(7,1,20211117,'old',1),(10,2,20211217,'unsent',1)"});
        // The agency for documents without an exchange, which would otherwise have none.
        set_parameter("tbai_num_age_tri", "3");
    }
    // Gives the moved rows by document and position, in the form that the tests compare. Null and
    // empty texts both show as nothing.
    std::string moved()
    {
        return rows("select conide,pos,desope,pereje,perper,tipope,agetri,genxml,est,xmlreq from conbatuz"
                    " order by conide,pos");
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, TicketbaiUpgradeTest, dictionary::all_engines);

TEST_P(TicketbaiUpgradeTest, EachExchangeHasTheDataOfItsDocument)
{
    // Exchanges are taken by ide, so 3 gets pos 64 and 4 gets 128, both with the data of version
    // 9; its date 20210317 gives year 2021 and period 03. A tipenvtbai of 1 becomes AN0, and
    // genxml is then 0.
    run_sql("insert into tbaiwslog (ide,conide,agetri,tipenvtbai,est,xmlreq) values (4,1,2,1,0,'<b/>'),"
            "(3,1,2,0,1,'<a/>')");
    run_sql("insert into contbai (ide,conide,fecope) values (11,3,20211217)");
    // Document 3 already has a row in the new table, so its old one must not be moved a second
    // time.
    run_sql("insert into conbatuz (ide,conide,pos,desope) values (1,3,64,'moved before')");
    run_sql("insert into tbai (ide,cod) values (1,'L9')");
    EXPECT_TRUE(run("20211217", "20211218"));
    EXPECT_EQ(moved(), "1 64 new 2021 03 A00 2 1 1 <a/>|1 128 new 2021 03 AN0 2 0 0 <b/>|"
                       "2 64 unsent 2021 12 A00 3 1 0 |3 64 moved before 0   0 0 0 ")
        << trace;
    EXPECT_EQ(rows("select cod from tbai"), "L9.1");
    Upgrade after{company, "20211218"};
    EXPECT_FALSE(after.answers("select ide from contbai"));
    EXPECT_FALSE(after.answers("select ide from tbaiwslog"));
}

TEST_P(TicketbaiUpgradeTest, DocumentsFromBeforeTheLastColumnsMoveToo)
{
    // With no genxml to read, the new rows get 0; with no exchange in the log, both documents get
    // the agency 3 of the parameter.
    run_all({"alter table contbai drop column idefacant", "alter table contbai drop column genxml",
             "alter table tbaiwslog drop column resval"});
    EXPECT_TRUE(run("20211217", "20211218"));
    EXPECT_EQ(moved(), "1 64 new 2021 03 A00 3 0 0 |2 64 unsent 2021 12 A00 3 0 0 ") << trace;
}

TEST_P(TicketbaiUpgradeTest, NothingIsLostThatCannotBeMoved)
{
    // No document 99 exists to supply the remaining data. The step still succeeds, but it has to
    // keep the old table with this row.
    run_sql("insert into tbaiwslog (ide,conide,xmlreq) values (1,99,'<unknown/>')");
    EXPECT_TRUE(run("20211217", "20211218"));
    EXPECT_EQ(rows("select xmlreq from tbaiwslog"), "<unknown/>");
}

// An upgrade under Linux did not see tbaiWSlog, and nobody must send these invoices twice.
TEST_P(TicketbaiUpgradeTest, ExchangesThatAnUpgradeDidNotSeeComeBack)
{
    // Renaming the log makes the upgrade behave as if there were none: all three documents arrive
    // as never sent.
    run_all({"alter table tbaiwslog rename to hidden", "insert into contbai (ide,conide) values (11,3)"});
    EXPECT_TRUE(run("20211217", "20211218"));
    // The log comes back after the upgrade. Document 3 has been sent again meanwhile, so its new
    // row is more recent than the old exchange.
    run_all({"alter table hidden rename to tbaiwslog",
             "insert into tbaiwslog (ide,conide,agetri,tipenvtbai,est,estenv,xmlreq) values"
             " (1,1,2,0,1,'Rechazado','<a/>'),(2,1,2,0,0,'Recibido','<b/>'),(3,3,2,0,0,'Recibido','<c/>')",
             "update conbatuz set xmlreq='<sent again/>' where conide=3"});
    for (int check : {1, 2}) {
        SCOPED_TRACE(check);
        EXPECT_TRUE(recover_passed_over_tables(company)) << error();
        // Document 1 gets its two exchanges in place of the unsent row. Their states are already
        // in the later numbering, 3 for Rechazado and 1 for Recibido. Document 3 keeps what was
        // sent again, and its old exchange stays in the log. The second pass must change nothing.
        EXPECT_EQ(moved(), "1 64 new 2021 03 A00 2 1 3 <a/>|1 128 new 2021 03 A00 2 1 1 <b/>|"
                           "2 64 unsent 2021 12 A00 3 1 0 |3 64  0 00 A00 3 0 0 <sent again/>")
            << trace;
        EXPECT_EQ(rows("select count(*) from tbaiwslog where conide=3"), "1");
    }
}

TEST_P(TicketbaiUpgradeTest, StatesOfExchangesChangeOnce)
{
    // The new values overlap the old ones: 1 becomes 3, 0 becomes 1 and 2 becomes 0. Each row may
    // change a single time, or the 2 would run on through 0 to 1. Row 4 has agency 0 and no
    // answer, and keeps its 2.
    run_sql("insert into conbatuz (ide,conide,agetri,est,estenv) values (1,1,1,1,'Rechazado'),"
            "(2,1,1,0,'Recibido'),(3,1,1,2,'Recibido'),(4,1,0,2,'')");
    EXPECT_TRUE(run("20220215", "20220216"));
    EXPECT_EQ(rows("select est from conbatuz order by ide"), "3|1|0|2");
}

} // namespace
} // namespace upgrade
