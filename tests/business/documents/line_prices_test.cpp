#include "dictionary/several_users.hpp"
#include "document_line_test.hpp"

#include <cmath>
#include <limits>

namespace business {
namespace {

using namespace document_type;

class LinePricesTest : public DocumentLineTest {};
INSTANTIATE_TEST_SUITE_P(SQLite, LinePricesTest, testing::Values(EngineType::sqlite));

class LaterCertificationsTest : public DocumentLineTest {};
INSTANTIATE_TEST_SUITE_P(Engines, LaterCertificationsTest, all_engines);

TEST_P(LinePricesTest, AmountsFollowFromPriceQuantityAndDiscounts)
{
    constexpr int changes_total = 1, changes_price = 2;
    int customer = add_concept(4, "C");
    DocumentLine& line = open_line(sales_offer, {{"entide", customer}}, {});
    struct {
        double price, quantity;
        std::string discounts;
        int discount_mode;
        std::string stored; // tar, pre, can, tot
    } cases[] = {
        {10, 3, "10", changes_total, "10 9 3 27"},       {10, 3, "10", changes_price, "10 9 3 27"},
        {3.33, 3, "10", changes_total, "3.33 3 3 8.99"}, {3.33, 3, "10", changes_price, "3.33 3 3 9"},
        {10, 0, "10 5", changes_total, "10 8.55 0 0"},   {1.236, 2, "", changes_total, "1.236 1.24 2 2.47"},
        {10, -3, "10", changes_total, "10 9 -3 -27"},
    };
    for (auto& [price, quantity, discounts, mode, stored] : cases) {
        ASSERT_TRUE(company.table("cli").write_column(customer, "moddtopre", mode));
        ASSERT_TRUE(
            document.set_line_price(line, {.price = price, .quantity = quantity, .discount = discounts}))
            << error();
        EXPECT_EQ(stored_lines("tar,pre,can,tot"), stored) << discounts << " in mode " << mode;
    }
}

TEST_P(LinePricesTest, ATariffHoldsUntilSomebodySetsAnotherPrice)
{
    DocumentLine& line = open_line(sales_offer, {}, {{"can", 2.0}});
    ASSERT_TRUE(document.set_line_price(line, {.price = 10, .quantity = 2, .tariff = 7})) << error();
    ASSERT_TRUE(line.reprice(10, 5)) << error();
    EXPECT_EQ(stored_lines("taride,tot"), "7 50");
    ASSERT_TRUE(line.reprice(11, 5)) << error();
    EXPECT_EQ(stored_lines("taride,tot"), "0 55");

    document.keeps_more_price_decimals = true;
    ASSERT_TRUE(document.set_line_price(line, {.price = 50, .quantity = 23, .discount = "15", .tariff = 7}) &&
                line.reprice(50, 25.625))
        << error();
    EXPECT_EQ(stored_lines("taride"), "7") << "whose net price is rounded otherwise";
}

TEST_P(LinePricesTest, ACreditIsNotTheLastSale)
{
    create_tables({"dvf", "dvfpro", "dvfrec", "dvfprodes"});
    const int customer = add_concept(4, "C"), product = add_concept(3, "P");
    for (auto [price, quantity] : {std::pair{10, 5}, {7, -2}})
        ASSERT_TRUE(
            open_line(sales_invoice, {{"entide", customer}}, {{"proide", product}}).reprice(price, quantity))
            << error();
    EXPECT_EQ(rows("select puc from procli"), "10");
}

TEST_P(LinePricesTest, PricesHoldInTheCurrencyOfTheDocumentToo)
{
    DocumentLine& line = open_line(sales_offer, {{"divcod", "USD"}, {"divcam", 2.0}}, {{"can", 3.0}});
    ASSERT_TRUE(document.set_line_price(line, {.price = 10, .quantity = 3, .in_document_currency = true}))
        << error();
    EXPECT_EQ(stored_lines("tar,tot,tardiv,totdiv"), "20 60 10 30");
    ASSERT_TRUE(line.set_price(8)) << error();
    EXPECT_EQ(stored_lines("tar,tot,tardiv,totdiv"), "8 24 4 12");
    ASSERT_TRUE(line.reprice(6, 1)) << error();
    EXPECT_EQ(rows("select tot,totdiv from dvo"), "6 3");
    struct {
        const char* discounts_price; // of whoever is no customer: it is rounded in euros alone
        double price, quantity;
        std::string discount, totals;
    } cases[] = {
        {"0", 10, 3, "5$", "50 25"},
        {"0", 10, 0, "5$", "0 0"},
        {"1", 0.13, 1000, "10", "234 117"},
    };
    for (auto& [discounts_price, price, quantity, discount, totals] : cases) {
        set_parameter("fac_comdtopre", discounts_price);
        ASSERT_TRUE(document.set_line_price(
            line, {.price = price, .quantity = quantity, .discount = discount, .in_document_currency = true}))
            << error();
        EXPECT_EQ(rows("select tot,totdiv from dvo"), totals) << discount << " in mode " << discounts_price;
    }
}

TEST_P(LinePricesTest, DeliveriesNeedAWarehouseForWhatIsInStock)
{
    int product = add_concept(3, "P", {{"tipinv", 1}});
    DocumentLine& line = open_line(sales_delivery, {}, {{"proide", product}, {"can", 1.0}, {"tar", 4.0}});
    EXPECT_FALSE(line.reprice(5, 2));
    EXPECT_EQ(error(), "No se ha indicado almacén en la línea");
    EXPECT_EQ(stored_lines("can,tar"), "1 4");
    EXPECT_EQ(line.tar, 4) << "the line stays as it is stored";
    ASSERT_TRUE(document.set_header_field("tipsininv", 1)) << error();
    EXPECT_TRUE(line.reprice(5, 2)) << error();
}

TEST_P(LinePricesTest, CertificationsCountFromTheBeginningOfTheWork)
{
    DocumentLine& line = open_line(work_certification, {}, {{"impproant", 100.0}, {"canoriant", 4.0}});
    ASSERT_TRUE(line.set_imppropar(30, true)) << error();
    EXPECT_EQ(stored_lines("imppropar,impproori"), "30 130");
    ASSERT_TRUE(line.set_impproori(150, true)) << error();
    EXPECT_EQ(stored_lines("imppropar,impproori"), "50 150");
    EXPECT_EQ(line.previous_quantity(), 4);
    ASSERT_TRUE(line.set_imporiori(80)) << error();

    int next = add_line(document.header.ide, {{"canorilin", line.ide}});
    ASSERT_TRUE(document.load_document(document.header.ide)) << error();
    DocumentLine& later = *document.lines[document.line_index_by_id(next)];
    EXPECT_EQ(later.previous_amount(), 80);
    ASSERT_TRUE(later.set_impproori(160, true)) << error();
    EXPECT_EQ(stored_lines("imppropar,impproori"), "50 150|10 160");
    ASSERT_TRUE(document.lines[0]->set_imporiori(90)) << error();
    EXPECT_EQ(later.previous_amount(), 90) << "what the month before comes to now";

    create_referrers_of("cerpro");
    int third = add_line(document.header.ide, {{"canorilin", next}});
    ASSERT_TRUE(document.load_document(document.header.ide)) << error();
    ASSERT_EQ(document.check_line_delete(1, Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_EQ(value("cerpro", third, "canorilin"), std::to_string(document.lines[0]->ide));
}

TEST_P(LaterCertificationsTest, CountTheRightProductionAndChargeTheSame)
{
    create_referrers_of("cerpro");
    const int expenses = add_concept(22, "GG");
    int documents[4], line = 0;
    for (int month = 0; month < 4; ++month) {
        documents[month] = add_document(work_certification, {{"docoritip", 1}}, std::to_string(month));
        add_surcharge(documents[month], {{"recide", expenses}, {"valpor", 0.1}});
        line = add_line(documents[month], {{"canorilin", line}, {"tot", 5.0}});
        ASSERT_TRUE(document.load_document(documents[month]) &&
                    (month == 3 ? document.lines[0]->set_impproori(100, false) // typed
                                : document.lines[0]->set_imppropar(10 * (month + 1), true)))
            << error();
    }
    ASSERT_EQ(company.execute_sql({"update cer set totbas=7 where ide<>?", documents[0]}), 0);
    const char* totals = "select totpropar,totproori,totprcori,totbas from cer order by ide";
    EXPECT_EQ(rows(totals), "10 10 11 5.5|20 30 33 7|30 60 66 7|0 100 110 7");
    Document later{company}; // stays open
    ASSERT_TRUE(later.load_document(documents[2]) && document.load_document(documents[0]) &&
                document.lines[0]->set_imppropar(15, true))
        << error();
    EXPECT_EQ(rows(totals), "15 15 16.5 5.5|20 35 38.5 7|30 65 71.5 7|0 100 110 7");
    ASSERT_TRUE(later.compute_document_totals() && document.load_document(documents[1])) << error();
    ASSERT_EQ(document.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
    ASSERT_TRUE(later.lines[0]->set_imppropar(30, true)) << error();
    EXPECT_EQ(rows(totals), "15 15 16.5 5.5|0 0 0 0|30 45 49.5 5.5|0 100 110 7");
    for (auto [month, produced] : {std::pair{2, 0}, {0, 0}, {0, 12}})
        ASSERT_TRUE(document.load_document(documents[month]) &&
                    document.lines[0]->set_imppropar(produced, true))
            << error();
    EXPECT_EQ(rows(totals), "12 12 13.2 5.5|0 0 0 0|0 12 13.2 5.5|0 100 110 7") << "after none at all";
}

TEST_P(LaterCertificationsTest, AreRightAfterTwoPeopleHaveCorrectedEarlierOnes)
{
    int documents[3], line = 0;
    for (int month = 0; month < 3; ++month) {
        documents[month] = add_document(work_certification, {{"docoritip", 1}}, std::to_string(month));
        line = add_line(documents[month], {{"canorilin", line}});
    }
    ASSERT_TRUE(document.load_document(documents[2]) && document.lines[0]->set_imppropar(5, true)) << error();
    constexpr int times = 20;
    dictionary::at_once(connection_text, 2, times, [&](CompanyDatabase& own, int user, int time) {
        Document certification{own};
        EXPECT_TRUE(certification.load_document(documents[user]) &&
                    certification.lines[0]->set_quantity(10 * (user + 1) + time) &&
                    certification.lines[0]->set_imppropar(10 * (user + 1) + time, true))
            << error();
    });
    const int january = 10 + times - 1, february = 20 + times - 1;
    EXPECT_EQ(rows("select canoriori from cerpro order by ide"),
              core::text_printf("%d|%d|%d", january, january + february, january + february));
    EXPECT_EQ(rows("select totproori from cer order by ide"),
              core::text_printf("%d|%d|%d", january, january + february, january + february + 5));
}

TEST_P(LaterCertificationsTest, AreRightWhileSomebodyDeletesAnEarlierOne)
{
    create_referrers_of("cerpro");
    constexpr int works = 20;
    int documents[works][3];
    for (int work = 0; work < works; ++work)
        for (int month = 0, line = 0; month < 3; ++month) {
            documents[work][month] =
                add_document(work_certification, {{"docoritip", 1}}, core::text_printf("%d/%d", work, month));
            line = add_line(documents[work][month],
                            {{"canorilin", line}, {"can", 10}, {"canoriori", 10 * (month + 1)}});
        }
    dictionary::at_once(connection_text, 2, works, [&](dictionary::CompanyDatabase& own, int user, int work) {
        Document certification{own};
        EXPECT_TRUE(
            certification.load_document(documents[work][2 - user]) &&
            (user == 0 ? certification.lines[0]->set_quantity(15)
                       : core::status_after(certification.check_line_delete(0, Document::PassedOn::refuse))))
            << error();
    });
    EXPECT_EQ(rows("select distinct can,canoriori from cerpro order by can"), "10 10|15 25");
}

TEST_P(LinePricesTest, NoAmountIsLostBetweenCurrencies)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"decimp", 1}});
    DocumentLine& line = open_line(sales_offer, {{"divcod", "USD"}, {"divcam", 2.0}},
                                   {{"can", 1.0}, {"tar", 10.0}, {"tot", 10.0}});
    ASSERT_TRUE(document.compute_document_totals()) << error();
    EXPECT_EQ(rows("select totdiv from dvo"), "5") << "a line without a price in the currency";
    struct {
        double rate;
        bool in_document_currency;
        std::string stored; // tar, tardiv, totdiv
    } cases[] = {{2, false, "10 5 5"}, {8, false, "10 1.25 1.3"}, {0, true, "10 10 10"}};
    for (auto& [rate, in_document_currency, stored] : cases) {
        ASSERT_TRUE(document.set_header_field("divcam", rate)) << error();
        ASSERT_TRUE(document.set_line_price(
            line, {.price = 10, .quantity = 1, .in_document_currency = in_document_currency}))
            << error();
        EXPECT_EQ(stored_lines("tar,tardiv,totdiv"), stored) << "at " << rate;
    }
    ASSERT_TRUE(document.set_header_field("divcam", 4.0)) << error();
    ASSERT_TRUE(line.replace_product(add_concept(3, "P", {{"pvp", 10.0}}), 1)) << error();
    EXPECT_EQ(stored_lines("tar,tardiv"), "10 2.5") << "a product of the same price at a new rate";
    DocumentLine& certified = open_line(work_certification, {{"divcod", "USD"}}, {});
    ASSERT_TRUE(certified.set_imppropardiv(30)) << error();
    EXPECT_EQ(stored_lines("imppropar"), "30");
}

TEST_P(LinePricesTest, TheGrossAmountOfARentalCountsItsDays)
{
    for (std::string_view table : {"dvf", "dvfpro", "dvfrec"})
        create_table(table, database::WithIndexes::no);
    open_line(sales_invoice, {{"tipalq", 1}}, {{"dias", 5.0}, {"tar", 10.0}, {"can", 2.0}});
    ASSERT_TRUE(document.compute_document_totals()) << error();
    EXPECT_EQ(rows("select impbru,impnet from dvf"), "100 100");
}

TEST_P(LinePricesTest, AColumnWithoutANameIsNotWritten)
{
    EXPECT_TRUE(open_line(sales_offer, {}, {}).set_column("", 1)) << error();
    ASSERT_TRUE(document.add_surcharge()) << error();
    EXPECT_TRUE(document.surcharges[0]->set_column("", 1)) << error();
}

TEST_P(LinePricesTest, OnlyNumbersArePrices)
{
    const double no_number = std::nan(""), endless = std::numeric_limits<double>::infinity();
    DocumentLine& line = open_line(sales_offer, {}, {{"can", 2.0}});
    ASSERT_TRUE(document.add_surcharge()) << error();
    for (double value : {no_number, endless}) {
        EXPECT_FALSE(line.reprice(value, 2));
        EXPECT_FALSE(line.reprice(5, value));
        EXPECT_FALSE(document.surcharges[0]->set_percentage(value));
        EXPECT_FALSE(document.surcharges[0]->set_amount(value));
    }
    EXPECT_TRUE(line.reprice(5, 2)) << error();
    EXPECT_EQ(rows("select tot from dvo"), "10");
}

} // namespace
} // namespace business
