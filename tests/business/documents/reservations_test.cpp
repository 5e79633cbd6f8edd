/*
 * Checks how deliveries change the rows of dvpprores, by calling update_reservations on a loaded
 * line with its new and old quantity. A sale moves goods from state 0 to state 1 of its order
 * line. A purchase shares out what came in over the order lines that point to its purchase line.
 */
#include "business/business_test.hpp"
#include "business/documents/document.hpp"
#include "business/features.hpp"

namespace business {
namespace {

using namespace document_type;

class ReservationsTest : public BusinessTest {
protected:
    ReservationsTest()
        : BusinessTest({"dvp", "dvppro", "dvpprores", "dva", "dvapro", "dvarec", "dca", "dcapro", "dcarec",
                        "dncpro", "ctrpro"})
    {
        // The query outlives the test object, so the destructor takes it out again. Only this
        // feature is on; without it no reservation changes.
        set_feature_query([](std::string_view code) { return code == "[05]"; });
    }
    ~ReservationsTest() override { set_feature_query({}); }

    // The line starts with its whole quantity in state 0. A receipt finds it through dcpproide.
    int add_order_line(int order, double quantity, int purchase_line = 0)
    {
        int line = add_row("dvppro", {{"docide", order}, {"can", quantity}, {"dcpproide", purchase_line}});
        add_row("dvpprores", {{"docproide", line}, {"can", quantity}, {"est", 0}});
        return line;
    }

    // A delivery with one line from an order.
    void load_delivery(Document& delivery, int type, double quantity, int source_type, int source_line)
    {
        int id = add_concept(type, "A1");
        add_row(line_table_name(type),
                {{"docide", id}, {"can", quantity}, {"docoritip", source_type}, {"linoriide", source_line}});
        ASSERT_TRUE(delivery.load_document(id)) << error();
    }

    std::string reservations() { return rows({"select est,can from dvpprores order by docproide,est"}); }
};

TEST_P(ReservationsTest, SalesDeliveryServesWhatIsOpen)
{
    int order_line = add_order_line(add_concept(sales_order, "P1"), 10);
    Document delivery{company};
    load_delivery(delivery, sales_delivery, 4, sales_order, order_line);
    DocumentLine& line = *delivery.lines[0];
    ASSERT_TRUE(line.update_reservations(4, 0, Trade::sales)) << error();
    EXPECT_EQ(reservations(), "0 6|1 4");
    // Going from 4 to 1 gives 3 back to state 0: 6 + 3 = 9.
    ASSERT_TRUE(line.update_reservations(1, 4, Trade::sales)) << error();
    EXPECT_EQ(reservations(), "0 9|1 1");

    // Once there is a row in state 2 nothing moves; otherwise this call would leave 10 and 0.
    add_row("dvpprores", {{"docproide", order_line}, {"can", 2}, {"est", 2}});
    ASSERT_TRUE(line.update_reservations(0, 1, Trade::sales)) << error();
    EXPECT_EQ(reservations(), "0 9|1 1|2 2");
}

TEST_P(ReservationsTest, ReceivedGoodsAreSharedOutInOrder)
{
    constexpr int purchase_line = 77;
    int order = add_concept(sales_order, "P1");
    // With 3 served of 1 it has nothing open, and the excess of 2 must not go to the lines after
    // it.
    int overserved = add_order_line(order, 1, purchase_line);
    EXPECT_TRUE(company.table("dvppro").write_column(overserved, "canser", 3));
    add_order_line(order, 3, purchase_line);
    add_order_line(order, 4, purchase_line);
    // A line of another delivery, taken from a delivery line whose number is that of the order line.
    add_row("dcapro",
            {{"docide", 1}, {"can", 9}, {"docoritip", purchase_delivery}, {"linoriide", purchase_line}});
    add_row("dcapro",
            {{"docide", 1}, {"can", 2}, {"docoritip", purchase_order}, {"linoriide", purchase_line}});

    Document delivery{company};
    load_delivery(delivery, purchase_delivery, 3, purchase_order, purchase_line);
    // The 2 received earlier and these 3 make 5, shared out as 0, 3 and 2. The 9 stay out because
    // their source is a delivery.
    ASSERT_TRUE(delivery.lines[0]->update_reservations(3, 0, Trade::purchases)) << error();
    EXPECT_EQ(reservations(), "0 0|0 3|0 2");
    // Now 2 - 3 = -1 is left, and the last line takes the shortfall.
    ASSERT_TRUE(delivery.lines[0]->update_reservations(-3, 3, Trade::purchases)) << error();
    EXPECT_EQ(reservations(), "0 0|0 0|0 -1");
}

TEST_P(ReservationsTest, NothingIsReservedWithoutLogistics)
{
    set_feature_query({});
    int order_line = add_order_line(add_concept(sales_order, "P1"), 10);
    Document delivery{company};
    load_delivery(delivery, sales_delivery, 4, sales_order, order_line);
    ASSERT_TRUE(delivery.lines[0]->update_reservations(4, 0, Trade::sales)) << error();
    EXPECT_EQ(reservations(), "0 10");
}

INSTANTIATE_TEST_SUITE_P(Engines, ReservationsTest, all_engines);

} // namespace
} // namespace business
