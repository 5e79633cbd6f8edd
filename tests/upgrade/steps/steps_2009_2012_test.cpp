/*
 * Tests steps of the list steps_2009_2012: names split in parts, totals and prices brought from
 * related rows, columns and tables renamed, and contracting files turned into concepts. The
 * fixture adds no tables, so each test makes its own, through create_tables for the present layout
 * or by plain SQL for an older one. Changed values between two passes show whether a step keeps
 * what it finds. ContractingFilesTest shares a larger set of rows between its two tests.
 */
#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct Steps2009Test : UpgradeTest {};

INSTANTIATE_TEST_SUITE_P(Engines, Steps2009Test, dictionary::all_engines);

TEST_P(Steps2009Test, RepresentativesHaveANameAndTwoSurnames)
{
    create_tables({"cet"});
    // The first blank ends the name, the second ends the first surname, and the rest is the second
    // surname, blanks included. Two blanks in a row therefore give an empty first surname. The
    // name has room for less than the surname: Maximiliano-José loses its last letter, while a
    // surname of 19 characters stays whole.
    struct {
        std::string_view name, parts;
    } cases[] = {
        {"Ana", "Ana,,"},
        {"Ana García", "Ana,García,"},
        {"Ana García de la Cruz", "Ana,García,de la Cruz"},
        {"Ana  García López", "Ana,,García López"},
        {"Maximiliano-José O'Donnell-Fernández de Córdoba", "Maximiliano-Jos,O'Donnell-Fernández,de Córdoba"},
        {"", ",,"},
    };
    std::string expected;
    int id = 0;
    for (auto& [name, parts] : cases) {
        run_sql({"insert into cet (ide,repnom) values (?,?)", ++id, name});
        expected.append(expected.empty() ? "" : "|").append(parts);
    }
    EXPECT_TRUE(run_step(steps_2009_2012(), "20090922", "20090923"));
    // Commas show which part is empty; blanks would not, as the parts have blanks of their own.
    EXPECT_EQ(rows("select concat(repno1,',',repap1,',',repap2) from cet order by ide"), expected);
}

TEST_P(Steps2009Test, PortfoliosGetTheDefaultScenario)
{
    create_tables({"c_car"});
    run_sql("insert into c_car (ide,empide,esc) values (1,7,0)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20091201", "20091202"));
    // The step creates the scenario CNSMER and puts its number where esc was 0.
    EXPECT_EQ(rows("select c.ide,s.ide,s.cod from c_car c,auxcaresc s where s.ide=c.esc"), "1 1 CNSMER");
    // No scenario 2 exists, but any value other than 0 counts as given and has to survive the
    // second pass.
    run_sql("update c_car set esc=2");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20091201", "20091202"));
    EXPECT_EQ(rows("select esc from c_car"), "2");
}

TEST_P(Steps2009Test, ContractsGetTheTotalsOfTheirUnits)
{
    run_sql("create table uve (ide integer, imptot float)");
    run_sql("create table uveref (ide integer, uveide integer, pre float)");
    run_sql("create table cveuve (ide integer, cveide integer, uveide integer)");
    run_sql("insert into uve (ide,imptot) values (1,1000.5),(2,null)");
    run_sql("insert into uveref (ide,uveide,pre) values (1,1,0.1),(2,1,0.2)");
    run_sql("insert into cveuve (ide,cveide,uveide) values (1,7,1),(2,7,2),(3,7,99)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2009_2012(), "20091018", "20091113")) << error();
        // Unit 1 brings its 1000.5 and the sum of its references, 0.1 + 0.2. A unit without a
        // total and one that does not exist (99) both give 0, not null.
        EXPECT_EQ(rows("select totimp,totref from cveuve order by ide"), "1000.5 0.3|0 0|0 0");
        // The contract has to keep the total it was given, so the next pass must not fetch this 5.
        run_sql("update uve set imptot=5");
    }
}

TEST_P(Steps2009Test, PackingListsGetTheWeightOfTheirProducts)
{
    create_tables({"pro", "conpac"});
    run_sql("insert into pro (ide,pes) values (1,2.5)");
    run_sql("insert into conpac (ide,conide,proide,can,peslin,pesbru) values (1,7,1,4,0,0),(2,7,0,4,0,0)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20100220", "20100229"));
    EXPECT_EQ(rows("select peslin from conpac order by ide"), "10|0");
}

