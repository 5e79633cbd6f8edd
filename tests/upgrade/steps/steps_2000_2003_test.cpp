/*
 * Checks the data changes that upgrade steps of the lists steps_2000_2003 and steps_2003 make, on
 * each engine of dictionary::all_engines. A test puts rows in the state before a step, calls
 * run_step with the version span to cross, and compares the tables with a string in which rows()
 * parts columns by blanks and rows by bars. Text that the steps write ends up in trace, where the
 * tests look for notices. Columns or tables that the step expects and the fixture does not make
 * are altered by hand first.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2000Test : UpgradeTest {
    Steps2000Test()
        : UpgradeTest({"car", "cen", "cli", "prv", "cob", "pag", "age", "fab", "ref", "auxban", "dir", "rcd",
                       "condir", "concnt", "auxeio", "auxcar"})
    {
    }

    // With id 0 the number is left to create_record. The number returned is what tests store in
    // referring columns such as banban or conide.
    int add_row(std::string_view table, ColumnValues values, int id = 0)
    {
        int row = *company.table(table).create_record(std::move(values), id);
        EXPECT_GT(row, 0) << error();
        return row;
    }
    // Tests pass the number of a concept on as the id of its row in cli, prv, cen or car, so the
    // two rows belong together by having the same ide.
    int add_concept(int type, std::string_view code, int id = 0)
    {
        return add_row("con", {{"emp", 0}, {"tip", type}, {"cod", code}}, id);
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2000Test, dictionary::all_engines);

TEST_P(Steps2000Test, FoldersAndMailsChangeTheirTypes)
{
    // The query at the end reads the whole of con, so rows that are already there have to go.
    run_sql("delete from con");
    add_concept(0, "folder");
    add_concept(1, "mail");
    add_concept(4, "customer");
    EXPECT_TRUE(run_step(steps_2000_2003(), "20000000", "20011121"));
    // Type 0 becomes 1 and type 1 becomes 37. Were 0 changed first, the folder would be taken
    // along to 37 as well.
    EXPECT_EQ(rows("select cod,tip from con order by ide"), "folder 1|mail 37|customer 4");
}

// Their parameters cannot be read when they are opened, and are there when the upgrade goes on.
TEST_P(Steps2000Test, DatabasesWithoutCompaniesOpen)
{
    // This cab has no emp column, unlike the one the other tests fill.
    run_sql("drop table cab");
    run_sql("create table cab (ide integer, cod varchar(32), dat varchar(255))");
    run_sql("insert into cab (ide,cod,dat) values (1,'divisa_decp','5')");
    run_sql("update ver set ver='20020913'");
    company.close();
    int decimals = 0;
    // The callback holds references to locals of this test, so it is taken away again right after
    // the opening. It reads the decimals while the upgrade is still running, since that is when
    // they have to be there.
    dictionary::set_database_upgrade([&](CompanyDatabase&, std::string_view) {
        const Status result = run_step(steps_2000_2003(), "20020913", "20020914");
        decimals = company.price_decimals();
        return result;
    });
    EXPECT_TRUE(company.open_company_database(connection_text)) << error();
    dictionary::set_database_upgrade({});
    EXPECT_EQ(decimals, 5);
    EXPECT_EQ(version(), "20020914");
}

TEST_P(Steps2000Test, TheChartOfAccountsBecomesAFolder)
{
    // The parameter names PLAN, so concept 11 is the one to change and 10, of the same type,
    // stays.
    add_row("cab", {{"emp", 0}, {"cod", "cue_pgc"}, {"dat", "PLAN"}});
    add_concept(21, "PGC", 10);
    add_concept(21, "PLAN", 11);
    add_concept(1, "PLAN", 12);
    add_row("cen", {}, 10);
    add_row("cen", {}, 11);
    add_row("car", {}, 12);
    EXPECT_TRUE(run_step(steps_2000_2003(), "20020123", "20020124"));
    // Concept 11 keeps its code under type 1. Folder 12 had that code in that type already and has
    // to give way, under the code PGC___ant.
    EXPECT_EQ(rows("select ide,tip,cod from con where ide>1 order by ide"),
              "10 21 PGC|11 1 PLAN|12 1 PGC___ant");
    EXPECT_EQ(rows("select ide from cen"), "10");
    // No car row was added for 11, so the step makes it; the one of 12 does not get the text.
    EXPECT_EQ(rows("select ide,cla from car where tex like '%eje=<eje>)%' order by ide"), "11 1");
}

TEST_P(Steps2000Test, AccountsAreWrittenAsOneText)
{
    int bank = add_row("auxban", {{"cod", "0049"}});
    // The code of a branch begins with that of its bank: 00491234 after 0049 is written as "0049
    // 1234".
    int branch = add_row("auxban", {{"cod", "00491234"}});
    // A part that is absent leaves no double blank, a bank that does not exist (99) is passed
    // over, and an old text without parts is emptied.
    struct {
        ColumnValues parts;
        std::string_view text;
    } cases[] = {
        {{{"banban", bank}, {"bansuc", branch}, {"bandig", "06"}, {"bancue", "2110"}}, "0049 1234 06 2110"},
        {{{"banban", bank}, {"bandig", "06"}, {"bancue", "2110"}}, "0049 06 2110"},
        {{{"banban", bank}, {"bansuc", branch}}, "0049 1234"},
        {{{"banban", 99}, {"bancue", "2110"}}, "2110"},
        {{{"ban", "old"}}, ""},
    };
    std::string expected;
    for (auto& [parts, text] : cases) {
        for (std::string_view table : {"pag", "ref"})
            add_row(table, parts);
        expected.append(expected.empty() ? "" : "|").append(text);
    }
    // The texts are compared after both steps, which come from different lists.
    EXPECT_TRUE(run_step(steps_2000_2003(), "20020118", "20020123"));
    EXPECT_TRUE(run_step(steps_2003(), "20031215", "20031216"));
    EXPECT_EQ(rows("select ban from pag order by ide"), expected);
    EXPECT_EQ(rows("select ban from ref order by ide"), expected);
    EXPECT_EQ(trace.find("AVISO"), trace.npos) << trace;
}

TEST_P(Steps2000Test, AddressesGoToTheirConcepts)
{
    // Longer than the 48 characters that dir1 keeps; the cut has to be told in the trace with the
    // whole text.
    std::string street(60, 'x');
    int customer = add_concept(4, "C");
    int supplier = add_concept(5, "S");
    add_row("cli", {}, customer);
    add_row("prv", {}, supplier);
    auto add_address = [&](int concept_id, ColumnValues values) {
        add_row("rcd", {{"con", concept_id}, {"dir", add_row("dir", std::move(values))}});
    };
    // Addresses of tip 0 go into the row of the customer or supplier itself. The note in brackets
    // is cut from the telephone, whose blank before it stays, and telsin has the digits alone,
    // without the 2 of the note.
    add_address(customer, {{"tip", 0}, {"via", street}, {"tel", "952 12 34 [casa 2]"}, {"per", "Ana"}});
    add_address(supplier, {{"tip", 0}, {"ele", "administracion@construcciones.example"}});
    // Other types become rows of condir, where tip 2 sets tipenv. The person becomes a contact of
    // that address, trimmed to "Luis"; a name of blanks makes none.
    add_address(customer, {{"tip", 2}, {"res", "Obra"}, {"via", "Calle 1"}, {"per", " Luis "}});
    add_address(supplier, {{"tip", 4}, {"res", "Taller"}, {"per", "  "}});
    // This row goes, because its concept has old addresses to take its place. The new customer
    // below has none and keeps "Puerto".
    add_row("condir", {{"conide", customer}, {"res", "before"}});
    int new_customer = add_concept(4, "N");
    add_row("condir", {{"conide", new_customer}, {"res", "Puerto"}});
    EXPECT_TRUE(run_step(steps_2000_2003(), "20020918", "20021018"));
    EXPECT_EQ(rows("select dir1,tel,telsin from cli"), street.substr(0, 48) + " 952 12 34  9521234");
    EXPECT_NE(trace.find("Texto cortado: " + street), trace.npos) << trace;
    EXPECT_EQ(rows("select ele from prv"), "administracion@construcciones.example");
    EXPECT_EQ(rows("select conide,res,dir1,tipcom,tipenv,tippag from condir order by ide"),
              core::text_printf("%d Puerto  0 0 0|%d Obra Calle 1 0 1 0|%d Taller  0 0 0", new_customer,
                                customer, supplier));
    EXPECT_EQ(rows("select c.conide,c.res,d.res from concnt c,condir d where d.ide=c.diride"),
              core::text_printf("%d Luis Obra", customer));
}

TEST_P(Steps2000Test, AddressesStayWhereTheOldOnesCannotBeRead)
{
    add_row("condir", {{"conide", 1}, {"res", "before"}});
    // Without dir there is nothing to replace the rows of condir with, so the step has to succeed
    // without deleting them.
    run_sql("drop table dir");
    EXPECT_TRUE(run_step(steps_2000_2003(), "20020918", "20021018"));
    EXPECT_EQ(rows("select res from condir"), "before");
}

TEST_P(Steps2000Test, AuxiliaryTablesNameConceptsByTheirCodes)
{
    run_sql("alter table auxeio add recide integer");
    int surcharge = add_concept(22, "PORTES");
    add_row("auxeio", {{"cod", "A"}, {"recide", surcharge}});
    // No recide here, so the code that is already written must not be emptied.
    add_row("auxeio", {{"cod", "B"}, {"reccod", "kept"}});
    EXPECT_TRUE(run_step(steps_2000_2003(), "20020912", "20020913"));
    EXPECT_EQ(rows("select cod,reccod from auxeio order by cod"), "A PORTES|B kept");
}

TEST_P(Steps2000Test, ModelsOfCostCentresAreNoClass)
{
    add_row("cen", {{"cla", 21}}, 1);
    add_row("cen", {{"cla", 3}}, 2);
    for (int time = 0; time < 2; ++time) { // an interrupted upgrade repeats the step
        EXPECT_TRUE(run_step(steps_2003(), "20030912", "20030913"));
        // Class 21 turns into cla 0 with tipmod 1. On the second pass cla is 0 already, and tipmod
        // must not be worked out again from it.
        EXPECT_EQ(rows("select ide,cla,tipmod from cen order by ide"), "1 0 1|2 3 0");
    }
}

} // namespace
} // namespace upgrade
