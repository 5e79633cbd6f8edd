#include "business/documents/document.hpp"

#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"
#include "business/user_at_screen.hpp"
#include "database/failing_driver.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/several_users.hpp"

namespace business {
namespace {

class DocumentEntityTest : public BusinessTest {
protected:
    DocumentEntityTest()
        : BusinessTest(with_price_tables(
              {"dvf",       "dvfpro", "dvfrec", "obrctr",    "cliobrpag", "auxcob",    "auxefc", "auxnac",
               "auxcue",    "auxpai", "cua",    "cen",       "alq",       "auxcueban", "concnt", "auxtra",
               "condir",    "iva",    "alm",    "entrec",    "rec",       "auxeio",    "concue", "relelecar",
               "dvfprodes", "procli", "obrx",   "auxdel",    "auxobramb", "obramb",    "dcf",    "dcfpro",
               "dcfrec",    "dncpro", "ctr",    "prvobrpag", "auxpag",    "auxefp",    "auxnap", "auxpronat",
               "caa",       "concpa", "mov",    "conb2b",    "concam"}))
    {
        create_referrers_of("dvfpro");
    }
};

TEST_P(DocumentEntityTest, NobodyDeletesTheCustomerOfAnInvoice)
{
    create_tables(
        {"rcc", "rac", "conext", "conque", "conact", "conala", "rcg", "gra", "rca", "cla", "cliweb"});
    std::vector<int> customers, invoices;
    for (int i = 0; i < 200; ++i) {
        customers.push_back(add_concept(4, std::to_string(i)));
        invoices.push_back(add_document(11, {}, std::to_string(i)));
    }
    dictionary::at_once(connection_text, 2, 200, [&](CompanyDatabase& own, int user, int i) {
        if (user == 0)
            return void(dictionary::delete_concept(own, customers[i], {.minds_references = false}));
        Document invoice{own};
        EXPECT_TRUE(invoice.load_document(invoices[i]));
        std::ignore = invoice.set_document_entity(customers[i]);
    });
    EXPECT_EQ(rows("select count(*) from dvf where entide<>0 and entide not in (select ide from con)"), "0");
}

TEST_P(DocumentEntityTest, DocumentTakesOverTheDataOfItsCustomer)
{
    add_ids(company, {3, 6, 7});
    set_parameter("ges_cnttra", "1");
    int customer = add_concept(4, "C1", {{"cif", "B1"}, {"dir", "Calle 1"}, {"ageide", 7}, {"aapp", 1}});
    int title = add_row("auxtra", {{"cod", "1"}, {"res", "Sra."}});
    add_row("concnt", {{"conide", customer}, {"res", "Ruiz"}});
    add_row("concnt", {{"conide", customer}, {"res", "Gil"}, {"condoc", 1}, {"traide", title}});
    add_row("condir",
            {{"conide", customer}, {"tippag", 1}, {"diremp", "Bank"}, {"admtip", 2}, {"admcod", "A2"}});
    add_row("condir", {{"conide", customer}, {"tippag", 1}, {"diremp", "Other"}, {"admtip", 2}});
    int carriage = add_concept(22, "R1", {{"cla", 1}, {"valpor", 0.5}});
    add_row("entrec", {{"conide", customer}, {"recide", carriage}, {"valpor", 0.1}});

    int id = add_document(11, {{"obride", 3}, {"ageide", 6}, {"diremp2", "before"}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(id)) << error();
    ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
    EXPECT_EQ(invoice.header.entide, customer);
    EXPECT_EQ(rows({"select entcod,entres,entcif,dircon1,dirdir1,ageide from dvf where ide=?", id}),
              "C1 C1 B1 Sra. Gil Calle 1 6");
    EXPECT_EQ(rows({"select diremp2,diremp3,cadcod1,cadcod2 from dvf where ide=?", id}), " Bank  A2");
    EXPECT_EQ(rows("select recide,valpor from dvfrec"), std::to_string(carriage) + " 0.1");

    ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
    EXPECT_EQ(invoice.surcharges.size(), 1u);
}

TEST_P(DocumentEntityTest, ASupplierBringsItsBuyerItsBankAndTheNatureOfNewLines)
{
    add_ids(company, {7});
    int expenses = add_concept(17, "60000000");
    int nature = add_row("auxpronat", {{"cod", "N"}, {"cuacomcod", "60000000"}});
    int transfer = add_row("auxefp", {{"cod", "TRF"}, {"cla", 1}});
    int form = add_row("auxpag", {{"cod", "60"}, {"res", "sixty"}, {"efeide", transfer}});
    int supplier = add_concept(
        5, "S", {{"raz", "Sand"}, {"ageide", 7}, {"pagide", form}, {"ban", "THEIRS"}, {"natide", nature}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(15))) << error();
    ASSERT_TRUE(invoice.set_document_entity(supplier)) << error();
    EXPECT_EQ(rows("select entres,empide,pagtex,ban from dcf"), "Sand 7 sixty THEIRS");
    ASSERT_TRUE(invoice.add_line()) << error();
    EXPECT_EQ(rows("select natide,cueide from dcfpro"), core::text_printf("%d %d", nature, expenses));
}

TEST_P(DocumentEntityTest, LinesFollowTheCustomer)
{
    set_parameter("divisas_docv", "1");
    set_parameter("divisa_divbas", "EUR");
    int exempt = add_concept(23, "0", {{"iva", 0.0}});
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.9}});
    int product = add_concept(3, "P1");
    int customer = add_concept(4, "C1", {{"ivaide", exempt}, {"divcod", "USD"}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11))) << error();
    ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
    EXPECT_EQ(invoice.header.divcod, "USD");
    EXPECT_EQ(invoice.header.divcam, 0.9);

    int other = add_concept(4, "C2", {{"prodef", product}});
    int taxed = add_concept(23, "21", {{"iva", 0.21}});
    set_parameter("cuevenivacod", "21");
    ASSERT_TRUE(company.table("cli").write_column(other, "divcod", "GBP"));
    int id = add_document(11, {}, "D2");
    add_line(id, {{"ivaide", exempt}, {"can", 1}});
    ASSERT_TRUE(invoice.load_document(id)) << error();
    ASSERT_TRUE(invoice.set_document_entity(other)) << error();
    EXPECT_EQ(invoice.header.divcod, "");
    EXPECT_EQ(rows({"select proide,ivaide from dvfpro where docide=? order by pos", id}),
              core::text_printf("0 %d|%d %d", exempt, product, taxed));
    ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
    EXPECT_EQ(rows({"select distinct ivaide from dvfpro where docide=?", id}), std::to_string(exempt));
}

