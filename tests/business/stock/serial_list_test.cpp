#include "business/business_test.hpp"
#include "business/document_types.hpp"
#include "business/stock/serial_list.hpp"

namespace business {
namespace {

using namespace document_type;

class SerialListTest : public BusinessTest {
protected:
    SerialListTest()
        : BusinessTest({"pro", "alm", "dca", "dcapro", "dcaproser", "dcf", "dcfpro", "proalm", "proalmser"})
    {
    }

    int add_line(int type, double quantity)
    {
        return add_row(line_table_name(type), {{"docide", add_concept(type, "D1")},
                                               {"proide", product},
                                               {"almide", warehouse},
                                               {"can", quantity}});
    }

    static SerialRecord serial(std::string_view number, double quantity)
    {
        SerialRecord made;
        made.ser = number;
        made.can = quantity;
        return made;
    }

    std::string stock() { return rows({"select ser,can from proalmser order by ser"}); }

    int product = add_concept(3, "P1");
    int warehouse = add_concept(2, "W1");
};

TEST_P(SerialListTest, SerialsOfDeliveriesMoveTheirStock)
{
    int line = add_line(purchase_delivery, 5);
    SerialList list{company, purchase_delivery};
    ASSERT_TRUE(list.load(line)) << error();
    for (std::string_view number : {"A1", "A2", "A3"})
        ASSERT_TRUE(list.add(serial(number, 1))) << error();
    EXPECT_FALSE(list.add(serial("A1", 1)));
    EXPECT_NE(error().find("( A1 )"), std::string::npos) << error();
    ASSERT_TRUE(list.set_quantity(0, 3)) << error();
    EXPECT_EQ(stock(), "A1 1|A2 1|A3 3");

    ASSERT_TRUE(list.load(line)) << error();
    ASSERT_EQ(list.serials().size(), 3u);
    EXPECT_EQ(list.serials()[0].ser, "A3");
    EXPECT_EQ(list.serials()[2].ser, "A1");
}

TEST_P(SerialListTest, ABatchIsCorrectedAlthoughSomeOfItIsSold)
{
    set_parameter("ges_sersinstock", "2");
    SerialList list{company, purchase_delivery};
    ASSERT_TRUE(list.load(add_line(purchase_delivery, 10)) && list.add(serial("A", 10))) << error();
    ASSERT_EQ(company.execute_sql("update proalmser set can=can-7"), 0);
    for (auto [quantity, left] : {std::pair{12, "A 5"}, {8, "A 1"}}) {
        ASSERT_TRUE(list.set_quantity(0, quantity)) << error();
        EXPECT_EQ(stock(), left);
    }
    EXPECT_FALSE(list.set_quantity(0, 6)) << "fewer than were sold";
    EXPECT_EQ(stock(), "A 1");
}

TEST_P(SerialListTest, ANumberOrCodeThatDoesNotFitIsRefused)
{
    SerialList list{company, purchase_delivery};
    ASSERT_TRUE(list.load(add_line(purchase_delivery, 5))) << error();
    SerialRecord longest = serial("Ñ" + std::string(23, '1'), 1);
    longest.NScod1 = longest.NScod2 = std::string(32, 'C');
    for (auto text : {&SerialRecord::ser, &SerialRecord::NScod1, &SerialRecord::NScod2}) {
        SerialRecord too_long = longest;
        too_long.*text += '2';
        EXPECT_FALSE(list.add(too_long));
        EXPECT_NE(error().find("no cabe"), std::string::npos) << error();
    }
    EXPECT_TRUE(list.add(longest)) << error();
    EXPECT_EQ(stock(), longest.ser + " 1");
}

TEST_P(SerialListTest, SerialsOfInvoicesAreNotedInTheirLine)
{
    int line = add_line(purchase_invoice, 5);
    SerialList list{company, purchase_invoice, SerialList::Storage::line_text};
    ASSERT_TRUE(list.load(line)) << error();
    SerialRecord noted = serial("A1", 1.5);
    noted.fec = 20240131;
    noted.tex = "uno\r\ndos|tres";
    noted.NScod2 = "C2";
    ASSERT_TRUE(list.add(noted)) << error();
    ASSERT_TRUE(list.add(serial("A2", 2))) << error();
    EXPECT_EQ(value("dcfpro", line, "serdesdat"),
              "A2|2.000000|0||||\r\nA1|1.500000|20240131|uno. dos/tres||C2|\r\n");
    EXPECT_EQ(stock(), "");

    ASSERT_TRUE(list.load(line)) << error();
    ASSERT_EQ(list.serials().size(), 2u);
    EXPECT_EQ(list.serials()[1].can, 1.5);
    EXPECT_EQ(list.serials()[1].fec, 20240131);
    EXPECT_EQ(list.serials()[1].NScod2, "C2");
}

INSTANTIATE_TEST_SUITE_P(Engines, SerialListTest, all_engines);

} // namespace
} // namespace business
