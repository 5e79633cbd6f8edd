#include "business/business_test.hpp"
#include "business/documents/document.hpp"

namespace business {
namespace {

using namespace document_type;

struct DocumentHeaderTest : BusinessTest {
    DocumentHeaderTest()
        : BusinessTest({"dvf", "dvfpro", "dvfrec", "cli", "procli", "proidi", "divmon"})
    {
        EXPECT_EQ(company.execute_sql({"insert into cli (ide,idiide) values (?,?)", customer, language}), 0);
    }

    static constexpr int customer = 50;
    static constexpr int language = 6;
    Document document{company};
};

INSTANTIATE_TEST_SUITE_P(Engines, DocumentHeaderTest, all_engines);

TEST_P(DocumentHeaderTest, ForeignCustomersNeedTheKindOfOperation)
{
    auto needs = [&](std::string_view country, std::string_view tax_id) {
        document.update_sii_flag(country, tax_id);
        return document.needs_vat_operation();
    };
    EXPECT_FALSE(needs("FR", "X1")) << "the company does not register";
    set_parameter("sii_est_obl_pre", "1");
    EXPECT_TRUE(needs("FR", "X1"));
    EXPECT_TRUE(needs("", ""));
    EXPECT_TRUE(needs(" es ", "n123"));
    EXPECT_FALSE(needs("ES", "B123"));
    EXPECT_FALSE(needs("ES", ""));
    set_parameter("pais_cod", "pt");
    EXPECT_FALSE(needs("FR", "X1"));
}

TEST_P(DocumentHeaderTest, CurrencyNeedsItsParameter)
{
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"res", "Dollar"}, {"decpre", 3}, {"decimp", 1}});
    set_parameter("divisa_divbas", "EUR");
    ASSERT_TRUE(document.load_document(add_document(sales_invoice))) << error();
    EXPECT_FALSE(document.set_currency(3, "USD"));
    EXPECT_FALSE(document.is_foreign());
    EXPECT_EQ(document.to_document_currency(100), 100);
    set_parameter("divisas_docv", "1");
    ASSERT_TRUE(document.set_currency(3, "USD")) << error();
    EXPECT_EQ(document.to_document_currency(100), 33.3);
    Document::Currency currency = document.load_currency();
    EXPECT_EQ(
        core::text_printf("%s %s %d", currency.abbreviation, currency.description, currency.price_decimals),
        "USD Dollar 3");
}

TEST_P(DocumentHeaderTest, ProductsAreCalledAsTheCustomerCallsThem)
{
    constexpr int product = 9;
    for (int id : {product, int{customer}})
        EXPECT_EQ(company.execute_sql({"insert into con (ide,emp,tip,cod) values (?,0,4,?)", id, id}), 0);
    add_row("procli", {{"proide", product}, {"cliide", customer}, {"cod", "ref"}, {"res", "his tube"}});
    add_row("proidi", {{"proide", product}, {"idiide", language}, {"res", "tuyau"}, {"unimed", "pc"}});
    ASSERT_TRUE(document.load_document(add_document(sales_invoice, {{"entide", customer}}))) << error();
    auto texts = [&] {
        const Read<Document::ProductTexts> known = document.entity_product_texts(product);
        return known ? known->code + known->description + known->unit : error();
    };
    EXPECT_EQ(texts(), "refhis tube");
    set_parameter("pro_ididvf", "1");
    EXPECT_EQ(texts(), "tuyaupc");
}

TEST_P(DocumentHeaderTest, LongBankTextsAreCutToTheirColumns)
{
    ASSERT_TRUE(document.load_document(add_document(sales_invoice))) << error();
    EXPECT_FALSE(document.has_changed_header);
    const std::string long_text(300, '7');
    ASSERT_TRUE(document.save_header({{"ban", long_text}, {"bandig", long_text}, {"bancue", long_text}}))
        << error();
    const DocumentHeader& header = document.header;
    EXPECT_EQ(rows("select ban,bandig,bancue from dvf"),
              header.ban + " " + header.bandig + " " + header.bancue);
    EXPECT_EQ(header.bandig, "7777");
    EXPECT_TRUE(document.has_changed_header);
}

} // namespace
} // namespace business
