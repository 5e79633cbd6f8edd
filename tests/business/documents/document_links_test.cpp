#include "business/business_test.hpp"
#include "business/documents/document_links.hpp"
#include "core/dates/date.hpp"

namespace business {
namespace {

using namespace document_type;

// An order of 10 with its deliveries of 6 and 4, of which the first one is invoiced.
class DocumentLinksTest : public BusinessTest {
protected:
    DocumentLinksTest()
        : BusinessTest({"dvo", "dvopro", "dvoprodes", "dvp", "dvppro", "dvpprodes", "dvprec", "dva", "dvapro",
                        "dvaprodes", "dvarec", "dvf", "dvfpro", "dvfprodes", "pro", "iva"})
    {
        order = add_line(sales_order, "P1", 10);
        first = add_line(sales_delivery, "A1", 6, order);
        second = add_line(sales_delivery, "A2", 4, order);
        invoice = add_line(sales_invoice, "F1", 6, first);
    }

    // The line of a new document, passed on from another one.
    LineLink add_line(int type, std::string_view code, double quantity, const LineLink& source = {})
    {
        LineLink made{.type = type, .document = add_concept(type, code), .line = 0};
        made.line = add_row(line_table_name(type), {{"docide", made.document},
                                                    {"can", quantity},
                                                    {"docoritip", source.type},
                                                    {"docoriide", source.document},
                                                    {"linoriide", source.line}});
        if (source.line != 0)
            add_row(line_table_name(source.type, "des"), {{"docproide", source.line},
                                                          {"can", quantity},
                                                          {"docdestip", type},
                                                          {"docdeside", made.document},
                                                          {"lindeside", made.line}});
        return made;
    }

    // "canped canser canfac estped estser estfac"
    std::string passed_on(const LineLink& line)
    {
        return rows({core::text_printf("select l.canped,l.canser,l.canfac,d.estped,d.estser,d.estfac"
                                       " from %s l,%s d where l.ide=? and d.ide=l.docide",
                                       line_table_name(line.type),
                                       dictionary::table_of_concept_type(company, line.type).name()),
                     line.line});
    }

    int situation() { return company.table("con").column(order.document, "est").to_int(); }

    LineLink order, first, second, invoice;
};

TEST_P(DocumentLinksTest, LinesKnowWhatWentOnAndDocumentsWhetherAllDid)
{
    ASSERT_TRUE(update_pending_quantities(company, order)) << error();
    EXPECT_EQ(passed_on(order), "0 10 6 0 1 0");
    ASSERT_TRUE(update_pending_quantities(company, first)) << error();
    EXPECT_EQ(passed_on(first), "0 0 6 0 0 1");
    EXPECT_EQ(value("dva", first.document, "fecfac"), std::to_string(core::date_today_cached()));
}

TEST_P(DocumentLinksTest, DeletedLineGivesItsQuantityBack)
{
    ASSERT_TRUE(update_pending_quantities(company, order)) << error();
    Document delivery{company};
    ASSERT_TRUE(delivery.load_document(second.document)) << error();
    ASSERT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::refuse), Verdict::allowed)
        << error();
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
    EXPECT_EQ(rows({"select lindeside from dvpprodes"}), std::to_string(first.line));

    ASSERT_TRUE(delivery.load_document(first.document)) << error();
    EXPECT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::refuse), Verdict::refused);
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
    EXPECT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::release), Verdict::allowed)
        << error();
    EXPECT_EQ(rows({"select docoritip,docoriide,linoriide from dvfpro"}), "0 0 0");
    EXPECT_EQ(rows({"select count(*) from dvaprodes"}), "0");
}

TEST_P(DocumentLinksTest, ChangedLineCountsForItsSources)
{
    Document delivery{company};
    ASSERT_TRUE(delivery.load_document(first.document)) << error();
    DocumentLine& line = *delivery.lines[0];
    ASSERT_TRUE(line.set_column("can", 5)) << error();
    ASSERT_TRUE(update_source_links(delivery, line)) << error();
    EXPECT_EQ(passed_on(order), "0 9 6 0 0 0");
    EXPECT_EQ(line.canfac, 6);
    EXPECT_EQ(delivery.header.estfac, 1);
}

TEST_P(DocumentLinksTest, CreditsDoNotCountButCanFreeWhatTheyTakeBack)
{
    const LineLink back = add_line(sales_delivery, "A3", -4, first);
    ASSERT_TRUE(update_pending_quantities(company, first)) << error();
    EXPECT_EQ(passed_on(first), "0 0 6 0 0 1");
    set_parameter("ges_abounipas", "1");
    ASSERT_TRUE(update_pending_quantities(company, first)) << error();
    EXPECT_EQ(passed_on(first), "0 0 10 0 0 1");

    add_line(sales_invoice, "F2", -4, back);
    set_parameter("ges_abonoapas", "1");
    ASSERT_TRUE(update_pending_quantities(company, back)) << error();
    EXPECT_EQ(passed_on(back), "0 0 -4 0 0 1") << "the credit of a return is its invoice";
}

