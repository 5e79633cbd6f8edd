/*
 * Checks budgets made of lines: their text form, loading with selections, storing of changes,
 * prices of an item, and the prices that contracts and orders bring into the planning. The text
 * tests need no database; the others build a work with one budget and one item, add lines to it
 * with add_line() and compare what Budget holds with what the tables hold. A Budget can come from
 * stored rows, from the breakdown text of a single row or from text in memory, and the same
 * operations are tried on these forms. PlannedPricesTest adds a planned price, which has to follow
 * when the lines change.
 */
#include "business/works/budgets.hpp"

#include "business/business_test.hpp"
#include "business/works/planned_prices.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/several_users.hpp"

namespace business {
namespace {

TEST(BudgetTextTest, KeepsEveryFieldOfALine)
{
    // One record has a value in each field, even a line break within a text. Reading it twice over
    // and writing it again must give the same characters, which shows that no field is lost or
    // runs into the next record.
    const std::string text =
        "~D|P1|Cable|12.5|3|m|7|C2|05/03/2024|Largo\nNota|com|NAT|CEN|CAA|2x1.5F3*A|PRV|13|"
        "Natura|2|2*3|1;0;0;4|sub|prv|8|9|1|10|11|USD|1.1|13.75|GBP|0.9|14|G|Grupo|77|\n";
    std::vector<BudgetLine> lines = parse_lines_text(text + text);
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines_to_text(lines), text + text);
    const BudgetLine& line = lines[1];
    // One field holds several values: "2x1.5" is faccan 2 with canren 1.5 and sets factip, and
    // "F3*A" is medfij 3 with medfijdis A. The date 05/03/2024 is kept as the number 20240305.
    EXPECT_EQ(core::text_printf("%d %g %g %d %s %d", line.factip, line.faccan, line.canren, line.medfij,
                                line.medfijdis, line.fec),
              "1 2 1.5 3 A 20240305");
    EXPECT_EQ(line.ide, 77);
}

TEST(BudgetTextTest, SurvivesTextsThatLookLikeItsForm)
{
    std::vector<BudgetLine> lines(2);
    // The separator and the mark that begins a record would break the form, so they are altered on
    // writing: "|" becomes "¦" and "~D" becomes "~ D". The level after them shows that the fields
    // still line up, and a second round changes nothing more.
    lines[0].res = "a|b ~Da";
    lines[0].com = "~D";
    lines[0].niv = 4;
    std::string text = lines_to_text(lines);
    std::vector<BudgetLine> read = parse_lines_text(text);
    ASSERT_EQ(read.size(), 2);
    EXPECT_EQ(read[0].res, "a¦b ~ Da");
    EXPECT_EQ(read[0].niv, 4);
    EXPECT_EQ(lines_to_text(read), text);
}

TEST(BudgetTextTest, ReadsOlderRecordsThatEndSooner)
{
    // A small "~d", line ends with "\r\n" and records that stop early are accepted; the fields not
    // there stay empty. "F0" still sets medfij, to 1.
    std::vector<BudgetLine> lines = parse_lines_text("~d|P|R|1|2|||||T|||||F0|\r\n~D|Q|S|\r\n");
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[0].medfij, 1);
    EXPECT_EQ(lines[0].entidecod, "");
    EXPECT_EQ(lines[1].res, "S");
    // A record may begin without a line break before it. Stray tildes are passed over, and a date
    // that cannot exist becomes 0.
    EXPECT_EQ(parse_lines_text("~D|~D|").size(), 2);
    EXPECT_EQ(parse_lines_text("~~D||||||||1/1/999999999|~").at(0).fec, 0);
}