TEST_P(Steps2009Test, CataloguesKeepTheirPartsTogether)
{
    run_sql("create table catpro (ide integer, catide integer, tip integer, cod varchar(24))");
    // Both parts have the code A, in different catalogues. They can be told apart by the index
    // checked below only once conide has been filled from catide.
    run_sql("insert into catpro (ide,catide,tip,cod) values (1,10,0,'A'),(2,11,0,'A')");
    run_sql("create table catpropre (ide integer, catide integer, catproide integer, ambide integer)");
    // An index on the old column, which the step has to cope with when that column goes.
    run_sql("create index catpropre_catproide on catpropre (catproide)");
    run_sql("insert into catpropre (ide,catide,catproide,ambide) values (1,10,1,5),(2,11,2,5)");
    run_sql("create table catprogra (ide integer, catproide integer, catgraide integer)");
    run_sql("insert into catprogra (ide,catproide,catgraide) values (1,2,3)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20100614", "20100615"));
    EXPECT_EQ(rows("select conide,cod from catpro order by ide"), "10 A|11 A");
    EXPECT_EQ(rows("select conide,proide,ambide from catpropre order by ide"), "10 1 5|11 2 5");
    EXPECT_EQ(rows("select proide,graide from catprogra"), "2 3");
    // An index that needs these references.
    EXPECT_NE(company.execute_sql("insert into catpro (ide,conide,tip,cod) values (3,10,0,'A')"), 0);

    EXPECT_TRUE(run_step(steps_2009_2012(), "20110706", "20110707"));
    // The later step removes the old column, and the references in proide must outlast it.
    EXPECT_FALSE(Upgrade(company, "").answers("select catproide from catpropre")) << trace;
    EXPECT_EQ(rows("select proide from catpropre order by ide"), "1|2");
}

TEST_P(Steps2009Test, WorkOrdersGetThePriceOfTheirSalesOrder)
{
    create_tables({"dvppro"});
    // The total below is rounded to these two decimals.
    set_parameter("divisa_deci", "2");
    run_sql("create table orf (ide integer)");
    run_sql("insert into orf (ide) values (1),(2)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20101016", "20101026"));
    // The step has turned orf into ort and kept its rows.
    EXPECT_EQ(rows("select ide from ort order by ide"), "1|2");

    run_sql("insert into dvppro (ide,docide,tar,dto) values (1,7,9.99,'10 5'),(2,7,0,'10')");
    run_sql("update ort set dvpproide=ide,can=3");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20110120", "20110121"));
    // 3 * 9.99 = 29.97; less 10 % that is 26.973, and less a further 5 % it is 25.624, so 25.62.
    // The line without a price gives nothing, not even its discount.
    EXPECT_EQ(rows("select pre,dto,tot from ort order by ide"), "9.99 10 5 25.62|0  0") << trace;
}

TEST_P(Steps2009Test, CodesAndNumbersChangeOnce)
{
    create_tables({"auxcno", "empcon", "e_cnvcon", "e_tct", "nomasi"});
    run_sql("insert into auxcno (ide,cod) values (1,'1110'),(2,'2')");
    run_sql("insert into empcon (ide,empide,datpre) values (1,7,0),(2,7,1),(3,7,2)");
    run_sql("insert into e_tct (ide,cod,tieind,pedvto) values (1,100,0,0),(2,401,1,0)");
    run_sql("insert into nomasi (ide,nomide,tip,asiide,apuide) values (1,7,1,8,9),(2,7,0,8,9),(3,7,1,0,6)");
    // Each of these changes could be applied to its own result: a 1 in datpre becomes 2, and 2
    // becomes 3, so another round would move the first one on to 3, and the codes would get a
    // second CNO94- in front.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2009_2012(), "20100811", "20100909"));
        EXPECT_TRUE(run_step(steps_2009_2012(), "20100910", "20100911"));
        EXPECT_EQ(rows("select datpre from empcon order by ide"), "0|2|3");
        EXPECT_EQ(rows("select pedvto from e_tct order by ide"), "1|0");
        EXPECT_TRUE(run_step(steps_2009_2012(), "20110127", "20110207"));
        EXPECT_EQ(rows("select cod from auxcno order by ide"), "CNO94-1110|CNO94-2");
        // Rows of tip 1 hand asiide and apuide over to paside and pasapuide, even when just one of
        // them is set, as in row 3. On the second pass the old columns are 0 and must not be
        // copied over the new ones.
        EXPECT_TRUE(run_step(steps_2009_2012(), "20111024", "20111025"));
        EXPECT_EQ(
            rows("select asiide,apuide,coalesce(paside,0),coalesce(pasapuide,0) from nomasi order by ide"),
            "0 0 8 9|8 9 0 0|0 0 0 6");
    }
}

