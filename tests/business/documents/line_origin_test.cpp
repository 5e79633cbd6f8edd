#include "business/business_test.hpp"
#include "business/documents/document.hpp"
#include "business/features.hpp"

namespace business {
namespace {

using namespace document_type;

struct LineOriginTest : BusinessTest {
    LineOriginTest()
        : BusinessTest(
              {"dvp", "dvppro", "dvprec", "dva", "dvapro", "dvarec", "dvpprodes", "dvpprores", "auxeio"})
    {
        set_feature_query([](std::string_view code) { return code == "[05]"; });
    }
    ~LineOriginTest() override { set_feature_query({}); }
};

INSTANTIATE_TEST_SUITE_P(Engines, LineOriginTest, all_engines);

TEST_P(LineOriginTest, OrdersSayHowFarTheirGoodsHaveCome)
{
    constexpr int delivered_state = 4;
    set_parameter("ict_est_ent", "3,4");
    set_parameter("ict_med_env", "post,van");
    int by_van = add_row("auxeio", {{"cod", "VAN"}});
    auto delivery = [&](std::string_view code, int method) {
        int id = add_document(sales_delivery, {{"eioide", method}}, code);
        EXPECT_EQ(company.execute_sql({"update con set est=? where ide=?", delivered_state, id}), 0);
        return id;
    };
    int sent = delivery("sent", by_van), fetched = delivery("fetched", 0);
    struct {
        ColumnValues line;
        double reserved;
        int delivery;
        std::string_view state;
    } cases[] = {
        {{{"can", 5.0}, {"cancan", 5.0}}, 5, sent, "CAN"},
        {{{"can", 5.0}}, 0, sent, "ENV"},
        {{{"can", 5.0}}, 0, fetched, "ENTR"},
        {{{"can", 6.0}}, 3, sent, "RESERV (3)"},
        {{{"can", 5.0}}, 5, 0, "RESERV"},
        {{{"can", 5.0}, {"dcpproide", 8}}, 0, 0, "BACKORD"},
        {{{"can", 5.0}}, 0, 0, "PDTE-COM"},
    };
    int order = add_document(sales_order);
    for (auto& [line, reserved, delivery, state] : cases) {
        line.set("proide", 1);
        int id = add_line(order, line);
        if (reserved > 0)
            add_row("dvpprores", {{"docproide", id}, {"can", reserved}, {"est", 0}});
        if (delivery != 0)
            add_row(
                "dvpprodes",
                {{"docproide", id}, {"can", 5.0}, {"docdestip", sales_delivery}, {"docdeside", delivery}});
    }
    Document document{company};
    ASSERT_TRUE(document.load_document(order)) << error();
    for (std::size_t n = 0; n < std::size(cases); ++n)
        EXPECT_EQ(document.lines[n]->logistic_state(), cases[n].state) << n;
}

TEST_P(LineOriginTest, NamesTheDocumentThatALineComesFrom)
{
    int order = add_document(sales_order, {}, "O7");
    int delivery = add_document(sales_delivery);
    add_line(delivery, {{"docoritip", sales_order}, {"docoriide", order}, {"linoriide", 3}});
    Document document{company};
    ASSERT_TRUE(document.load_document(delivery)) << error();
    const Read<LineOrigin> origin = document.lines[0]->origin();
    ASSERT_TRUE(origin) << error();
    EXPECT_EQ(origin->code, "O7");
    EXPECT_EQ(origin->date, 20240115);
    EXPECT_EQ(origin->line, 3);
}

} // namespace
} // namespace business
