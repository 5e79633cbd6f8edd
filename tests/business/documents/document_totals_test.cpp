/*
 * Checks the arithmetic of `compute_document_totals` for invoices, foreign currencies and work
 * certifications. Most tests insert a document with lines and surcharges, then call `totals`,
 * which loads it, computes and reads the stored columns back as one string. The fixture's
 * `document` stays loaded after that call, so some tests go on to change it and compute again.
 * Expected figures are worked out by hand from small amounts, with VAT at 0.21.
 */
#include "business/business_test.hpp"
#include "business/documents/document.hpp"
#include "core/text/text_printf.hpp"

namespace business {
namespace {

using namespace document_type;

struct DocumentTotalsTest : BusinessTest {
    DocumentTotalsTest()
        : BusinessTest({"dvf", "dvfpro", "dvfrec", "cer", "cerpro", "cerrec", "dcf", "dcfpro", "dcfrec",
                        "dncpro", "iva", "rec", "pro", "cli", "divmon"})
    {
    }

    // A VAT is two rows under one identifier: the concept in `con` and its rates in `iva`. Lines
    // and surcharges refer to it by that identifier.
    int add_vat(double rate, double surcharge = 0)
    {
        int id = add_row("con", {{"emp", 0}, {"tip", 23}, {"cod", core::text_printf("%f", rate)}});
        EXPECT_EQ(company.execute_sql({"insert into iva (ide,iva,req) values (?,?,?)", id, rate, surcharge}),
                  0);
        return id;
    }

    // The `rec` row is first inserted with its identifier alone, because `write_columns` then
    // updates an existing row with just the rules the test cares about.
    int add_surcharge_concept(const ColumnValues& rules)
    {
        int id = add_row("con", {{"emp", 0}, {"tip", 22}, {"cod", rules.column_list()}});
        EXPECT_EQ(company.execute_sql({"insert into rec (ide) values (?)", id}), 0);
        EXPECT_TRUE(company.table("rec").write_columns(id, rules)) << error();
        return id;
    }

    // Computes and answers some totals as they are stored.
    std::string totals(int id, std::string_view columns = "totbas,totiva,totdoc,tot,totpag")
    {
        // Loading anew on each call picks up rows that a test changed by plain SQL since the last
        // one.
        EXPECT_TRUE(document.load_document(id)) << error();
        EXPECT_TRUE(document.compute_document_totals()) << error();
        return rows({core::text_printf("select %s from %s where ide=?", columns, document.table_name()), id});
    }

