#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"
#include "business/prices/tariff_search.hpp"

namespace business {
namespace {

class LineTariffTest : public BusinessTest {
protected:
    LineTariffTest()
        : BusinessTest(with_price_tables())
    {
        question.document_type = 9;
        question.side = PriceSide::sales;
        question.entity = customer;
        question.product = product;
        question.date = 20240115;
        question.quantity = 1;
    }

    // "11.5 by 3, 10 5": the price before discounts with its tariff and them
    std::string price()
    {
        const Read<LinePriceResult> result = determine_line_price(company, question);
        if (!result)
            return error();
        std::string text = core::text_printf("%g by %d", result->gross, result->tariff);
        if (!result->applied_discount.empty())
            text += ", " + result->applied_discount;
        return text + (result->is_priced ? "" : ", not priced");
    }

    int family = add_row("auxprolin", {{"cod", "CEM"}});
    int product =
        add_concept(3, "P", {{"prepma", 8}, {"puc", 7}, {"pco", 9}, {"pvp", 10}, {"linide", family}});
    int customer_family = add_row("auxtarcli", {{"cod", "VIP1"}});
    int customer = add_concept(4, "C", {{"taride", customer_family}});
    int supplier = add_concept(5, "S");
    PriceQuestion question;
};

INSTANTIATE_TEST_SUITE_P(Engines, LineTariffTest, database::all_and_pretended_engines);

TEST_P(LineTariffTest, FormulasStartFromThePricesOfTheProduct)
{
    add_row("proprv", {{"proide", product}, {"prvide", customer}, {"puc", 6}});
    add_row("tarprv", {{"pro", product}, {"formul", "20"}});
    add_row("tarprv", {{"pro", product}, {"ent", supplier}, {"formul", "30"}});
    add_row("tarprv", {{"pro", product}, {"dto", "5"}, {"tipdto", 1}}); // has no price of its own
    struct {
        std::string_view formula, discounts;
        double gross, net;
        std::optional<double> line_price = {};
    } cases[] = {
        {"", "", 10, 10},
        {"", "10 5", 10, 8.55},
        {"PVP+10%", "", 11, 11},
        {"pvp 10%", "", 9, 9},
        {"P.V.P.+10%", "", 11, 11},
        {"PVP 2", "", 8, 8},
        {"PMC+5", "10", 13, 11.7},
        {"PCO*1.33(R1", "", 12, 12},
        {"PCO*1,333(r2", "", 12, 12},
        {"PCO*1.333(r2", "", 12, 12},
        {"PVP/1.000", "", 0.01, 0.01},
        {"PVP+1.000", "", 1010, 1010},
        {"PVP-12.500%", "", 8.75, 8.75},
        {"PUC/0", "", 7, 7},
        {"12,5", "", 12.5, 12.5},
        {"10 5%", "", 8.55, 8.55},
        {"PRVPUC", "", 6, 6},
        {"TARIFA", "", 20, 20},
        {"TARIFA_MAX*2", "", 60, 60},
        {"TARIFA_MED", "", 25, 25},
        {"TARIFA_max", "", 20, 20},
        {"LIN*2", "", 0, 0},
        {"lin+10%", "", 55, 55, 50},
        {"PVP*2", "", 100, 100, 50},
        {"10 5%", "", 42.75, 42.75, 50},
        {"PVP+2", "", 12, 12, 50},
    };
    TariffFormulas formulas{company, question, dictionary::Trade::sales};
    for (auto& [formula, discounts, gross, net, line_price] : cases) {
        TariffPrice price;
        ASSERT_TRUE(formulas.evaluate(formula, discounts, price, line_price)) << error();
        EXPECT_DOUBLE_EQ(price.gross, gross) << formula;
        EXPECT_DOUBLE_EQ(price.net, net) << formula;
    }
}

TEST_P(LineTariffTest, TakesTheCheapestTariffOfTheHighestPriority)
{
    add_ids(company, {9});
    add_row("tarcli", {{"pro", product}, {"formul", "1"}, {"tarpri", -1}}, 1);
    add_row("tarcli", {{"pro", product}, {"formul", "12"}}, 2);
    add_row("tarcli", {{"fampro", family}, {"formul", "11,5"}, {"dto", "10"}}, 3);
    add_row("tarcli", {{"pro", product}, {"ent", customer}, {"formul", "11,5"}, {"dto", "10"}}, 4);
    EXPECT_EQ(price(), "11.5 by 3, 10");
    add_row("tarcli", {{"dto", "5"}, {"tipdto", 1}}, 5);
    add_row("tarcli", {{"dto", "3 3"}, {"tipdto", 1}}, 6);
    EXPECT_EQ(price(), "11.5 by 3, 10 3 3");

    // Not meant for this line
    add_row("tarcli", {{"ent", supplier}, {"formul", "2"}});
    add_row("tarcli", {{"pro", customer}, {"formul", "2"}});
    add_row("tarcli", {{"obr", 9}, {"formul", "2"}});
    add_row("tarcli", {{"fecfin", 20240114}, {"formul", "2"}});
    add_row("tarcli", {{"fecini", 20240116}, {"formul", "2"}});
    add_row("tarcli", {{"taresp", 1}, {"formul", "2"}});
    add_row("tarcli", {{"famentmas", "XX*"}, {"formul", "2"}});
    add_row("tarcli", {{"fampromas", "cal*"}, {"formul", "2"}});
    EXPECT_EQ(price(), "11.5 by 3, 10 3 3");
    add_row("tarcli", {{"famentmas", "vip*"}, {"fampromas", "cem"}, {"formul", "2"}}, 20);
    EXPECT_EQ(price(), "2 by 20, 3 3");
}

TEST_P(LineTariffTest, QuantitiesAndMinimumPrices)
{
    EXPECT_EQ(price(), "0 by 0, not priced");
    add_row("tarcli", {{"pro", product}, {"formul", "18"}, {"dto", "1"}, {"can", 10}}, 1);
    for (auto [quantity, expected] : {std::pair{9.9, "0 by 0, not priced"}, {9.999995, "18 by 1, 1"}}) {
        question.quantity = quantity;
        EXPECT_EQ(price(), expected);
    }
    EXPECT_TRUE(company.table("auxprolin").write_column(family, "premin", 20));
    EXPECT_EQ(price(), "20 by 1");
    add_row("tarcli", {{"dto", "50 1 1 1 1 1 1 1 1 1 1 1"}, {"tipdto", 1}});
    EXPECT_TRUE(company.table("auxprolin").write_column(family, "premin", 17));
    EXPECT_EQ(price(), "18 by 1, 1 50 1 1 1 1 1 1 1 1 1 1 1") << "a chain is never cut short";
}

TEST_P(LineTariffTest, TheDocumentSaysWhichPriceIsTheUsualOne)
{
    add_row("taralq", {{"pro", product}, {"dto", "10"}}, 1);
    question.side = PriceSide::rentals;
    for (auto [type, expected] : {std::pair{11, "10 by 1, 10"}, {15, "9 by 1, 10"}}) {
        question.document_type = type;
        EXPECT_EQ(price(), expected);
    }
}

TEST_P(LineTariffTest, CustomersMayHaveAFamilyForEachOfProducts)
{
    set_parameter("ges_tarfammul", "1");
    add_row("tarcli", {{"fament", customer_family}, {"formul", "9"}}, 1);
    add_row("tarcli", {{"fament", 77}, {"fampro", family}, {"formul", "10"}}, 2);
    add_row("entfam", {{"conide", customer}, {"fampro", family}, {"fament", 77}, {"porinc", 0.5}});
    EXPECT_EQ(price(), "15 by 2");
    add_row("entfam", {{"conide", customer}, {"fampro", family}}); // the last one counts
    EXPECT_EQ(price(), "9 by 1");
}

TEST_P(LineTariffTest, CurrenciesAndIncreases)
{
    set_parameter("divisa_divbas", "EUR");
    set_parameter("ges_tarinc", "2");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.8}});
    add_row("tarcli", {{"pro", product}, {"formul", "10"}, {"divcod", "USD"}}, 1);
    EXPECT_EQ(price(), "8 by 1");
    EXPECT_TRUE(company.table("cli").write_columns(customer, {{"tipincpre", 1}, {"diaincpre", 60}}));
    EXPECT_EQ(price(), "8.32 by 1");
    question.currency = "USD";
    EXPECT_EQ(price(), "10.4 by 1");
    question.currency = "";
    EXPECT_EQ(price(), "0 by 0, not priced");
}