TEST_P(DocumentEntityTest, ABillIsBookedOnTheAccountsOfTheRightSupplier)
{
    create_tables({"dcfprodes", "auxfam"});
    struct {
        int account, nature, supplier;
    } landlord, power, typed;
    int number = 0;
    for (auto* one : {&landlord, &power, &typed}) {
        const std::string code = core::text_printf("62%d", ++number);
        one->nature = add_row("auxpronat", {{"cod", code}, {"cuacomcod", code}});
        one->account = add_concept(17, code);
        one->supplier = add_concept(5, code,
                                    {{"cuereside", one->account},
                                     {"cueretide", one->account},
                                     {"natide", one == &landlord ? one->nature : 0}});
    }
    const int retention = add_concept(22, "R", {{"cla", 3}, {"usacue", 1}});
    const int own = add_concept(17, "600");
    const int product = add_concept(3, "P", {{"comide", own}});
    Document bill{company};
    ASSERT_TRUE(bill.load_document(add_document(15)) && bill.set_document_entity(landlord.supplier) &&
                bill.add_surcharge() && bill.surcharges[0]->set_concept(retention))
        << error();
    for (int line = 0; line < 4; ++line)
        ASSERT_TRUE(bill.add_line()) << error();
    ASSERT_TRUE(bill.lines[1]->save({{"proide", product}, {"cueide", own}}) &&
                bill.lines[2]->set_nature(typed.nature) && bill.lines[3]->set_account(typed.account))
        << error();
    for (auto [next, nature] : {std::pair{power, 0}, {landlord, landlord.nature}, {power, 0}}) {
        ASSERT_TRUE(bill.set_document_entity(next.supplier)) << error();
        EXPECT_EQ(rows("select natide,cueide from dcfpro order by pos"),
                  core::text_printf("%d %d|%d %d|%d %d|%d %d", nature, next.account, nature, own,
                                    typed.nature, typed.account, nature, typed.account));
        EXPECT_EQ(rows("select cueide from dcfrec"), std::to_string(next.account));
    }
}