    // Both initializers need the open company, which the base class has ready by the time members
    // are built.
    Document document{company};
    int vat = add_vat(0.21, 0.052);
};

INSTANTIATE_TEST_SUITE_P(Engines, DocumentTotalsTest, all_engines);

TEST_P(DocumentTotalsTest, SurchargesCountByTheirClass)
{
    // With `aplsub` set, the surcharges that follow are taken on the base already changed by this
    // one. In "one on the other", 10 % off 100 leaves 90, and the next 10 % adds 9, giving 99
    // instead of 100.
    const int becomes_base = add_surcharge_concept({{"aplsub", 1}});
    // Class 0 raises the base and class 1 lowers it; VAT follows only if the surcharge has its own
    // `ivaide`, so the fixed discount leaves 21 on a base of 70. Class 3 takes 15 % of the base
    // from `tot`. Class 8 adds 10 % of 121, or 12.1, to `tot` but not to `totdoc`. Class 2 lowers
    // `totpag` alone, by 5 % of 121, or 6.05. With `valfij` 2 the typed `cuo` of 7 counts and the
    // percentage does not.
    struct {
        std::string_view name;
        std::vector<ColumnValues> surcharges;
        std::string_view totals;
    } cases[] = {
        {"none", {}, "100 21 121 121 121"},
        {"a charge with VAT",
         {{{"reccla", 0}, {"valpor", 0.1}, {"ivaide", vat}}},
         "110 23.1 133.1 133.1 133.1"},
        {"a fixed discount", {{{"reccla", 1}, {"valdef", 2}, {"valcan", 30.0}}}, "70 21 91 91 91"},
        {"one on the other",
         {{{"reccla", 1}, {"valpor", 0.1}, {"recide", becomes_base}}, {{"reccla", 0}, {"valpor", 0.1}}},
         "99 21 120 120 120"},
        {"a retention", {{{"reccla", 3}, {"valpor", 0.15}}}, "100 21 121 106 106"},
        {"an addition on the total", {{{"reccla", 8}, {"valpor", 0.1}}}, "100 21 121 133.1 133.1"},
        {"held back", {{{"reccla", 2}, {"valpor", 0.05}}}, "100 21 121 121 114.95"},
        {"a typed amount",
         {{{"reccla", 3}, {"valpor", 0.15}, {"valfij", 2}, {"cuo", 7.0}}},
         "100 21 121 114 114"},
    };
    for (auto& [name, surcharges, expected] : cases) {
        int invoice = add_document(sales_invoice, {}, name);
        add_line(invoice, {{"can", 2.0}, {"tar", 50.0}, {"tot", 100.0}, {"ivaide", vat}});
        // A line with `lintip` 1 must stay out of the sums; otherwise each base would be 1000
        // higher.
        add_line(invoice, {{"lintip", 1}, {"tot", 1000.0}, {"ivaide", vat}});
        for (auto& surcharge : surcharges)
            add_surcharge(invoice, surcharge);
        EXPECT_EQ(totals(invoice), expected) << name;
    }
}

TEST_P(DocumentTotalsTest, SomeSurchargesCountForCertainProducts)
{
    // The patterns match MAT1 but not WORK, so the charge is 10 % of 30 and the base becomes 103.
    // The retention takes the matching share of that base, 30.9, and 10 % of it is 3.09, which
    // leaves 99.91.
    int concept_id = add_surcharge_concept({{"proval", 1}, {"procod", "TOOL*, MAT*"}});
    int invoice = add_document(sales_invoice);
    for (auto [code, amount] : {std::pair{"MAT1", 30.0}, {"WORK", 70.0}}) {
        int product = add_row("con", {{"emp", 0}, {"tip", 3}, {"cod", code}});
        add_line(invoice, {{"proide", product}, {"tot", amount}});
    }
    add_surcharge(invoice, {{"reccla", 0}, {"valpor", 0.1}, {"recide", concept_id}});
    add_surcharge(invoice, {{"reccla", 3}, {"valpor", 0.1}, {"recide", concept_id}}); // on 30 % of 103
    EXPECT_EQ(totals(invoice, "totbas,tot"), "103 99.91");
}

TEST_P(DocumentTotalsTest, CustomsInvoicesInPeruChargeVatAlone)
{
    set_parameter("pais_cod", "PE");
    int invoice = add_document(purchase_invoice, {{"cla", 1046}});
    add_line(invoice, {{"tot", 100.0}, {"ivaide", vat}});
    // This line's VAT is the typed 4 instead of 21, so the VAT is 21 + 4 = 25. The base is still
    // stored as 200 but is not part of the document's total.
    add_line(invoice, {{"tot", 100.0}, {"ivaide", vat}, {"cuoman", 1}, {"ivacuo", 4.0}});
    EXPECT_EQ(totals(invoice), "200 25 25 25 25");
}

TEST_P(DocumentTotalsTest, TypedVatIsSummedLineByLine)
{
    int invoice = add_document(sales_invoice, {{"ivareq", 1}});
    // While no VAT is typed, the base is summed before rounding: 0.04 at 0.21 is 0.0084, which
    // rounds to 0.01. Once the other line has a typed 5, this line is rounded by itself, its
    // 0.0042 becomes 0, and the sum is 5, not 5.01.
    add_line(invoice, {{"tot", 0.02}, {"ivaide", vat}});
    int line = add_line(invoice, {{"tot", 0.02}, {"ivaide", vat}});
    EXPECT_EQ(totals(invoice, "totiva"), "0.01");
    EXPECT_EQ(company.execute_sql({"update dvfpro set cuoman=1,ivacuo=5 where ide=?", line}), 0);
    EXPECT_EQ(totals(invoice, "totiva"), "5");
}

TEST_P(DocumentTotalsTest, NothingIsWrittenWhenNothingChanges)
{
    int invoice = add_document(sales_invoice);
    add_line(invoice, {{"tot", 100.0}, {"ivaide", vat}});
    add_surcharge(invoice, {{"reccla", 1}, {"valpor", 0.1}});
    // The discount has no VAT of its own, so the total is 90 plus 21 on the full 100. This call
    // also stores the totals that the computation below must find unchanged.
    EXPECT_EQ(totals(invoice, "totdoc"), "111");
    for (auto table : {"dvf", "dvfpro", "dvfrec"})
        ASSERT_EQ(
            company.execute_sql(core::text_printf("create trigger on_%s before update on %s for each row"
                                                  " begin update con set res='written'; end",
                                                  table, table)),
            0)
            << error();
    const char* was_written = "select distinct res from con where res='written'";
    EXPECT_TRUE(document.compute_document_totals()) << error();
    EXPECT_EQ(rows(was_written), "");
    // A real change has to fire a trigger; without this, the empty result above could just mean
    // that the triggers do not work.
    EXPECT_TRUE(document.lines[0]->set_column("res", "A")) << error();
    EXPECT_EQ(rows(was_written), "written");
}

TEST_P(DocumentTotalsTest, WeightsComeFromProductsUnlessTyped)
{
    int product = add_row("con", {{"emp", 0}, {"tip", 3}, {"cod", "P"}});
    EXPECT_EQ(company.execute_sql({"insert into pro (ide,pes,dimvol) values (?,?,?)", product, 1.5, 2}), 0);
    int invoice = add_document(sales_invoice, {{"pes", 7.0}});
    add_line(invoice, {{"proide", product}, {"can", 4.0}});
    // With this parameter at 1 the typed 7 stays. At 0 the product's figures times the quantity
    // replace it: 4 × 1.5 = 6 in weight and 4 × 2 = 8 in volume.
    set_parameter("ges_manpes", "1");
    EXPECT_EQ(totals(invoice, "pes"), "7");
    set_parameter("ges_manpes", "0");
    EXPECT_EQ(totals(invoice, "pes,volum"), "6 8");
}

TEST_P(DocumentTotalsTest, ForeignDocumentsHaveTheirTotalsInBothCurrencies)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"decimp", 2}});
    // Two at 100 less 10 % are 180 dollars, or 90 at a rate of 0.5. The retention takes 10 % of
    // each base: 90 + 18.9 − 9 = 99.9, and 180 + 37.8 − 18 = 199.8.
    int invoice = add_document(sales_invoice, {{"divcod", "USD"}, {"divcam", 0.5}});
    int line =
        add_line(invoice, {{"can", 2.0}, {"tardiv", 100.0}, {"dto", "10"}, {"tot", 90.0}, {"ivaide", vat}});
    add_surcharge(invoice, {{"reccla", 3}, {"valpor", 0.1}});
    EXPECT_EQ(totals(invoice, "totbas,totiva,tot,totbasdiv,totivadiv,totdiv"), "90 18.9 99.9 180 37.8 199.8");

    // VAT that was typed follows the exchange rate.
    EXPECT_EQ(company.execute_sql({"update dvfpro set cuoman=1,ivacuo=20 where ide=?", line}), 0);
    EXPECT_EQ(totals(invoice, "totiva,totivadiv"), "20 40");
    // The 40 in foreign currency is the amount that holds, and the other is derived from it anew:
    // 40 × 0.25 = 10.
    ASSERT_TRUE(document.set_header_field("divcam", 0.25)) << error();
    ASSERT_TRUE(document.compute_document_totals()) << error();
    EXPECT_EQ(rows("select totiva,totivadiv from dvf"), "10 40");
}

