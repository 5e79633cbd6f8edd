#include "business/stock/serial_list.hpp"
#include "document_line_test.hpp"

namespace business {
namespace {

using namespace document_type;

class LineStockTest : public DocumentLineTest {
protected:
    std::string batches() { return rows("select almide,proide,can from proalmser order by almide,proide"); }

    int first = add_concept(2, "A1");
    int second = add_concept(2, "A2");
    int supplier = add_concept(5, "S");
    int product = add_concept(3, "P", {{"tipinv", 1}, {"tipmov", 1}, {"tipcns", 1}});
};
INSTANTIATE_TEST_SUITE_P(Engines, LineStockTest, all_engines);

TEST_P(LineStockTest, WhatIsBoughtIsABatchThatFollowsItsLine)
{
    set_parameter("ges_lotescom", "1");
    int other = add_concept(3, "Q", {{"tipinv", 1}, {"tipmov", 1}, {"tipcns", 1}});
    DocumentLine& line =
        open_line(purchase_delivery, {{"entide", supplier}}, {{"proide", product}, {"almide", first}});
    for (double quantity : {5, 7})
        ASSERT_EQ(line.reprice(2, quantity), 0) << error();
    EXPECT_EQ(rows("select ser,can from dcaproser"), core::text_printf("#dca.%d# 7", line.ide));
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", first, product));

    ASSERT_EQ(line.set_warehouse(second), 0) << error();
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", second, product));
    EXPECT_EQ(rows("select almide,canent from mov"), core::text_printf("%d 7", second));

    ASSERT_EQ(change_line_product(line, {.product = other}), 0) << error();
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", second, other));
    ASSERT_EQ(change_line_product(line, {.product = 0}), 0) << error();
    EXPECT_EQ(batches(), "");
    EXPECT_EQ(rows("select ide from mov"), "");
}

TEST_P(LineStockTest, WhatWasRefusedCountsWhenItIsTriedAgain)
{
    ASSERT_EQ(company.table("pro").write_column(product, "pvp", 10.0), 0);
    DocumentLine& line = open_line(sales_delivery, {}, {{"almide", first}});
    set_parameter("ges_vensinstock", "2");
    EXPECT_EQ(line.replace_product(product, 3), -1);
    set_parameter("ges_vensinstock", "0");
    ASSERT_EQ(line.replace_product(product, 3), 0) << error();
    EXPECT_EQ(rows("select tot from dva"), "30");
}

TEST_P(LineStockTest, SomeDocumentsMoveNothing)
{
    for (ColumnValues header : {ColumnValues{{"tipsininv", 1}}, ColumnValues{{"cla", 142}}}) {
        DocumentLine& line =
            open_line(sales_delivery, header, {{"proide", product}, {"almide", first}, {"can", 2.0}});
        EXPECT_EQ(line.apply_stock_effects(), 0) << error();
    }
    EXPECT_EQ(rows("select ide from mov"), "");
}

TEST_P(LineStockTest, ANewPriceLeavesTheBatchesAsTheyAre)
{
    set_parameter("ges_lotescom", "1");
    DocumentLine& line =
        open_line(purchase_delivery, {{"entide", supplier}}, {{"proide", product}, {"almide", first}});
    ASSERT_EQ(line.reprice(2, 5), 0) << error();
    SerialList serials{company, purchase_delivery};
    SerialRecord other;
    other.ser = "B";
    other.can = 2;
    ASSERT_TRUE(serials.load(line.ide) == 0 && serials.set_quantity(0, 3) == 0 && serials.add(other) == 0)
        << error();
    ASSERT_EQ(line.set_price(4), 0) << error();
    EXPECT_EQ(rows("select can from dcaproser order by ide"), "3|2");
}

} // namespace
} // namespace business