TEST_P(DocumentEntityTest, SurchargeOfADispatchMethodComesAndGoesWithIt)
{
    add_concept(22, "R1");
    add_concept(22, "R2");
    int lorry = add_row("auxeio", {{"cod", "1"}, {"reccod", "R1"}, {"can", 5}});
    int ship = add_row("auxeio", {{"cod", "2"}, {"reccod", "R2"}, {"can", 50}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11))) << error();
    for (auto [method, surcharges] : {std::pair{lorry, "R1 5"}, {ship, "R2 50"}, {0, ""}}) {
        ASSERT_TRUE(invoice.set_dispatch_method(method)) << error();
        EXPECT_EQ(rows("select c.cod,r.cuo from dvfrec r join con c on c.ide=r.recide"), surcharges);
        EXPECT_EQ(invoice.header.eioide, method);
    }
}

TEST_P(DocumentEntityTest, AWorkAndItsCustomerComeWholeOrNotAtAllWhateverCallFails)
{
    add_concept(22, "R2");
    add_row("conest", {{"tip", 42}, {"est", 1}, {"cod", "OPEN"}});
    int ship = add_row("auxeio", {{"cod", "2"}, {"reccod", "R2"}, {"can", 50}});
    int customer = add_concept(4, "C1", {{"eioide", ship}, {"prodef", add_concept(3, "P1")}});
    int form = add_row("auxcob", {{"cod", "30"}, {"res", "agreed"}});
    add_row("cliobrpag", {{"conide", customer}, {"obr", "W*"}, {"pagide", form}});
    int work = add_concept(42, "W1", {{"entide", customer}});
    ASSERT_TRUE(company.table("con").write_column(work, "est", 1));
    int lorry = add_row("auxeio", {{"cod", "1"}, {"reccod", "R1"}});
    int former = add_concept(4, "C0", {{"ageide", 5}, {"eioide", lorry}});
    int id = add_document(11, {{"entide", former}, {"ageide", 5}, {"eioide", lorry}});
    int carriage = add_surcharge(id, {{"recide", add_concept(22, "R1")}});
    company.close();
    FailingDriver::insert(connection_text);
    const Statement stored{
        "select d.entcod,d.ageide,d.pagtex,d.tot,(select max(obride) from dvfpro) from dvf d"};
    for (int call = 1; call < 1000; ++call) {
        ASSERT_TRUE(company.open_company_database(connection_text)) << error(); // with nothing remembered
        const std::string before = rows(stored);
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(id)) << error();
        FailingDriver::fail_at(call);
        const Status status = invoice.set_work(work);
        bool has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        ASSERT_EQ(!status, has_failed) << "call " << call << error();
        if (!has_failed)
            break;
        EXPECT_EQ(rows(stored), before) << "call " << call;
        EXPECT_TRUE(invoice.header.entide == former && invoice.header.tot == 0 && invoice.lines.empty() &&
                    invoice.surcharges.size() == 1 && invoice.surcharges[0]->ide == carriage)
            << "call " << call;
    }
    EXPECT_EQ(rows(stored), core::text_printf("C1 0 agreed 50 %d", work));
}

TEST_P(DocumentEntityTest, CurrencyComesBeforeTheDefaultProductWhereCurrenciesAreUsed)
{
    set_parameter("divisa_divbas", "EUR");
    add_row("divmon", {{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.9}});
    int customer = add_concept(4, "C1", {{"divcod", "USD"}, {"prodef", add_concept(3, "P1")}});
    for (auto [uses_currencies, currency] : {std::pair{"0", ""}, {"1", "USD"}}) {
        set_parameter("divisas_docv", uses_currencies);
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(add_document(11, {}, uses_currencies))) << error();
        ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
        EXPECT_EQ(invoice.header.divcod, currency);
    }
}

TEST_P(DocumentEntityTest, AnAccountGoesWithItsCustomerAndOnlyThen)
{
    int debit = add_row("auxefc", {{"cod", "REC"}, {"cla", 2}});
    int first = add_concept(4, "C1", {{"efeide", debit}});
    int second = add_concept(4, "C2", {{"efeide", debit}});
    for (auto [uses_channels, column] : {std::pair{"0", "ban"}, {"1", "cpacue1"}}) {
        set_parameter("cyp_concpa", uses_channels);
        int id = add_document(11, {{"entide", first}, {column, "TYPED"}}, column);
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(id)) << error();
        for (auto [customer, account] : {std::pair{first, "TYPED"}, {second, ""}}) {
            ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
            EXPECT_EQ(value("dvf", id, column), account) << column;
        }
    }
}

