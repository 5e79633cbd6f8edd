/*
 * Checks how an invoice gets its payment form, bank account, mandate and payment channel from the
 * customer, work, contract, rental or company. Most tests store a header through pay, which loads
 * it, has the payment data chosen and reads the resulting columns back from the database. One test
 * instead switches the form of a loaded invoice, to see when its account is replaced. The bill
 * types created by the fixture decide whose account counts, the company's or the customer's.
 */
#include "business/documents/document.hpp"

#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"

namespace business {
namespace {

class DocumentPaymentTest : public BusinessTest {
protected:
    DocumentPaymentTest()
        : BusinessTest({"dvf", "dvfpro", "dvfrec", "cli", "obr", "obrctr", "cliobrpag", "auxcob", "auxefc",
                        "auxnac", "auxcue", "auxpai", "auxban", "cua", "cen", "mnd", "alq", "auxcueban",
                        "concpa"})
    {
        // The class of the bill type, 1 or 2, is what separates the two ways of collecting; the
        // codes are only labels.
        company_collects = add_row("auxefc", {{"cod", "TRF"}, {"cla", 1}});
        debits_customer = add_row("auxefc", {{"cod", "REC"}, {"cla", 2}});
    }

    // Columns of an invoice after its payment data were chosen.
    std::string pay(ColumnValues header, std::string_view columns)
    {
        // Every call stores a new invoice under the next number, so the same header can be tried
        // again after the surrounding data have changed.
        int id = add_document(11, std::move(header), std::to_string(++invoices));
        Document invoice{company};
        EXPECT_TRUE(invoice.load_document(id)) << error();
        EXPECT_TRUE(invoice.set_document_payment()) << error();
        // The columns come back in one row, separated by spaces, and an empty one leaves its space
        // behind.
        return rows({core::text_printf("select %s from dvf where ide=?", columns), id});
    }