class BudgetsTest : public BusinessTest {
protected:
    BudgetsTest()
        : BusinessTest({"obr",    "obrparpar", "obrparpre", "auxobramb", "obramb",    "obrx",
                        "auxdel", "dnc",       "dncpro",    "pro",       "auxpronat", "ctr",
                        "ctrpro", "dcppro",    "divmon",    "divcam",    "rqs",       "rqspro",
                        "com",    "comlin",    "relelecar", "dvopro",    "dvppro",    "dcopro",
                        "cerpro", "dcapro",    "dcfpro",    "hpcpro",    "auxgpc"})
    {
        work = add_concept(42, "O1");
        budget = add_concept(36, "B1", {{"obride", work}});
        // Its tipcos of 2 is what the selection by cost type in ReadWhatIsAskedFor looks for, as
        // bit 1 << 2.
        item = add_row("obrparpar", {{"obride", work}, {"tip", 1}, {"tipcos", 2}, {"haydes", 1}});
    }

    // Adds a row to the current budget and item, and returns its id. It reuses the product with
    // that code if there is one, so several lines can share a product. A code ending in "%" gets
    // the auxiliary class, whose lines take a share of others instead of a price of their own.
    int add_line(std::string_view product, int level, double price, double yield, ColumnValues more = {})
    {
        int id = *dictionary::find_concept_by_code(company, product, 3);
        if (id == 0)
            id = add_concept(3, product, {{"cla", product.ends_with('%') ? auxiliary_class : 1}});
        for (auto& [column, value] : ColumnValues{{"dncide", budget},
                                                  {"proide", id},
                                                  {"paride", item},
                                                  {"niv", level},
                                                  {"pre", price},
                                                  {"canren", yield}})
            more.set(column, value);
        return add_row("dncpro", std::move(more));
    }

    // Loads afresh for each selection and gives the product codes in the order loaded, each
    // followed by a space: "C A B ".
    std::string codes(const BudgetSelection& selection)
    {
        Budget loaded{company};
        EXPECT_TRUE(loaded.load(budget, selection)) << error();
        std::string text;
        for (const BudgetLine& line : loaded.lines)
            text += line.proidecod + " ";
        return text;
    }

    int work = 0, budget = 0, item = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, BudgetsTest, all_engines);

TEST_P(BudgetsTest, ReadWhatIsAskedFor)
{
    // Nature, requisition and comparison all lead to line A, and edition 2 to line C, so each
    // selection below has a different set of lines to find or leave out.
    int nature = add_row("auxpronat", {{"numemp", 0}, {"cod", "A1"}});
    int requisition = add_concept(48, "R1", {{"empidesup", add_concept(3, "E1")}});
    int requested = add_row("rqspro", {{"rqside", requisition}, {"proide", add_concept(3, "X")}});
    add_line("C", 0, 1, 1, {{"numedi", 2}});
    int second = add_line("A", 0, 1, 1, {{"natide", nature}, {"rqsproide", requested}});
    add_line("B", 0, 1, 1, {{"paride", item}});
    add_row("comlin", {{"comide", add_concept(3, "K1")}, {"dncproide", second}});

    struct Case {
        BudgetSelection selection;
        const char* expected;
    };
    // Natures are a list in which "*" stands for any ending: "A*,Z" finds A1. Cost types are bits,
    // so 1 << 1 finds nothing in an item of type 2. A requisition that does not exist gives no
    // lines, not an error.
    for (auto& [selection, expected] : std::vector<Case>{
             {{}, "C A B "},
             {{.by_product = true}, "B C A "},
             {{.natures = "A*,Z"}, "A "},
             {{.edition = 2}, "C "},
             {{.cost_types = 1 << 2}, "C A B "},
             {{.cost_types = 1 << 1}, ""},
             {{.employee = "E1"}, "A "},
             {{.requisition = "R2"}, ""},
             {{.comparison = "K1"}, "A "},
             {{.condition = {"numedi=2 or natide=?", nature}}, "C A "},
         })
        EXPECT_EQ(codes(selection), expected);

    // With this type set on the work, lines are ordered by their comcod: A has 'a' and C has 'b'.
    // B has no comtip to match and is loaded into lines_apart instead of being dropped.
    EXPECT_TRUE(company.table("obr").write_column(work, "comcodtip", 1));
    EXPECT_EQ(company.execute_sql({"update dncpro set comtip=1, comcod=case when ide=? then 'a' else 'b' end"
                                   " where natide=? or numedi=2",
                                   second, nature}),
              0);
    EXPECT_EQ(codes({}), "A C ");
    Budget loaded{company};
    ASSERT_TRUE(loaded.load(budget)) << error();
    ASSERT_EQ(loaded.lines_apart.size(), 1u);
    EXPECT_EQ(loaded.lines_apart[0].proidecod, "B");
    EXPECT_EQ(loaded.lines[0].rqsres, "R1");
}