TEST_P(DocumentEntityTest, TheOwnerSaysWhetherLinesTakeTheVatOfTheCustomer)
{
    int exempt = add_concept(23, "0"), reduced = add_concept(23, "10", {{"iva", 0.1}});
    int customer = add_concept(4, "C1", {{"ivaide", exempt}});
    UserAtScreen user{company};
    constexpr int escape = -3;
    struct {
        int button, entity, vat;
    } cases[] = {{0, customer, exempt}, {1, customer, reduced}, {2, 0, reduced}, {escape, 0, reduced}};
    for (auto [button, entity, vat] : cases) {
        int id = add_document(11, {}, std::to_string(button));
        int line = add_line(id, {{"ivaide", reduced}});
        Document invoice{company, Owner::user};
        user.button = button;
        ASSERT_TRUE(invoice.load_document(id) && invoice.set_document_entity(customer)) << error();
        EXPECT_EQ(value("dvf", id, "entide") + " " + value("dvfpro", line, "ivaide"),
                  core::text_printf("%d %d", entity, vat));
        EXPECT_TRUE(user.seen().ends_with("del documento?\n\nNuevo IVA : 0 · 0")) << button;
    }
}

// What he brought goes with a customer who was chosen by mistake; what was typed by hand stays.
TEST_P(DocumentEntityTest, TheNextCustomerHasNothingOfTheFormerOne)
{
    add_ids(company, {5, 6, 77, 78});
    set_parameter("divisas_docv", "1");
    const int retention = add_concept(22, "RET", {{"cla", 3}}),
              bill = add_row("auxefc", {{"cod", "REC"}, {"cla", 2}});
    const int other_bill = add_row("auxefc", {{"cod", "CASH"}});
    const int days = add_row("auxcob", {{"cod", "60"}, {"res", "60 days"}, {"efeide", bill}});
    const int wrong = add_concept(4, "A",
                                  {{"divcod", "USD"},
                                   {"ageide", 5},
                                   {"pagide", days},
                                   {"cypnatide", 8},
                                   {"almide", add_concept(2, "W")},
                                   {"cenide", add_concept(21, "K")}});
    const int taxed = add_concept(23, "21", {{"iva", 0.21}});
    ASSERT_TRUE(company.table("cli").write_columns(
        wrong, {{"ivaide", add_concept(23, "0")},
                {"prodef", add_concept(3, "P", {{"pvp", 10.0}, {"ivaide", taxed}})}}));
    const int right = add_concept(4, "B");
    add_row("entrec", {{"conide", wrong}, {"recide", retention}, {"valpor", 0.15}});
    add_row("entrec", {{"conide", right}, {"recide", retention}, {"valpor", 0.07}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11))) << error();
    ASSERT_TRUE(invoice.set_document_entity(wrong) && invoice.set_document_entity(right)) << error();
    const char* brought = "select divcod,pagtex,efeide,cypnatide,ageide,almide,cenide from dvf where ide=?";
    EXPECT_EQ(rows({brought, invoice.header.ide}), "  0 0 0 0 0");
    EXPECT_EQ(rows("select valpor from dvfrec") + rows("select ide from dvfpro"), "0.07");

    ASSERT_TRUE(invoice.load_document(add_document(11, {}, "D2"))) << error();
    ASSERT_TRUE(invoice.set_document_entity(wrong)) << error();
    ASSERT_TRUE(invoice.surcharges.at(0)->set_percentage(0.19) && invoice.lines.at(0)->set_quantity(1))
        << error();
    ASSERT_TRUE(invoice.save_header({{"divcod", "GBP"},
                                     {"pagtex", "now"},
                                     {"efeide", other_bill},
                                     {"cypnatide", 9},
                                     {"ageide", 6},
                                     {"almide", 77},
                                     {"cenide", 78}}))
        << error();
    ASSERT_TRUE(invoice.set_document_entity(right)) << error();
    EXPECT_EQ(rows({brought, invoice.header.ide}), core::text_printf("GBP now %d 9 6 77 78", other_bill));
    EXPECT_EQ(rows({"select valpor from dvfrec where docide=?", invoice.header.ide}), "0.19");
    EXPECT_EQ(rows("select can,ivaide from dvfpro"), core::text_printf("1 %d", taxed));
}