TEST_P(LineTariffTest, APriceInAnotherCurrencyStartsFromConvertedOnes)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "JPY"}, {"cam", 0.01}});
    add_row("proprv", {{"proide", product}, {"prvide", customer}, {"puc", 6}});
    add_row("tarprv", {{"pro", product}, {"formul", "5"}});
    const int tariff = add_row("tarcli", {{"pro", product}, {"divcod", "JPY"}});
    struct {
        const char *formula, *in_yen, *in_euros;
    } const cases[] = {{"PVP-10%", "900", "9"}, {"10 5%", "855", "8.55"}, {"PRVPUC*2", "1200", "12"},
                       {"TARIFA", "500", "5"},  {"", "1000", "10"},       {"700", "700", "7"}};
    for (auto& [formula, in_yen, in_euros] : cases) {
        ASSERT_TRUE(company.table("tarcli").write_column(tariff, "formul", formula));
        question.currency = "JPY";
        question.exchange_rate = 0.01;
        EXPECT_EQ(price(), core::text_printf("%s by %d", in_yen, tariff)) << formula;
        question.currency.reset();
        question.exchange_rate = 1;
        EXPECT_EQ(price(), core::text_printf("%s by %d", in_euros, tariff)) << formula;
    }
}

TEST_P(LineTariffTest, TheNameOfTheOwnCurrencySaysNoMoreThanNone)
{
    set_parameter("divisa_divbas", "EUR");
    const int tariff = add_row("tarcli", {{"pro", product}, {"formul", "9"}});
    const int agreement = add_concept(700, "A", {{"entide", add_concept(4, "D")}});
    add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 8}});
    for (const char* asked : {"", "EUR"})
        for (const char* named : {"", "EUR"}) {
            question.currency = asked;
            ASSERT_TRUE(company.table("tarcli").write_column(tariff, "divcod", named) &&
                        company.table("amc").write_column(agreement, "divcod", named));
            question.entity = customer;
            EXPECT_EQ(price(), core::text_printf("9 by %d", tariff)) << asked << "/" << named;
            question.entity = company.query_int("select entide from amc");
            EXPECT_EQ(price(), "8 by -1") << asked << "/" << named;
        }
}