TEST_P(BudgetsTest, KnowWhichLinesHaveOthersBelow)
{
    // The marks are stored the wrong way round on purpose. A line is a parent when the next one is
    // deeper, so levels 1 2 2 1 2 must give 1 0 0 1 0.
    for (int level : {1, 2, 2, 1, 2})
        add_line("P", level, 1, 1, {{"nivpad", level == 2 ? 1 : 0}});
    Budget loaded{company};
    ASSERT_TRUE(loaded.load(budget)) << error();
    ASSERT_TRUE(loaded.recalculate_parents()) << error();
    EXPECT_EQ(rows("select nivpad from dncpro order by pos"), "1|0|0|1|0");

    // B is at level 1 under A at level 0. The breakdown is loaded once more after recalculating,
    // so the mark has to survive the way through the row's text.
    int row = add_row("obrparpre", {{"obride", work}, {"des", "~D|A|\n~D|B|||||||||||||||||1|\n"}});
    ASSERT_TRUE(loaded.load_breakdown(work, row)) << error();
    ASSERT_TRUE(loaded.recalculate_parents()) << error();
    ASSERT_TRUE(loaded.load_breakdown(work, row)) << error();
    EXPECT_TRUE(loaded.lines.front().nivpad);

    // With Earlier::keep the text is added to the lines already there. C at level 2 comes right
    // after B at level 1, so B, at index 1, now has a child.
    ASSERT_TRUE(loaded.load_breakdown(work, row, "~D|C|||||||||||||||||2|", Budget::Earlier::keep))
        << error();
    ASSERT_EQ(loaded.lines.size(), 3u);
    EXPECT_TRUE(loaded.line_has_children(1));
}

TEST_P(BudgetsTest, BecomeBreakdownsWithCodesForTheirIds)
{
    // The row holds ids for the two concepts, but a breakdown is text that must carry their codes,
    // CEN and PRV.
    add_line("P", 0, 2, 1,
             {{"unimed", "kg"}, {"cenide", add_concept(3, "CEN")}, {"entide", add_concept(3, "PRV")}});
    Budget loaded{company};
    ASSERT_TRUE(loaded.load(budget)) << error();
    EXPECT_EQ(lines_to_text(loaded.lines).substr(0, 32), "~D|P||2||kg|||||||CEN||1|PRV||||");
}