TEST_P(DocumentLinksTest, CirclesOfLinksAreRefused)
{
    add_row("dvfprodes", {{"docproide", invoice.line},
                          {"can", 1},
                          {"docdestip", order.type},
                          {"docdeside", order.document},
                          {"lindeside", order.line}});
    EXPECT_FALSE(update_pending_quantities(company, order));
    EXPECT_EQ(error(), "Enlaces recursivos");
}

TEST_P(DocumentLinksTest, ServedOrderMovesToItsSituationAndBack)
{
    set_parameter("tipestser_TIPDVP", "30");
    EXPECT_TRUE(company.table("con").write_column(order.document, "est", 10));
    ASSERT_TRUE(update_pending_quantities(company, order)) << error();
    EXPECT_EQ(situation(), 30);

    auto take_back = [&](double quantity) {
        EXPECT_EQ(
            company.execute_sql({"update dvpprodes set can=? where lindeside=?", quantity, second.line}), 0);
        return update_pending_quantities(company, order);
    };
    ASSERT_TRUE(take_back(1)) << error();
    EXPECT_EQ(situation(), 10);

    ASSERT_TRUE(take_back(4)) << error();
    EXPECT_TRUE(company.table("con").write_column(order.document, "est", 50)); // something went on from there
    EXPECT_FALSE(take_back(1));
    EXPECT_EQ(situation(), 50);
    EXPECT_EQ(passed_on(order), "0 10 6 0 1 0");
}

TEST_P(DocumentLinksTest, AnOrderThatGrowsGoesBackToBeforeItWasServed)
{
    struct {
        const char* happens;
        int quantity, served, invoiced, situation;
    } const steps[] = {
        {"is delivered", 10, 10, 0, 30},
        {"is invoiced", 10, 10, 10, 40},
        {"grows", 12, 10, 10, 10},
        {"shrinks", 10, 10, 10, 40},
        {"has an invoice less", 10, 10, 6, 30},
        {"has a delivery less", 10, 6, 6, 10},
        {"is delivered and invoiced", 10, 10, 10, 40},
        {"has a delivery less than was invoiced", 10, 8, 10, 10},
        {"has it again", 10, 10, 10, 30},
        {"has an invoice less", 10, 10, 8, 30},
        {"is invoiced again", 10, 10, 10, 40},
        {"has a delivery less once more", 10, 8, 10, 10},
        {"is invoiced as delivered", 10, 8, 8, 10},
    };
    EXPECT_TRUE(company.table("con").write_column(order.document, "est", 10));
    set_parameter("tipestser_TIPDVP", "30");
    for (const int when_invoiced : {40, 30}) { // which may be the same
        set_parameter("tipestfac_TIPDVP", std::to_string(when_invoiced));
        for (auto [happens, quantity, served, invoiced, expected] : steps) {
            EXPECT_TRUE(company.table("dvppro").write_columns(
                order.line, {{"can", quantity}, {"canser", served}, {"canfac", invoiced}}));
            ASSERT_TRUE(update_document_states(company, order.type, order.document)) << happens << error();
            EXPECT_EQ(situation(), std::min(expected, when_invoiced)) << happens;
        }
    }
}

TEST_P(DocumentLinksTest, AnInvoiceCanGoThatCameBeforeTheDelivery)
{
    set_parameter("tipestser_TIPDVP", "30");
    set_parameter("tipestfac_TIPDVP", "40");
    EXPECT_TRUE(company.table("con").write_column(order.document, "est", 10));
    for (auto [served, invoiced, expected] : {std::array{8, 10, 40}, {10, 10, 30}, {10, 0, 30}, {0, 0, 10}}) {
        EXPECT_TRUE(
            company.table("dvppro").write_columns(order.line, {{"canser", served}, {"canfac", invoiced}}));
        ASSERT_TRUE(update_document_states(company, order.type, order.document)) << error();
        EXPECT_EQ(situation(), expected);
    }
    EXPECT_EQ(rows("select antestfac,antestser from dvp"), "0 0") << "the next time would count them";
}

// By older rules only one of two states remembered it.
TEST_P(DocumentLinksTest, AnOrderGoesBackToTheSituationThatEitherStateRemembers)
{
    set_parameter("tipestser_TIPDVP", "30");
    set_parameter("tipestfac_TIPDVP", "40");
    for (auto [current, is_invoiced, before_served] : {std::array{40, 1, 0}, {30, 0, 40}}) {
        EXPECT_TRUE(company.table("con").write_column(order.document, "est", current));
        EXPECT_TRUE(company.table("dvp").write_columns(
            order.document,
            {{"estser", 1}, {"estfac", is_invoiced}, {"antestser", before_served}, {"antestfac", 10}}));
        ASSERT_TRUE(update_document_states(company, order.type, order.document)) << error();
        EXPECT_EQ(situation(), 10) << current;
    }
}