TEST_P(DocumentEntityTest, LinesFollowFromTheWrongCustomerToTheRightOne)
{
    add_ids(company, {5, 6, 7});
    const int product = add_concept(3, "P", {{"pvp", 10.0}}), other = add_concept(3, "Q", {{"pvp", 10.0}});
    const int depot = add_concept(2, "A"), site = add_concept(2, "B"), chosen = add_concept(2, "C");
    const int wrong = add_concept(4, "W", {{"ageide", 5}, {"almide", depot}});
    const int right = add_concept(4, "R", {{"ageide", 6}, {"almide", site}});
    add_row("tarcli", {{"ent", wrong}, {"formul", "PVP"}, {"dto", "40"}});
    add_row("tarcli", {{"ent", right}, {"pro", product}, {"formul", "9"}}, 77);
    const int agreed = add_concept(3, "AGREED", {{"pvp", 10.0}});
    const int agreement = add_concept(700, "AG", {{"entide", wrong}});
    add_row("amcpro", {{"amcide", agreement}, {"proide", agreed}, {"tar", 4.0}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11)) && invoice.set_document_entity(wrong)) << error();
    for (int id : {product, other, product, product, product, agreed})
        ASSERT_TRUE(invoice.add_line() && invoice.lines.back()->replace_product(id, 1)) << error();
    ASSERT_TRUE(invoice.lines[2]->set_price(8) &&
                invoice.lines[3]->save({{"ageide", 7}, {"docoritip", 10}, {"docoricod", "A1"}}) &&
                invoice.lines[4]->set_warehouse(chosen))
        << error();
    const char* lines = "select tar,dto,ageide,almide from dvfpro order by pos";
    for (int customer : {0, right})
        ASSERT_TRUE(invoice.set_document_entity(customer)) << error();
    EXPECT_EQ(rows(lines), core::text_printf("9  6 %d|10  6 %d|8 40 6 %d|10 40 7 %d|9  6 %d|10  6 %d", site,
                                             site, site, site, chosen, site));
    EXPECT_EQ(invoice.header.tot, 9 + 10 + 4.8 + 6 + 9 + 10);
    ASSERT_TRUE(invoice.set_document_entity(wrong)) << error(); // who was the right one after all
    EXPECT_EQ(rows("select tar,dto from dvfpro order by pos"), "10 40|10 40|8 40|10 40|10 40|4 ");
}

// Ten cost less each, also where they are invoiced in parts.
TEST_P(DocumentEntityTest, AnInvoiceOfTheRightCustomerCostsWhatHisOrderDoes)
{
    create_tables({"dvp", "dvppro", "dvpprodes", "dvprec"});
    const int product = add_concept(3, "P"), wrong = add_concept(4, "W"), right = add_concept(4, "R");
    for (auto [customer, quantity, price] :
         {std::tuple{wrong, 0, "14"}, {wrong, 10, "11"}, {right, 0, "15"}, {right, 10, "12"}})
        add_row("tarcli", {{"ent", customer}, {"can", quantity}, {"formul", price}});
    Document order{company}, invoice{company};
    ASSERT_TRUE(order.load_document(add_document(9)) && invoice.load_document(add_document(11)) &&
                order.set_document_entity(wrong) && invoice.set_document_entity(wrong))
        << error();
    for (const double price : {11, 13}) {
        ASSERT_TRUE(order.add_line() && order.lines.back()->replace_product(product, 10) &&
                    invoice.add_line() && invoice.lines.back()->replace_product(product, 2))
            << error();
        const int source = order.lines.back()->ide;
        DocumentLine& line = *invoice.lines.back();
        add_row("dvpprodes", {{"docproide", source},
                              {"docdestip", 11},
                              {"docdeside", invoice.header.ide},
                              {"lindeside", line.ide}});
        ASSERT_TRUE(line.save({{"docoritip", 9}, {"docoriide", order.header.ide}, {"linoriide", source}}) &&
                    line.set_price(price))
            << error();
    }
    for (auto [document, customer, ordered, invoiced] : {std::tuple{&order, right, "12|12", "11|13"},
                                                         {&invoice, add_concept(4, "X"), "12|12", "11|13"},
                                                         {&invoice, right, "12|12", "12|13"}})
    {
        ASSERT_TRUE(document->set_document_entity(customer)) << error();
        EXPECT_EQ(rows("select tar from dvppro order by pos"), ordered);
        EXPECT_EQ(rows("select tar from dvfpro order by pos"), invoiced);
    }
}