TEST_P(Steps2009Test, NewColumnsAreFilled)
{
    create_tables({"emphis", "e_bascot", "nom", "empabs", "dog"});
    run_sql("insert into e_bascot (ide,tbcide,cod) values (5,1,3),(6,1,9)");
    run_sql("insert into emphis (ide,empide,fec,impmaxbon,bcoide) values (1,7,1,50,5),(2,7,2,0,6)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20110109", "20110110"));
    EXPECT_TRUE(run_step(steps_2009_2012(), "20120121", "20120123"));
    // Row 1 has an impmaxbon and a bcoide that leads to cod 3; row 2 has neither. coalesce lets
    // null pass for 0, as either will do.
    EXPECT_EQ(rows("select coalesce(bonredpor,0),coalesce(cotmen,0) from emphis order by ide"), "100 1|0 0");
    run_sql("insert into nom (ide,empide,afec) values (1,7,20110101)");
    // The first absence ended before the payslip of 20110101 and gets its own end as fecultpro.
    // The second began after it and has nothing yet.
    run_sql("insert into empabs (ide,empide,fecbaj,fecalt) values (1,7,20100101,20100201),"
            "(2,7,20110301,20110401)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20110609", "20110610"));
    EXPECT_EQ(rows("select coalesce(fecultpro,0) from empabs order by ide"), "20100201|0");
    run_sql("insert into con (ide,emp,tip,cod) values (7,0,99,'DOC7')");
    run_sql("insert into dog (ide) values (7)");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20110903", "20110904"));
    // The code is taken from the concept with the same ide.
    EXPECT_EQ(rows("select codrep from dog"), "DOC7");
}

// Two old files, 10 and 11, each spread over con, pex and k_xpe under one number. Their parts
// refer to them through pexide, which is added here with an index because the present tables do
// not have it; xpeide, the new reference, is still 0 in the offers.
struct ContractingFilesTest : Steps2009Test {
    ContractingFilesTest()
    {
        create_tables({"pex", "k_xpe", "k_ace", "k_ofe", "k_sep", "k_dcn", "k_avr"});
        for (std::string_view part : {"k_ace", "k_ofe", "k_sep", "k_dcn"}) {
            run_sql(core::text_printf("alter table %s add pexide integer", part));
            run_sql(core::text_printf("create index %s_pexide on %s (pexide)", part, part));
        }
        run_sql(
            "insert into con (ide,emp,tip,cod,res) values (10,3,77,'E1','Puente'),(11,3,77,'E2','Presa')");
        run_sql("insert into pex (ide,pdpide,tex) values (10,5,'text'),(11,0,null)");
        run_sql("insert into k_xpe (ide) values (10),(11)");
        run_sql("insert into k_ofe (ide,xpeide,pexide) values (20,0,10),(21,0,11)");
        run_sql("insert into k_sep (ide,pexide) values (1,10)");
    }
};

// googletest instantiates suites by their name, so the line for Steps2009Test does not cover this
// derived one.
INSTANTIATE_TEST_SUITE_P(Engines, ContractingFilesTest, dictionary::all_engines);

TEST_P(ContractingFilesTest, BecomeConceptsWithTheirParts)
{
    run_sql("create table k_aof (ide integer, ofeide integer, avride integer)");
    // The link between offer 20 and row 30 of k_avr stands in a table of its own and has to move
    // into k_avr.ofeide. Row 31 has its offer already and keeps it.
    run_sql("insert into k_aof (ide,ofeide,avride) values (1,20,30)");
    run_sql("insert into k_avr (ide,ofeide) values (30,0),(31,21)");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(run_step(steps_2009_2012(), "20120829", "20120833"));
        // The join shows that each k_xpe row shares its number with a concept of type 605, which
        // has the company, code and name of the old one. expide keeps the old number, while pdpide
        // and tex come from pex.
        EXPECT_EQ(rows("select c.emp,c.tip,c.cod,c.res,k.expide,k.pdpide,k.tex from k_xpe k,con c"
                       " where c.ide=k.ide order by c.cod"),
                  "3 605 E1 Puente 10 5 text|3 605 E2 Presa 11 0 ")
            << trace;
        // The new numbers are not known here, so the parts are traced back to the old file through
        // expide.
        EXPECT_EQ(rows("select o.ide,k.expide from k_ofe o,k_xpe k where k.ide=o.xpeide order by o.ide"),
                  "20 10|21 11");
        EXPECT_EQ(rows("select s.ide,k.expide from k_sep s,k_xpe k where k.ide=s.xpeide"), "1 10");
        EXPECT_FALSE(Upgrade(company, "").answers("select pexide from k_ofe")) << trace;
        EXPECT_EQ(rows("select ide,ofeide from k_avr order by ide"), "30 20|31 21");
    }
}

// The code is taken: that file waits, with its parts.
TEST_P(ContractingFilesTest, StayWholeWhereTheirConceptCannotBeMade)
{
    // Same company, type and code as file 10 would need for its new concept.
    run_sql("insert into con (ide,emp,tip,cod) values (12,3,605,'E1')");
    EXPECT_TRUE(run_step(steps_2009_2012(), "20120829", "20120833"));
    // File 11 has moved to a new number, and file 10 is still under its old one.
    EXPECT_EQ(rows("select ide from k_xpe where ide<12"), "10");
    // The old reference must still be there for a later pass, so pexide cannot be dropped while a
    // part is waiting.
    EXPECT_EQ(rows("select pexide,xpeide from k_ofe where ide=20"), "10 0");
    // One file that waits does not hold up the other.
    EXPECT_EQ(rows("select k.expide from k_ofe o,k_xpe k where k.ide=o.xpeide and o.ide=21"), "11");
}

} // namespace
} // namespace upgrade