TEST_P(DocumentLinksTest, WhatWasInvoicedOfADeletedLineNoLongerCounts)
{
    add_line(sales_invoice, "F2", 4, second);
    ASSERT_TRUE(update_pending_quantities(company, order)) << error();
    Document delivery{company};
    ASSERT_TRUE(delivery.load_document(second.document)) << error();
    ASSERT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::release), Verdict::allowed)
        << error();
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
}

// Whichever line is saved after whichever other, all know the same.
TEST_P(DocumentLinksTest, WhatWentOnDoesNotDependOnWhoWasSavedLast)
{
    create_tables({"dvfrec", "rec", "cli", "procli", "mov", "relelecar"});
    create_referrers_of("dvapro");
    create_referrers_of("dvfpro");
    struct {
        const char* parameter;
        bool is_returned, is_return_credited, is_credited;
        const char* passed_on; // of the order served, of the first delivery invoiced
    } const lives[] = {
        {"", false, false, false, "10 6"},
        {"", true, false, false, "6 6"},
        {"ges_abounipas", true, false, false, "6 10"},
        {"", true, true, false, "6 6"},
        {"ges_abounipas", true, true, false, "6 10"},
        {"", false, false, true, "10 2"},
        {"ges_abonoapas", false, false, true, "10 6"},
        {"", true, false, true, "6 2"},
        {"", true, true, true, "6 2"},
        {"ges_almpos", true, true, true, "6 2"},
    };
    const char* quantities = "select 1,ide,canped,canser,canfac from dvppro union all"
                             " select 2,ide,canped,canser,canfac from dvapro order by 1,2";
    auto passed_on = [&] {
        return value("dvppro", order.line, "canser") + " " + value("dvapro", first.line, "canfac");
    };
    int documents = 0;
    for (const auto& life : lives) {
        for (const char* parameter : {"ges_abounipas", "ges_abonoapas", "ges_almpos"})
            set_parameter(parameter, std::string_view{parameter} == life.parameter ? "1" : "0");
        std::vector<LineLink> saved{order, first, second, invoice}, returns;
        auto add_return = [&](int type, const LineLink& source) {
            returns.push_back(add_line(type, core::text_printf("R%d", ++documents), -4, source));
        };
        if (life.is_returned)
            add_return(sales_delivery, first);
        if (life.is_return_credited)
            add_return(sales_invoice, LineLink{returns.back()});
        if (life.is_credited)
            add_return(sales_invoice, invoice);
        saved.insert(saved.end(), returns.begin(), returns.end());

        for (const LineLink& line : saved)
            ASSERT_TRUE(update_pending_quantities(company, line)) << error();
        const std::string all = rows(quantities);
        for (const LineLink& one : saved)
            for (const LineLink& other : saved)
                for (const LineLink& line : {one, other}) {
                    Document own{company};
                    ASSERT_TRUE(own.load_document(line.document)) << error();
                    ASSERT_TRUE(own.lines[0]->reprice(1, own.lines[0]->can)) << error();
                    const std::string about =
                        core::text_printf("%s, %d after %d", life.passed_on, line.type, one.type);
                    ASSERT_EQ(passed_on(), life.passed_on) << about;
                    ASSERT_EQ(rows(quantities), all) << about;
                }
        for (auto line = returns.rbegin(); line != returns.rend(); ++line) {
            Document own{company};
            ASSERT_TRUE(own.load_document(line->document)) << error();
            ASSERT_EQ(own.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
        }
        EXPECT_EQ(passed_on(), lives[0].passed_on) << "after the returns of " << life.passed_on;
    }
}

TEST_P(DocumentLinksTest, AnOrderIsServedWhenItsLastPendingLineIsGone)
{
    create_tables({"relelecar"});
    create_referrers_of("dvppro");
    const int pending = add_row("dvppro", {{"docide", order.document}, {"can", 5.0}, {"tot", 50.0}});
    ASSERT_TRUE(update_pending_quantities(company, order)) << error();
    Document own{company};
    ASSERT_TRUE(own.load_document(order.document) && own.compute_document_totals()) << error();
    EXPECT_EQ(rows("select estser,totdoc from dvp"), "0 50");
    ASSERT_EQ(own.check_line_delete(own.line_index_by_id(pending), Document::PassedOn::refuse),
              Verdict::allowed)
        << error();
    EXPECT_EQ(rows("select estser,totdoc from dvp"), "1 0");
}

INSTANTIATE_TEST_SUITE_P(Engines, DocumentLinksTest, all_engines);

} // namespace
} // namespace business