TEST_P(DocumentEntityTest, WhatHadTheUsualPriceHasTheTariffOfTheRightWorkAndCustomer)
{
    const int product = add_concept(3, "P", {{"pvp", 10.0}}), other = add_concept(3, "Q", {{"pvp", 10.0}});
    const int customer = add_concept(4, "C"), work = add_concept(42, "O"), other_work = add_concept(42, "N");
    add_row("tarcli", {{"pro", product}, {"obr", work}, {"formul", "PVP"}, {"dto", "20"}});
    add_row("tarcli", {{"pro", product}, {"obr", other_work}, {"formul", "8"}});
    add_row("tarcli", {{"pro", other}, {"ent", customer}, {"formul", "9"}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11)) && invoice.set_work(add_concept(42, "W")) &&
                invoice.set_document_entity(add_concept(4, "W")))
        << error();
    for (int id : {product, other, other})
        ASSERT_TRUE(invoice.add_line() && invoice.lines.back()->replace_product(id, 1)) << error();
    ASSERT_TRUE(invoice.lines[2]->set_price(7) && invoice.set_work(work) &&
                invoice.set_document_entity(customer))
        << error();
    EXPECT_EQ(rows("select tar,dto from dvfpro order by pos"), "10 20|9 |7 ");
    EXPECT_EQ(invoice.header.tot, 8 + 9 + 7);
    ASSERT_TRUE(invoice.set_work(other_work)) << error();
    EXPECT_EQ(invoice.header.impbru, 8 + 9 + 7) << "the same price without a discount";
}

TEST_P(DocumentEntityTest, ACustomerOfTheOwnCurrencyHasNoForeignInvoices)
{
    set_parameter("divisas_docv", "1");
    set_parameter("divisa_divbas", "EUR");
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11)) &&
                invoice.set_document_entity(add_concept(4, "C", {{"divcod", "EUR"}})))
        << error();
    EXPECT_FALSE(invoice.is_foreign());
}

TEST_P(DocumentEntityTest, TheReceiverOfAnInvoiceGoesWithItsCustomer)
{
    const int wrong = add_concept(4, "W", {{"coddire", "L01"}, {"raz", "Soria"}, {"envb2b", 1}});
    const int right = add_concept(4, "R", {{"coddire", "L02"}, {"raz", "Burgos"}});
    for (auto [typed, expected] : {std::pair{"L01", "L02 Burgos 0"}, {"L09", "L09 Soria 1"}}) {
        const int id = add_document(11, {{"entide", wrong}}, typed);
        add_row("conb2b", {{"reccod", typed}, {"recnom", "Soria"}, {"envb2b", 1}}, id);
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(id) && invoice.set_document_entity(right)) << error();
        EXPECT_EQ(rows({"select reccod,recnom,envb2b from conb2b where ide=?", id}), expected);
    }
}

TEST_P(DocumentEntityTest, TheLogTellsWhoGaveAnInvoiceToAnotherCustomer)
{
    set_parameter("logcam11", "entide");
    const int wrong = add_concept(4, "W"), right = add_concept(4, "R");
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11, {{"entide", wrong}})) &&
                invoice.set_document_entity(right) && invoice.set_document_entity(right))
        << error();
    EXPECT_EQ(rows("select cam,valant,valnue from concam"), core::text_printf("entide %d %d", wrong, right));
}

TEST_P(DocumentEntityTest, GoodsDoNotGoToTheWarehouseOfTheFormerSupplier)
{
    set_parameter("ges_diralm", "1");
    set_parameter("fac_almcom", "OURS");
    add_concept(2, "OURS", {{"dir", "Main St 1"}});
    const int theirs = add_concept(2, "THEIRS", {{"dir", "Far Rd 9"}});
    const int wrong = add_concept(5, "A", {{"almide", theirs}}), right = add_concept(5, "B");
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(15)) && invoice.apply_defaults()) << error();
    ASSERT_TRUE(invoice.set_document_entity(wrong)) << error();
    EXPECT_EQ(rows("select diremp2,dirdir2 from dcf"), "THEIRS Far Rd 9");
    ASSERT_TRUE(invoice.set_document_entity(right)) << error();
    EXPECT_EQ(rows("select diremp2,dirdir2 from dcf"), "OURS Main St 1");
}