TEST_P(BudgetsTest, StoreChangesWhereTheirLinesCameFrom)
{
    EXPECT_TRUE(company.table("obr").write_column(work, "comcodtip", 1));
    for (std::string_view product : {"A", "B"})
        add_line(product, 0, 1, 1, {{"comtip", 1}, {"comaut", 1}, {"can", 2}, {"divcod", "USD"}});
    Budget loaded{company};
    ASSERT_TRUE(loaded.load(budget)) << error();
    // Setting the quantity that a line already has is no change, so its comaut stays 1. The other
    // line goes from 2 to 3 and loses it, while the new price leaves its currency as it was.
    ASSERT_TRUE(loaded.set_quantity(loaded.lines[0], 2)) << error();
    ASSERT_TRUE(loaded.set_quantity(loaded.lines[1], 3)) << error();
    ASSERT_TRUE(loaded.set_price(loaded.lines[1], {.value = 5})) << error();
    EXPECT_EQ(rows("select can,comaut,pre,divcod from dncpro order by pos"), "2 1 1 USD|3 0 5 USD");
    ASSERT_TRUE(loaded.delete_line(0)) << error();
    // While products are grouped a line cannot be deleted, and the stored one stays.
    loaded.groups_products = true;
    EXPECT_FALSE(loaded.delete_line(0));
    EXPECT_EQ(rows("select can from dncpro"), "3");

    // Here the lines have no rows of their own: deleting one writes the text of the remaining
    // lines back into des.
    int row = add_row("obrparpre", {{"obride", work}, {"des", "~D|A|\n~D|B|\n"}});
    Budget breakdown{company};
    ASSERT_TRUE(breakdown.load_breakdown(work, row)) << error();
    ASSERT_TRUE(breakdown.delete_line(0)) << error();
    EXPECT_TRUE(value("obrparpre", row, "des").starts_with("~D|B|"));
}

TEST_P(BudgetsTest, KeepWhatAnotherUserHasChangedSinceTheyWereLoaded)
{
    for (std::string_view product : {"A", "B", "C"})
        add_line(product, 0, 1, 1);
    // Two copies of the same budget stand for two users. A change is refused when the stored line
    // no longer is what was loaded.
    Budget own{company}, late{company};
    ASSERT_TRUE(own.load(budget) && late.load(budget)) << error();
    ASSERT_TRUE(own.set_price(own.lines[0], {.value = 5})) << error();
    // The second change of the same line by the same user has to pass, so a Budget must keep up
    // with what it has itself saved.
    ASSERT_TRUE(own.set_price(own.lines[0], {.value = 6})) << error();
    EXPECT_FALSE(late.set_price(late.lines[0], {.value = 7}));
    EXPECT_FALSE(late.delete_line(0));
    // The check is made line by line: B was not touched by the other user and can still be
    // changed.
    EXPECT_TRUE(late.set_quantity(late.lines[1], 3)) << error();

    const int deleted = own.lines[2].ide;
    ASSERT_TRUE(own.delete_line(2)) << error();
    // The new line gets the id of the one just deleted, which the assertion confirms, but belongs
    // to another budget. Finding the id is therefore not enough: the late user must neither change
    // that row nor delete all the lines.
    budget = add_concept(36, "B2", {{"obride", work}});
    ASSERT_EQ(add_line("C", 0, 1, 1), deleted); // in another planning
    EXPECT_FALSE(late.set_quantity(late.lines[2], 9));
    EXPECT_FALSE(late.delete_lines());
    EXPECT_EQ(rows("select pre,can from dncpro order by ide"), "6 0|1 3|1 0");

    // A breakdown is one text for all its lines, so a change of any line makes the late copy out
    // of date as a whole. Saving it would overwrite the quantities 2 and 3.
    const int row = add_row("obrparpre", {{"obride", work}, {"des", "~D|A|\n~D|B|\n"}});
    ASSERT_TRUE(own.load_breakdown(work, row) && late.load_breakdown(work, row)) << error();
    ASSERT_TRUE(own.set_quantity(own.lines[0], 2) && own.set_quantity(own.lines[1], 3)) << error();
    EXPECT_FALSE(late.set_quantity(late.lines[1], 4));
    EXPECT_EQ(value("obrparpre", row, "des"), lines_to_text(own.lines));
}

