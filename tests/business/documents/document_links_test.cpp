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
    ASSERT_EQ(update_pending_quantities(company, order), 0) << error();
    EXPECT_EQ(passed_on(order), "0 10 6 0 1 0");
    ASSERT_EQ(update_pending_quantities(company, first), 0) << error();
    EXPECT_EQ(passed_on(first), "0 0 6 0 0 1");
    EXPECT_EQ(value("dva", first.document, "fecfac"), std::to_string(core::date_today_cached()));
}

TEST_P(DocumentLinksTest, DeletedLineGivesItsQuantityBack)
{
    ASSERT_EQ(update_pending_quantities(company, order), 0) << error();
    Document delivery{company};
    ASSERT_EQ(delivery.load_document(second.document), 0) << error();
    ASSERT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::refuse), 0) << error();
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
    EXPECT_EQ(rows({"select lindeside from dvpprodes"}), std::to_string(first.line));

    ASSERT_EQ(delivery.load_document(first.document), 0) << error();
    EXPECT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::refuse), -1);
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
    EXPECT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::release), 0) << error();
    EXPECT_EQ(rows({"select docoritip,docoriide,linoriide from dvfpro"}), "0 0 0");
    EXPECT_EQ(rows({"select count(*) from dvaprodes"}), "0");
}

TEST_P(DocumentLinksTest, ChangedLineCountsForItsSources)
{
    Document delivery{company};
    ASSERT_EQ(delivery.load_document(first.document), 0) << error();
    DocumentLine& line = *delivery.lines[0];
    ASSERT_EQ(line.set_column("can", 5), 0) << error();
    ASSERT_EQ(update_source_links(delivery, line), 0) << error();
    EXPECT_EQ(passed_on(order), "0 9 6 0 0 0");
    EXPECT_EQ(line.canfac, 6);
    EXPECT_EQ(delivery.header.estfac, 1);
}

TEST_P(DocumentLinksTest, CreditsDoNotCountButCanFreeWhatTheyTakeBack)
{
    add_line(sales_delivery, "A3", -4, first);
    ASSERT_EQ(update_pending_quantities(company, first), 0) << error();
    EXPECT_EQ(passed_on(first), "0 0 6 0 0 1");
    set_parameter("ges_abounipas", "1");
    ASSERT_EQ(update_pending_quantities(company, first), 0) << error();
    EXPECT_EQ(passed_on(first), "0 0 10 0 0 1");
}

TEST_P(DocumentLinksTest, CirclesOfLinksAreRefused)
{
    add_row("dvfprodes", {{"docproide", invoice.line},
                          {"can", 1},
                          {"docdestip", order.type},
                          {"docdeside", order.document},
                          {"lindeside", order.line}});
    EXPECT_EQ(update_pending_quantities(company, order), -1);
    EXPECT_EQ(error(), "Enlaces recursivos");
}

TEST_P(DocumentLinksTest, ServedOrderMovesToItsSituationAndBack)
{
    set_parameter("tipestser_TIPDVP", "30");
    EXPECT_EQ(company.table("con").write_column(order.document, "est", 10), 0);
    ASSERT_EQ(update_pending_quantities(company, order), 0) << error();
    EXPECT_EQ(situation(), 30);

    auto take_back = [&](double quantity) {
        EXPECT_EQ(
            company.execute_sql({"update dvpprodes set can=? where lindeside=?", quantity, second.line}), 0);
        return update_pending_quantities(company, order);
    };
    ASSERT_EQ(take_back(1), 0) << error();
    EXPECT_EQ(situation(), 10);

    ASSERT_EQ(take_back(4), 0) << error();
    EXPECT_EQ(company.table("con").write_column(order.document, "est", 50),
              0); // something went on from there
    EXPECT_EQ(take_back(1), -1);
    EXPECT_EQ(situation(), 50);
    EXPECT_EQ(passed_on(order), "0 10 6 0 1 0");
}

TEST_P(DocumentLinksTest, WhatWasInvoicedOfADeletedLineNoLongerCounts)
{
    add_line(sales_invoice, "F2", 4, second);
    ASSERT_EQ(update_pending_quantities(company, order), 0) << error();
    Document delivery{company};
    ASSERT_EQ(delivery.load_document(second.document), 0) << error();
    ASSERT_EQ(release_line_links(delivery, *delivery.lines[0], Document::PassedOn::release), 0) << error();
    EXPECT_EQ(passed_on(order), "0 6 6 0 0 0");
}

INSTANTIATE_TEST_SUITE_P(Engines, DocumentLinksTest, all_engines);

} // namespace
} // namespace business