TEST_P(DocumentEntityTest, AnInvoiceIsTaxedAndPaidAsTheRightWorkWants)
{
    set_parameter("cuevenivacod", "21");
    add_concept(23, "21", {{"iva", 0.21}});
    const int reduced = add_concept(23, "10", {{"iva", 0.1}}), exempt = add_concept(23, "0");
    const int now = add_row("auxcob", {{"cod", "0"}}), later = add_row("auxcob", {{"cod", "60"}});
    const int wrong = add_concept(42, "W", {{"pagide", later}});
    const int house = add_concept(42, "H", {{"ivaide", reduced}});
    for (auto [vat, total] : {std::pair{0, 110}, {exempt, 100}}) {
        const int customer = add_concept(4, std::to_string(vat), {{"pagide", now}, {"ivaide", vat}});
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(add_document(11, {}, std::to_string(vat))) &&
                    invoice.set_work(wrong) && invoice.set_document_entity(customer) && invoice.add_line() &&
                    invoice.lines[0]->reprice(100, 1))
            << error();
        EXPECT_EQ(invoice.header.pagide, later);
        ASSERT_TRUE(invoice.set_work(house)) << error();
        EXPECT_EQ(invoice.header.pagide, now);
        EXPECT_EQ(invoice.header.tot, total);
    }
}

TEST_P(DocumentEntityTest, WhatWasTypedOutlastsAnotherWorkOfTheSameCustomer)
{
    const int exempt = add_concept(23, "0"), taxed = add_concept(23, "21", {{"iva", 0.21}});
    const int depot = add_concept(2, "DEPOT"), site = add_concept(2, "SITE");
    const int now = add_row("auxcob", {{"cod", "0"}}), later = add_row("auxcob", {{"cod", "60"}});
    const int customer = add_concept(4, "C", {{"pagide", now}, {"ivaide", exempt}, {"almide", depot}});
    add_row("entrec", {{"conide", customer}, {"recide", add_concept(22, "RET", {{"cla", 3}})}});
    const int wrong = add_concept(42, "W", {{"entide", customer}, {"almide", site}});
    const int right = add_concept(42, "R", {{"entide", customer}, {"almide", site}});
    const int bank = add_concept(17, "572"), typed = add_row("auxcob", {{"cod", "30"}});
    add_row("cliobrpag", {{"conide", customer}, {"obr", "R"}, {"pagide", later}, {"banide", bank}});
    for (auto [former, chosen, form] :
         {std::tuple{0, now, later}, {wrong, now, later}, {wrong, typed, typed}}) {
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(add_document(11, {}, std::to_string(former + chosen))) &&
                    invoice.set_document_entity(customer) && invoice.set_work(former) && invoice.add_line() &&
                    invoice.lines[0]->set_vat(taxed) && invoice.delete_surcharge(0) &&
                    invoice.set_payment_form(chosen) && invoice.set_work(right))
            << error();
        EXPECT_EQ(rows({"select d.pagide,d.banide,d.almide,l.almide,l.ivaide,(select count(*) from dvfrec)"
                        " from dvf d,dvfpro l where l.docide=d.ide and d.ide=?",
                        invoice.header.ide}),
                  core::text_printf("%d %d %d %d %d 0", form, chosen == now ? bank : 0, depot, depot, taxed));
        ASSERT_TRUE(invoice.set_work(wrong)) << error(); // which was the right one after all
        EXPECT_EQ(rows({"select pagide,banide from dvf where ide=?", invoice.header.ide}),
                  core::text_printf("%d 0", chosen));
    }

    const int other = add_concept(42, "X", {{"entide", add_concept(4, "D")}});
    add_row("cliobrpag", {{"conide", customer}, {"obr", "X"}, {"pagide", later}});
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11)) && invoice.set_document_entity(customer) &&
                invoice.set_work(other))
        << error();
    EXPECT_EQ(invoice.header.pagide, 0) << "whatever was agreed on with the wrong customer";
}

TEST_P(DocumentEntityTest, LinesHaveThePricesOfTheRightWork)
{
    const int product = add_concept(3, "P", {{"pvp", 10.0}}), other = add_concept(3, "Q");
    const int wrong = add_concept(42, "W"), right = add_concept(42, "R"), bare = add_concept(42, "B");
    add_row("tarcli", {{"pro", product}, {"obr", wrong}, {"formul", "6"}});
    add_row("tarcli", {{"pro", product}, {"obr", right}, {"formul", "8"}});
    add_row("tarcli", {{"pro", other}, {"formul", "5"}}, 77);
    Document invoice{company};
    ASSERT_TRUE(invoice.load_document(add_document(11)) && invoice.set_work(wrong)) << error();
    for (int id : {product, product, product, other})
        ASSERT_TRUE(invoice.add_line() && invoice.lines.back()->replace_product(id, 1)) << error();
    ASSERT_TRUE(invoice.lines[1]->set_price(7) && invoice.lines[2]->set_column("docoritip", 10)) << error();
    ASSERT_TRUE(company.table("tarcli").write_column(77, "formul", "50")); // for whatever is sold from now on
    for (auto [work, price] : {std::pair{bare, 10}, {right, 8}}) {
        ASSERT_TRUE(invoice.set_work(work)) << error();
        EXPECT_EQ(rows("select tar from dvfpro order by pos"), core::text_printf("%d|7|6|5", price));
        EXPECT_EQ(invoice.header.tot, price + 7 + 6 + 5);
    }
    ASSERT_TRUE(invoice.lines[0]->set_work(wrong)) << error(); // which was the right one for this line
    EXPECT_EQ(invoice.header.tot, 6 + 7 + 6 + 5);
}

