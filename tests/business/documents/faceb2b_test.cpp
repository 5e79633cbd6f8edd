/*
 * Checks the FACeB2B record kept for an invoice in `conb2b`. `load_faceb2b_data` fills a
 * FACeB2BData for a concept, and `prepare_faceb2b_data` then decides whether it may be sent and
 * stores the result. Loading succeeds for other documents too; it is preparing that refuses them.
 */
#include "business/documents/faceb2b.hpp"

#include "business/business_test.hpp"

namespace business {
namespace {

class FACeB2BTest : public BusinessTest {
protected:
    FACeB2BTest()
        : BusinessTest({"conb2b", "cli", "dva", "dvf"})
    {
    }
};

TEST_P(FACeB2BTest, InvoiceIsSentWhereItsCustomerWantsIt)
{
    int customer = add_concept(4, "C1", {{"raz", "Ayuntamiento"}, {"coddire", "L01"}});
    int invoice = add_concept(11, "F1", {{"entide", customer}});
    FACeB2BData data;
    ASSERT_TRUE(load_faceb2b_data(company, invoice, data)) << error();
    EXPECT_FALSE(prepare_faceb2b_data(company, data, true));
    EXPECT_EQ(error(), "El cliente no envía facturas al FACeB2B.");

    // `data` is not loaded again after this, so preparing has to look up the customer's wish
    // itself.
    ASSERT_TRUE(company.table("cli").write_column(customer, "envb2b", 1));
    ASSERT_TRUE(prepare_faceb2b_data(company, data, true)) << error();
    EXPECT_EQ(rows("select ide,envb2b,reccod,recnom from conb2b"),
              std::to_string(invoice) + " 1 L01 Ayuntamiento");

    ASSERT_TRUE(load_faceb2b_data(company, invoice, data)) << error();
    // Not sending clears the flag but keeps the row and its receiver.
    ASSERT_TRUE(prepare_faceb2b_data(company, data, false)) << error();
    EXPECT_EQ(rows("select envb2b,reccod from conb2b"), "0 L01");

    // A blank receiver is filled in again from the customer when the invoice is next prepared for
    // sending.
    ASSERT_TRUE(company.table("conb2b").write_columns(invoice, {{"reccod", ""}, {"recnom", ""}}));
    ASSERT_TRUE(load_faceb2b_data(company, invoice, data) && prepare_faceb2b_data(company, data, true))
        << error();
    EXPECT_EQ(rows("select reccod from conb2b"), "L01") << "the former customer went first";
}

TEST_P(FACeB2BTest, OtherDocumentsAreRefused)
{
    FACeB2BData data;
    ASSERT_TRUE(load_faceb2b_data(company, add_concept(10, "A1"), data)) << error();
    EXPECT_FALSE(prepare_faceb2b_data(company, data, false));
    EXPECT_EQ(error(), "El concepto no es una factura recida o emitida.");
}

TEST_P(FACeB2BTest, UnitsWithoutCodeAreSkipped)
{
    // The second unit has a name but no code. It is dropped and the list closes up, so the third
    // unit is found at index 1.
    add_row("conb2b", {{"reccod1", "A"}, {"recnom2", "no code"}, {"reccod3", "C"}, {"recrol3", "pays"}}, 7);
    FACeB2BData data;
    ASSERT_TRUE(load_faceb2b_data(company, 7, data)) << error();
    ASSERT_EQ(data.receivers.size(), 2u);
    EXPECT_EQ(data.receivers[1].code + data.receivers[1].role, "Cpays");
    EXPECT_TRUE(data.issuers.empty());
}

INSTANTIATE_TEST_SUITE_P(Engines, FACeB2BTest, all_engines, testing::PrintToStringParamName());

} // namespace
} // namespace business
