/*
 * Checks what changing or deleting document lines does to stock movements, batches, average prices
 * and order reservations. A test opens a line with open_line, changes it through the line or the
 * document, and reads the tables back with SQL, so that what was stored counts and not what the
 * objects hold. The ges_ parameters switch the behaviour and are set before the change they
 * govern. The fixture's document holds the one opened or loaded last, so a test that returns to an
 * earlier one loads it again.
 */
#include "business/stock/serial_list.hpp"
#include "business/user_at_screen.hpp"
#include "database/failing_driver.hpp"
#include "database/transaction_scope.hpp"
#include "document_line_test.hpp"

#include <barrier>
#include <thread>

namespace business {
namespace {

using namespace document_type;

class LineStockTest : public DocumentLineTest {
protected:
    // The members below are initialised before this body runs, in the order of their declaration,
    // so the base class must already have made the tables they write to.
    LineStockTest()
    {
        create_referrers_of("dvapro");
        create_referrers_of("dcapro");
    }

    // rows() puts a space between columns and a bar between rows, and gives an empty string when
    // there are none.
    std::string batches() { return rows("select almide,proide,can from proalmser order by almide,proide"); }

    int first = add_concept(2, "A1");
    int second = add_concept(2, "A2");
    int supplier = add_concept(5, "S");
    int product = add_concept(3, "P", {{"tipinv", 1}, {"tipmov", 1}, {"tipcns", 1}});
};
INSTANTIATE_TEST_SUITE_P(Engines, LineStockTest, all_engines);

// With ges_lotescom on, a purchase line makes a batch of its own, named after the line's number. A
// change of quantity, warehouse or product must alter that batch and not add a second one.
TEST_P(LineStockTest, WhatIsBoughtIsABatchThatFollowsItsLine)
{
    set_parameter("ges_lotescom", "1");
    int other = add_concept(3, "Q", {{"tipinv", 1}, {"tipmov", 1}, {"tipcns", 1}});
    DocumentLine& line =
        open_line(purchase_delivery, {{"entide", supplier}}, {{"proide", product}, {"almide", first}});
    for (double quantity : {5, 7})
        ASSERT_TRUE(line.reprice(2, quantity)) << error();
    EXPECT_EQ(rows("select ser,can from dcaproser"), core::text_printf("#dca.%d# 7", line.ide));
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", first, product));

    ASSERT_TRUE(line.set_warehouse(second)) << error();
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", second, product));
    EXPECT_EQ(rows("select almide,canent from mov"), core::text_printf("%d 7", second));

    ASSERT_TRUE(change_line_product(line, {.product = other})) << error();
    EXPECT_EQ(batches(), core::text_printf("%d %d 7", second, other));
    set_parameter("ges_sersinstock", "2");
    // A quantity of zero or below leaves no batch in either table, and a later positive one makes
    // it anew: -3 removes the 7, 4 brings a batch of 4, 0 removes that and 7 brings one of 7.
    for (auto [quantity, batch] : {std::pair{-3, ""}, {4, "4"}, {0, ""}, {7, "7"}}) {
        ASSERT_TRUE(line.reprice(2, quantity)) << error();
        EXPECT_EQ(rows("select can from dcaproser"), batch) << "what goes back is none of its own";
        EXPECT_EQ(rows("select can from proalmser"), batch);
    }
    ASSERT_TRUE(change_line_product(line, {.product = 0})) << error();
    EXPECT_EQ(batches(), "");
    EXPECT_EQ(rows("select ide from mov"), "");
}

// It is the last price by then, as if it had been offered.
TEST_P(LineStockTest, APriceTypedForGoodsThatCameOutlastsAnotherSupplier)
{
    // This supplier's tariff formula gives 5, so a price of 5 instead of 2 would show that the
    // change of supplier had replaced the typed one.
    const int right = add_concept(5, "R");
    add_row("tarprv", {{"ent", right}, {"formul", "5"}});
    DocumentLine& line =
        open_line(purchase_delivery, {{"entide", supplier}}, {{"proide", product}, {"almide", first}});
    ASSERT_TRUE(line.reprice(2, 3) && line.note_offered_price() &&
                document.set_header_field("entide", right) && line.renew_tariff_price())
        << error();
    EXPECT_EQ(line.tar, 2);
}

TEST_P(LineStockTest, WhatWasRefusedCountsWhenItIsTriedAgain)
{
    ASSERT_TRUE(company.table("pro").write_column(product, "pvp", 10.0));
    DocumentLine& line = open_line(sales_delivery, {}, {{"almide", first}});
    // At 2 a sale beyond the stock is refused, and there is no stock here. At 0 the same call goes
    // through.
    set_parameter("ges_vensinstock", "2");
    EXPECT_FALSE(line.replace_product(product, 3));
    set_parameter("ges_vensinstock", "0");
    // The repeated call must still count as a change: 3 at 10 make 30 in the header. Had the
    // refused values stayed on the line, the second try could find nothing to add.
    ASSERT_TRUE(line.replace_product(product, 3)) << error();
    EXPECT_EQ(rows("select tot from dva"), "30");
}

// Day 1 brings 10 at 10, and the 5 returned on day 2 are worth that average, not the sales price
// of 20. With 10 at 15 on day 3 the average is (100 + 50 + 150) / 25 = 12; at the sales price it
// would be 14.
TEST_P(LineStockTest, WhatACustomerGivesBackIsWorthTheAverageOfItsRightDay)
{
    for (const char* parameter : {"ges_almpos", "ges_pmadvaneg"}) {
        set_parameter(parameter, "1");
        const int bought = add_concept(3, parameter, {{"tipmov", 1}});
        int returned = 0;
        for (auto [type, day, price, quantity] : {std::tuple{purchase_delivery, 1, 10, 10},
                                                  {sales_delivery, 2, 20, -5},
                                                  {purchase_delivery, 3, 15, 10}})
        {
            const int delivery =
                add_concept(type, core::text_printf("%s%d", parameter, day), {}, 20240100 + day);
            add_line(delivery, {{"proide", bought}, {"almide", first}});
            ASSERT_TRUE(document.load_document(delivery) && document.lines[0]->reprice(price, quantity))
                << error();
            if (type == sales_delivery)
                returned = delivery;
        }
        EXPECT_EQ(value("pro", bought, "prepma"), "12");
        // On day 4 the return comes after both purchases: 250 / 20 = 12.5, which 5 more at 12.5 do
        // not change. Back on day 2 it is worth 10 again. The date goes straight to the table, so
        // the document is loaded anew.
        for (auto [day, average] : {std::pair{4, "12.5"}, {2, "12"}}) {
            ASSERT_TRUE(company.table("con").write_column(returned, "fec", 20240100 + day));
            ASSERT_TRUE(document.load_document(returned) && document.refresh_stock_effects()) << error();
            EXPECT_EQ(value("pro", bought, "prepma"), average) << parameter;
        }
        set_parameter(parameter, "0");
    }
}

TEST_P(LineStockTest, WhatAKitBroughtIsWorthTheAverageAndAGiftNothing)
{
    create_tables({"dcp", "dcppro", "dcpprodes", "dcprec"});
    // The costs of 8 and 99 differ from the prices paid so that a wrong source shows: the kit's 10
    // parts valued at 8 would give (50 + 80) / 20 = 6.5 instead of 5.
    const int part = add_concept(3, "PART", {{"tipmov", 1}, {"pco", 8.0}}),
              kit = add_concept(3, "KIT", {{"cla", 5}, {"pco", 99.0}});
    add_row("procom", {{"pro1", kit}, {"pro2", part}, {"can", 10.0}});
    const ColumnValues here{{"almide", first}};
    const ColumnValues header{{"entide", supplier}};
    ASSERT_TRUE(open_line(purchase_delivery, header, here).replace_product(part, 10) &&
                document.lines[0]->set_price(5))
        << error();
    const int purchase = document.header.ide;
    ASSERT_TRUE(open_line(purchase_delivery, header, here).replace_product(kit, 1)) << error();
    const char* prices = "select p.prepma,p.puc,p.canact from pro p,con c where c.ide=p.ide and c.cod='PART'";
    EXPECT_EQ(stored_lines("tar") + " " + rows(prices), "99|0 5 5 20");
    // The corrected price must carry through to the kit bought later, whose parts take the
    // average: (60 + 60) / 20 = 6. Had they kept the old 5, it would be 5.5.
    ASSERT_TRUE(document.load_document(purchase) && document.lines[0]->set_price(6)) << error();
    EXPECT_EQ(rows(prices), "6 6 20");
    ASSERT_TRUE(open_line(purchase_delivery, header, {{"almide", second}}).replace_product(kit, 1))
        << error();
    EXPECT_EQ(rows(prices), "6 6 30") << "the first ones in another warehouse";
    ASSERT_TRUE(open_line(purchase_order, header, here).replace_product(kit, 1)) << error();
    // lines[1] is the part line that the kit added to the order. Its delivery gets a quantity but
    // no price here and still takes the average; counted as free it would bring 180 / 40 = 4.5.
    const ColumnValues ordered{{"proide", part},
                               {"almide", first},
                               {"docoritip", purchase_order},
                               {"docoriide", document.header.ide},
                               {"linoriide", document.lines[1]->ide}};
    ASSERT_TRUE(open_line(purchase_delivery, header, ordered).set_quantity(10)) << error();
    EXPECT_EQ(rows(prices), "6 6 40") << "ordered first";
    // A price explicitly set to 0 does count: (40 * 6 + 20 * 0) / 60 = 4, and puc becomes 0.
    ASSERT_TRUE(open_line(purchase_delivery, header, here).replace_product(part, 20) &&
                document.lines[0]->set_price(0))
        << error();
    EXPECT_EQ(rows(prices), "4 0 60");
}

TEST_P(LineStockTest, SomeDocumentsMoveNothing)
{
    for (ColumnValues header : {ColumnValues{{"tipsininv", 1}}, ColumnValues{{"cla", 142}}}) {
        DocumentLine& line =
            open_line(sales_delivery, header, {{"proide", product}, {"almide", first}, {"can", 2.0}});
        EXPECT_TRUE(line.apply_stock_effects()) << error();
    }
    EXPECT_EQ(rows("select ide from mov"), "");
}

TEST_P(LineStockTest, GoodsAreInStockAsTheRightWorkWants)
{
    create_tables({"prvobrpag", "auxpag", "auxefp", "auxnap", "auxcueban"});
    set_parameter("ges_lotescom", "1");
    const int kept = add_concept(42, "O1"), used_at_once = add_concept(42, "O2", {{"tipsininv", 1}});
    ASSERT_TRUE(document.load_document(add_document(purchase_delivery, {{"entide", supplier}})) &&
                document.set_work(used_at_once) && document.add_line() &&
                document.lines[0]->replace_product(product, 10))
        << error();
    const char* stock = "select canact,(select count(*) from proalmser) from pro";
    EXPECT_EQ(rows(stock), "0 0");
    // This work would put the 10 in stock, which needs a warehouse that the line does not have
    // yet.
    EXPECT_FALSE(document.set_work(kept)) << "nobody has said where they are";
    EXPECT_EQ(error(), "No existe almacén (entrada). No se graba el movimiento.");
    ASSERT_TRUE(document.lines[0]->set_warehouse(first)) << error();
    // Going to and fro gives 10 in one batch, then nothing, then 10 again, so neither stock nor
    // batch may be counted twice.
    for (auto [work, expected] : {std::pair{kept, "10 1"}, {used_at_once, "0 0"}, {kept, "10 1"}}) {
        ASSERT_TRUE(document.set_work(work)) << error();
        EXPECT_EQ(rows(stock), expected);
    }
    // Here the header itself gets tipsininv while its work has none. Changing to another work
    // without it must leave the value alone.
    ASSERT_TRUE(document.set_header_field("tipsininv", 1) && document.set_work(add_concept(42, "O3")))
        << error();
    EXPECT_EQ(document.header.tipsininv, 1) << "no work has said so";
}

TEST_P(LineStockTest, AnOrderAnnouncesItsProductToTheWarehouseOnce)
{
    create_table("dvprec", database::WithIndexes::no);
    DocumentLine& line = open_line(sales_order, {}, {{"proide", product}});
    // The refresh repeats what the new warehouse has already caused, and must still leave a single
    // row in proalm. An order moves no goods, so mov stays empty.
    ASSERT_TRUE(line.set_warehouse(first) && document.refresh_stock_effects()) << error();
    EXPECT_EQ(rows("select proide,almide from proalm"), core::text_printf("%d %d", product, first));
    EXPECT_EQ(rows("select ide from mov"), "");
}

TEST_P(LineStockTest, ANewPriceLeavesTheBatchesAsTheyAre)
{
    set_parameter("ges_lotescom", "1");
    DocumentLine& line =
        open_line(purchase_delivery, {{"entide", supplier}}, {{"proide", product}, {"almide", first}});
    ASSERT_TRUE(line.reprice(2, 5)) << error();
    SerialList serials{company, purchase_delivery};
    SerialRecord other;
    other.ser = "B";
    other.can = 2;
    ASSERT_TRUE(serials.load(line.ide) && serials.set_quantity(0, 3) && serials.add(other)) << error();
    ASSERT_EQ(company.execute_sql("update proalmser set can=1 where ser='B'"), 0); // one is sold
    set_parameter("ges_sersinstock", "2");
    // B has 2 on the line but 1 left in stock, so taking it back and putting it in again for a
    // mere price would pass through -1.
    ASSERT_TRUE(line.set_price(4)) << error();
    EXPECT_EQ(rows("select can from dcaproser order by ide"), "3|2");

    set_parameter("ges_sersinstock", "0");
    // Going from 5 to 1 takes 4 off the batches: B gives its 2 and the first goes from 3 to 1. In
    // stock B falls from 1 to -1, so the sum is 1 - 1 = 0.
    ASSERT_TRUE(line.reprice(4, 1)) << error();
    EXPECT_EQ(rows("select can from dcaproser order by ide"), "1|0") << "less than the others hold";
    EXPECT_EQ(rows("select sum(can) from proalmser"), "0");
}

TEST_P(LineStockTest, BatchesThatAnotherUserChangedAreNotOverwritten)
{
    DocumentLine& line = open_line(purchase_delivery, {}, {{"proide", product}, {"almide", first}});
    create_tables({"dvf", "dvfpro"});
    const int invoice_line = add_line(add_document(sales_invoice), {});
    SerialRecord batch;
    batch.ser = "B";
    batch.can = 2;
    using enum SerialList::Storage;
    for (auto [type, storage, id] :
         {std::tuple{purchase_delivery, table, line.ide}, {sales_invoice, line_text, invoice_line}})
    {
        SerialList ours{company, type, storage}, theirs{company, type, storage};
        ASSERT_TRUE(ours.load(id) && ours.add(batch) && theirs.load(id) && theirs.set_quantity(0, 5))
            << error();
        // This list still holds the 2 it added, so its write has to fail instead of replacing the
        // 5. After loading again it sees the 5 and may write 3.
        EXPECT_FALSE(ours.set_quantity(0, 3)) << type;
        ASSERT_TRUE(ours.load(id) && ours.serials().at(0).can == 5 && ours.set_quantity(0, 3)) << error();
    }
    // The delivery's batch alone reaches proalmser; adding the invoice's 3 would give 6, and
    // taking them off 0.
    EXPECT_EQ(rows("select sum(can) from proalmser"), "3");
}

TEST_P(LineStockTest, ADeletedLineTakesItsBatchesAlongAlsoWithoutAMovement)
{
    // The second round repeats the steps with a product that moves no stock, so that there is no
    // movement by which the batches could be cleared up.
    for (int moves : {1, 0}) {
        ASSERT_TRUE(company.table("pro").write_columns(product, {{"tipmov", moves}, {"tipinv", moves}}));
        DocumentLine& line = open_line(purchase_delivery, {}, {{"proide", product}, {"almide", first}});
        SerialList serials{company, purchase_delivery};
        SerialRecord batch;
        batch.ser = "B";
        batch.can = 2;
        ASSERT_TRUE(line.reprice(1, 2) && serials.load(line.ide) && serials.add(batch)) << error();
        if (moves == 0) {
            ASSERT_TRUE(line.set_warehouse(0)) << error();
            EXPECT_EQ(batches(), "");
        }
        ASSERT_TRUE(line.set_warehouse(second) &&
                    line.replace_product(add_concept(3, std::to_string(moves)), 2))
            << error(); // the batch follows, although the line does not count it
        ASSERT_EQ(document.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
        EXPECT_EQ(batches() + rows("select ser from dcaproser"), "") << moves;
    }
}

TEST_P(LineStockTest, WhatIsRefusedDoesNotStayInTheTransactionOfTheCaller)
{
    set_parameter("ges_vensinstock", "2");
    struct {
        int warehouse;
        bool has_product; // else it gets it
        std::string reason;
    } cases[] = {
        {first, true, "El stock del producto no puede"},
        {first, false, "El stock del producto no puede"},
        {0, true, "No se ha indicado almacén"},
        {0, false, "No existe almacén (salida)"},
    };
    for (auto& [warehouse, has_product, reason] : cases) {
        DocumentLine& line =
            open_line(sales_delivery, {}, {{"proide", has_product ? product : 0}, {"almide", warehouse}});
        const std::string before = stored_lines("proide,can,tar");
        // The caller's transaction stays open across the refusal and is then committed, so the
        // failed call must itself undo whatever it had written. The lines must read as before,
        // with nothing in mov.
        database::TransactionScope scope{company};
        ASSERT_EQ(scope.begin_transaction(), 0);
        EXPECT_FALSE(has_product ? line.reprice(10, 3) : line.replace_product(product, 3));
        EXPECT_TRUE(error().starts_with(reason)) << error();
        ASSERT_EQ(scope.commit_transaction(), 0);
        EXPECT_EQ(stored_lines("proide,can,tar") + rows("select ide from mov"), before) << reason;
    }
}

TEST_P(LineStockTest, ItsOwnerIsAskedForANegativeStockWhileNothingIsLocked)
{
    DocumentLine& line = open_line(sales_delivery, {}, {{"proide", product}, {"almide", first}});
    // At 1 the owner is asked. Button 1 cancels and the call fails; button 0 goes on and the stock
    // ends at -3.
    set_parameter("ges_vensinstock", "1");
    document.owner = Owner::user;
    UserAtScreen user{company};
    user.button = 1;
    EXPECT_FALSE(line.reprice(10, 3));
    EXPECT_EQ(error(), "El usuario cancela la operación");
    user.seen();
    user.button = 0;
    EXPECT_TRUE(line.reprice(10, 3)) << error();
    EXPECT_EQ(user.seen(),
              "El stock del producto quedará en valor negativo\n(P · P -3 Uds.)\n\n¿Desea continuar?");
    EXPECT_EQ(user.refreshes, 1);
    EXPECT_EQ(rows("select almcan from mov"), "-3");
}

TEST_P(LineStockTest, TenTimesTheLinesAreDeletedWithinFifteenTimesTheStatements)
{
    auto add_receipt = [&](int lines) {
        int id = add_document(purchase_delivery, {{"entide", supplier}}, std::to_string(lines));
        int bought = add_concept(3, std::to_string(lines), {{"tipmov", 1}});
        for (int line = 0; line < lines; ++line)
            add_line(id, {{"proide", bought}, {"almide", first}, {"can", 1.0}, {"pre", 1.0 + line}});
        EXPECT_TRUE(document.load_document(id) && document.refresh_stock_effects()) << error();
        return id;
    };
    const int small = add_receipt(10), large = add_receipt(100);
    EXPECT_EQ(rows("select max(almcan) from mov"), "100");
    // The company is opened again after the driver is put in, so that its statements go through
    // the driver that counts them.
    company.close();
    FailingDriver::insert(connection_text);
    ASSERT_TRUE(company.open_company_database(connection_text)) << error();
    auto statements = [&](int id) {
        EXPECT_TRUE(document.load_document(id)) << error();
        return FailingDriver::calls_of([&] {
            EXPECT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::allowed) << error();
        });
    };
    const int few = statements(small);
    // Without this the next check would also pass if nothing had been counted, as 0 <= 15 * 0.
    EXPECT_GT(few, 10);
    EXPECT_LE(statements(large), 15 * few);
    EXPECT_EQ(rows("select max(canact),(select count(*) from mov) from pro"), "0 0");
}

TEST_P(LineStockTest, SavingReservesWhatDeletingGivesBack)
{
    int ordered = add_line(add_document(sales_order), {{"can", 10.0}});
    add_row("dvpprores", {{"docproide", ordered}, {"can", 10.0}, {"est", 0}});
    DocumentLine& line = open_line(sales_delivery, {}, {{"docoritip", sales_order}, {"linoriide", ordered}});
    // Saving 4 of the 10 leaves 6 in state 0 and puts 4 in state 1. Deleting must turn this back
    // into 10 and 0; the second row stays.
    document.has_logistics = true;
    document.updates_sources = false;
    ASSERT_TRUE(line.reprice(1, 4)) << error();
    EXPECT_EQ(rows("select can from dvpprores order by est"), "6|4");
    ASSERT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_EQ(rows("select can from dvpprores order by est"), "10|0");
}

TEST_P(LineStockTest, DeletingTheOnlyReceiptLeavesNothingReserved)
{
    // No purchase line is stored under this number; it ties the order line, by dcpproide, to the
    // delivery line, by linoriide.
    constexpr int purchase_line = 77;
    int ordered = add_line(add_document(sales_order), {{"can", 10.0}, {"dcpproide", purchase_line}});
    add_row("dvpprores", {{"docproide", ordered}, {"est", 0}});
    create_table("dcpprodes", database::WithIndexes::no);
    DocumentLine& line =
        open_line(purchase_delivery, {}, {{"docoritip", purchase_order}, {"linoriide", purchase_line}});
    document.has_logistics = true;
    document.updates_sources = false;
    ASSERT_TRUE(line.reprice(1, 4)) << error();
    EXPECT_EQ(rows("select can from dvpprores"), "4");
    ASSERT_EQ(document.delete_lines(Document::PassedOn::refuse), Verdict::allowed) << error();
    // With the only receipt gone there is nothing left to add up, and a sum over no rows is null
    // in SQL; the reservation must still end at 0.
    EXPECT_EQ(rows("select can from dvpprores"), "0");
}

TEST_P(LineStockTest, TwoUsersWithTheSameProductsInOppositeOrdersBothSucceed)
{
    constexpr int rounds = 3;
    std::vector<int> products{product};
    for (std::string_view code : {"Q", "R", "T"})
        products.push_back(add_concept(3, code, {{"tipmov", 1}}));
    std::vector<int> receipts[2];
    // The products are reversed after each receipt, so the first user's receipts list P, Q, R, T
    // and the second user's T, R, Q, P. Locks taken in line order could make the two block each
    // other.
    for (int number = 0; number < 2 * rounds; ++number) {
        int id = add_document(purchase_delivery, {{"entide", supplier}}, std::to_string(number));
        for (int bought : products)
            add_line(id, {{"proide", bought}, {"almide", first}, {"can", 1.0}, {"pre", 5.0}});
        receipts[number % 2].push_back(id);
        std::ranges::reverse(products);
    }
    auto at_once = [&](auto change) {
        std::barrier both_ready{2};
        std::vector<std::jthread> users;
        for (const auto& own : receipts)
            users.emplace_back([&] {
                CompanyDatabase database;
                EXPECT_TRUE(database.open_company_database(connection_text)) << error();
                Document receipt{database};
                for (int id : own) {
                    EXPECT_TRUE(receipt.load_document(id)) << error();
                    // Both wait until the other has loaded, so that the changes overlap. A thread
                    // that left the loop early would keep the other waiting, hence EXPECT and not
                    // ASSERT, which returns.
                    both_ready.arrive_and_wait();
                    EXPECT_TRUE(change(receipt)) << error();
                }
            });
    };
    at_once([](Document& receipt) { return receipt.refresh_stock_effects(); });
    EXPECT_EQ(rows("select distinct canact from pro"), std::to_string(2 * rounds));
    // The first line takes the product of the last: P, Q, R, T becomes T, Q, R, T, and T, R, Q, P
    // becomes P, R, Q, P. That is still two of each per round, 6 in three rounds.
    at_once([&](Document& receipt) { // one for the other, after which they have as many of each as before
        return change_line_product(*receipt.lines.front(), {.product = receipt.lines.back()->proide});
    });
    EXPECT_EQ(rows("select distinct canact from pro"), std::to_string(2 * rounds));
    at_once([](Document& receipt) { return status_after(receipt.delete_lines(Document::PassedOn::refuse)); });
    EXPECT_EQ(rows("select distinct canact from pro"), "0");
}

TEST_P(LineStockTest, BatchesFollowALineThatBecomesAReturn)
{
    SerialRecord batch;
    batch.ser = "L1";
    batch.can = 5;
    SerialList serials{company, purchase_delivery};
    DocumentLine& line = open_line(purchase_delivery, {}, {{"proide", product}, {"almide", first}});
    ASSERT_TRUE(line.reprice(1, 5) && serials.load(line.ide)) << error();
    ASSERT_TRUE(serials.add(batch)) << error();
    const char* stock = "select p.canact,s.can from pro p,proalmser s";
    // The batch keeps its amount of 5 and takes the sign of the line, where 0 counts as not
    // negative: at -5 stock and batch are both -5, at 0 the stock is 0 and the batch 5.
    for (double quantity : {-5, 0, -5, 5, -5}) {
        ASSERT_TRUE(line.reprice(1, quantity)) << error();
        EXPECT_EQ(rows(stock), core::text_printf("%g %d", quantity, quantity < 0 ? -5 : 5));
    }
    ASSERT_EQ(document.check_line_delete(0, Document::PassedOn::refuse), Verdict::allowed) << error();
    EXPECT_EQ(rows(stock), "");
}

} // namespace
} // namespace business