// The date of the record counts: what a supplier invoiced in December may come in January.
TEST_P(DocumentEntityTest, WhatIsInTheBooksOfAClosedYearStays)
{
    const int product = add_concept(3, "P"), vat = add_concept(23, "21", {{"iva", 0.21}});
    const int customer = add_concept(4, "C"), account = add_concept(17, "700");
    const int form = add_row("auxcob", {{"cod", "30"}, {"res", "thirty"}});
    auto line = [](Document& invoice) -> DocumentLine& { return *invoice.lines[0]; };
    struct {
        const char* what;
        bool is_in_books;
        std::function<Status(Document&)> change;
    } const changes[] = {
        {"remarks", false, [&](auto& it) { return it.set_header_field("tex", "paid"); }},
        {"payment", false, [&](auto& it) { return it.set_payment_form(form); }},
        {"text", false, [&](auto& it) { return line(it).set_column("res", "pipe"); }},
        {"customer", true, [&](auto& it) { return it.set_document_entity(customer); }},
        {"new line", true, [&](auto& it) { return it.add_line(); }},
        {"product", true, [&](auto& it) { return line(it).set_column("proide", product); }},
        {"quantity", true, [&](auto& it) { return line(it).reprice(5, 2); }},
        {"VAT", true, [&](auto& it) { return line(it).set_vat(vat); }},
        {"typed VAT", true,
         [&](auto& it) {
             return line(it).save({{"cuoman", 1}, {"ivacuo", 2.0}});
         }},
        {"account", true, [&](auto& it) { return line(it).set_account(account); }},
        {"deletion", true,
         [&](auto& it) { return status_after(it.check_line_delete(0, Document::PassedOn::refuse)); }},
    };
    set_parameter("eje_feccierre", "20231231");
    int number = 0;
    for (const int date : {20231231, 20240101})
        for (auto& [what, is_in_books, change] : changes) {
            const int id = add_concept(11, std::to_string(++number), {{"fecdoc", 20231220}}, date);
            add_line(id, {{"can", 1.0}, {"tar", 5.0}, {"pre", 5.0}, {"tot", 5.0}});
            Document invoice{company};
            ASSERT_TRUE(invoice.load_document(id)) << error();
            const bool is_refused = is_in_books && date == 20231231;
            const bool is_done{invoice.store_change([&] { return change(invoice); })};
            EXPECT_EQ(is_done, !is_refused) << what << " at " << date << ": " << error();
        }
}

TEST_P(DocumentEntityTest, GoodsForAWorkGoToItsSite)
{
    set_parameter("ges_diralm", "1");
    const int site = add_concept(2, "SITE", {{"dir", "Main St 1"}}), customer = add_concept(4, "C");
    add_row("condir", {{"conide", customer}, {"tipenv", 1}, {"diremp", "Home"}, {"dir", "Far Rd 9"}});
    for (auto [id, without_work] : {std::pair{0, ", "}, {customer, "Home, Far Rd 9"}}) {
        const int work = add_concept(42, std::to_string(id), {{"almide", site}, {"entide", id}});
        Document invoice{company};
        ASSERT_TRUE(invoice.load_document(add_document(11, {}, std::to_string(work)))) << error();
        auto address = [&] { return invoice.header.diremp2 + ", " + invoice.header.dirdir2; };
        ASSERT_TRUE(invoice.set_work(work)) << error();
        EXPECT_EQ(address(), "SITE, Main St 1");
        ASSERT_TRUE(invoice.set_document_entity(add_concept(4, "OF " + std::to_string(id))) &&
                    invoice.set_document_entity(id))
            << error();
        EXPECT_EQ(address(), "SITE, Main St 1");
        ASSERT_TRUE(invoice.set_work(0)) << error();
        EXPECT_EQ(address(), without_work);
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, DocumentEntityTest, all_engines, testing::PrintToStringParamName());

} // namespace
} // namespace business