TEST_P(LineTariffTest, AWorkMayKeepTheTariffsOfItsDate)
{
    question.work = 42;
    ASSERT_EQ(company.execute_sql("insert into obr (ide,tarventip,tarvenfec) values (42,1,20200101)"), 0);
    add_row("tarcli", {{"pro", product}, {"formul", "5"}, {"fecfin", 20201231}}, 1);
    add_row("tarcli", {{"pro", product}, {"formul", "4"}, {"fecini", 20210101}}, 2);
    EXPECT_EQ(price(), "5 by 1");
    question.side = PriceSide::rentals;
    add_row("taralq", {{"pro", product}, {"formul", "3"}, {"fecfin", 20201231}}, 7);
    EXPECT_EQ(price(), "3 by 7");
}

TEST_P(LineTariffTest, AgreementsHaveTariffsOfTheirOwn)
{
    add_ids(company, {7, 8});
    add_row("tarcli", {{"pro", product}, {"formul", "1"}}, 1);
    add_row("tarcli", {{"amcide", 7}, {"formul", "2"}, {"ent", supplier}}, 2);
    add_row("tarprv", {{"ampide", 7}, {"formul", "3"}}, 3);
    add_row("tarprv", {{"ampide", 8}, {"formul", "4"}}, 4);
    add_row("tarcli", {{"amcide", 7}, {"formul", "0.5"}, {"fecfin", 20231231}, {"tarpri", 1}}, 5);
    add_row("tarprv", {{"ampide", 7}, {"formul", "0.5"}, {"fecfin", 20231231}, {"tarpri", 1}}, 6);
    question.agreement = 7;
    for (auto [type, expected] : {std::pair{700, "2 by 2"}, {701, "3 by 3"}}) {
        question.document_type = type;
        EXPECT_EQ(price(), expected);
    }
}

