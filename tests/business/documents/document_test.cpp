/*
 * Checks how a Document is filled from database rows and how its members and those rows change
 * together. Each test inserts rows through the fixture, loads them with `load_document` and
 * compares the members; the later ones also change something through the document and look at what
 * was stored. Loading has to come first, because saving, totals, decimals and line edits work on
 * what was loaded.
 */
#include "business/business_test.hpp"
#include "business/documents/document.hpp"

namespace business {
namespace {

using namespace document_type;

struct DocumentTest : BusinessTest {
    DocumentTest()
        : BusinessTest({"dvf", "dvfpro", "dvfrec", "dca", "dcapro", "dcarec", "ctr", "ctrpro", "dnc",
                        "dncpro", "rqs", "rqspro", "auxfam", "ctrrec", "concam", "obr", "obrx", "auxdel",
                        "auxobramb"})
    {
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, DocumentTest, all_engines);

TEST_P(DocumentTest, IsLoadedWithItsLinesAndSurcharges)
{
    set_parameter("desesp_act", "1");
    int invoice = add_document(sales_invoice, {{"entcod", "C1"}, {"divcam", 1.5}, {"ivareq", 1}});
    add_line(invoice, {{"can", 2.0}, {"dto", "10 5"}, {"desesp", "7"}});
    int second = add_line(invoice, {{"can", 3.0}});
    add_surcharge(invoice, {{"valpor", 0.05}});
    Document document{company};
    // The second pass shows that loading replaces what was held: there are still two lines and one
    // surcharge, not four and two.
    for (int times = 0; times < 2; ++times) {
        ASSERT_TRUE(document.load_document(invoice)) << error();
        EXPECT_EQ(document.header.entcod, "C1");
        EXPECT_TRUE(document.header.ivareq);
        EXPECT_EQ(document.loaded_exchange_rate, 1.5);
        ASSERT_EQ(document.lines.size(), 2u);
        EXPECT_EQ(document.lines[0]->dto, "10 5");
        EXPECT_EQ(document.lines[0]->desesp, 7);
        EXPECT_EQ(document.line_index_by_id(second), 1);
        ASSERT_EQ(document.surcharges.size(), 1u);
        EXPECT_EQ(document.surcharges[0]->valpor, 0.05);
    }
    // Identifier 0 loads successfully as an empty document, so the invoice's lines must be gone.
    // Setting an entity on it then fails with an error.
    ASSERT_TRUE(document.load_document(0));
    EXPECT_TRUE(document.lines.empty());
    EXPECT_FALSE(document.set_document_entity(0));
    EXPECT_EQ(error(), "E0802181271");
    EXPECT_FALSE(document.load_document(1)) << "a folder is no document";
}

TEST_P(DocumentTest, PurchaseLinesKnowWhereTheyComeFrom)
{
    // The contract line reaches its requisition in steps: `dncproide` leads to the planned row,
    // its `rqsproide` to the requested row with `rev` 3, and that row's `rqside` to the concept
    // coded R7. F1 comes from the planned row's `famide`.
    int requisition = add_concept(48, "R7");
    int requested = add_row("rqspro", {{"rqside", requisition}, {"proide", 1}, {"rev", 3}});
    int family = add_row("auxfam", {{"cod", "F1"}});
    int planned =
        add_row("dncpro", {{"dncide", 1}, {"proide", 1}, {"rqsproide", requested}, {"famide", family}});
    int contract = add_document(purchase_contract);
    int agreed = add_line(contract, {{"dncproide", planned}, {"can", 10.0}, {"pre", 4.0}});
    int delivery = add_document(purchase_delivery, {{"periodo", "1Q"}});
    add_line(delivery, {{"linoriide", agreed}, {"can", 3.0}});

    Document document{company};
    ASSERT_TRUE(document.load_document(contract)) << error();
    ASSERT_EQ(document.lines.size(), 1u);
    EXPECT_EQ(document.lines[0]->rqsproide, requested);
    EXPECT_EQ(document.lines[0]->rqscod, "R7");
    EXPECT_EQ(document.lines[0]->rev, 3);
    EXPECT_EQ(document.lines[0]->famcod, "F1");
    ASSERT_TRUE(document.load_document(delivery)) << error();
    ASSERT_EQ(document.lines.size(), 1u);
    EXPECT_EQ(document.header.periodo, "1Q");
    // `can` is the delivery's own 3, while the `ORI` members come from the contract line named by
    // `linoriide`: 10 at a price of 4.
    EXPECT_EQ(document.lines[0]->can, 3);
    EXPECT_EQ(document.lines[0]->ORIcan, 10);
    EXPECT_EQ(document.lines[0]->ORIpre, 4);
}

TEST_P(DocumentTest, RowsAndMembersChangeTogether)
{
    // Header columns listed here leave a history row in `concam` when they are saved. `bul` is not
    // listed, so its change to 4 leaves none.
    set_parameter("logcam11", "tex,tot");
    int invoice = add_document(sales_invoice, {{"tex", "before"}});
    int line = add_line(invoice, {{"tot", 5.0}});
    Document document{company};
    ASSERT_TRUE(document.load_document(invoice)) << error();
    ASSERT_TRUE(document.save_header({{"tex", "after"}, {"bul", 4}})) << error();
    EXPECT_EQ(document.header.tex, "after");
    EXPECT_EQ(rows({"select tex,bul from dvf where ide=?", invoice}), "after 4");
    ASSERT_TRUE(document.compute_document_totals()) << error(); // which leaves no history
    EXPECT_EQ(rows("select cam,valant,valnue from concam"), "tex before after");
    ASSERT_TRUE(document.lines[0]->save({{"can", 2.5}, {"res", "pipe"}})) << error();
    EXPECT_EQ(document.lines[0]->res, "pipe");
    EXPECT_EQ(rows({"select can,res from dvfpro where ide=?", line}), "2.5 pipe");
    // The row vanishes behind the loaded document, so the next write has nothing to update. It
    // must report failure and leave the member at its old value.
    EXPECT_EQ(company.execute_sql("delete from dvfpro"), 0);
    EXPECT_FALSE(document.lines[0]->set_column("res", "gone"));
    EXPECT_EQ(document.lines[0]->res, "pipe");
}

TEST_P(DocumentTest, DecimalsAreThoseOfTheWorkWhereItCounts)
{
    set_parameter("divisa_decc", "1");
    // The work asks for 3 quantity decimals and the company for 1. By default the purchase follows
    // the work and the sale the company; the two `obr_` parameters set below swap them. The work's
    // `deci` of 4 never shows, as amounts stay at 2.
    int work = add_concept(42, "W1", {{"decc", 3}, {"deci", 4}});
    int invoice = add_document(sales_invoice, {{"obride", work}});
    int delivery = add_document(purchase_delivery, {{"obride", work}});
    auto quantity_decimals = [&](int id) {
        Document document{company};
        EXPECT_TRUE(document.load_document(id)) << error();
        EXPECT_EQ(document.decimals().amount, 2);
        return document.decimals().quantity;
    };
    EXPECT_EQ(quantity_decimals(invoice), 1);
    EXPECT_EQ(quantity_decimals(delivery), 3);
    set_parameter("obr_decvenusa", "1");
    set_parameter("obr_decnousa", "1");
    EXPECT_EQ(quantity_decimals(invoice), 3);
    EXPECT_EQ(quantity_decimals(delivery), 1);
}

TEST_P(DocumentTest, MayBeLoadedWithTheLinesOfSomeSourcesOnly)
{
    int invoice = add_document(sales_invoice, {{"obride", add_concept(42, "W1")}});
    for (int source : {7, 8, 9})
        add_line(invoice, {{"linoriide", source}, {"ageimp", 5.0}});
    Document document{company};
    // Only the lines from sources 7 and 9 are loaded, in stored order whatever the order here. The
    // line from 8 therefore keeps its `ageimp` of 5, while the others get commission 2 and lose
    // theirs.
    document.source_lines = {9, 7};
    ASSERT_TRUE(document.load_document(invoice)) << error();
    EXPECT_EQ(document.work_code(), "W1");
    for (const auto& line : document.lines)
        ASSERT_TRUE(line->set_agent_commission(2)) << error();
    EXPECT_EQ(rows("select agecom,ageimp from dvfpro order by pos"), "2 0|0 5|2 0");
    EXPECT_FALSE(document.lines[0]->set_price(3)) << "its totals would lack a line";
}

} // namespace
} // namespace business