TEST_P(DocumentTotalsTest, ACertificationOfNothingHasNoTotalsButItsProduction)
{
    int concept_id = add_surcharge_concept({{"cla", 0}});
    // The stale 5 must be overwritten with 0, and so must the surcharge's `cuo` of 9, since the
    // line has no amount. The production still gets the 13 %: 1000 becomes 1130 and 200 becomes
    // 226.
    int certification = add_document(work_certification, {{"totdoc", 5.0}});
    add_line(certification, {{"impproori", 1000.0}, {"imppropar", 200.0}});
    int surcharge =
        add_surcharge(certification, {{"reccla", 0}, {"recide", concept_id}, {"valpor", 0.13}, {"cuo", 9.0}});
    EXPECT_EQ(totals(certification, "totdoc,totproori,totprcori,totprcpar"), "0 1000 1130 226");
    EXPECT_EQ(value("cerrec", surcharge, "cuo"), "0");
}

TEST_P(DocumentTotalsTest, NothingIsStoredWhenAVatCannotBeRead)
{
    int invoice = add_document(sales_invoice);
    add_line(invoice, {{"tot", 100.0}, {"ivaide", vat}});
    // Without the table the rate cannot be read, so the computation must fail before it stores any
    // total, even those that need no VAT.
    EXPECT_EQ(company.execute_sql("drop table iva"), 0);
    ASSERT_TRUE(document.load_document(invoice)) << error();
    EXPECT_FALSE(document.compute_document_totals());
    EXPECT_EQ(rows("select tot from dvf"), "0");
}

TEST_P(DocumentTotalsTest, AForeignInvoiceIsInWholeCents)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.9}, {"decimp", 2}});
    const int invoice = add_document(sales_invoice, {{"divcod", "USD"}, {"divcam", 0.9}});
    // Foreign totals are computed from the foreign price: 100.01 less 5.00 is 95.01, its VAT 19.95
    // and the sum 114.96. Converting the other currency's totals would drift: VAT on 85.51 is
    // 17.96, and 17.96 / 0.9 gives 19.96.
    add_line(invoice, {{"can", 1.0}, {"tardiv", 100.01}, {"tar", 90.009}, {"tot", 90.01}, {"ivaide", vat}});
    add_surcharge(invoice, {{"reccla", 1}, {"valpor", 0.05}, {"ivaide", vat}});
    EXPECT_EQ(totals(invoice, "totbasdiv,totivadiv,totpagdiv"), "95.01 19.95 114.96");
}

} // namespace
} // namespace business
