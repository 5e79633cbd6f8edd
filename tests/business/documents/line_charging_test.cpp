/*
 * Checks how a document line's work, centre, analytic account and warehouse pull each other along.
 * `open_line` gives each test a line with a starting charge, one setter is called, and the line's
 * members or stored columns show what else moved.
 */
#include "document_line_test.hpp"

namespace business {
namespace {

using namespace document_type;

class LineChargingTest : public DocumentLineTest {
protected:
    int warehouse = add_concept(2, "A1");
    int centre = add_concept(21, "C01");
    // Members are built in order of declaration, so the warehouse must stand above this centre and
    // both centres above their accounts.
    int other_centre = add_concept(21, "C02", {{"almide", warehouse}});
    int account = add_concept(19, "C01.700", {{"cenide", centre}});
    int other_account = add_concept(19, "C02.700", {{"cenide", other_centre}});
};
INSTANTIATE_TEST_SUITE_P(SQLite, LineChargingTest, testing::Values(EngineType::sqlite));

TEST_P(LineChargingTest, AWorkBringsItsCentreAndWhatThatBrings)
{
    int work = add_concept(42, "W", {{"cenide", other_centre}});
    DocumentLine& line = open_line(sales_offer, {}, {{"cenide", centre}, {"caaide", account}, {"paride", 8}});
    ASSERT_TRUE(line.set_work(work)) << error();
    EXPECT_EQ(stored_lines("obride,cenide,caaide,almide,paride"),
              core::text_printf("%d %d %d %d 0", work, other_centre, other_account, warehouse));
    // Removing the work leaves the centre and account it brought; only the work itself is cleared.
    ASSERT_TRUE(line.set_work(0)) << error();
    EXPECT_EQ(stored_lines("obride,cenide,caaide"),
              core::text_printf("0 %d %d", other_centre, other_account));
}

TEST_P(LineChargingTest, AnAnalyticAccountMovesTheLineToItsCentre)
{
    DocumentLine& line = open_line(sales_offer, {}, {{"cenide", centre}, {"caaide", account}});
    ASSERT_TRUE(line.set_analytic_account(other_account, true)) << error();
    EXPECT_EQ(stored_lines("cenide,caaide"), core::text_printf("%d %d", other_centre, other_account));

    // A virtual centre accepts accounts of other centres, so the line takes C01.700 and yet stays
    // in C02.
    ASSERT_TRUE(company.table("cen").write_column(other_centre, "cuevir", 1));
    ASSERT_TRUE(line.set_analytic_account(account, true)) << error();
    EXPECT_EQ(line.cenide, other_centre) << "a virtual centre has accounts of others";
}

TEST_P(LineChargingTest, DirectAnalyticsFollowTheRulesOfTheCentre)
{
    int sales = add_concept(17, "70000000");
    DocumentLine& line = open_line(sales_offer, {}, {{"cenide", centre}});
    document.uses_direct_analytics = true;
    // The account begins with 70, so the rule picks C02.700, and the line moves to that account's
    // centre.
    document.analytic_rules = {"70=C02.700"};
    ASSERT_TRUE(line.set_account(sales)) << error();
    EXPECT_EQ(line.caaide, other_account);
    EXPECT_EQ(line.cenide, other_centre);
    // The centre's own rules come before the document's, though 70 is the longer match. The 700
    // has no centre code and is completed to C01.700; the line starting with # is no rule.
    ASSERT_TRUE(company.table("cen").write_column(centre, "anadir", "# own\n7=700"));
    EXPECT_EQ(*line.direct_analytic_account(centre, sales, false), account);
}

} // namespace
} // namespace business
