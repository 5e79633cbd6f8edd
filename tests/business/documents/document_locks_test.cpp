/*
 * Lets two users, each on a connection of their own, change related documents of one database at
 * the same time, and checks that the stored totals, served quantities, stock and last prices come
 * out as if they had worked in turn. Most tests prepare one document per user and round and hand
 * both lists to at_once, which loads, waits until both are ready and applies the change; the rows
 * are read once both threads have ended. Two tests need no threads: in one a document stays in
 * memory while another connection changes it, in the other the database calls of a change fail one
 * after another.
 */
#include "business/documents/document_links.hpp"
#include "business/stock/serial_list.hpp"
#include "database/failing_driver.hpp"
#include "document_line_test.hpp"

#include <barrier>
#include <thread>

namespace business {
namespace {

using namespace document_type;

class DocumentLocksTest : public DocumentLineTest {
protected:
    DocumentLocksTest()
    {
        create_referrers_of("dvopro");
        create_referrers_of("dvapro");
    }

    // Results that grow with the rounds are computed from this number, and the others are the same
    // for every round, so it can be any count above zero.
    static constexpr int rounds = 4;
    using Documents = std::vector<int>; // one for each round

    // The counter runs on across all document types, so no two documents made here in one test
    // share a number.
    int add_new(int type, ColumnValues header = {})
    {
        return add_document(type, std::move(header), std::to_string(++documents_));
    }

    LineLink add_source(int type, int id, double quantity)
    {
        return {type, id, add_line(id, {{"can", quantity}})};
    }

    // The line of a new document, which has taken nothing yet.
    LineLink pass_on(const LineLink& source, int type)
    {
        // The line number stays 0 until add_line returns it, because the line can only be added
        // once its document exists.
        LineLink made{type, add_new(type), 0};
        made.line = add_line(
            made.document,
            {{"docoritip", source.type}, {"docoriide", source.document}, {"linoriide", source.line}});
        // The link is stored from both ends: the new line names its origin, and this row in the
        // table of the source's type names the destination. No quantity is given, so the source is
        // served only when a test reprices the new line.
        add_row(line_table_name(source.type, "des"), {{"docproide", source.line},
                                                      {"docdestip", type},
                                                      {"docdeside", made.document},
                                                      {"lindeside", made.line}});
        return made;
    }