TEST_P(BudgetsTest, LeaveNothingOfDeletedLines)
{
    for (std::string_view product : {"A", "B", "C"}) {
        int line = add_line(product, 0, 1, 1);
        add_row("ctrpro", {{"docide", 1}, {"dncproide", line}});
        add_row("relelecar", {{"tipele", 36}, {"proide", line}});
    }
    // Counts the lines and what points to them. A ctrpro row counts while its dncproide is not 0,
    // so it may stay as long as it is unlinked.
    auto left = [&] {
        return rows("select count(*) from dncpro union all select count(*) from relelecar"
                    " union all select count(*) from ctrpro where dncproide<>0");
    };
    Budget loaded{company};
    ASSERT_TRUE(loaded.load(budget)) << error();
    ASSERT_TRUE(loaded.delete_line(1)) << error();
    // Two lines are left, with indexes 0 and 1. An index past the end deletes nothing and is no
    // error.
    ASSERT_TRUE(loaded.delete_line(2)) << "there is none";
    EXPECT_EQ(left(), "2|2|2");
    ASSERT_TRUE(loaded.delete_lines()) << error();
    EXPECT_EQ(left(), "0|0|0");
}

TEST_P(BudgetsTest, InMemoryKeepIdsAndCodesTogetherAndStoreNothing)
{
    int stored = add_line("P", 0, 1, 1);
    int group = add_row("auxgpc", {{"numemp", 0}, {"cod", "G"}});
    Budget memory{company};
    ASSERT_TRUE(memory.load_text(work, "~D|P|\n")) << error();
    BudgetLine& line = memory.lines[0];
    // The line gets the id of a real row on purpose: a budget in memory must not write to it, even
    // when it could.
    line.ide = stored;
    line.gpcidecod = "G";
    // Fills the ids from the codes, for the product and for the group alike.
    ASSERT_TRUE(memory.find_ids(line)) << error();
    EXPECT_EQ(std::to_string(line.proide), value("dncpro", stored, "proide"));
    EXPECT_EQ(line.gpcide, group);
    // Going the other way, a new product id changes the code in the text to Q, and the price goes
    // to 9, in memory alone.
    ASSERT_TRUE(memory.save(line, {{"proide", add_concept(3, "Q")}, {"pre", 9}})) << error();
    EXPECT_TRUE(lines_to_text(memory.lines).starts_with("~D|Q||9|"));
    ASSERT_TRUE(memory.delete_lines()) << error();
    EXPECT_EQ(value("dncpro", stored, "pre"), "1");
}

TEST_P(BudgetsTest, PriceAUnitOfTheItem)
{
    // The amounts are 10*2 = 20 for labour and 7*3*3 = 63 for the material, where "2*1.5" is
    // worked out to 3. The price of 10 is 5 dollars at a rate of 2.
    add_line("MO1", 0, 10, 2, {{"divcod", "USD"}, {"divcam", 2}, {"divpre", 5}});
    add_line("MAT", 0, 7, 1, {{"factip", 1}, {"faccan", 3}, {"canrenniv", "2*1.5"}});
    // "MO%" takes its share of the lines whose code begins with MO, 20*0.1 = 2, and keeps their
    // currency. "%" takes it of what comes before it, with the material counted as 21: 20 + 21 + 2
    // = 43, and 43*0.01 = 0.43. It has no currency, as the lines do not share one.
    int share = add_line("MO%", 0, 0, 0.1);
    int rest = add_line("%", 0, 0, 0.01);
    Budget loaded{company};
    BudgetPrice price;
    ASSERT_TRUE(loaded.load_for_work(work, budget, item)) << error();
    ASSERT_TRUE(loaded.compute_amounts(price)) << error();
    EXPECT_EQ(value("dncpro", share, "pre") + " " + value("dncpro", share, "divcod"), "20 USD");
    EXPECT_EQ(value("dncpro", rest, "pre") + " " + value("dncpro", rest, "divcod"), "43 ");
    EXPECT_DOUBLE_EQ(price.value, 20 + 63 + 2 + 0.43);
    EXPECT_EQ(price.currency, "");
    // The second argument adds a percentage: 85.43 and 10 percent more is 93.97, rounded to cents.
    ASSERT_TRUE(loaded.compute_amounts(price, 10)) << error();
    EXPECT_DOUBLE_EQ(price.value, 93.97);
    // The price of such a line is worked out from others, so it cannot be set by hand.
    EXPECT_FALSE(loaded.set_price(loaded.lines[2], {.value = 1}));
}