TEST_P(LineTariffTest, AgreementsComeFirst)
{
    add_row("tarcli", {{"pro", product}, {"formul", "1"}});
    int agreement = add_concept(700, "A", {{"entide", customer}});
    add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 6}});
    add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 5}});
    add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 4}, {"fecfin", 20240114}});
    EXPECT_EQ(price(), "5 by -1");

    question.side = PriceSide::purchases;
    question.entity = supplier;
    question.document_type = 13;
    EXPECT_EQ(price(), "0 by 0, not priced");
    int shared = add_concept(701, "B", {{"apride", 77}});
    add_row("amppro", {{"ampide", shared}, {"proide", product}, {"tar", 3}});
    add_row("conextmul", {{"conide", supplier}, {"cod", "TIPTAR"}, {"tabide", 77}});
    EXPECT_EQ(price(), "3 by -1");
}

TEST_P(LineTariffTest, AnAgreementThatIsOverOrWithdrawnGivesNoPrice)
{
    const int agreement = add_concept(700, "A", {{"entide", customer}});
    const int line = add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 5}});
    constexpr int before = 20240114, today = 20240115, later = 20240116;
    struct {
        int begins, ends, line_ends, withdrawn;
        bool holds;
    } const cases[] = {{0, 0, 0, 0, true},          {before, today, 0, 0, true}, {0, before, 0, 0, false},
                       {later, 0, 0, 0, false},     {0, before, today, 0, true}, {0, 0, before, 0, false},
                       {0, 0, today, today, false}, {0, 0, 0, later, true}};
    for (auto& [begins, ends, line_ends, withdrawn, holds] : cases) {
        ASSERT_TRUE(company.table("amc").write_columns(agreement, {{"fecini", begins}, {"fecfin", ends}}) &&
                    company.table("amcpro").write_column(line, "fecfin", line_ends) &&
                    company.table("con").write_column(agreement, "fecbaj", withdrawn));
        EXPECT_EQ(price(), holds ? "5 by -1" : "0 by 0, not priced")
            << begins << " " << ends << " " << line_ends << " " << withdrawn;
    }
}

TEST_P(LineTariffTest, RentalsAreFoundByHowTheyAreInvoiced)
{
    add_row("taralq", {{"formul", "3"}, {"tipfac", 0}, {"canlea", 6}}, 1);
    add_row("taralq", {{"formul", "4"}, {"tipfac", 0}, {"canlea", 12}, {"numcuo", 6}}, 2);
    add_row("taralq",
            {{"formul", "5"}, {"tipfac", 1}, {"numcuo", 12}, {"formul4", "PVP/12"}, {"res", "Anual"}}, 3);
    question.side = PriceSide::rentals;
    struct {
        int invoicing, term;
        const char* expected;
    } const cases[] = {
        {-1, -1, "3 by 1"}, {0, 12, "4 by 2"}, {1, 6, "0 by 0, not priced"}, {1, 12, "5 by 3"}};
    for (auto& [invoicing, term, expected] : cases) {
        question.rental_invoicing = invoicing;
        question.rental_term = term;
        EXPECT_EQ(price(), expected);
    }
    const Read<LinePriceResult> result = determine_line_price(company, question);
    ASSERT_TRUE(result) << error();
    EXPECT_EQ(result->terms.res + " " + result->terms.formul4, "Anual PVP/12");
}