    int company_collects = 0;
    int debits_customer = 0;
    int invoices = 0;
};

TEST_P(DocumentPaymentTest, WorkComesBeforeDelegationEntityAndUsualForm)
{
    auto form = [&](std::string_view code) {
        // The code is also the text of the form, so the text copied to the invoice tells which
        // form was chosen.
        return add_row("auxcob", {{"cod", code}, {"res", code}, {"efeide", company_collects}});
    };
    form("usual");
    // The usual form is named by its code, whereas the customer, the works and the contract refer
    // to theirs by id.
    set_parameter("fac_formacob", "usual");
    int customer = add_concept(4, "C1", {{"pagide", form("customer")}});
    int work = add_row("con", {{"tip", 42}, {"cod", "OB1"}});
    int other_work = add_row("con", {{"tip", 42}, {"cod", "OB2"}});
    // OB1 fits both this pattern and the exact entry below, and the exact one must win. OB2 fits
    // only the pattern.
    add_row("cliobrpag", {{"conide", customer}, {"obr", "OB*"}, {"pagide", form("works")}});
    add_row("cliobrpag", {{"conide", customer}, {"obr", "OB1"}, {"pagide", form("work")}});
    add_row("cliobrpag", {{"conide", customer}, {"delide", 5}, {"pagide", form("delegation")}});
    int contract = add_row("obrctr", {{"obride", work}, {"pagide", form("contract")}});

    // Each case adds a more specific source to those that already apply. The fourth, for instance,
    // has a customer, a delegation and a work, and the work's form is taken even though it is only
    // found by pattern.
    const std::pair<ColumnValues, std::string_view> cases[] = {
        {{}, "usual"},
        {{{"entide", customer}}, "customer"},
        {{{"entide", customer}, {"delide", 5}}, "delegation"},
        {{{"entide", customer}, {"delide", 5}, {"obride", other_work}}, "works"},
        {{{"entide", customer}, {"obride", work}}, "work"},
        {{{"entide", customer}, {"obride", work}, {"ctride", contract}}, "contract"},
    };
    for (const auto& [header, expected] : cases)
        EXPECT_EQ(pay(header, "pagtex"), expected);
}

TEST_P(DocumentPaymentTest, BankIsTheOneThatIsPaidOrPays)
{
    int bank = add_concept(17, "5720001");
    add_row("auxcue", {{"cod", "1"}, {"bancue", "5720001"}, {"ban", "ES91 2100 0418 45 0200051332"}});
    int rental = add_concept(45, "A1", {{"ban", "RENTAL"}});
    int other = add_concept(4, "C2");
    // The customer has two accounts in play: "ban" is their own, to be debited, and "cuebanide"
    // points to the company's bank where they pay.
    int customer = add_concept(4, "C1", {{"ban", "CUSTOMER"}, {"cuebanide", bank}});
    int mandate = add_row("mnd", {{"entide", customer}, {"ban", "CUSTOMER"}, {"fecrec", 1}, {"fecfir", 1}});
    auto collect = [&](int bill_type, int customer_id, int rental_contract) {
        // The bill type is changed on the customer before each invoice, with 0 for none. The
        // invoice starts with an account and a mandate already filled in, so it shows what is
        // replaced, kept or emptied.
        EXPECT_TRUE(company.table("cli").write_column(customer_id, "efeide", bill_type));
        std::string text = pay(
            {{"entide", customer_id}, {"alqide", rental_contract}, {"ban", "BEFORE"}, {"mndide", mandate}},
            "ban,bancue,mndide");
        return text;
    };
    // The leading space belongs to the empty "bancue" column, which is why two spaces come before
    // the mandate.
    std::string kept = " " + std::to_string(mandate);
    // The company's account is taken, "bancue" gets its last ten digits, and the mandate is
    // dropped because the customer is not debited.
    EXPECT_EQ(collect(company_collects, customer, 0), "ES91 2100 0418 45 0200051332 0200051332 0");
    EXPECT_EQ(collect(debits_customer, customer, 0), "CUSTOMER " + kept);
    // The account of the rental contract goes before the customer's, and the mandate, which was
    // made for the customer's account, does not stay.
    EXPECT_EQ(collect(debits_customer, customer, rental), "RENTAL  0");
    EXPECT_EQ(collect(debits_customer, other, 0), "BEFORE  0"); // typed by hand
    // Without a bill type no account is needed, so even the one already on the invoice is emptied.
    EXPECT_EQ(collect(0, customer, 0), "  0");
}

// An account that matches what the former form called for is exchanged for the one the next form
// needs, while any other text counts as typed and stays.
TEST_P(DocumentPaymentTest, AnotherFormHasTheAccountThatItNeeds)
{
    // Forms and invoices draw on the same counter, so their codes never repeat within the test.
    int numbers = 0;
    auto form = [&](int bill_type) {
        return add_row("auxcob", {{"cod", std::to_string(++numbers)}, {"efeide", bill_type}});
    };
    const int transfer = form(company_collects), debit = form(debits_customer), cash = form(0);
    const int bank = add_concept(17, "5720001"), other_bank = add_concept(17, "5720002");
    add_row("auxcue", {{"cod", "1"}, {"bancue", "5720001"}, {"ban", "OURS"}});
    add_row("auxcue", {{"cod", "2"}, {"bancue", "5720002"}, {"ban", "OTHER"}});
    const int customer = add_concept(4, "C", {{"ban", "THEIRS"}, {"cuebanide", bank}});
    struct {
        // The company's bank as set on the invoice, or 0 to fall back on the customer's. In the
        // first case that fallback gives OURS, while in the second the invoice's own bank gives
        // OTHER.
        int banide, form;
        const char* typed;
        int next;
        const char* account;
    } const cases[] = {{0, debit, "THEIRS", transfer, "OURS"},
                       {other_bank, debit, "THEIRS", transfer, "OTHER"},
                       {bank, transfer, "OURS", debit, "THEIRS"},
                       {bank, transfer, "OURS", cash, ""},
                       {bank, transfer, "TYPED", form(company_collects), "TYPED"},
                       {0, cash, "TYPED", debit, "TYPED"}};
    for (auto& [banide, former, typed, next, account] : cases) {
        const int id = add_document(11, {{"entide", customer}, {"banide", banide}, {"ban", typed}},
                                    core::text_printf("F%d", ++numbers));
        Document invoice{company};
        // The account is written after the former form is set, because choosing a form may itself
        // fill it in. Only the last call is under test.
        ASSERT_TRUE(invoice.load_document(id) && invoice.set_payment_form(former) &&
                    invoice.set_header_field("ban", typed) && invoice.set_payment_form(next))
            << error();
        EXPECT_EQ(value("dvf", id, "ban"), account) << typed << " by " << next;
    }
}

TEST_P(DocumentPaymentTest, OnlyPaymentChannelIsTaken)
{
    // This number serves below as the bank account of the company's channel and must reach the
    // invoice.
    add_ids(company, {57});
    set_parameter("cyp_concpa", "1");
    int customer = add_concept(4, "C1", {{"efeide", debits_customer}});
    ColumnValues channel{{"conide", customer}, {"tipescob", 1}, {"tipact", 1}, {"cpacue1", "X"}};
    add_row("concpa", channel);
    // This channel is for another currency, so it does not compete, and the first one is still the
    // only candidate.
    add_row("concpa", {{"conide", customer}, {"tipescob", 1}, {"tipact", 1}, {"cpadiv", "USD"}});
    EXPECT_EQ(pay({{"entide", customer}}, "cpacue1"), "X");
    // With two equal candidates there is no telling which is meant, so none is taken.
    add_row("concpa", channel);
    EXPECT_EQ(pay({{"entide", customer}}, "cpacue1"), "");

    // When the company collects, the channel is looked for under the company itself. The
    // customer's two channels no longer matter, and the bank comes from the channel too.
    int own_company = add_row("con", {{"emp", 0}, {"tip", 88}, {"cod", "ME"}});
    add_row("concpa",
            {{"conide", own_company}, {"tipescob", 1}, {"tipact", 1}, {"cpacue1", "OWN"}, {"cueide", 57}});
    ASSERT_TRUE(company.table("cli").write_column(customer, "efeide", company_collects));
    EXPECT_EQ(pay({{"entide", customer}}, "cpacue1,banide"), "OWN 57");
}

TEST_P(DocumentPaymentTest, FormulaTypedByHandStays)
{
    int form = add_row("auxcob", {{"cod", "30"}, {"res", "30 días"}, {"formul", "30d"}});
    int customer = add_concept(4, "C1", {{"pagide", form}});
    EXPECT_EQ(pay({{"entide", customer}}, "pagtex,pagfor"), "30 días 30d");
    // Only the formula is protected: the text is still taken from the customer's form.
    EXPECT_EQ(pay({{"entide", customer}, {"pagfor", "!"}}, "pagtex,pagfor"), "30 días !");
}

INSTANTIATE_TEST_SUITE_P(Engines, DocumentPaymentTest, database::all_and_pretended_engines,
                         testing::PrintToStringParamName());

} // namespace
} // namespace business
