/*
 * Checks what a document and its lines take over from a work, its cost centre, the usual warehouse
 * and the supplier. Each test inserts sparse concepts with `add_subtype`, loads a purchase
 * document into the fixture's `document`, changes it through its setters and compares members or
 * stored rows. Warehouse W1 exists from the constructor on, so tests and parameters can refer to
 * it by code.
 */
#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"
#include "business/documents/document.hpp"
#include "core/text/text_printf.hpp"

namespace business {
namespace {

using namespace document_type;

struct DocumentWorkTest : BusinessTest {
    DocumentWorkTest()
        : BusinessTest({"dcf",    "dcfpro",    "dcfrec", "ctr", "ctrpro", "ctrrec", "dnc",       "dncpro",
                        "rqspro", "auxfam",    "obr",    "cen", "alm",    "iva",    "prv",       "auxcueban",
                        "cua",    "auxpronat", "caa",    "pro", "obrx",   "auxdel", "auxobramb", "obramb"})
    {
        add_subtype(2, "W1", "alm", {{"dir", "Main St 1"}});
    }

    // A concept with only the columns that matter.
    int add_subtype(int type, std::string_view code, std::string_view table, const ColumnValues& values)
    {
        // The code is stored as `res` too, so a column copied from either of them reads the same
        // in the expected strings.
        int id = add_row("con", {{"emp", 0}, {"tip", type}, {"cod", code}, {"res", code}});
        EXPECT_EQ(company.execute_sql({core::text_printf("insert into %s (ide) values (?)", table), id}), 0);
        EXPECT_TRUE(company.table(table).write_columns(id, values)) << error();
        return id;
    }
    // Looks up by code alone, whatever the type, so codes must not repeat within a test.
    int id_of(std::string_view code) { return company.query_int({"select ide from con where cod=?", code}); }

    Document document{company};
};

INSTANTIATE_TEST_SUITE_P(Engines, DocumentWorkTest, all_engines);

TEST_P(DocumentWorkTest, AWorkBringsItsCostCentreAndThatItsWarehouse)
{
    add_ids(company, {77});
    set_parameter("ges_diralm", "1");
    // The chain runs from the work to this centre, and from the centre to its account 77 and its
    // warehouse W1. With `ges_diralm` on, the warehouse's name and address are also copied into
    // the document.
    int centre = add_subtype(21, "C1", "cen", {{"gaside", 77}, {"almide", id_of("W1")}});
    int work = add_subtype(42, "B1", "obr", {{"cenide", centre}});
    ASSERT_TRUE(document.load_document(add_document(purchase_invoice))) << error();
    ASSERT_TRUE(document.set_work(work)) << error();
    EXPECT_EQ(document.header.cenide, centre);
    EXPECT_EQ(rows("select obride,caaide,almide,diremp2,dirdir2 from dcf"),
              core::text_printf("%d 77 %d W1 Main St 1", work, id_of("W1")));
}

TEST_P(DocumentWorkTest, LinesFollowFromTheWrongWorkToTheRightOne)
{
    add_ids(company, {77});
    set_parameter("fac_almcom", "W1");
    const int site = add_subtype(2, "W2", "alm", {});
    const int centre = add_subtype(21, "C1", "cen", {}), other_centre = add_subtype(21, "C2", "cen", {});
    const int account = add_subtype(19, "C1.60", "caa", {{"cenide", centre}});
    const int other_account = add_subtype(19, "C2.60", "caa", {{"cenide", other_centre}});
    // Only this work has a warehouse of its own, W2. The other two have none, so under them the
    // document falls back to the usual W1.
    const int wrong = add_subtype(42, "B1", "obr", {{"cenide", centre}, {"almide", site}});
    const int right = add_subtype(42, "B2", "obr", {{"cenide", other_centre}});
    const int bare = add_subtype(42, "B3", "obr", {});
    ASSERT_TRUE(document.load_document(add_document(purchase_invoice)) && document.set_work(wrong))
        << error();
    for (int line = 0; line < 3; ++line)
        ASSERT_TRUE(document.add_line() && document.lines[line]->set_analytic_account(account, true))
            << error();
    // Makes the lines differ. The first still agrees with the document and follows it in
    // everything; the second has its own work and is left alone entirely; the third has its own
    // warehouse, keeps that, and follows in the rest.
    ASSERT_TRUE(document.lines[1]->set_column("obride", 77) && document.lines[2]->set_warehouse(77))
        << error();
    const char* charged = "select obride,cenide,caaide,almide from dcfpro order by pos";
    const int usual = id_of("W1");
    // The cases run in order on one document, each starting from what the last one left. Moving to
    // `right` turns C1.60 into C2.60, the same account under the new centre. Work 0 clears the
    // account, so going back to `right` restores the centre but has no account left to translate.
    struct {
        int work, centre, account;
    } const cases[] = {
        {right, other_centre, other_account}, {0, 0, 0}, {right, other_centre, 0}, {bare, 0, 0}};
    for (auto& [work, its_centre, its_account] : cases) {
        ASSERT_TRUE(document.set_work(work)) << error();
        const std::string its = core::text_printf("%d %d %d", work, its_centre, its_account);
        EXPECT_EQ(rows(charged),
                  core::text_printf("%s %d|77 %d %d %d|%s 77", its, usual, centre, account, site, its));
        EXPECT_EQ(rows("select obride,cenide,almide from dcf"),
                  core::text_printf("%d %d %d", work, its_centre, usual));
    }
}

TEST_P(DocumentWorkTest, NewDocumentsBeginWithTheUsualWarehouse)
{
    set_parameter("fac_almcom", "W1");
    ASSERT_TRUE(document.load_document(add_document(purchase_invoice))) << error();
    // The parameter holds a code, while the header gets the identifier of the warehouse with that
    // code.
    ASSERT_TRUE(document.apply_defaults()) << error();
    EXPECT_EQ(document.header.almide, id_of("W1"));
    EXPECT_LT(document.header.hor, 240000);
}

TEST_P(DocumentWorkTest, NewLinesTakeWhatTheDocumentHas)
{
    add_ids(company, {31});
    int vat = add_subtype(23, "IVA", "iva", {{"iva", 0.21}});
    int supplier = add_subtype(5, "S1", "prv", {{"ivaide", vat}, {"cueide", 31}});
    int contract = add_document(purchase_contract, {{"entide", supplier}, {"almide", id_of("W1")}});
    ASSERT_TRUE(document.load_document(contract)) << error();
    // A position past the end counts as the end, just as -1 does.
    for (int position : {-1, 7, 0}) // at the end, at the end, at the beginning
        ASSERT_TRUE(document.add_line(position)) << error();
    ASSERT_TRUE(document.add_surcharge()) << error();
    EXPECT_EQ(document.surcharges.size(), 1u);
    EXPECT_EQ(document.lines.front()->ivaide, vat);
    EXPECT_EQ(document.lines.front()->almide, id_of("W1"));
    // Numbers follow the order of adding, not the position: the third line goes to the front as
    // number 3, and the others keep 1 and 2.
    EXPECT_EQ(document.lines.front()->numlin, 3);
    EXPECT_EQ(rows("select numlin from ctrpro order by pos"), "3|1|2");
}

} // namespace
} // namespace business
