/*
 * Checks what loading a work order collects: the steps of its product with the quantities made or
 * placed, and the deliveries with their pieces. The fixture builds one product, one order and one
 * line; the tests add steps or documents to that line before they load the order.
 */
#include "business/works/work_orders.hpp"

#include "business/business_test.hpp"

namespace business {
namespace {

class WorkOrdersTest : public BusinessTest {
protected:
    WorkOrdersTest()
        : BusinessTest({"pro", "auxmed", "auxfabpro", "profab", "proobr", "ort", "ortpro", "ortprocan", "dva",
                        "dvapro"})
    {
    }

    int add_step(std::string_view list, int number)
    {
        int step = add_row("auxfabpro", {{"cod", std::to_string(number)}});
        add_row(list, {{"proide", product}, {"fabproide", step}});
        add_row("ortprocan", {{"ortproide", line}, {"fabproide", step}, {"canrea", number}});
        return step;
    }

    // These run in the order of declaration: id needs product, and line needs id.
    int product = add_concept(3, "P", {{"caldim", 5}}); // the first dimension by the third
    int id = add_concept(87, "OT", {{"proide", product}});
    int line = add_row("ortpro", {{"ortide", id}});
    WorkOrder order;
};

INSTANTIATE_TEST_SUITE_P(Engines, WorkOrdersTest, all_engines);

TEST_P(WorkOrdersTest, KnowWhatPassedTheFirstTwentyStepsOfEachList)
{
    for (int number = 1; number <= 21; ++number)
        add_step("profab", number);
    // add_step already gives step 30 a row with canrea 30, so this second row makes 30 + 5 - 2 =
    // 33.
    add_row("ortprocan",
            {{"ortproide", line}, {"fabproide", add_step("proobr", 30)}, {"canrea", 5}, {"canrot", 2}});
    ASSERT_TRUE(order.load(company, id)) << error();
    ASSERT_EQ(order.lines.size(), 1u);
    // The 21st step is loaded, but made ends at the twentieth.
    EXPECT_EQ(order.making.size(), 21u);
    EXPECT_EQ(order.lines[0].made.front(), 1);
    EXPECT_EQ(order.lines[0].made.back(), 20);
    EXPECT_EQ(order.lines[0].placed, WorkOrderLine::Quantities{33});
}

TEST_P(WorkOrdersTest, CountThePiecesThatWereDelivered)
{
    // caldim 5 makes a piece 2 * 4 = 8 m2, so 16 m2 are 2 pieces; 0.5 * 4 = 2 makes 8, the fourth
    // dimension being ignored. Without a third dimension or a unit, can counts as pieces.
    struct {
        const char* unit;
        const char* dimensions;
        double pieces, measured;
    } const cases[] = {
        {"m2", "2×3×4", 2, 16}, {"m2", "0,5×3×4×9", 8, 16}, {"m2", "2×3", 16, 16}, {"", "2×3×4", 16, 0}};
    int delivery = add_document(10);
    // This line has no ortproide, so its document must stay out of deliveries.
    add_line(add_document(10, {}, "OTHER"), {{"can", 1}});
    for (auto& delivered : cases)
        add_line(
            delivery,
            {{"ortproide", line}, {"can", 16}, {"unimed", delivered.unit}, {"cod2", delivered.dimensions}});

    ASSERT_TRUE(order.load(company, id)) << error();
    ASSERT_EQ(order.deliveries.size(), 1u);
    EXPECT_EQ(order.deliveries[0].ide, delivery);
    ASSERT_EQ(order.delivered_lines.size(), std::size(cases));
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(order.delivered_lines[i].pieces, cases[i].pieces) << i;
        EXPECT_EQ(order.delivered_lines[i].measured, cases[i].measured) << i;
    }
}

} // namespace
} // namespace business
