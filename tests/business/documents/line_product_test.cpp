#include "business/bare_concepts.hpp"
#include "database/failing_driver.hpp"
#include "document_line_test.hpp"

namespace business {
namespace {

using namespace document_type;

class LineProductTest : public DocumentLineTest {};
INSTANTIATE_TEST_SUITE_P(Engines, LineProductTest, all_engines);

TEST_P(LineProductTest, ALineTakesWhatFollowsFromItsProduct)
{
    int account = add_concept(17, "70000000");
    int later_vat = add_concept(23, "21", {{"iva", 0.21}});
    int vat = add_concept(23, "18", {{"iva", 0.18}, {"nueivaide", later_vat}, {"nueivafec", 20120901}});
    int unit = add_row("auxmed", {{"cod", "CUBIC METRE"}});
    int product = add_concept(3, "P",
                              {{"pvp", 10.0},
                               {"pco", 6.0},
                               {"prepma", 5.0},
                               {"tex", "long"},
                               {"venide", account},
                               {"ivaide", vat},
                               {"natide", 3},
                               {"medide", unit}});
    int customer = add_concept(4, "C");
    add_row("procli", {{"proide", product}, {"cliide", customer}, {"cod", std::string(30, 'R')}});
    DocumentLine& line =
        open_line(sales_offer, {{"fecdoc", 20240115}, {"entide", customer}}, {{"taride", 9}});
    ASSERT_TRUE(change_line_product(line, {.product = product, .quantity = 4})) << error();
    EXPECT_EQ(stored_lines("res,tex,unimed,prepma,prepco,actpco,natide,taride"), "P long CUBIC ME 5 6 1 3 0");
    EXPECT_EQ(stored_lines("can,tar,tot"), "4 10 40");
    EXPECT_EQ(line.refent, std::string(24, 'R'));
    EXPECT_EQ(line.cueide, account);
    EXPECT_EQ(line.ivaide, later_vat);
    EXPECT_EQ(value("dvo", document.header.ide, "totdoc"), "48.4");

    ASSERT_TRUE(change_line_product(line, {.product = 0})) << error();
    EXPECT_EQ(stored_lines("proide,can,tar"), "0 4 10");
}

TEST_P(LineProductTest, ATariffGivesThePriceOrPromotesAnotherProduct)
{
    int product = add_concept(3, "P");
    int promoted = add_concept(3, "NEW");
    add_row("tarcli", {{"pro", product}, {"formul", "5"}, {"propromo", promoted}}, 1);
    add_row("tarcli", {{"pro", promoted}, {"formul", "20"}, {"dto", "10"}, {"propromo", product}}, 2);
    DocumentLine& line = open_line(sales_offer, {{"entide", add_concept(4, "C")}}, {});
    ASSERT_TRUE(line.replace_product(product, 2)) << error();
    EXPECT_EQ(stored_lines("res,taride,tar,dto,tot"), "NEW 2 20 10 36");
}

TEST_P(LineProductTest, TheDiscountOfATariffGoesWithItsProduct)
{
    const int wrong = add_concept(3, "P", {{"pvp", 10.0}}), right = add_concept(3, "Q", {{"pvp", 20.0}});
    add_row("tarcli", {{"pro", wrong}, {"formul", "10"}, {"dto", "40"}});
    const int customer = add_concept(4, "C");
    struct {
        const char* typed;
        bool is_removed_first;
        std::string stored;
    } const cases[] = {{"", false, "20  20"}, {"", true, "20  20"}, {"50", false, "20 50 10"}};
    for (auto& [typed, is_removed_first, stored] : cases) {
        DocumentLine& line = open_line(sales_offer, {{"entide", customer}}, {});
        ASSERT_TRUE(line.replace_product(wrong, 1)) << error();
        EXPECT_EQ(stored_lines("tar,dto,tot"), "10 40 6");
        ASSERT_TRUE(!*typed || document.set_line_price(line, {.price = 10, .quantity = 1, .discount = typed}))
            << error();
        ASSERT_TRUE((!is_removed_first || line.replace_product(0, 0)) && line.replace_product(right, 0))
            << error();
        EXPECT_EQ(stored_lines("tar,dto,tot"), stored);
    }
}

TEST_P(LineProductTest, TheVatOfAProductGoesWithIt)
{
    set_parameter("cuevenivacod", "21");
    const int usual = add_concept(23, "21"), reduced = add_concept(23, "10"), typed = add_concept(23, "4");
    const int wrong = add_concept(3, "P", {{"ivaide", reduced}}), right = add_concept(3, "Q");
    for (auto [chosen, expected] : {std::pair{reduced, usual}, {typed, typed}}) {
        DocumentLine& line = open_line(sales_offer, {}, {});
        ASSERT_TRUE(line.replace_product(wrong, 1) && line.set_vat(chosen) && line.replace_product(right, 1))
            << error();
        EXPECT_EQ(line.ivaide, expected);
    }
    set_parameter("cuevenivacod", "");
    DocumentLine& line = open_line(sales_offer, {}, {});
    ASSERT_TRUE(line.replace_product(wrong, 1) && line.replace_product(right, 1)) << error();
    EXPECT_EQ(line.ivaide, 0) << "there is no usual one";
}

TEST_P(LineProductTest, OnlyInMexicoARetentionIsTheVatOfALine)
{
    int retention = add_concept(23, "R", {{"tip", 9}});
    DocumentLine& line = open_line(sales_offer, {}, {});
    EXPECT_FALSE(line.set_vat(retention));
    set_parameter("pais_cod", "MX");
    EXPECT_TRUE(line.set_vat(retention)) << error();
}

TEST_P(LineProductTest, AnotherVatKeepsWhatWasTypedInSalesOnly)
{
    for (std::string_view table : {"dvf", "dvfpro", "dvfrec"})
        create_table(table, database::WithIndexes::no);
    int vat = add_concept(23, "10",
                          {{"iva", 0.1},
                           {"req", 0.014},
                           {"repide", add_concept(17, "477")},
                           {"sopide", add_concept(17, "472")}});
    const ColumnValues typed{{"can", 1.0}, {"tar", 9.0}, {"pre", 9.0}, {"tot", 50.0}, {"cuoman", 2}};
    DocumentLine& rented = open_line(sales_invoice, {{"tipalq", 1}}, typed);
    ASSERT_TRUE(rented.set_vat(vat)) << error();
    EXPECT_EQ(stored_lines("cuoman,tot,ivacuo"), "2 50 5");
    EXPECT_TRUE(rented.vat().account == "477" && rented.vat().surcharge_rate == 0.014);

    DocumentLine& bought = open_line(purchase_delivery, {}, typed);
    ASSERT_TRUE(bought.set_vat(vat)) << error();
    EXPECT_EQ(stored_lines("cuoman"), "0");
    EXPECT_EQ(bought.vat().account, "472");
}

TEST_P(LineProductTest, TheProductOfALinkedLineStays)
{
    int other = add_concept(3, "Q");
    struct {
        int type;
        ColumnValues origin;
        bool has_destination;
        bool may_change;
    } cases[] = {
        {sales_delivery, {{"proide", 1}, {"docoricod", "O1"}}, false, false},
        {sales_delivery, {{"proide", 1}}, true, false},
        {sales_delivery, {{"docoricod", "O1"}}, false, true},
        {sales_offer, {{"proide", 1}, {"docoricod", "O1"}}, true, true},
    };
    for (auto& [type, origin, has_destination, may_change] : cases) {
        DocumentLine& line = open_line(type, {{"tipsininv", 1}}, origin);
        if (has_destination)
            add_row(document.table_name("prodes"), {{"docproide", line.ide}});
        EXPECT_EQ(bool{change_line_product(line, {.product = other, .checks_links = true})}, may_change)
            << error();
    }
}

TEST_P(LineProductTest, ComponentsFollowTheirCompositeProduct)
{
    int first = add_concept(3, "A", {{"pvp", 3.0}});
    int second = add_concept(3, "B", {{"pvp", 4.0}});
    int composite = add_concept(3, "SET", {{"cla", 5}, {"pvp", 20.0}});
    add_row("procom", {{"pro1", composite}, {"pro2", first}, {"can", 2.0}, {"pvp", 7.0}});
    add_row("procom", {{"pro1", composite}, {"pro2", second}, {"can", 1.0}});
    std::string expected[] = {
        "SET 1 20|A 2 0|B 1 0",
        "SET 1 0|A 2 7|B 1 4",
        "A 2 7|B 1 4",
    };
    for (int mode = 0; mode < 3; ++mode) {
        ASSERT_TRUE(company.table("pro").write_column(composite, "comvirmod", mode));
        DocumentLine& line = open_line(sales_offer, {}, {});
        ASSERT_TRUE(change_line_product(line, {.product = composite, .quantity = 1})) << error();
        EXPECT_EQ(stored_lines("res,can,tar"), expected[mode]) << mode;
    }
}

// The kit has a price of 50 or has a box and a lamp, for 7 and 4. A box has a price of 20, or has three
// screws for 5 each.
TEST_P(LineProductTest, KitsInKitsAreChargedOnceForEach)
{
    const int screw = add_concept(3, "SCREW", {{"pvp", 1.0}}), lamp = add_concept(3, "LAMP", {{"pvp", 1.0}});
    const int box = add_concept(3, "BOX", {{"cla", 5}, {"pvp", 20.0}});
    const int kit = add_concept(3, "KIT", {{"cla", 5}, {"pvp", 50.0}});
    add_row("procom", {{"pro1", box}, {"pro2", screw}, {"can", 3.0}, {"pvp", 5.0}});
    add_row("procom", {{"pro1", kit}, {"pro2", box}, {"can", 2.0}, {"pvp", 7.0}});
    add_row("procom", {{"pro1", kit}, {"pro2", lamp}, {"can", 1.0}, {"pvp", 4.0}});
    constexpr int whole = 0, first_takes_its_line = 2;
    for (int mode_of_kit = 0; mode_of_kit < 3; ++mode_of_kit)
        for (int mode_of_box = 0; mode_of_box < 3; ++mode_of_box) {
            const int price = mode_of_kit == whole ? 50 : mode_of_box == whole ? 2 * 7 + 4 : 2 * 3 * 5 + 4;
            ASSERT_TRUE(company.table("pro").write_column(kit, "comvirmod", mode_of_kit) &&
                        company.table("pro").write_column(box, "comvirmod", mode_of_box));
            for (const bool is_typed_later : {false, true}) {
                if (is_typed_later && mode_of_kit == first_takes_its_line)
                    continue; // no line is the kit's
                DocumentLine& line = open_line(sales_offer, {}, {});
                ASSERT_TRUE(line.replace_product(kit, is_typed_later ? 1 : 5) &&
                            line.set_quantity(line.can) && (!is_typed_later || line.set_quantity(5)))
                    << error();
                const std::string found = stored_lines("res,can,tot");
                EXPECT_EQ(value("dvo", document.header.ide, "totbas"), std::to_string(5 * price)) << found;
                EXPECT_NE(found.find("SCREW 30 "), found.npos) << found;
                EXPECT_NE(found.find("LAMP 5 "), found.npos) << found;
            }
        }
}

TEST_P(LineProductTest, OnlyWhatAKitBroughtFollowsItsQuantity)
{
    const int pipe = add_concept(3, "PIPE"), bag = add_concept(3, "BAG");
    const int kit = add_concept(3, "KIT", {{"cla", 5}, {"proligide", bag}});
    add_row("procom", {{"pro1", kit}, {"pro2", pipe}, {"can", 2.0}});
    open_line(sales_offer, {}, {});
    ASSERT_TRUE(document.lines[0]->replace_product(kit, 1) && document.add_line() &&
                document.lines.back()->replace_product(kit, 1) && document.lines[2]->set_quantity(3))
        << error();
    EXPECT_EQ(stored_lines("res,can"), "KIT 1|BAG 1|PIPE 3|KIT 1|BAG 1|PIPE 2");
    ASSERT_TRUE(document.lines[0]->set_quantity(5)) << error();
    EXPECT_EQ(stored_lines("res,can"), "KIT 5|BAG 5|PIPE 3|KIT 1|BAG 1|PIPE 2")
        << "a corrected part, and another kit";
    ASSERT_TRUE(document.lines[3]->set_quantity(0)) << error();
    EXPECT_EQ(stored_lines("res,can"), "KIT 5|BAG 5|PIPE 3|KIT 0|BAG 0|PIPE 0");
    ASSERT_TRUE(document.lines[3]->set_quantity(4)) << error();
    EXPECT_EQ(stored_lines("res,can"), "KIT 5|BAG 5|PIPE 3|KIT 4|BAG 4|PIPE 8");

    add_row("tarcli", {{"pro", pipe}, {"formul", "5"}, {"propromo", add_concept(3, "NEW PIPE")}});
    DocumentLine& line = open_line(sales_offer, {}, {});
    ASSERT_TRUE(line.replace_product(kit, 1) && line.set_quantity(5)) << error();
    EXPECT_EQ(stored_lines("res,can"), "KIT 5|BAG 5|NEW PIPE 10") << "a promotion";
}

TEST_P(LineProductTest, AKitLeadsItsOwnPartsAlone)
{
    const int pipe = add_concept(3, "PIPE"), clip = add_concept(3, "CLIP");
    const int kit = add_concept(3, "KIT", {{"cla", 5}});
    add_row("procom", {{"pro1", kit}, {"pro2", pipe}, {"can", 2.0}});
    add_row("procom", {{"pro1", kit}, {"pro2", clip}, {"can", 4.0}});
    for (const bool is_inserted : {true, false}) { // or its line had another product
        open_line(sales_offer, {}, {});
        ASSERT_TRUE((is_inserted || document.add_line()) && document.lines.back()->replace_product(pipe, 2) &&
                    (!is_inserted || document.add_line(0)) && document.lines[0]->replace_product(kit, 0))
            << error();
        EXPECT_EQ(stored_lines("res,can"), "KIT 0|PIPE 2|PIPE 2|CLIP 4") << "it stands for one";
        ASSERT_TRUE(document.lines[3]->set_quantity(0)) << error();
        for (auto [quantity, lines] : {std::pair{5, "KIT 5|PIPE 2|PIPE 10|CLIP 0"},
                                       {0, "KIT 0|PIPE 2|PIPE 0|CLIP 0"},
                                       {3, "KIT 3|PIPE 2|PIPE 6|CLIP 12"}})
        {
            ASSERT_TRUE(document.lines[0]->set_quantity(quantity)) << error();
            EXPECT_EQ(stored_lines("res,can"), lines);
        }
        ASSERT_TRUE(document.lines[2]->set_price(7) && document.add_line(0) &&
                    document.lines[0]->replace_product(kit, 3) && document.lines[1]->set_quantity(1))
            << error();
        EXPECT_EQ(stored_lines("res,can"), "KIT 3|KIT 1|PIPE 2|PIPE 2|CLIP 4|PIPE 6|CLIP 12")
            << "a typed price, and another kit above";
    }
}

TEST_P(LineProductTest, ComponentsWithAFixedPriceHaveTheDiscountOfTheRightCustomer)
{
    const int wrong = add_concept(4, "W"), right = add_concept(4, "R");
    const int component = add_concept(3, "A", {{"pvp", 3.0}});
    const int bundle = add_concept(3, "SET", {{"pvp", 20.0}, {"cla", 5}, {"comvirmod", 1}});
    add_row("procom", {{"pro1", bundle}, {"pro2", component}, {"can", 1.0}, {"pvp", 7.0}});
    add_row("tarcli", {{"ent", wrong}, {"formul", "PVP"}, {"dto", "40"}});
    add_row("tarcli", {{"ent", right}, {"pro", component}, {"formul", "2"}, {"dto", "10"}});
    ASSERT_TRUE(open_line(sales_offer, {{"entide", add_concept(4, "N")}}, {}).replace_product(bundle, 1))
        << error();
    EXPECT_EQ(stored_lines("tar,dto"), "0 |7 ");
    for (auto [customer, lines] : {std::pair{wrong, "0 40|7 40"}, {right, "0 |7 10"}, {wrong, "0 40|7 40"}}) {
        ASSERT_TRUE(document.set_header_field("entide", customer)) << error();
        for (const auto& line : document.lines)
            ASSERT_TRUE(line->renew_tariff_price()) << error();
        EXPECT_EQ(stored_lines("tar,dto"), lines);
    }
}

TEST_P(LineProductTest, LinkedProductsStandBehindTheirLine)
{
    constexpr int purchases_only = 2;
    int bag = add_concept(3, "BAG", {{"pvp", 1.0}});
    int pallet = add_concept(3, "PALLET", {{"canmod", purchases_only}});
    int cement = add_concept(3, "CEMENT", {{"proligide", pallet}, {"proligide2", bag}, {"proligpvp2", 2.0}});
    add_row("tarcli", {{"pro", bag}, {"formul", "2"}});
    DocumentLine& line = open_line(sales_offer, {}, {});
    add_line(document.header.ide, {{"res", "last"}});
    ASSERT_TRUE(document.load_document(document.header.ide)) << error();
    ASSERT_TRUE(change_line_product(*document.lines[0], {.product = cement, .quantity = 5})) << error();
    EXPECT_EQ(stored_lines("res,can,tar"), "CEMENT 5 0|BAG 5 2|last 0 0") << "a fixed price";
    static_cast<void>(line);

    ASSERT_TRUE(company.table("pro").write_column(bag, "proligide", bag));
    EXPECT_FALSE(change_line_product(*document.lines[2], {.product = bag})) << "a product linked to itself";
}

TEST_P(LineProductTest, CompanionsAreChargedToAndLieWhereTheirLineDoes)
{
    add_ids(company, {42, 21, 19});
    const int screws = add_concept(3, "SCREWS", {{"tipinv", 1}}),
              bag = add_concept(3, "BAG", {{"tipinv", 1}});
    const int set = add_concept(3, "SET", {{"cla", 5}, {"proligide", bag}});
    add_row("procom", {{"pro1", set}, {"pro2", screws}, {"can", 2.0}});
    const int warehouse = add_concept(2, "A");
    DocumentLine& line = open_line(sales_delivery, {},
                                   {{"almide", warehouse}, {"obride", 42}, {"cenide", 21}, {"caaide", 19}});
    ASSERT_TRUE(line.replace_product(set, 1)) << error();
    const std::string charged = core::text_printf(" %d 42 21 19", warehouse);
    EXPECT_EQ(stored_lines("res,almide,obride,cenide,caaide"),
              "SET" + charged + "|BAG" + charged + "|SCREWS" + charged);
}

TEST_P(LineProductTest, ADocumentValuedFromTheBeginningCountsCorrectedQuantities)
{
    DocumentLine& line = open_line(sales_offer, {{"docoritip", 1}}, {{"canoriant", 10.0}});
    ASSERT_TRUE(line.replace_product(add_concept(3, "P"), 4)) << error();
    EXPECT_EQ(line.canoriori, 14);
    ASSERT_TRUE(line.set_quantity(3)) << error();
    EXPECT_EQ(stored_lines("canoriori"), "13");
}

TEST_P(LineProductTest, AnOrderedProductRemembersWhenAndGivesItsCharacteristics)
{
    set_parameter("ges_fecpenact", "1");
    int supplier = add_concept(5, "S");
    int products[] = {add_concept(3, "P"), add_concept(3, "Q")};
    for (int product : products)
        add_row("relelecar", {{"tipele", 3}, {"proide", product}, {"valn", product}});
    DocumentLine& line = open_line(purchase_contract, {{"entide", supplier}, {"fecdoc", 20240301}}, {});
    for (int product : products)
        ASSERT_TRUE(line.replace_product(product, 1)) << error();
    EXPECT_EQ(rows("select fecrec from proprv"), "20240301|20240301");
    EXPECT_EQ(value("pro", products[1], "fecrec"), "20240301");
    EXPECT_EQ(rows({"select valn from relelecar where tipele=? and proide=?", purchase_contract, line.ide}),
              std::to_string(products[1]));
}

TEST_P(LineProductTest, UsedGoodsAreSoldOnAnAccountOfTheirOwn)
{
    set_parameter("cta_ctavenpos", "3");
    set_parameter("cta_ctavendig", "9");
    int account = add_concept(17, "70000000");
    int used = add_concept(17, "70900000");
    DocumentLine& line = open_line(sales_offer, {}, {{"nueusa", 1}});
    EXPECT_EQ(*line.used_goods_account(account), used);
    line.nueusa = 0;
    EXPECT_EQ(*line.used_goods_account(account), account);
}

TEST_P(LineProductTest, AProductComesWholeOrNotAtAllWhateverCallFails)
{
    int vat = add_concept(23, "21", {{"iva", 0.21}});
    int centre = add_concept(21, "C01");
    int account = add_concept(19, "C01.700", {{"cenide", centre}});
    int warehouse = add_concept(2, "A1");
    constexpr int composite = 5;
    int product = add_concept(
        3, "P", {{"pvp", 10.0}, {"ivaide", vat}, {"ingide", account}, {"tipmov", 1}, {"cla", composite}});
    add_row("procom", {{"pro1", product}, {"pro2", add_concept(3, "Q")}, {"can", 1.0}});
    add_row("relelecar", {{"tipele", 3}, {"proide", product}, {"valn", 7}});
    int delivery = add_document(sales_delivery, {{"entide", add_concept(4, "C")}, {"almide", warehouse}});
    int line = add_line(delivery, {{"cenide", centre}, {"almide", warehouse}, {"res", "before"}});
    company.close();
    FailingDriver::insert(connection_text);
    const Statement stored{"select l.res,l.caaide,l.tot,d.totdoc,(select count(*) from mov),"
                           "(select count(*) from dvapro),(select count(*) from relelecar)"
                           " from dvapro l,dva d where l.ide=?",
                           line};
    for (int call = 1; call < 1000; ++call) {
        ASSERT_TRUE(company.open_company_database(connection_text)) << error(); // with nothing remembered
        Document opened{company};
        ASSERT_TRUE(opened.load_document(delivery)) << error();
        core::last_error() = {};
        FailingDriver::fail_at(call);
        const Status status = opened.lines[0]->replace_product(product, 2);
        bool has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        EXPECT_EQ(!status, has_failed) << "call " << call << error();
        if (!has_failed)
            break;
        EXPECT_EQ(opened.lines[0]->res, "before") << "call " << call;
        EXPECT_EQ(rows(stored), "before 0 0 0 0 1 1") << "call " << call << error();
    }
    EXPECT_EQ(rows(stored), core::text_printf("P %d 20 24.2 2 2 2", account));
    EXPECT_EQ(value("dvapro", line, "almide"), std::to_string(warehouse));
}

TEST_P(LineProductTest, TheMinimumPriceOfTheFamilyHoldsWithoutATariffAndInEveryCurrency)
{
    int family = add_row("auxprolin", {{"cod", "F"}, {"premin", 20.0}});
    for (auto [usual, expected] : {std::pair{18.0, 20.0}, {25.0, 25.0}}) {
        int product = add_concept(3, std::to_string(usual), {{"pvp", usual}, {"linide", family}});
        DocumentLine& line = open_line(sales_offer, {}, {});
        ASSERT_TRUE(line.replace_product(product, 1)) << error();
        EXPECT_EQ(line.pre, expected);
    }
    set_parameter("divisas_docv", "1");
    for (auto [tariff, expected] : {std::pair{"15", "15 30"}, {"8", "10 20"}}) {
        int product = add_concept(3, tariff, {{"linide", family}});
        add_row("tarcli", {{"pro", product}, {"formul", tariff}, {"divcod", "USD"}});
        DocumentLine& line = open_line(sales_offer, {{"divcod", "USD"}, {"divcam", 2.0}}, {});
        ASSERT_TRUE(line.replace_product(product, 1)) << error();
        EXPECT_EQ(stored_lines("tardiv,pre"), expected);
    }
}

TEST_P(LineProductTest, LongDescriptionsAreCutAndLongDiscountsRefused)
{
    DocumentLine& line = open_line(sales_offer, {}, {});
    ASSERT_TRUE(line.set_column("res", std::string(200, 'x'))) << error();
    EXPECT_EQ(stored_lines("res"), std::string(128, 'x'));
    EXPECT_FALSE(
        document.set_line_price(line, {.price = 1, .quantity = 1, .discount = "1 2 3 4 5 6 7 8 9 10 11 12"}));
    EXPECT_EQ(stored_lines("tot"), "0");
    EXPECT_TRUE(document.set_header_field("", 1)) << error();
}

TEST_P(LineProductTest, ATariffMayGiveAProductAway)
{
    const int product = add_concept(3, "P", {{"pvp", 100.0}});
    add_row("tarcli", {{"pro", product}}, 1);
    const char *free = "1 0", *usual = "0 300";
    for (auto [formula, discount, line] : {std::tuple{"PVP", "100", free},
                                           {"0", "", free},
                                           {"PVP*0", "", free},
                                           {"LIN*2", "", usual},
                                           {"PRVPUC", "", usual},
                                           {"PUC+10%", "", usual}})
    {
        ASSERT_TRUE(company.table("tarcli").write_columns(1, {{"formul", formula}, {"dto", discount}}));
        DocumentLine& sold = open_line(sales_offer, {{"entide", add_concept(4, formula)}}, {});
        ASSERT_TRUE(sold.replace_product(product, 3)) << error();
        EXPECT_EQ(stored_lines("taride,tot"), line) << formula;
    }
}

} // namespace
} // namespace business
