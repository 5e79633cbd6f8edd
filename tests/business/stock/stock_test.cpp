/*
 * Checks how stock movements are registered, valued, corrected, refused and undone, with the tests
 * run on the engines of all_engines. The fixture makes a product, two warehouses, a supplier and a
 * customer; entry() and exit() describe movements of them, record() registers one, and movements()
 * and totals() read back as text what the database then holds. The expected texts are small sums
 * that can be redone by hand, so a change in valuation shows as a number. entry() and exit() read
 * the member product when called, so a test that replaces it moves another product from then on.
 */
#include "business/business_test.hpp"
#include "business/stock/stock.hpp"
#include "business/stock/stock_valuation.hpp"
#include "dictionary/several_users.hpp"

#include <thread>

namespace business {
namespace {

class StockTest : public BusinessTest {
protected:
    // The base class gets the names of the tables that the tests use. A query on a table that is
    // not named here, or created later by a test, has nothing to read.
    StockTest()
        : BusinessTest({"pro", "alm", "cli", "prv", "dva", "dca", "dma", "mov", "proalm", "proalmser",
                        "proprv", "procli", "dvaproser", "dcaproser", "dmaproser", "hpcproser"})
    {
    }

    // On a day of January, whose number its only line has too.
    int document(int type, int day)
    {
        // The counter makes the codes D1, D2 and so on, so two documents of the same day or type
        // stay apart.
        return add_concept(type, "D" + std::to_string(++documents), {}, 20240100 + day);
    }

    // The line number is the day, which lets a test find a movement again through linide.
    // Recording the same object twice corrects the first movement, since document and line stay
    // the same; another call of entry() makes a new document and so a new movement.
    LineMovement entry(int day, double quantity, double price)
    {
        return {.document_type = 14,
                .document = document(14, day),
                .line = day,
                .type = Movement::entry,
                .product = product,
                .origin = {supplier, 5},
                .destination = {warehouse, 2},
                .quantity = quantity,
                .price = price};
    }
    // The defaults keep the sale price, 99, apart from the cost, 50, so a test can tell which of
    // them a row took. A negative quantity makes it a return by the customer.
    LineMovement exit(int day, double quantity, double price = 99)
    {
        return {.document_type = 10,
                .document = document(10, day),
                .line = day,
                .type = Movement::exit,
                .product = product,
                .origin = {warehouse, 2},
                .destination = {customer, 4},
                .quantity = quantity,
                .price = price,
                .average_price = 50};
    }
    Status record(const LineMovement& movement)
    {
        // Made anew for one call, so a test cannot depend on anything that a StockMovements object
        // remembers from an earlier movement.
        return StockMovements{company}.register_line_movement(movement);
    }

    // Units that came and went, price, stock and average price after each movement
    std::string movements()
    {
        // Warehouse, moment and row is the order in which the running stock builds up. Rows are
        // joined by "|" and columns by spaces: "10 0 5 10 5" means 10 in, 0 out, price 5, then 10
        // in stock at an average of 5.
        return rows("select canent,cansal,pre,almcan,almpma from mov order by almide,fechor,ide");
    }
    std::string totals() { return value("pro", product, "canact") + " " + value("pro", product, "prepma"); }

