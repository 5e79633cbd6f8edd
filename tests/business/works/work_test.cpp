/*
 * Checks how a work loads: the scope and phase it opens in, the items it shows to its user, its
 * currencies, and the magnitudes calculated from its prices. The fixture makes work O1 and three
 * scopes; the tests add items and prices or change columns in the database, then call load_work to
 * pick that up. Items are addressed by their position in work.items, with -1 for the whole work.
 */
#include "business/works/work.hpp"

#include "business/business_test.hpp"
#include "business/works/work_magnitudes.hpp"

namespace business {
namespace {

constexpr int phased = 40, versioned = 80, certified = 90; // scopes of class 4, 1 and 8

class WorkTest : public BusinessTest {
protected:
    WorkTest()
        : BusinessTest({"obr", "obrparpar", "obrparpre", "obramb", "auxobramb", "obrfas", "obrfasamb",
                        "obrusu", "obrdiv", "divmon", "obrctr", "obrctrexp", "obrctrexpsit", "auxobrcts",
                        "rec", "obrx", "auxdel", "obrparmre", "obrparfor"})
    {
        for (auto [scope, type] : {std::pair{phased, 4}, {versioned, 1}, {certified, 8}})
            add_row("auxobramb", {{"cod", scope}, {"ambcla", type}}, scope);
        id = add_concept(42, "O1");
        EXPECT_TRUE(company.table("obr").write_columns(
            id, {{"ambact", phased}, {"decc", 2}, {"deci", 2}, {"decp", 2}, {"fasact", 1}}));
    }

    int add_item(std::string_view code, int chapter, ColumnValues more = {})
    {
        more.set("obride", id);
        more.set("cod", code);
        more.set("padide", chapter);
        if (!more.find("tip"))
            more.set("tip", 1);
        return add_row("obrparpar", std::move(more));
    }
    int add_price(int item, int phase, ColumnValues more, int scope = phased)
    {
        more.set("obride", id);
        more.set("paride", item);
        more.set("amb", scope);
        more.set("fas", phase);
        return add_row("obrparpre", std::move(more));
    }

    std::string codes(const Work& work)
    {
        std::string text;
        for (const WorkItem& item : work.items)
            text += item.cod + " ";
        return text;
    }

