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

// Whatever was chosen first, and whatever is corrected.
TEST_P(SurchargesTest, WithoutAVatOfItsOwnASurchargeHasThatOfTheLines)
{
    create_tables({"obrctr", "cliobrpag", "auxcob", "auxefc", "auxnac", "auxcueban"});
    const int general = add_concept(23, "21", {{"iva", 0.21}}),
              reduced = add_concept(23, "10", {{"iva", 0.1}});
    set_parameter("cuevenivacod", "21");
    const int expenses = add_concept(22, "GG", {{"valpor", 0.13}});
    const int carriage = add_concept(22, "CA", {{"valpor", 0.01}, {"ivaide", general}});
    const int work = add_concept(42, "HOUSE", {{"ivaide", reduced}});
    ASSERT_TRUE(document.load_document(add_document(work_certification))) << error();
    for (int surcharge : {expenses, carriage})
        ASSERT_TRUE(document.add_surcharge() && document.surcharges.back()->set_concept(surcharge))
            << error();
    auto rates = [&] {
        return core::text_printf("%g %g", document.surcharges[0]->vat().rate,
                                 document.surcharges[1]->vat().rate);
    };
    ASSERT_TRUE(document.set_work(work) && document.add_line() && document.add_line()) << error();
    EXPECT_EQ(rates(), "0.1 0.21");
    ASSERT_TRUE(document.lines[0]->set_vat(general)) << error();
    EXPECT_EQ(rates(), "0.1 0.21") << "the other line still has it";
    ASSERT_TRUE(document.lines[1]->set_vat(general)) << error();
    EXPECT_EQ(rates(), "0.21 0.21");
    ASSERT_TRUE(document.lines[1]->replace_product(add_concept(3, "P", {{"ivaide", reduced}}), 1)) << error();
    create_referrers_of("cerpro");
    ASSERT_EQ(document.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_EQ(rates(), "0.1 0.21");
}

// While a certification certifies nothing.
TEST_P(SurchargesTest, WhatWasTypedOutlastsAnEmptyCertification)
{
    DocumentLine& line = open_line(work_certification, {}, {{"can", 1.0}, {"tar", 100.0}, {"tot", 100.0}});
    for (int typed : {0, 1, 2})
        add_surcharge(document.header.ide,
                      {{"reccla", 3}, {"valpor", 0.1}, {"valfij", typed}, {"bas", 50.0}, {"cuo", 7.0}});
    ASSERT_TRUE(document.load_document(document.header.ide)) << error();
    static_cast<void>(line);
    const char* amounts = "select bas,cuo from cerrec order by ide";
    for (auto [quantity, expected] : {std::pair{0, "0 0|50 0|0 7"}, {1, "100 10|50 5|100 7"}}) {
        ASSERT_TRUE(document.lines[0]->reprice(100, quantity)) << error();
        EXPECT_EQ(rows(amounts), expected);
    }
}

} // namespace
} // namespace business