    // Two users change a document each at the same instant, round after round.
    void at_once(const Documents (&documents)[2], const std::function<Status(Document&, int user)>& change)
    {
        // Each user arrives once per document, after loading it and before changing it, so both
        // act on what was stored before either change. Both lists must be equally long, or the
        // longer one would wait for ever. For the same reason the checks in the loop are EXPECT: a
        // thread that returned early would leave the other at the barrier.
        std::barrier both_ready{2};
        auto work = [&](int user) {
            CompanyDatabase database;
            EXPECT_TRUE(database.open_company_database(connection_text)) << error();
            Document own{database};
            for (int id : documents[user]) {
                EXPECT_TRUE(own.load_document(id)) << error();
                both_ready.arrive_and_wait();
                EXPECT_TRUE(change(own, user)) << error();
            }
        };
        // The threads are joined when they go out of scope, so at_once returns only after both are
        // done, and the barrier and the lambda they refer to outlive them.
        std::jthread one{work, 0}, another{work, 1};
    }

private:
    int documents_ = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, DocumentLocksTest, all_engines);

// Reprice takes the price first and then the quantity, so the users deliver 4 and 6 of the 10
// units offered. If one overwrote the other's sum, 4 or 6 would remain instead of 10.
TEST_P(DocumentLocksTest, SourcesCountWhatBothUsersPassOn)
{
    Documents deliveries[2];
    for (int round = 0; round < rounds; ++round) {
        // Of one line of an order, or through two orders of one line of an offer
        LineLink offered = add_source(sales_offer, add_new(sales_offer), 10);
        // In even rounds both deliveries take from this order line. In odd rounds the second
        // delivery gets an order of its own, and the two only meet at the offer line, two steps
        // up.
        LineLink ordered = pass_on(offered, sales_order);
        deliveries[0].push_back(pass_on(ordered, sales_delivery).document);
        deliveries[1].push_back(
            pass_on(round % 2 ? pass_on(offered, sales_order) : ordered, sales_delivery).document);
    }
    // With "distinct", a single row comes back only if every round ended alike, so one wrong round
    // shows up as an extra row.
    const char* served = "select distinct l.canser,d.estser from dvopro l,dvo d where d.ide=l.docide";
    at_once(deliveries,
            [](Document& delivery, int user) { return delivery.lines[0]->reprice(1, user ? 6 : 4); });
    EXPECT_EQ(rows(served), "10 1");
    // Deleting gives the units back along the same path, again from both sides at once, and must
    // bring the offers down to zero.
    at_once(deliveries, [](Document& delivery, int) {
        return status_after(delivery.delete_lines(Document::PassedOn::refuse));
    });
    EXPECT_EQ(rows(served), "0 0");
    // The orders in between must be freed too, including the second ones of the odd rounds.
    EXPECT_EQ(rows("select distinct canser from dvppro"), "0");
}

TEST_P(DocumentLocksTest, WhoHoldsWhatAnotherChangedMustLoadItAgain)
{
    using Change = std::function<Status(Document&)>;
    const std::pair<const char*, Change> changes[] = {
        {"new line",
         [](Document& own) { return own.add_line() ? own.lines.back()->reprice(7, 1) : Status::failed; }},
        {"quantity", [](Document& own) { return own.lines[1]->reprice(1, 9); }},
        {"line gone",
         [](Document& own) { return status_after(own.check_line_delete(1, Document::PassedOn::refuse)); }},
        {"new surcharge", [](Document& own) { return own.add_surcharge(); }},
        {"percentage", [](Document& own) { return own.surcharges[0]->set_column("valpor", 0.5); }},
        {"header", [](Document& own) { return own.set_header_field("ivareq", 1); }},
    };
    CompanyDatabase database;
    ASSERT_TRUE(database.open_company_database(connection_text)) << error();
    Document other{database};
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        // Each change gets a new offer with two lines and a surcharge, so that no case depends on
        // what an earlier one left.
        const int id = add_new(sales_offer);
        add_line(id, {});
        add_line(id, {});
        add_row("dvorec", {{"docide", id}});
        // Both must load before the change is made; otherwise the first document would already
        // hold the new state and nothing would be refused.
        ASSERT_TRUE(document.load_document(id) && other.load_document(id)) << error();
        ASSERT_TRUE(change(other)) << error();
        EXPECT_FALSE(document.lines[0]->reprice(5, 1));
        EXPECT_NE(error().find("ha cambiado"), std::string::npos) << error();
        // The refused change must leave no trace: the net amount in the header still matches the
        // lines as the other user left them.
        EXPECT_EQ(rows({"select impnet from dvo where ide=?", id}),
                  rows({"select sum(tot) from dvopro where docide=?", id}));
        // Loading again is all it takes for the same change to be accepted.
        ASSERT_TRUE(document.load_document(id)) << error();
        EXPECT_TRUE(document.lines[0]->reprice(5, 1)) << error();
    }
}

// Both users get the same list of offers, but each reprices a line of their own, to 4 and to 6 for
// one unit. The header must add up to 10 whoever saves first.
TEST_P(DocumentLocksTest, TwoWhoChangeOneDocumentAtOnceLeaveTheTotalOfItsLines)
{
    Documents offers;
    for (int round = 0; round < rounds; ++round) {
        add_line(offers.emplace_back(add_new(sales_offer)), {});
        add_line(offers.back(), {});
    }
    // The one who comes second may be refused for holding an old document, and then loads it and
    // tries again. One retry is enough, because the other user changes each offer only once. The
    // inner lambda looks the line up at each call, so the retry works on the lines just loaded.
    at_once({offers, offers}, [](Document& offer, int user) {
        auto change = [&] { return offer.lines[user]->reprice(user ? 6 : 4, 1); };
        return change() || (offer.load_document(offer.header.ide) && change()) ? Status::done
                                                                               : Status::failed;
    });
    EXPECT_EQ(rows("select distinct impnet from dvo"), "10");
}

TEST_P(DocumentLocksTest, WhatComesWithDefaultProductsWaitsForNobodyInACircle)
{
    create_tables({"concnt", "auxtra", "condir", "entrec", "auxeio", "obrctr", "cliobrpag", "prvobrpag",
                   "auxcob", "auxpag", "auxefc", "auxefp", "auxnac", "auxnap", "auxcueban"});
    int warehouse = add_concept(2, "A1");
    auto add_product = [&](std::string_view code, ColumnValues own = {}) {
        own.set("tipmov", 1);
        return add_concept(3, code, std::move(own));
    };
    // The customer's is linked to P and Q; the supplier's is made of Q, and of one that P is promoted for.
    int p = add_product("P"), q = add_product("Q"), old = add_product("OLD");
    // The two default products lead to P and Q from opposite ends: SOLD names P before Q, while
    // BOUGHT names Q first and reaches P through the promotion of OLD. Locks taken simply in that
    // order could leave each user waiting for the other.
    int sold = add_product("SOLD", {{"proligide", p}, {"proligide2", q}});
    int bought = add_product("BOUGHT", {{"cla", 5}});
    for (int component : {q, old})
        add_row("procom", {{"pro1", bought}, {"pro2", component}, {"can", 1.0}});
    add_row("tarprv", {{"pro", old}, {"formul", "5"}, {"propromo", p}});
    const int entities[] = {add_concept(4, "C", {{"prodef", sold}}),
                            add_concept(5, "S", {{"prodef", bought}})};
    Documents deliveries[2];
    for (int round = 0; round < rounds; ++round) {
        deliveries[0].push_back(add_new(sales_delivery, {{"almide", warehouse}}));
        deliveries[1].push_back(add_new(purchase_delivery, {{"almide", warehouse}}));
    }
    at_once(deliveries,
            [&](Document& delivery, int user) { return delivery.set_document_entity(entities[user]); });
    // One row means that P and Q ended with the same stock, a net gain of one unit per round.
    EXPECT_EQ(rows({"select distinct canact from pro where ide in (?,?)", p, q}), std::to_string(rounds));
}

TEST_P(DocumentLocksTest, OneNamesBatchesWhileAnotherReceivesTheProduct)
{
    set_parameter("ges_lotescom", "1");
    const ColumnValues line{{"proide", add_concept(3, "P", {{"tipmov", 1}, {"tipcns", 1}})},
                            {"almide", add_concept(2, "A1")}};
    Documents receipts[2];
    // Even numbers go to user 0 and odd ones to user 1. All receipts share one product and one
    // warehouse, so every round meets on the same stock.
    for (int number = 0; number < 2 * rounds; ++number)
        add_line(receipts[number % 2].emplace_back(add_new(purchase_delivery)), line);
    at_once(receipts, [](Document& receipt, int user) {
        if (user == 0)
            return receipt.lines[0]->reprice(1, 1);
        SerialList serials{receipt.database(), purchase_delivery};
        SerialRecord batch;
        batch.can = 1;
        Status status = serials.load(receipt.lines[0]->ide);
        // Once an addition fails, the remaining batches are skipped and the first failure is what
        // the user reports.
        for (std::string_view code : {"A", "B", "C"}) {
            batch.ser = code;
            status = status ? serials.add(batch) : status;
        }
        return status;
    });
    // Each round brings in one unit from user 0 and one for each of the batches A, B and C from
    // user 1, which makes 4.
    EXPECT_EQ(rows("select sum(can) from proalmser"), std::to_string(4 * rounds));
}

TEST_P(DocumentLocksTest, AProductHasOneLastPriceForEachCustomer)
{
    create_tables({"dvf", "dvfpro", "dvfrec", "dvfprodes"});
    int customer = add_concept(4, "C");
    Documents invoices[2];
    for (int round = 0; round < rounds; ++round) {
        // A new product each round means that its last price does not exist yet, so both users may
        // try to create the same row.
        int product = add_concept(3, std::to_string(round));
        for (int user : {0, 1}) {
            // User 1's invoice is dated one day later, so its price, 6, must stay even when user
            // 0, with 5, saves last.
            invoices[user].push_back(
                add_new(sales_invoice, {{"entide", customer}, {"fecdoc", 20240101 + user}}));
            add_line(invoices[user].back(), {{"proide", product}});
        }
    }
    at_once(invoices, [](Document& invoice, int user) { return invoice.lines[0]->reprice(5 + user, 1); });
    // One row per product, not one per invoice, and none of them left at 5.
    EXPECT_EQ(rows("select count(*),min(puc) from procli"), core::text_printf("%d 6", rounds));
}

TEST_P(DocumentLocksTest, AnOrderIsServedAndFreedWholeOrNotAtAllWhateverCallFails)
{
    // This is the state, 30, that the order is expected to show once it is fully served.
    set_parameter("tipestser_TIPDVP", "30");
    const LineLink ordered = add_source(sales_order, add_new(sales_order), 10);
    const LineLink delivered = pass_on(ordered, sales_delivery);
    // With a product and a warehouse on the line, the delivery also writes a stock movement, so
    // there is one more table that must follow the rest or stay untouched.
    ASSERT_TRUE(company.table("dvapro").write_columns(
        delivered.line,
        {{"proide", add_concept(3, "P", {{"tipmov", 1}})}, {"almide", add_concept(2, "A1")}}));
    company.close();
    FailingDriver::insert(connection_text);
    // Everything that has to change together, in one row: served quantity, service state, state of
    // the order, stock movements and links to deliveries.
    const Statement stored{
        "select l.canser,d.estser,c.est,(select count(*) from mov),(select count(*) from dvpprodes)"
        " from dvppro l,dvp d,con c where c.ide=d.ide"};
    struct {
        std::function<Status(Document&)> change;
        std::string result;
    } steps[] = {
        {[](Document& delivery) { return delivery.lines[0]->reprice(1, 10); }, "10 1 30 1 1"},
        {[](Document& delivery) {
             return status_after(delivery.check_line_delete(0, Document::PassedOn::refuse));
         },
         "0 0 0 0 0"},
    };
    for (auto& [change, result] : steps) {
        // The first turn breaks the first database call, the next turn the second, and so on,
        // until a turn ends without reaching the broken call. That turn is the one that succeeds,
        // and the next step starts from its result.
        for (int call = 1, has_failed = true; has_failed; ++call) {
            ASSERT_TRUE(company.open_company_database(connection_text)) << error(); // with nothing remembered
            const std::string before = rows(stored);
            ASSERT_TRUE(document.load_document(delivered.document)) << error();
            // Armed only after loading, so that the calls counted are those of the change itself.
            FailingDriver::fail_at(call);
            const Status status = change(document);
            has_failed = FailingDriver::has_failed();
            // Switched off before the rows are read, or the check itself could run into the
            // failure.
            FailingDriver::fail_at(-1);
            // A failed call must be reported, and a failure must not be reported when no call
            // failed.
            ASSERT_EQ(!status, has_failed) << "call " << call << error();
            ASSERT_EQ(rows(stored), has_failed ? before : result) << "call " << call;
        }
    }
}

} // namespace
} // namespace business