// Mortar made of sand, and labour: 7.50 and 10, whatever the mortar itself costs.
TEST_P(BudgetsTest, CountWhatALineIsMadeOfOnce)
{
    const int mortar = add_line("MT1", 0, 0, 0.5, {{"nivpad", 1}});
    // The sand costs 5*3*0.5 = 7.5. Its code does not begin with MT, yet it counts for "MT%"
    // because it lies below MT1.
    add_line("SAND", 1, 5, 3, {{"canrenniv", "0.5"}});
    add_line("MO1", 0, 10, 1);
    const int share_of_materials = add_line("MT%", 0, 0, 0.1);
    // Taken of 7.5 + 10 + 0.75 = 18.25. A tenth is 1.825, which goes into the price as 1.83.
    const int share_of_all = add_line("%", 0, 0, 0.1);
    // The second round also starts with the shares that the first one stored, so these have to be
    // worked out anew and not added to.
    for (double own_price : {0.0, 99.0}) {
        ASSERT_TRUE(company.table("dncpro").write_column(mortar, "pre", own_price));
        Budget loaded{company};
        BudgetPrice price;
        ASSERT_TRUE(loaded.load_for_work(work, budget, item)) << error();
        ASSERT_TRUE(loaded.compute_amounts(price)) << error();
        EXPECT_EQ(value("dncpro", share_of_materials, "pre"), "7.5") << own_price;
        EXPECT_EQ(value("dncpro", share_of_all, "pre"), "18.25") << own_price;
        EXPECT_DOUBLE_EQ(price.value, 7.5 + 10 + 0.75 + 1.83) << own_price;
    }
}

class PlannedPricesTest : public BudgetsTest {
protected:
    PlannedPricesTest()
    {
        set_parameter("obr_actplaniftex", "1");
        planned = add_row("obrparpre", {{"obride", work}, {"paride", item}, {"amb", 30}, {"fas", 0}});
    }
    // Kept out of the constructor because one test needs a work without a cost scope, to see the
    // copying refused. The id 30 is the one that the planned row has in amb.
    void add_cost_scope()
    {
        add_row("auxobramb", {{"cod", "C"}, {"ambcla", 3}}, 30);
        add_row("obramb", {{"obride", work}, {"ambide", 30}});
    }
    int planned = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, PlannedPricesTest, all_engines);

TEST_P(PlannedPricesTest, FollowContractsInTheirCurrency)
{
    add_cost_scope();
    set_parameter("divisa_divbas", "EUR");
    // Chooses the rate of the day before. The three rates differ, 9, 0.5 and 0.7, so the result
    // tells which one was used.
    set_parameter("divisas_fecant", "1");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 9}});
    add_row("divcam", {{"divbas", "EUR"}, {"cod", "USD"}, {"fec", 20240114}, {"cam", 0.5}});
    add_row("divcam", {{"divbas", "EUR"}, {"cod", "USD"}, {"fec", 20240115}, {"cam", 0.7}});
    EXPECT_TRUE(company.table("obr").write_column(work, "divcod", "EUR"));
    int line = add_line("P", 0, 1, 2);
    add_line("Q", 0, 5, 1);
    int contract = add_concept(44, "T1", {{"divcod", "USD"}});
    // The price in dollars is 20, less 10 percent is 18, and at 0.5 that makes 9 euros; the 3 in
    // pre is not what is copied.
    std::vector<int> lines{add_row("ctrpro", {{"docide", contract},
                                              {"dncproide", line},
                                              {"pre", 3},
                                              {"dto", "10"},
                                              {"tardiv", 20},
                                              {"res", "Nuevo"}})};
    ASSERT_TRUE(copy_contract_prices_to_planning(company, work, 0, contract, lines)) << error();
    EXPECT_EQ(rows("select pre,res,adjctride,adjctrlin from dncpro order by pos"),
              core::text_printf("9 Nuevo %d %d|5  0 0", contract, lines[0]));
    // The item follows its lines: 9*2 + 5*1 = 23.
    EXPECT_EQ(value("obrparpre", planned, "pre"), "23");

    // Without a rate for the currency the copy is refused and the earlier price stays, instead of
    // taking the amount as if it were in euros.
    ASSERT_TRUE(company.table("ctr").write_column(contract, "divcod", "XXX"));
    EXPECT_FALSE(copy_contract_prices_to_planning(company, work, 0, contract, lines)) << "without a rate";
    EXPECT_EQ(value("dncpro", line, "pre"), "9");
}

