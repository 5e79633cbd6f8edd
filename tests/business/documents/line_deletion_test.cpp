/*
 * Checks what deleting document lines undoes elsewhere: awards, comparisons, links to source
 * lines, invoiced quantities and marks on whole source documents. The fixtures insert both ends of
 * each link directly, a Document loads the result, and `check_line_delete` or `delete_lines`
 * removes one line or all. The Verdict tells a deletion that was done from one refused by a rule
 * or failed in the database, and in those last two cases rows and loaded lines must stay as they
 * were.
 */
#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"
#include "business/documents/document.hpp"
#include "database/statement_faults.hpp"

namespace business {
namespace {

using namespace document_type;

class LineDeletionTest : public BusinessTest {
protected:
    using BusinessTest::BusinessTest;

    // Inserts the row directly, without a Document, so a test can build links that the document's
    // own methods would otherwise manage.
    int add_line(int type, int document, ColumnValues values)
    {
        values.set("docide", document);
        return add_row(line_table_name(type), std::move(values));
    }

    int count(std::string_view table)
    {
        return company.query_int({core::text_printf("select count(*) from %s", table)});
    }
};

class ContractLineTest : public LineDeletionTest {
protected:
    ContractLineTest()
        : LineDeletionTest({"ctr", "ctrpro", "ctrrec", "comlin", "rqspro", "auxfam", "relelecar", "dco",
                            "dcopro", "dcoprodes"})
    {
        create_referrers_of("ctrpro");
    }
};

TEST_P(ContractLineTest, DeletedLineCanBeAwardedAgain)
{
    add_ids(company, {5, 6});
    constexpr int comparison = 5, planning = 6;
    int contract = add_concept(purchase_contract, "C1");
    int planned = add_row("dncpro", {{"dncide", planning}, {"proide", 1}, {"adjctride", contract}});
    int compared =
        add_row("comlin",
                {{"comide", comparison}, {"dncproide", planned}, {"dncide", planning}, {"ctride", contract}});
    int line =
        add_line(purchase_contract, contract,
                 {{"dncide", planning}, {"dncproide", planned}, {"comide", comparison}, {"anades", 1}});
    // The award points at the line and the line at the planned row, so this half can only be
    // written once the line has its identifier.
    EXPECT_TRUE(company.table("dncpro").write_column(planned, "adjctrlin", line));
    add_row("ctrproana", {{"docproide", line}});

    Document document{company};
    ASSERT_TRUE(document.load_document(contract)) << error();
    // Index 1 is past the only line: that is allowed and deletes nothing.
    EXPECT_EQ(document.check_line_delete(1, Document::PassedOn::refuse), Verdict::allowed);
    ASSERT_EQ(document.lines.size(), 1u);
    // Despite its name, the call also deletes the line when the verdict is allowed.
    ASSERT_EQ(document.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_TRUE(document.lines.empty());
    EXPECT_EQ(count("ctrpro") + count("ctrproana"), 0);
    // The values are strings, so two cleared columns join to "00".
    EXPECT_EQ(value("dncpro", planned, "adjctride") + value("dncpro", planned, "adjctrlin"), "00");
    EXPECT_EQ(value("comlin", compared, "ctride"), "0");
}

TEST_P(ContractLineTest, ContractOfAWholeOfferFreesIt)
{
    // The contract has no lines, only the mark that it took over a whole offer. Deleting its lines
    // must still clear `pasdeside` in that offer.
    int contract = add_concept(purchase_contract, "C1", {{"pasori", 1}});
    add_concept(purchase_offer, "O1", {{"pasdeside", contract}});
    Document document{company};
    ASSERT_TRUE(document.load_document(contract)) << error();
    ASSERT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_EQ(rows("select pasdeside from dco"), "0");
}

class DeliveredLineTest : public LineDeletionTest {
protected:
    DeliveredLineTest()
        : LineDeletionTest({"dva", "dvapro", "dvaprodes", "dvarec", "dvf", "dvfpro", "dvfprodes", "dvfrec",
                            "pro", "iva", "relelecar"})
    {
        create_referrers_of("dvfpro");
    }

    // Builds a delivery invoiced in full, with quantities 2 and 3. Each pair of lines is linked
    // both ways, by `linoriide` in the invoice line and by a `dvaprodes` row for the delivery
    // line. With one surcharge that makes 2 + 1 + 2 = 5 rows for the tests to count.
    int add_invoice_of_deliveries()
    {
        int invoice = add_concept(sales_invoice, "F1", {{"pasori", 1}});
        int delivery = add_concept(sales_delivery, "A1", {{"pasdeside", invoice}, {"estfac", 1}});
        for (int quantity : {2, 3}) {
            int source = add_line(sales_delivery, delivery, {{"can", quantity}, {"canfac", quantity}});
            int line = add_line(sales_invoice, invoice,
                                {{"can", quantity},
                                 {"docoritip", sales_delivery},
                                 {"docoriide", delivery},
                                 {"linoriide", source}});
            add_row("dvaprodes", {{"docproide", source},
                                  {"can", quantity},
                                  {"docdestip", sales_invoice},
                                  {"docdeside", invoice},
                                  {"lindeside", line}});
        }
        add_row("dvfrec", {{"docide", invoice}});
        return invoice;
    }
};

TEST_P(DeliveredLineTest, InvoiceOfWholeDeliveriesFreesThem)
{
    int invoice = add_invoice_of_deliveries();
    Document document{company};
    ASSERT_TRUE(document.load_document(invoice)) << error();
    ASSERT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_TRUE(document.lines.empty() && document.surcharges.empty());
    EXPECT_EQ(count("dvfpro") + count("dvfrec") + count("dvaprodes"), 0);
    // The delivery must be free to be invoiced again: no link to the invoice, not marked as
    // invoiced, and no quantity counted as invoiced.
    EXPECT_EQ(rows({"select pasdeside,estfac from dva"}), "0 0");
    EXPECT_EQ(rows({"select canfac from dvapro"}), "0|0");
}

using InterruptedDeletionTest = DeliveredLineTest;

TEST_P(InterruptedDeletionTest, DeletesAllOrNothing)
{
    int invoice = add_invoice_of_deliveries();
    StatementFaults faults;
    // The deletion runs on a second connection while `count` reads through the fixture's own, so
    // the checks see what is really stored and not a transaction still open.
    CompanyDatabase other;
    ASSERT_TRUE(other.open_company_database(connection_text)) << error();
    Document document{other};
    ASSERT_TRUE(document.load_document(invoice)) << error();
    int failures = 0;
    // Makes the first statement fail, then the second, and so on. Each failure must be undone
    // completely, or the next round would not start from the same rows. Once the fault no longer
    // strikes, the whole deletion has run undisturbed and the loop ends.
    for (int statement = 1;; ++statement) {
        faults.fail_at(statement);
        const Verdict verdict = document.delete_lines(Document::PassedOn::refuse);
        if (!faults.has_struck())
            break;
        ++failures;
        EXPECT_EQ(verdict, Verdict::failed) << statement;
        // The loaded lines have to come back as well as the rows, since the same document is used
        // in the next round.
        EXPECT_EQ(document.lines.size(), 2u) << statement;
        ASSERT_EQ(count("dvfpro") + count("dvfrec") + count("dvaprodes"), 5) << statement;
        ASSERT_EQ(rows({"select canfac from dvapro"}), "2|3") << statement;
    }
    // Guards against a loop that ends early because the faults did not reach the deletion's
    // statements.
    EXPECT_GT(failures, 20);
    EXPECT_EQ(count("dvfpro"), 0);
}

// The last line goes first, and comes back with the one that stays.
TEST_P(DeliveredLineTest, AllLinesStayWhenOneWentOn)
{
    add_ids(company, {99});
    int invoice = add_concept(sales_invoice, "F1");
    // Being first, this line is the last to be tried, so the refusal comes when the other is
    // already deleted and has to be restored.
    int credited = add_line(sales_invoice, invoice, {{"can", 1}});
    add_line(sales_invoice, invoice, {{"can", 2}});
    // This row says that the line went on to document 99, which `PassedOn::refuse` does not let
    // pass.
    add_row("dvfprodes",
            {{"docproide", credited}, {"can", -1}, {"docdestip", sales_invoice}, {"docdeside", 99}});

    Document document{company};
    ASSERT_TRUE(document.load_document(invoice)) << error();
    EXPECT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::refused);
    EXPECT_EQ(document.lines.size(), 2u);
    EXPECT_EQ(count("dvfpro"), 2);
}

INSTANTIATE_TEST_SUITE_P(Engines, ContractLineTest, all_engines);
INSTANTIATE_TEST_SUITE_P(Engines, DeliveredLineTest, all_engines);
// The alias gives the fault test a suite name of its own, so it can run on SQLite alone while the
// other delivery tests run on all engines.
INSTANTIATE_TEST_SUITE_P(SQLite, InterruptedDeletionTest, testing::Values(EngineType::sqlite));

} // namespace
} // namespace business