    int documents = 0;
    // These initialisers run after the base class constructor, in the order written. The first
    // warehouse thus gets a lower id than the second, which the texts ordered by almide count on.
    int product = add_concept(3, "P", {{"tipmov", 1}, {"tipinv", 1}});
    int warehouse = add_concept(2, "W");
    int other_warehouse = add_concept(2, "V");
    int supplier = add_concept(5, "S");
    int customer = add_concept(4, "C");
};

// Without this the TEST_P bodies would be compiled but not run; each of them runs once for each
// value of all_engines.
INSTANTIATE_TEST_SUITE_P(Engines, StockTest, all_engines);

TEST_P(StockTest, MovesForSeveralUsersAtOnce)
{
    // The table is replaced by one with its indexes, because what concurrent writers lock can
    // depend on the indexes that their statements use.
    ASSERT_EQ(company.execute_sql("drop table mov"), 0); // it needs its indexes
    create_table("mov", database::WithIndexes::yes);
    std::vector<LineMovement> receipts[5];
    for (int i = 0; i < 500; ++i) {
        // Each hundred receipts share a product, so the five users write to the same table,
        // warehouse and supplier but to different products. Documents and products are made
        // beforehand, on one connection, which leaves just the registering to run at once.
        if (i % 100 == 0)
            product = add_concept(3, std::to_string(i), {{"tipmov", 1}});
        // i / 100 picks the user, 0 to 4, and 1 + i % 28 keeps the day between 1 and 28.
        receipts[i / 100].push_back(entry(1 + i % 28, 1, 5));
    }
    dictionary::at_once(connection_text, 5, 1, [&](CompanyDatabase& own, int user, int) {
        for (const LineMovement& receipt : receipts[user])
            EXPECT_TRUE(StockMovements{own}.register_line_movement(receipt)) << error();
    });
}

// The average is weighted by stock and worked out again for what comes after a late movement.
// First (10*5 + 10*8) / 20 = 6.5, and the exit of 5 leaves it as it is.
TEST_P(StockTest, KeepsTheAveragePriceOfWhatIsThere)
{
    EXPECT_TRUE(record(entry(1, 10, 5))) << error();
    EXPECT_TRUE(record(entry(3, 10, 8))) << error();
    EXPECT_TRUE(record(exit(4, 5))) << error();
    EXPECT_EQ(movements(), "10 0 5 10 5|10 0 8 20 6.5|0 5 6.5 15 6.5");
    EXPECT_EQ(totals(), "15 6.5");
    EXPECT_EQ(rows("select puc,fecult from proprv"), "8 20240103");

    // Dated between the two purchases: (10*5 + 20*2) / 30 = 3, then (30*3 + 10*8) / 40 = 4.25,
    // which the exit keeps with 35 left.
    LineMovement late = entry(2, 20, 2); // changes all that follows
    EXPECT_TRUE(record(late)) << error();
    EXPECT_EQ(movements(), "10 0 5 10 5|20 0 2 30 3|10 0 8 40 4.25|0 5 4.25 35 4.25");
    // A moment includes the movements of that very moment: second 0 of the 3rd already has that
    // day's purchase, while the last second of the 2nd gives 3. Before the first movement the
    // average is 0.
    EXPECT_EQ(*average_price_at(company, product, warehouse, 20240103, 0), 4.25);
    EXPECT_EQ(*average_price_at(company, product, warehouse, 20240102, 235959), 3);
    EXPECT_EQ(*average_price_at(company, product, warehouse, 20231231, 0), 0);

    // A line corrected to no units and no price loses its row, and what followed returns to its
    // earlier figures. With a price it would keep a row, as the next test shows with a quantity of
    // 0 and a price of 1.
    late.quantity = 0;
    late.price = 0;
    EXPECT_TRUE(record(late)) << error();
    EXPECT_EQ(movements(), "10 0 5 10 5|10 0 8 20 6.5|0 5 6.5 15 6.5");
    EXPECT_EQ(totals(), "15 6.5");
}

TEST_P(StockTest, ReturnsAndNegativeStock)
{
    // Leaving an empty warehouse is allowed here and takes the stock to -3 at an average of 0. The
    // 5 units bought next at 4 bring it to 2, and the average becomes 4: the units that were
    // missing have no part in it.
    EXPECT_TRUE(record(exit(1, 3))) << error();
    EXPECT_TRUE(record(entry(2, 5, 4))) << error();
    EXPECT_TRUE(record(exit(3, -2))) << error();
    EXPECT_EQ(movements(), "0 3 0 -3 0|5 0 4 2 4|0 -2 50 4 4");
    // From here on a return counts in the average at its own price. Nothing changes in the rows
    // already saved until they are recalculated, which is done below.
    set_parameter("ges_pmadvaneg", "1");
    EXPECT_TRUE(record(entry(4, 0, 1))) << error();

    // The result has an entry by warehouse, whose date here is that of its first movement. The
    // return now gives (2*4 + 2*50) / 4 = 27 instead of 4, and the entry without units leaves 27
    // as it is.
    EXPECT_EQ(recalculate_from(company, product, {{0, 0}})->at(warehouse).date, 20240101) << error();
    EXPECT_EQ(movements(), "0 3 0 -3 0|5 0 4 2 4|0 -2 50 4 27|0 0 1 4 27");

    // With this setting a negative entry is saved turned round: as an exit (tip 2) of 4 positive
    // units from the warehouse to the supplier. A query on canent would not find it.
    set_parameter("ges_almpos", "1");
    EXPECT_TRUE(record(entry(5, -4, 7))) << error();
    EXPECT_EQ(rows({"select tip,oriide,deside,cansal,almcan from mov where linide=5"}),
              core::text_printf("2 %d %d 4 0", warehouse, supplier));
}

TEST_P(StockTest, IsTheSumOfItsMovementsWhateverIsShown)
{
    // 0.125 has three decimals so that a stock rounded to two on the way would show: 5 - 0.125
    // must come out as 4.875.
    EXPECT_TRUE(record(entry(1, 2.5, 4)) && record(entry(2, 2.5, 4)) && record(exit(3, 0.125))) << error();
    EXPECT_EQ(rows("select almcan from mov order by fec"), "2.5|5|4.875");
}

TEST_P(StockTest, IsNeverWorthLessThanNothing)
{
    // Twenty units at an average of 3 are worth 60, and taking back 19 at 5 would take away 95.
    // Instead of the one unit left being worth -35, the average stays at 3.
    EXPECT_TRUE(record(entry(1, 10, 5)) && record(entry(2, 10, 1)) && record(entry(3, -19, 5))) << error();
    EXPECT_EQ(totals(), "1 3");
}

TEST_P(StockTest, ATransferLeavesOneWarehouseAndEntersAnother)
{
    EXPECT_TRUE(record(entry(1, 10, 5))) << error();
    // No document type is given, yet the rows below have doctip 30, the one that transfers are
    // saved with.
    LineMovement transfer{.document = document(30, 2),
                          .line = 2,
                          .type = Movement::transfer,
                          .product = product,
                          .origin = {warehouse},
                          .destination = {other_warehouse},
                          .quantity = 4};
    EXPECT_TRUE(record(transfer)) << error();
    // One line makes two rows, the exit (tip 2) with 6 left and the entry (tip 1) with 4, both at
    // the average of 5 that the goods had. Reading ide as well lets the second save prove that it
    // keeps these rows instead of adding others.
    std::string moved =
        rows("select ide,tip,doctip,almide,almcan,almpma from mov where linide=2 order by ide");
    EXPECT_EQ(moved, core::text_printf("2 2 30 %d 6 5|3 1 30 %d 4 5", warehouse, other_warehouse));
    EXPECT_TRUE(record(transfer)) << error();
    EXPECT_EQ(rows("select ide,tip,doctip,almide,almcan,almpma from mov where linide=2 order by ide"), moved);
    EXPECT_EQ(totals(), "10 5");
    // A warehouse marked with noacu is left out of the product's totals: of the 10 units, the 4
    // sent there no longer count. Writing the column changes no total by itself, hence the call
    // that follows.
    EXPECT_TRUE(company.table("alm").write_column(other_warehouse, "noacu", 1));
    EXPECT_TRUE(update_product_totals(company, product));
    EXPECT_EQ(totals(), "6 5");
}

TEST_P(StockTest, WhatIsRefusedChangesNothing)
{
    LineMovement first = entry(3, 10, 5);
    EXPECT_TRUE(record(first)) << error();
    std::string before = movements() + totals();

    // Now stock may not fall below zero: 11 out of 10 is refused and the message names the
    // resulting -1.
    set_parameter("ges_vensinstock", "2");
    EXPECT_FALSE(record(exit(4, 11)));
    EXPECT_EQ(error(), "El stock del producto no puede quedar en valor negativo\n(P · P -1 Uds.)");
    // Taking out exactly what is there is allowed. Afterwards the purchase cannot be deleted,
    // since those 10 units have already left.
    EXPECT_TRUE(record(exit(3, 10))) << error();
    EXPECT_FALSE(StockMovements{company}.delete_line_movements(14, first.document, first.line));
    // Deleting by SQL leaves the stored totals as they were, so the purchase is recorded again to
    // bring them back to 10.
    EXPECT_EQ(company.execute_sql("delete from mov where doctip=10"), 0);
    EXPECT_TRUE(record(first)) << error();

    // The closing date itself is closed too: an exit on the 4th is refused with a closure on the
    // 4th, and the one on the 5th further down is accepted.
    EXPECT_TRUE(company.table("alm").write_column(warehouse, "feccie", 20240104));
    EXPECT_FALSE(record(exit(4, 1)));
    EXPECT_NE(error().find("cerrado en esa fecha\n\nW · W (04/01/2024)"), std::string::npos) << error();
    // fecblo locks the movement itself. Recording it again is refused even though nothing in it
    // differs.
    EXPECT_EQ(company.execute_sql("update mov set fecblo=20240103"), 0);
    EXPECT_FALSE(record(first));
    LineMovement nowhere = exit(5, 1);
    // An exit needs a warehouse to leave from.
    nowhere.origin = {};
    EXPECT_FALSE(record(nowhere));
    EXPECT_EQ(movements() + totals(), before);

    EXPECT_TRUE(record(exit(5, 1))) << error(); // the locked ones still count
    EXPECT_EQ(totals(), "9 5");
}

TEST_P(StockTest, ARuleThatCannotBeReadAllowsNothing)
{
    LineMovement bought = entry(1, 10, 5);
    ASSERT_TRUE(record(bought)) << error();
    ASSERT_TRUE(record(exit(2, 10))) << error();
    std::string before = movements();
    // Both steps are needed: the parameters in memory are emptied and the table is dropped, so
    // that the rule on negative stock can come from neither. The deletion, which would leave -10
    // units, must then fail instead of passing as if there were no rule.
    company.parameters().clear();
    ASSERT_EQ(company.execute_sql("drop table cab"), 0) << error();

    EXPECT_FALSE(StockMovements{company}.delete_line_movements(14, bought.document, bought.line));
    EXPECT_EQ(movements(), before);
    SerialRecord batch;
    batch.ser = "A";
    // The batch has no units, so this exit would leave it at -1. It is refused as well, and no row
    // for the batch may stay behind.
    EXPECT_FALSE(apply_serial_movement(company, {20240103, Movement::exit, product, warehouse, 0, 1}, batch,
                                       SerialEffect::apply));
    EXPECT_EQ(rows("select ser from proalmser"), "");
}

TEST_P(StockTest, SerialNumbersFollowTheirLines)
{
    // serdes is the sum of the serial numbers in a warehouse and is repeated on each of their
    // rows: "A 3 5|B 2 5" is 3 and 2 units, together 5.
    std::string stock = "select s.ser,s.can,a.serdes from proalmser s,proalm a where a.proide=s.proide and "
                        "a.almide=s.almide order by s.ser,s.almide";
    LineMovement bought = entry(1, 5, 1);
    EXPECT_TRUE(record(bought)) << error();
    add_row("dcaproser", {{"docproide", bought.line}, {"ser", "B"}, {"can", 2}});
    add_row("dcaproser", {{"docproide", bought.line}, {"ser", "A"}, {"can", 3}, {"fec", 20250101}});
    std::vector<SerialRecord> serials;
    ASSERT_TRUE(read_line_serials(company, 14, bought.line, serials)) << error();
    ASSERT_EQ(serials.size(), 2u);
    // Reading the serial numbers of a line moves nothing; each is applied on its own, with its own
    // quantity.
    for (const SerialRecord& serial : serials)
        EXPECT_TRUE(apply_serial_movement(company,
                                          {20240101, Movement::entry, product, 0, warehouse, serial.can},
                                          serial, SerialEffect::apply))
            << error();
    EXPECT_EQ(rows(stock), "A 3 5|B 2 5");

    // serials[0] is B, the first row added. Its 2 units pass to the other warehouse, where serdes
    // becomes 2, while the first keeps 3. The row of B in the first warehouse goes away once it is
    // empty.
    SerialMovement transfer{20240102, Movement::transfer, product, warehouse, other_warehouse, 2};
    EXPECT_TRUE(apply_serial_movement(company, transfer, serials[0], SerialEffect::apply)) << error();
    EXPECT_EQ(rows(stock), "A 3 3|B 2 2");
    // Now a serial number may not run short. The same transfer again would take 2 units of B that
    // have already left, but undoing it is allowed, since they are in the other warehouse.
    set_parameter("ges_sersinstock", "2");
    EXPECT_FALSE(apply_serial_movement(company, transfer, serials[0], SerialEffect::apply));
    EXPECT_EQ(error(), "El Número serie / Lote no puede entrar en valor negativo\n(B 2 Uds.)");
    EXPECT_TRUE(apply_serial_movement(company, transfer, serials[0], SerialEffect::undo)) << error();
    EXPECT_EQ(rows(stock), "A 3 5|B 2 5");

    // Deleting the movements of the line also takes back its serial numbers, which were applied by
    // separate calls above: neither rows nor serdes may remain.
    EXPECT_TRUE(StockMovements{company}.delete_line_movements(14, bought.document, bought.line)) << error();
    EXPECT_EQ(rows(stock), "");
    EXPECT_EQ(rows("select serdes from proalm where serdes<>0"), "");
    EXPECT_EQ(totals(), "0 0");
}

TEST_P(StockTest, EveryKindOfDocumentHasItsSerialNumbers)
{
    add_row("dvaproser", {{"docproide", 5}, {"ser", "10"}});
    add_row("dmaproser", {{"dmaproide", 5}, {"ser", "30"}});
    add_row("hpcproser", {{"hpcproide", 5}, {"ser", "49"}});
    // Each serial number is the number of its document type, so reading from the table of another
    // type would show at once. The column that names the line differs between these tables too.
    for (int type : {10, 30, 49}) {
        std::vector<SerialRecord> serials;
        EXPECT_TRUE(read_line_serials(company, type, 5, serials)) << error();
        ASSERT_EQ(serials.size(), 1u) << type;
        EXPECT_EQ(serials[0].ser, std::to_string(type));
    }
}

TEST_P(StockTest, LastPricesAreTheLatest)
{
    // Saved with two decimals, 3.14. The price of 9 is dated a day earlier and so changes nothing.
    EXPECT_TRUE(update_customer_last_price(company, 3.14159, product, customer, 20240102)) << error();
    EXPECT_TRUE(update_customer_last_price(company, 9, product, customer, 20240101)) << error();
    EXPECT_EQ(rows("select puc,fecult from procli"), "3.14 20240102");
    // Date 0 stands for no known date, so the same price with a real date still replaces it and
    // brings its date.
    EXPECT_TRUE(update_supplier_last_price(company, 2, product, supplier, 0)) << error();
    EXPECT_TRUE(update_supplier_last_price(company, 2, product, supplier, 20240101)) << error();
    EXPECT_EQ(rows("select puc,fecult from proprv"), "2 20240101");
    EXPECT_EQ(value("pro", product, "puc"), "2");

    const int other_supplier = add_concept(5, "T");
    // An older price changes nothing for a supplier that has a later one. For a supplier without a
    // price it is the latest, so 8 is kept there, while the product stays at the 2 of 2024.
    EXPECT_TRUE(update_supplier_last_price(company, 7, product, supplier, 20230101)) << error();
    EXPECT_TRUE(update_supplier_last_price(company, 8, product, other_supplier, 20230101)) << error();
    EXPECT_EQ(rows("select puc from proprv order by prvide"), "2|8");
    EXPECT_EQ(value("pro", product, "puc"), "2");
}

TEST_P(StockTest, APurchaseThatWasAMistakeGivesNoPrice)
{
    const char* last_prices = "select s.puc,s.fecult,p.puc,p.fecult from pro p,proprv s order by s.prvide";
    // The price 5.004 shows that last prices taken back from the movements are rounded like the
    // others, to 5.
    LineMovement first = entry(1, 10, 5.004), mistaken = entry(30, 10, 1000);
    ASSERT_TRUE(record(first) && record(mistaken)) << error();
    EXPECT_EQ(rows(last_prices), "1000 20240130 1000 20240130");
    ASSERT_TRUE(StockMovements{company}.delete_line_movements(14, mistaken.document, mistaken.line))
        << error();
    EXPECT_EQ(rows(last_prices), "5 20240101 5 20240101");

    // Corrected to another supplier, the purchase takes its date along. The first supplier has no
    // purchase left and keeps the price 5 with date 0, which any dated price can replace.
    first.origin.id = add_concept(5, "T");
    ASSERT_TRUE(record(first)) << error();
    EXPECT_EQ(rows(last_prices), "5 0 5 20240101|5 20240101 5 20240101");
    ASSERT_TRUE(StockMovements{company}.delete_line_movements(14, first.document, first.line)) << error();
    // With no purchase left at all, the product as well keeps its price but loses the date.
    EXPECT_EQ(rows(last_prices), "5 0 5 0|5 0 5 0");
}

TEST_P(StockTest, NothingChangesBeforeALockedMovement)
{
    LineMovement early = entry(1, 10, 5);
    ASSERT_TRUE(record(early) && record(exit(5, 2))) << error();
    // fecblo is put on the exit of the 5th alone; the purchase of the 1st is not locked itself. It
    // still cannot change, since that would alter the stock and average that the locked movement
    // was saved with.
    ASSERT_EQ(company.execute_sql("update mov set fecblo=20240106 where cansal>0"), 0);
    early.quantity = 20;
    for (const LineMovement& movement : {early, entry(2, 7, 5)}) {
        EXPECT_FALSE(record(movement));
        EXPECT_NE(error().find("cerrado en esa fecha"), std::string::npos) << error();
    }
    EXPECT_FALSE(StockMovements{company}.delete_line_movements(14, early.document, early.line));
    EXPECT_EQ(totals(), "8 5");
    // The lock reaches no further than its warehouse: the same purchase into the other one is
    // accepted.
    LineMovement elsewhere = entry(2, 7, 5);
    elsewhere.destination.id = other_warehouse;
    EXPECT_TRUE(record(elsewhere)) << error();
}

TEST_P(StockTest, TwoUsersAtOnceLeaveWhatTheirMovementsComeTo)
{
    std::vector<LineMovement> receipts[2];
    // Odd days go to one user and even days to the other, so both keep inserting before movements
    // that the other has saved, and each has to recalculate rows of the other.
    for (int day = 1; day <= 20; ++day)
        receipts[day % 2].push_back(entry(day, 1, 5));
    {
        std::vector<std::jthread> users;
        for (const auto& own : receipts)
            users.emplace_back([&] {
                // Each thread opens its own connection. The threads end with the block, because a
                // jthread joins when destroyed, so the totals below are read after the last
                // movement.
                CompanyDatabase database;
                ASSERT_TRUE(database.open_company_database(connection_text)) << error();
                for (const LineMovement& receipt : own)
                    EXPECT_TRUE(StockMovements{database}.register_line_movement(receipt)) << error();
            });
    }
    EXPECT_EQ(totals(), "20 5");
    // One unit comes in each day and linide is the day, so the stock after day n has to be n. A
    // movement that missed one of the other user would break this, even with the right total.
    EXPECT_EQ(rows("select count(*) from mov where almcan<>linide"), "0");
}

TEST_P(StockTest, NoProductStandsForAllOfThem)
{
    LineMovement other = entry(2, 4, 3);
    other.product = add_concept(3, "Q", {{"tipmov", 1}});
    ASSERT_TRUE(record(entry(1, 10, 5)) && record(other)) << error();
    // Blanks the running figures of both products, so that the expected text can come just from
    // recalculating.
    ASSERT_EQ(company.execute_sql("update mov set almcan=0,almpma=0"), 0);

    // Product 0 with moment {0, 0} recalculates both products from their first movement, and each
    // keeps its own sum: 10 at 5 and 4 at 3.
    EXPECT_TRUE(recalculate_from(company, 0, {{0, 0}})) << error();
    EXPECT_EQ(movements(), "10 0 5 10 5|4 0 3 4 3");
}

TEST_P(StockTest, TwoUsersAtOnceLoseNothingOfABatch)
{
    SerialRecord batch;
    batch.ser = "A";
    // Both users add to the same batch, which has no row yet, so they may also meet in creating
    // it. Ten units each have to give 20, in the batch and in serdes alike.
    auto receive = [&] {
        CompanyDatabase database;
        ASSERT_TRUE(database.open_company_database(connection_text)) << error();
        for (int times = 0; times < 10; ++times)
            EXPECT_TRUE(apply_serial_movement(database, {20240101, Movement::entry, product, 0, warehouse, 1},
                                              batch, SerialEffect::apply))
                << error();
    };
    {
        std::jthread one{receive}, another{receive};
    }
    EXPECT_EQ(rows("select s.can,a.serdes from proalmser s,proalm a"), "20 20");
}

TEST_P(StockTest, WhatACustomerReturnsIsWorthWhatItWas)
{
    set_parameter("ges_almpos", "1");
    // Sold at 50 but with a cost of 5. The return comes back at its cost, (6*5 + 2*5) / 8 = 5; at
    // the sale price it would be 16.25.
    LineMovement back = exit(3, -2, 50);
    back.average_price = 5;
    ASSERT_TRUE(record(entry(1, 10, 5)) && record(exit(2, 4, 50)) && record(back)) << error();
    EXPECT_EQ(totals(), "8 5");
    back = exit(4, -2, 50); // of what was sold before the purchase was typed in
    // Without a known cost the return takes the average of the moment, 5. Taken as worth 0 it
    // would pull the average down to 4, and at the sale price up to 14.
    back.average_price = 0;
    ASSERT_TRUE(record(back)) << error();
    EXPECT_EQ(totals(), "10 5");
}

TEST_P(StockTest, WhatCameBackIsWorthWhatItsPurchaseIsCorrectedTo)
{
    // Either setting makes returns count in the average, so each is tried alone, with a product of
    // its own, and switched off again at the end.
    for (const char* choice : {"ges_almpos", "ges_pmadvaneg"}) {
        product = add_concept(3, choice, {{"tipmov", 1}});
        set_parameter(choice, "1");
        LineMovement bought = entry(1, 10, 50), back = exit(3, -2);
        ASSERT_TRUE(record(bought) && record(exit(2, 4)) && record(back)) << error();
        EXPECT_EQ(totals(), "8 50");
        // The return was saved at 50, the price before the correction. It has to follow to 5; if
        // it stayed, the average would be (6*5 + 2*50) / 8 = 16.25.
        bought.price = 5;
        ASSERT_TRUE(record(bought)) << error();
        EXPECT_EQ(totals(), "8 5") << choice;
        set_parameter(choice, "0");
    }
}

TEST_P(StockTest, AClosedWarehouseLearnsAnotherPriceOfWhatWasSold)
{
    // A return is saved as a negative exit or, with this setting, turned into an entry, so the
    // other party is in deside or in oriide. The query below looks in both.
    for (const char* returns_turn : {"0", "1"}) {
        set_parameter("ges_almpos", returns_turn);
        LineMovement sales[] = {exit(3, 2), exit(4, -1)};
        ASSERT_TRUE(record(entry(1, 10, 5)) && record(sales[0]) && record(sales[1])) << error();
        ASSERT_TRUE(company.table("alm").write_column(warehouse, "feccie", 20240131));
        const std::string before = movements();
        for (LineMovement& sale : sales) {
            // Sale price and customer have no part in stock or value, so a closed warehouse
            // accepts them changed.
            sale.price = 7;
            sale.destination.id = supplier;
            EXPECT_TRUE(record(sale)) << error();
            EXPECT_EQ(rows({"select prc from mov where docide=? and ? in (oriide,deside)", sale.document,
                            supplier}),
                      "7");
            // A changed quantity would alter the closed stock and is refused: 2 becomes 3, and the
            // -1 returned becomes 0.
            ++sale.quantity;
            EXPECT_FALSE(record(sale));
        }
        EXPECT_EQ(movements(), before);
        // Opened again, since the next round records new movements in the same month.
        ASSERT_TRUE(company.table("alm").write_column(warehouse, "feccie", 0));
    }
}

// The transfer and the purchase are of the same second, so the price that it is saved with is only a guess.
TEST_P(StockTest, ATransferSavedAgainLeavesClosedWarehousesAsTheyAre)
{
    const int third = add_concept(2, "U");
    auto transfer = [&](int day, int from, int to) {
        return LineMovement{.document = document(30, day),
                            .line = day,
                            .type = Movement::transfer,
                            .product = product,
                            .origin = {from},
                            .destination = {to},
                            .quantity = 5};
    };
    // Five units leave a warehouse that has none yet, so there is no average to send with them.
    // When it is saved again, the purchase at 41 is there on the same day, and a new price would
    // travel on to the closed warehouse through the transfer of the 4th.
    const LineMovement first = transfer(2, third, warehouse);
    LineMovement bought = entry(2, 3, 41);
    bought.destination.id = third;
    ASSERT_TRUE(record(first) && record(bought) && record(transfer(4, warehouse, other_warehouse)))
        << error();
    ASSERT_TRUE(company.table("alm").write_column(other_warehouse, "feccie", 20240131));
    // Nothing in it has changed, so it must be accepted and not refused for the closure that its
    // goods have reached.
    EXPECT_TRUE(record(first)) << error();
}

// Old databases have movements without a document or a line.
TEST_P(StockTest, OnlyAnExitAndAnEntryOfOneLineAreATransfer)
{
    const int imported = document(14, 1);
    auto add = [&](int document, int line, int place, Movement type, double quantity, double price) {
        const char* column = type == Movement::exit ? "cansal" : "canent";
        add_row("mov", {{"docide", document},
                        {"linide", line},
                        {"tip", static_cast<int>(type)},
                        {"proide", product},
                        {"almide", place},
                        {column, quantity},
                        {"pre", price},
                        {"fechor", 20240101.0}});
    };
    // Four combinations of known and missing document and line, each with an entry in both
    // warehouses. Two entries that share document and line are not a transfer.
    for (auto [document, line] : {std::pair{0, 0}, {imported, 0}, {0, 1}, {imported, 1}})
        for (auto [place, price] : {std::pair{warehouse, 5}, {other_warehouse, 9}})
            add(document, line, place, Movement::entry, 10, price);
    // Shares its missing document and line with the entries of both warehouses. Taken for a
    // transfer, it would give the entry at 9 the price of the first warehouse, and the averages
    // would no longer be 5 and 9.
    add(0, 0, warehouse, Movement::exit, 5, 0);
    ASSERT_TRUE(recalculate_from(company, product, {{0, 0}})) << error();
    EXPECT_EQ(rows("select distinct almide,almpma from mov order by almide"),
              core::text_printf("%d 5|%d 9", warehouse, other_warehouse));
}

TEST_P(StockTest, WhatASupplierTakesBackIsNoPurchase)
{
    // Two units go back at 5 after the purchase at 8. They lower the stock, but the last price of
    // product and supplier stays 8 although the return is later.
    ASSERT_TRUE(record(entry(1, 10, 8)) && record(entry(2, -2, 5))) << error();
    EXPECT_EQ(rows("select p.canact,p.puc,s.puc from pro p,proprv s"), "8 8 8");
}

TEST_P(StockTest, ATransferChangesNoValue)
{
    ASSERT_TRUE(record(entry(2, 10, 8))) << error();
    LineMovement transfer{.document_type = 30,
                          .document = document(30, 5),
                          .line = 5,
                          .type = Movement::transfer,
                          .product = product,
                          .origin = {warehouse, 2},
                          .destination = {other_warehouse, 2},
                          .quantity = 5};
    LineMovement further = transfer;
    further.document = document(30, 6);
    further.line = 6;
    further.quantity = 2;
    // The second transfer brings 2 of the 5 units back, so goods pass through both warehouses and
    // the price has to follow them there and back.
    std::swap(further.origin, further.destination);
    ASSERT_TRUE(record(transfer) && record(further)) << error();
    EXPECT_EQ(totals(), "10 8");
    // Dated before it all: (10*4 + 10*8) / 20 = 6, which must reach the rows of both warehouses
    // from the 2nd on.
    ASSERT_TRUE(record(entry(1, 10, 4))) << error(); // what went on is worth less now
    EXPECT_EQ(totals(), "20 6");
    EXPECT_EQ(rows("select distinct almpma from mov where fec>20240101"), "6");

    // A negative transfer runs backwards: 3 units come from the other warehouse at its price of
    // 12. Nothing is gained or lost: 10*4 + 10*8 + 5*12 = 180, over 25 units 7.2.
    transfer.quantity = -3; // takes goods from the other one, whose own have another price
    LineMovement bought = entry(3, 5, 12);
    bought.destination.id = other_warehouse;
    ASSERT_TRUE(record(bought) && record(transfer)) << error();
    EXPECT_EQ(totals(), "25 7.2");
}

TEST_P(StockTest, ALateCorrectionFollowsGoodsThatTravelToAndFro)
{
    LineMovement bought = entry(1, 10, 5), elsewhere = entry(1, 10, 9);
    elsewhere.destination.id = other_warehouse;
    ASSERT_TRUE(record(bought) && record(elsewhere)) << error();
    // Four units go over on even days and come back on odd ones. Forty trips out and 39 back leave
    // 6 in the first warehouse and 14 in the second.
    for (int day = 2; day <= 80; ++day)
        ASSERT_TRUE(record({.document = document(30, day),
                            .line = day,
                            .type = Movement::transfer,
                            .product = product,
                            .origin = {warehouse},
                            .destination = {other_warehouse},
                            .quantity = day % 2 == 0 ? 4.0 : -4.0}))
            << error();
    // The correction has to run through the 79 transfers, each of which depends on the one before.
    // The value is 10*7 + 10*9 = 160, or 8 a unit, and so many crossings mix the goods until both
    // warehouses have that same average.
    bought.price = 7;
    ASSERT_TRUE(record(bought)) << error();
    EXPECT_EQ(totals(), "20 8");
    EXPECT_EQ(rows("select almcan,almpma from mov where linide=80 order by almide"), "6 8|14 8");
}

TEST_P(StockTest, AClosedWarehouseKeepsItsStock)
{
    LineMovement first = entry(10, 10, 8), second = entry(11, 10, 8);
    ASSERT_TRUE(record(first) && record(second)) << error();
    ASSERT_TRUE(company.table("alm").write_column(warehouse, "feccie", 20240131));
    EXPECT_FALSE(StockMovements{company}.delete_line_movements(14, first.document, first.line));
    // The new warehouse is open, but the goods would have to leave the closed one, so this is
    // refused like the deletion.
    second.destination.id = other_warehouse;
    EXPECT_FALSE(record(second));
    EXPECT_EQ(totals(), "20 8");
}

TEST_P(StockTest, AClosedWarehouseKeepsTheValueOfWhatWasSentThere)
{
    ASSERT_TRUE(record(entry(2, 10, 8)) && record({.document = document(30, 5),
                                                   .line = 5,
                                                   .type = Movement::transfer,
                                                   .product = product,
                                                   .origin = {warehouse},
                                                   .destination = {other_warehouse},
                                                   .quantity = 5}))
        << error();
    ASSERT_TRUE(company.table("alm").write_column(other_warehouse, "feccie", 20240131));
    // The purchase goes into an open warehouse, but it would lower the average there from 8 to 6,
    // and with it the value of the 5 units already sent to the closed one. The message names that
    // other warehouse.
    EXPECT_FALSE(record(entry(1, 10, 4)));
    EXPECT_NE(error().find("cerrado en esa fecha\n\nV · V (31/01/2024)"), std::string::npos) << error();
    EXPECT_EQ(totals(), "10 8");
    // At the same price of 8 the average stays, and a purchase on the 6th comes after the
    // transfer, so neither reaches the closed warehouse.
    EXPECT_TRUE(record(entry(1, 10, 8)) && record(entry(6, 10, 4))) << error(); // neither changes it
}

} // namespace
} // namespace business
