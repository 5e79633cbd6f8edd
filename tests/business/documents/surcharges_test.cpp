#include "business/bare_concepts.hpp"
#include "document_line_test.hpp"

namespace business {
namespace {

using namespace document_type;

class SurchargesTest : public DocumentLineTest {
protected:
    DocumentSurcharge& open_surcharge(ColumnValues header, ColumnValues surcharge)
    {
        open_line(sales_offer, std::move(header),
                  {{"tot", 100.0}, {"can", 1.0}, {"tar", 100.0}, {"ivaide", 77}});
        int id = document.header.ide;
        add_surcharge(id, std::move(surcharge));
        EXPECT_TRUE(document.load_document(id)) << error();
        return *document.surcharges.at(0);
    }
};
INSTANTIATE_TEST_SUITE_P(SQLite, SurchargesTest, testing::Values(EngineType::sqlite));

TEST_P(SurchargesTest, AnAmountIsTypedWhereTheSurchargeKeepsIt)
{
    add_ids(company, {77});
    struct {
        int valdef, valfij;
        std::string stored; // valcan, valfij, cuo
    } cases[] = {{0, 0, "0 2 5"}, {0, 1, "0 3 5"}, {0, 2, "0 2 5"}, {2, 0, "5 0 5"}};
    for (auto& [valdef, valfij, stored] : cases) {
        DocumentSurcharge& surcharge = open_surcharge({}, {{"valdef", valdef}, {"valfij", valfij}});
        ASSERT_TRUE(surcharge.set_amount(5)) << error();
        EXPECT_EQ(rows({"select valcan,valfij,cuo from dvorec where ide=?", surcharge.ide}), stored)
            << valdef << " " << valfij;
    }
}

TEST_P(SurchargesTest, AConceptBringsItsAccountRateAndVat)
{
    add_ids(company, {77, 500, 501, 502, 503});
    int customer = add_concept(4, "C", {{"cueantide", 501}, {"cueretide", 502}});
    add_row("concue", {{"conide", customer}, {"cuetipide", 6}, {"cueide", 503}});
    struct {
        int kind, source;
        std::string stored; // cueide, ivaide
    } cases[] = {{0, 0, "500 77"}, {2, 1, "501 0"}, {3, 1, "502 0"}, {1, 2, "503 77"}, {0, 9, "0 77"}};
    for (auto& [kind, source, stored] : cases) {
        int concept_id = add_concept(
            22, core::text_printf("R%d%d", kind, source),
            {{"cla", kind}, {"usacue", source}, {"cuevenide", 500}, {"cuetipide", 6}, {"valpor", 0.1}});
        DocumentSurcharge& surcharge = open_surcharge({{"entide", customer}}, {});
        ASSERT_TRUE(surcharge.set_concept(concept_id)) << error();
        EXPECT_EQ(rows({"select cueide,ivaide from dvorec where ide=?", surcharge.ide}), stored)
            << kind << " " << source;
        EXPECT_EQ(surcharge.cuo, 10);
    }
}

} // namespace
} // namespace business