    int id = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, WorkTest, all_engines);

TEST_P(WorkTest, ThePlanIsNotDoneBeforeTheFirstPhase)
{
    int item = add_item("A", 0);
    add_price(item, 0, {{"can", 100}});
    add_price(item, 1, {{"can", 30}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id) && work.scope.read_prices()) << error();
    ASSERT_EQ(work.scope.phase(), 1);
    // Phase 0 holds the plan. Were its 100 taken as earlier work, the phase would show 30 - 100 =
    // -70.
    EXPECT_EQ(work.scope.find_price(item)->antcan, 0);
    EXPECT_EQ(*item_magnitude(work, 0, 1), 30);
}

TEST_P(WorkTest, GoesOnFromTheLastPhaseThatHasAnItem)
{
    const int item = add_item("A", 0);
    // Prices hold running totals, so phase 3 adds the difference from phase 1, the last one with a
    // row: 10 - 6 = 4, 1000 - 600 = 400 and 800 - 500 = 300. From a version nothing is subtracted,
    // so version 3 gives 10 and 1000.
    add_price(item, 1, {{"pre", 100}, {"can", 6}, {"totinc", 500}});
    add_price(item, 3, {{"pre", 100}, {"can", 10}, {"totinc", 800}});
    add_price(item, 1, {{"pre", 100}, {"can", 6}}, versioned);
    add_price(item, 3, {{"pre", 100}, {"can", 10}}, versioned);
    Work work{company};
    auto added = [&](int phase, int scope = phased) { // quantity, amount and costs of the phase
        EXPECT_TRUE(company.table("obr").write_columns(id, {{"fasact", phase}, {"ambact", scope}}));
        EXPECT_EQ(company.execute_sql({"update obramb set veract=? where ambide=?", phase, versioned}), 0);
        EXPECT_TRUE(work.load_work(id)) << error();
        return core::text_printf("%g %g %g", *item_magnitude(work, 0, 1), *item_magnitude(work, 0, 3),
                                 *item_magnitude(work, 0, 26));
    };
    EXPECT_EQ(added(3), "4 400 300");
    EXPECT_EQ(added(3, versioned), "10 1000 0");

    const int planned = add_item("B", 0);
    add_price(planned, 0, {{"pre", 100}, {"can", 50}, {"canedi", 3}});
    add_price(planned, 1, {{"pre", 100}, {"can", 6}, {"canedi", 2}});
    EXPECT_EQ(added(2), "0 0 0");
    // Magnitude 13 creates the missing row of phase 2. A row that started at 0 would make phase 2
    // show 0 - 6 = -6 and phase 3 show 10 instead of 4.
    for (int position : {0, 1}) // somebody looks at them in the phase without work
        EXPECT_NE(*item_magnitude(work, position, 13), 0);
    EXPECT_EQ(added(2), "0 0 0");
    EXPECT_EQ(*item_magnitude(work, 1, 1), 0);
    EXPECT_EQ(*item_magnitude(work, 1, 3), 0);
    EXPECT_EQ(added(3), "4 400 300");
}

TEST_P(WorkTest, BeginsWithDefaultCoefficientsThatWereSavedAsBytes)
{
    Cvar bytes;
    // The escape is ó in Latin-1, one byte, and ends at n, which is no hex digit. The new work
    // must get it as UTF-8 text.
    bytes.set_bytes("BA|Adjudicaci\xF3n|2||");
    add_row("cab", {{"emp", 0}, {"cod", "obr_coestr"}, {"datbin", bytes}});
    EXPECT_EQ(value("obr", add_concept(42, "O2"), "coestr"), "BA|Adjudicación|2||");
}

TEST_P(WorkTest, OpensInTheScopeAndVersionOfItsUser)
{
    Work work{company};
    auto opened = [&] {
        EXPECT_TRUE(work.load_work(id)) << error();
        return core::text_printf("%d.%d", work.scope.id(), work.scope.phase());
    };
    EXPECT_EQ(opened(), "40.1");

    EXPECT_TRUE(company.table("obr").write_column(id, "ambact", versioned));
    // A versioned scope ignores fasact 1: it opens at 0, then at the version in obrfasamb, unless
    // veract names another.
    EXPECT_EQ(opened(), "80.0");
    add_row("obrfasamb", {{"obride", id}, {"amb", versioned}, {"fas", 3}});
    EXPECT_EQ(opened(), "80.3");
    EXPECT_EQ(company.execute_sql({"update obramb set veract=2 where ambide=?", versioned}), 0);
    EXPECT_EQ(opened(), "80.2");

    std::string user = company.user().code;
    add_row("obrusu", {{"obride", id}, {"usu", user}, {"ambide", 0}, {"ambact", versioned}, {"fasact", 9}});
    // The user's fasact 9 has no effect on a versioned scope. The user's own veract does, and it
    // goes before that of the work: 5, not 2.
    EXPECT_EQ(opened(), "80.2");
    add_row("obrusu", {{"obride", id}, {"usu", user}, {"ambide", versioned}, {"veract", 5}});
    EXPECT_EQ(opened(), "80.5");
    EXPECT_EQ(company.execute_sql("update obrusu set ambact=0, fasact=-1 where ambide=0"), 0);
    // The user's scope 0 replaces the versioned one, while fasact -1 leaves the phase to the work,
    // 1.
    EXPECT_EQ(opened(), "0.1");

    EXPECT_EQ(company.execute_sql({"update obrusu set ambact2=?, veract2=7", versioned}), 0);
    EXPECT_EQ(opened(), "0.1");
    EXPECT_EQ(work.second_scope.id(), versioned);
    EXPECT_EQ(work.second_scope.phase(), 7);
}

TEST_P(WorkTest, ShowsTheItemsOfItsScope)
{
    int chapter = add_item("01", 0, {{"tip", 0}});
    add_item("01.02", chapter);
    add_item("01.01", chapter, {{"tipcos", 1}});
    add_item("02", 0, {{"tipcos", 3}});
    add_item("03", 0, {{"tipdes", 1}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    EXPECT_EQ(codes(work), "01 01.02 02 ");
    // The last part of the code is cut off and the rest looked up: 01.02 leads to chapter 01, and
    // 01.02.03 to 01.02 at position 1. There is no 09, and 0102 has no dot to cut at.
    EXPECT_EQ(work.find_chapter_by_code("01.02"), work.find_item(chapter));
    EXPECT_EQ(work.find_chapter_by_code("01.02.03"), 1);
    EXPECT_EQ(work.find_chapter_by_code("09.1"), -1);
    EXPECT_EQ(work.find_chapter_by_code("0102"), -1);

    // This mode also shows 01.01 with tipcos 1, sorted by code although added after 01.02; 03 with
    // tipdes 1 stays hidden.
    EXPECT_TRUE(company.table("obr").write_column(id, "modoob", 1));
    add_row("obrparfor", {{"obride", id}, {"paride", chapter}, {"tipfor", 2}, {"formul", "A*2"}});
    for (std::string user : {company.user().code, std::string{"other"}})
        add_row("obrparmre", {{"obride", id}, {"paride", chapter}, {"usu", user}, {"ramexp", 1}});
    ASSERT_TRUE(work.load_work(id)) << error();
    EXPECT_EQ(codes(work), "01 01.01 01.02 02 ");
    EXPECT_EQ(work.items[0].formul, "A*2");
    EXPECT_TRUE(work.items[0].is_expanded);
}

TEST_P(WorkTest, HidesItemsThatAreNotForItsUser)
{
    add_item("1", 0);
    add_item("2", 0, {{"roles", "JEFE, ADMIN"}});
    add_item("3", 0, {{"roles", "JEFE"}});
    add_item("4", 0, {{"tipcos", 3}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    EXPECT_EQ(codes(work), "1 2 3 4 ");
    auto& user = const_cast<dictionary::UserSecurity&>(company.user()); // nothing logs another one in
    // The role admin matches ADMIN in the list despite case and space, so 2 stays and 3 goes. 4
    // names no roles; its tipcos 3 hides it from this user.
    user.roles = {"admin"};
    user.permissions = {{"OBRTIPPARIYP", "A"}};
    ASSERT_TRUE(work.load_work(id)) << error();
    EXPECT_EQ(codes(work), "1 2 ");
}

TEST_P(WorkTest, RefusesChaptersThatHoldEachOther)
{
    int one = add_item("01", 0, {{"tip", 0}});
    int other = add_item("02", one, {{"tip", 0}});
    // Makes 01 and 02 each the parent of the other. Loading still succeeds; the walk down to the
    // leaves has to notice the circle and fail, and a magnitude that needs the leaves then has no
    // value.
    EXPECT_TRUE(company.table("obrparpar").write_column(one, "padide", other));
    add_item("02.1", other);
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    std::vector<int> leaves;
    EXPECT_FALSE(work.item_leaf_descendants(0, leaves));
    EXPECT_EQ(error().substr(0, 46), "Partidas recursivas al leer descendientes (O1)");
    EXPECT_FALSE(item_magnitude(work, 0, 6));
}

TEST_P(WorkTest, KnowsItsCurrencies)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "USD"}, {"cod", "GBP"}, {"res", "Libra"}, {"abr", "£"}});
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "GBP"}, {"res", "Libra esterlina"}, {"decpre", 3}});
    add_row("obrdiv", {{"obride", id}, {"divcod", "GBP"}, {"divcam", 1.2}});
    EXPECT_TRUE(company.table("obr").write_columns(id, {{"divcod", "USD"}, {"divcam", 1.1}}));
    WorkCurrencies currencies;
    ASSERT_TRUE(currencies.read_work_currencies(company, id)) << error();
    ASSERT_EQ(currencies.currencies.size(), 1u);
    // The name comes from the row for EUR, the base set above, and the symbol it lacks from the
    // row for USD.
    EXPECT_EQ(currencies.currencies[0].name + currencies.currencies[0].symbol, "Libra esterlina£");
    // The currency of the work, USD, counts as 1; EUR takes the divcam of the work and GBP that of
    // obrdiv. JPY has to be last, since its failure is the error read after the loop.
    for (auto [code, rate] : {std::pair{"USD", 1.0}, {"EUR", 1.1}, {"GBP", 1.2}, {"JPY", 0.0}})
        EXPECT_EQ(currencies.find_work_currency_rate(code).value_or(0), rate) << code;
    EXPECT_EQ(error(), "Divisa: JPY. No se ha encontrado cambio para la divisa.");
}