TEST_P(PlannedPricesTest, FollowAContractWhileSomebodyElsePlans)
{
    add_cost_scope();
    const int contract = add_concept(44, "T1");
    std::vector<int> lines;
    for (int count = 0; count < 30; ++count)
        lines.push_back(
            add_row("ctrpro", {{"docide", contract}, {"dncproide", add_line("P", 0, 1, 1)}, {"pre", 3}}));
    // One user copies the contract while the other changes quantities on the same lines. The copy
    // has to succeed each time; the change may fail if the line was altered after loading, so its
    // result is ignored.
    dictionary::at_once(connection_text, 2, 5, [&](CompanyDatabase& own, int user, int time) {
        if (user == 0) {
            EXPECT_TRUE(copy_contract_prices_to_planning(own, work, budget, contract, lines)) << error();
            return;
        }
        for (int quantity = 1; quantity <= 5; ++quantity) {
            Budget planning{own};
            EXPECT_TRUE(planning.load(budget)) << error();
            // 5 * time + quantity runs from 1 to 25 without repeating, so each call has something
            // new to write.
            std::ignore = planning.set_quantity(planning.lines.back(), 5 * time + quantity); // or it is late
        }
    });
    EXPECT_EQ(rows("select distinct pre from dncpro"), "3");
}

TEST_P(PlannedPricesTest, FollowOrdersAllOrNone)
{
    int line = add_line("P", 0, 1, 2);
    int auxiliary = add_line("%", 0, 0, 0.5);
    std::vector<int> lines;
    // The second order line points to an auxiliary line, which cannot take a price. It has to stop
    // the copy of the first one too, whose price stays 1.
    for (int of : {line, auxiliary})
        lines.push_back(
            add_row("dcppro", {{"docide", budget}, {"dncproide", of}, {"paride", item}, {"pre", 4}}));
    EXPECT_FALSE(copy_document_prices_to_planning(company, work, budget, lines));
    EXPECT_EQ(error(), "No existe ámbito de coste en esta obra");

    add_cost_scope();
    EXPECT_FALSE(copy_document_prices_to_planning(company, work, budget, lines));
    EXPECT_EQ(value("dncpro", line, "pre"), "1");
    lines.pop_back();
    // With the ordinary line alone it works: 4*2 = 8, and the auxiliary line adds half of that, so
    // the item comes to 12.
    EXPECT_TRUE(copy_document_prices_to_planning(company, work, budget, lines)) << error();
    EXPECT_EQ(value("dncpro", line, "pre") + " " + value("obrparpre", planned, "pre"), "4 12");

    // Of a work that counts in dollars, worth half a euro
    create_tables({"dcp"});
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.5}});
    EXPECT_TRUE(company.table("obr").write_column(work, "divcod", "USD"));
    // The order's 4 euros become 4 / 0.5 = 8 dollars.
    EXPECT_TRUE(copy_document_prices_to_planning(company, work, budget, lines)) << error();
    EXPECT_EQ(value("dncpro", line, "pre"), "8");
}

} // namespace
} // namespace business