TEST_P(LineTariffTest, SeveralProductsStartFromTheirOwnPrices)
{
    int other = add_concept(3, "Q", {{"pvp", 30}});
    for (int of : {product, other, add_concept(3, "R")})
        add_row("tarcli", {{"pro", of}, {"formul", "PVP*2"}});
    question.product = 0;
    question.products = {product, other};
    const Read<std::vector<Tariff>> tariffs = find_tariff(company, question);
    ASSERT_TRUE(tariffs) << error();
    ASSERT_EQ(tariffs->size(), 2u);
    EXPECT_EQ((*tariffs)[0].price.net, 20);
    EXPECT_EQ((*tariffs)[1].price.net, 60);
}

TEST_P(LineTariffTest, AnAgreedPriceIsConvertedAtItsFixedRate)
{
    set_parameter("divisa_divbas", "USD");
    ASSERT_EQ(company.execute_sql("create table kavdivfij (cod varchar(16), dfec int, cam double)"), 0);
    ASSERT_EQ(company.execute_sql("insert into kavdivfij values ('USD',20240101,1.25), ('USD',20250101,2)"),
              0);
    int agreement = add_concept(700, "A", {{"entide", customer}});
    int line =
        add_row("amcpro", {{"amcide", agreement}, {"proide", product}, {"tar", 10}, {"fecfin", 20241231}});
    question.currency = "EUR";
    const Read<LinePriceResult> result = determine_line_price(company, question);
    ASSERT_TRUE(result) << error();
    const AgreedPrice& agreed = result->agreed;
    EXPECT_EQ(core::text_printf("%g = %g / %g", result->gross, agreed.in_its_currency, agreed.rate),
              "8 = 10 / 1.25");
    EXPECT_EQ(std::pair(agreed.agreement, agreed.line), std::pair(agreement, line));
}

TEST_P(LineTariffTest, ReturnsHaveThePriceOfAsManyUnits)
{
    add_row("tarcli", {{"pro", product}, {"formul", "PVP-10%"}}, 1);
    add_row("tarcli", {{"pro", product}, {"formul", "8"}, {"can", 5}}, 2);
    for (auto [quantity, expected] : {std::pair{-4, "9 by 1"}, {-5, "8 by 2"}}) {
        question.quantity = quantity;
        EXPECT_EQ(price(), expected);
    }
}

TEST_P(LineTariffTest, GeneralDiscountsNeedNoOtherTariff)
{
    add_row("tarcli", {{"dto", "4"}, {"tipdto", 1}}, 1);
    EXPECT_EQ(price(), "10 by 1, 4");
    add_row("tarcli", {{"pro", product}, {"formul", "9"}, {"can", 10}}, 2);
    EXPECT_EQ(price(), "10 by 1, 4");
    add_row("tarcli", {{"dto", "10"}, {"tipdto", 1}}, 3);
    EXPECT_EQ(price(), "10 by 3, 10") << "the best one, as beside a price";
    question.quantity = 10;
    EXPECT_EQ(price(), "9 by 2, 10");
}

TEST_P(LineTariffTest, MinimumPricesAreForSales)
{
    ASSERT_TRUE(company.table("auxprolin").write_column(family, "premin", 20));
    add_row("tarprv", {{"pro", product}, {"formul", "12"}}, 1);
    question.document_type = 13;
    question.side = PriceSide::purchases;
    question.entity = supplier;
    EXPECT_EQ(price(), "12 by 1");
}

} // namespace
} // namespace business