TEST_P(WorkTest, AddsUpItsMagnitudes)
{
    int chapter = add_item("01", 0, {{"tip", 0}});
    int one = add_item("01.1", chapter);
    int two = add_item("01.2", chapter);
    ASSERT_TRUE(company.table("obr").write_column(id, "fasact", 2));
    add_price(one, 1, {{"pre", 10}, {"can", 4}});
    add_price(one, 2, {{"pre", 10}, {"can", 14}, {"coepas", 10}, {"varest", 0.1}, {"totinc", 5}});
    add_price(two, 2, {{"pre", 20}, {"can", 15}, {"coepas", 20}, {"varest", 0.1}, {"planif", "0.25|0.5|1"}});
    add_price(chapter, 2, {{"totinc", 7}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();

    // Item 1 made 14 - 4 = 10 in phase 2, 100 in amount, and item 2 made 300, so their chapter has
    // 400 for the phase and 140 + 300 = 440 in total. Its 17.5 is coepas weighted by the phase,
    // (100 * 10 + 300 * 20) / 400. Code 11 gives the chapter 5 + 7, but the whole work 5. An
    // unknown code or position gives 0.
    struct {
        int item, code;
        double value;
    } const cases[] = {
        {1, 1, 10},  {1, 2, 10},    {1, 3, 100},  {1, 4, 4},     {1, 6, 140},  {1, 18, 1400},
        {0, 3, 400}, {0, 6, 440},   {-1, 6, 440}, {0, 16, 17.5}, {0, 19, 0.1}, {0, 21, 484},
        {0, 11, 12}, {-1, 11, 5},   {-1, 27, 40}, {0, 1, 1},     {-1, 99, 0},  {9, 6, 0},
        {2, 12, 2},  {-1, 33, 0.1}, {0, 2, 440},  {-1, 24, 400},
    };
    for (auto& test : cases)
        EXPECT_DOUBLE_EQ(*item_magnitude(work, test.item, test.code, test.code == 12), test.value)
            << test.item << " " << test.code;

    PartUnit unit;
    // The second part of the plan, 0.5, is a share and not an amount. A caller that passes no unit
    // could not tell, so the call below fails.
    EXPECT_EQ(*item_magnitude(work, 2, 8, 2, &unit), 0.5);
    EXPECT_EQ(unit, PartUnit::shares);
    EXPECT_FALSE(item_magnitude(work, 2, 8, 2));
}

TEST_P(WorkTest, CountsAmountsAsTheirContractLetsExpect)
{
    add_concept(22, "GG");
    add_row("auxobrcts", {{"cod", "A"}, {"porpon", 50}}, 1);
    add_row("auxobrcts", {{"cod", "B"}, {"porpon", 10}}, 2);
    int contract = add_row("obrctr", {{"obride", id}, {"coestr", "GG||10||\r\n"}});
    int file = add_row("obrctrexp", {{"ctride", contract}, {"sitide", 1}});
    // From the day of this row situation 2 with porpon 10 replaces situation 1 with 50: the day
    // before, 110 counts as 55, and on the day itself as 11.
    add_row("obrctrexpsit", {{"expide", file}, {"fec", 20240201}, {"sitide", 2}});
    int item = add_item("1", 0, {{"ctride", contract}, {"expide", file}});
    add_price(item, 1, {{"pre", 100}, {"can", 1}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    EXPECT_EQ(*item_magnitude(work, 0, 15), 110) << error();
    EXPECT_EQ(*item_magnitude(work, 0, 25, 20240131), 55);
    EXPECT_EQ(*item_magnitude(work, 0, 25, 20240201), 11);

    EXPECT_EQ(*item_magnitude(work, -1, 6), 100);
    // From here magnitude 6 includes the 10 % of the contract; 15 has it already and must not
    // become 121.
    work.item_coefficients = Work::ItemCoefficients::on;
    EXPECT_EQ(*item_magnitude(work, -1, 6), 110);
    EXPECT_EQ(*item_magnitude(work, -1, 15), 110); // not twice
    EXPECT_EQ(work.item_coefficients, Work::ItemCoefficients::applied);

    // In this scope the stored impcoe and impOcoe are returned as they are, and 25 gives 100
    // without the 10 % of situation 2.
    add_price(item, 0, {{"pre", 100}, {"can", 1}, {"impcoe", 95}, {"impOcoe", 190}}, certified);
    EXPECT_TRUE(company.table("obr").write_column(id, "ambact", certified));
    ASSERT_TRUE(work.load_work(id)) << error();
    for (auto [code, amount] : {std::pair{14, 95}, {15, 190}, {25, 100}})
        EXPECT_EQ(*item_magnitude(work, 0, code, 20240201), amount) << code;
}

TEST_P(WorkTest, GivesFormulasTheAmountsOfItsItems)
{
    add_price(add_item("0", 0, {{"tip", 0}, {"codcoecal", "X"}}), 1, {{"pre", 1000}, {"can", 1}});
    for (auto [code, price] : {std::pair{"X", 10}, {"X", 20}, {"Y", 100}})
        add_price(add_item(std::to_string(price), 0, {{"codcoecal", code}}), 1, {{"pre", price}, {"can", 2}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    CoefficientSet set{company, 2, CoefficientSet::Mode::formulas};
    // T("X") adds the items with that code, 2 * 10 + 2 * 20 = 60, without the 1000 of the chapter.
    // No item has Z, so T("Z") is 0: with a work set, the base 5000 is not used. Less ANT, the
    // previous_amount 1, that makes 59.
    set.entries = read_coefficients(R"(G|||T("X")+T("Z")-ANT|)");
    set.work = &work;
    set.previous_amount = 1;
    EXPECT_EQ(*set.apply_coefficients(5000, "Z"), 59) << error();
}

TEST_P(WorkTest, CreatesPricesFromWhatWasPlanned)
{
    int item = add_item("1", 0);
    std::string_view breakdown = "~D|A|Cement|2.5|7|kg|||\n~D|B|Sand|1||kg||7|\n";
    add_price(item, 0, {{"pre", 12.5}, {"haydes", 1}, {"canedi", 3}, {"can", 8}, {"des", breakdown}});
    Work work{company};
    ASSERT_TRUE(work.load_work(id)) << error();
    // The item has a price in phase 0 alone, so magnitude 13 creates the row of phase 1 and
    // returns its id; asking again must find it. The row takes over price and canedi, but neither
    // the quantity 8 nor the 7 in the breakdown.
    const double row = *item_magnitude(work, 0, 13);
    EXPECT_EQ(*item_magnitude(work, 0, 13), row);
    EXPECT_EQ(rows({"select fas,pre,haydes,canedi,can from obrparpre where ide=?", row}), "1 12.5 1 3 0");
    EXPECT_TRUE(value("obrparpre", static_cast<int>(row), "des").starts_with("~D|A|Cement|2.5||kg|"));
    EXPECT_EQ(*item_magnitude(work, 0, 2), 12.5);
}

} // namespace

TEST(PlannedParts, MakeUpAWhole)
{
    // Shares are running totals: they must not fall or pass 1, and have to reach it, or the total
    // is 0; zeros may follow. Amounts with $ run on too, so the last, 250, is the total, while
    // quantities with c add up, 2 + 3 = 5. What follows the line break is left out, and mixed
    // kinds give 0.
    struct {
        std::string_view text;
        double value;
        PartUnit unit;
    } const cases[] = {
        {"", 0, PartUnit::none},
        {"0.25|0.5|1|0|", 1, PartUnit::shares},
        {"0.5|0.25|1", 0, PartUnit::shares},
        {"0.25|0.5", 0, PartUnit::shares},
        {"0.5|1|1.2", 0, PartUnit::shares},
        {"100$|250$\n7", 250, PartUnit::amounts},
        {"2c|3c", 5, PartUnit::quantities},
        {"-2c|3c", 1, PartUnit::quantities},
        {"-0.5|1", 0, PartUnit::shares},
        {"0.5|3c", 0, PartUnit::shares},
    };
    for (auto& test : cases) {
        PlannedValue total = planned_total(test.text);
        EXPECT_EQ(total.value, test.value) << test.text;
        EXPECT_EQ(total.unit, test.unit) << test.text;
    }
}

} // namespace business
