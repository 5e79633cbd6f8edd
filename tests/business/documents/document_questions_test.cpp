/*
 * Checks what the user is asked while a document is edited, and what is stored for each answer. A
 * pretended user gets the answer before the change is made, and afterwards both the stored lines
 * and the text that was shown are compared. Cases with no owner make sure that the same change
 * goes through without questions and with the default outcome.
 */
#include "business/stock/serial_list.hpp"
#include "business/user_at_screen.hpp"
#include "document_line_test.hpp"

namespace business {
namespace {

using namespace document_type;
using core::text_printf;

class DocumentQuestionsTest : public DocumentLineTest {
protected:
    // Questions are asked only when the document belongs to a user; some cases below set the owner
    // to none to silence them.
    DocumentQuestionsTest() { document.owner = Owner::user; }

    // Holds the next answer as a button, a typed text or a chosen position. The expected texts are
    // those of a single case, so reading what was seen has to start afresh each time.
    UserAtScreen user{company};
};
INSTANTIATE_TEST_SUITE_P(SQLite, DocumentQuestionsTest, testing::Values(EngineType::sqlite));

TEST_P(DocumentQuestionsTest, APromotionMayBeDeclined)
{
    int product = add_concept(3, "P");
    int customer = add_concept(4, "C");
    add_row("tarcli", {{"pro", product}, {"formul", "5"}, {"propromo", add_concept(3, "NEW")}});
    // Button 0 accepts and puts the promoted product on the line; button 1 declines and keeps the
    // one asked for.
    for (auto [button, taken] : {std::pair{0, "NEW"}, {1, "P"}}) {
        user.button = button;
        ASSERT_TRUE(open_line(sales_offer, {{"entide", customer}}, {}).replace_product(product, 2))
            << error();
        EXPECT_EQ(stored_lines("res"), taken);
        EXPECT_TRUE(user.seen().ends_with("¿Desea aplicar la promoción correspondiente?"));
    }
}

TEST_P(DocumentQuestionsTest, ComponentsAreMultipliedByTheUnitsThatTheOwnerTypes)
{
    int composite = add_concept(3, "SET", {{"cla", 5}, {"comvirped", 1}, {"pvp", 20.0}});
    // Each set takes two of A, so three sets give 3 x 20 = 60 on the main line and 3 x 2 = 6
    // components at no price.
    add_row("procom", {{"pro1", composite}, {"pro2", add_concept(3, "A")}, {"can", 2.0}});
    struct {
        Owner owner;
        std::optional<std::string> typed;
        std::string seen, stored;
    } cases[] = {
        {Owner::user, "3", "Especifique el número de unidades", "SET 3 60|A 6 0"},
        {Owner::user, {}, "Especifique el número de unidades", "SET 1 20|A 2 0"},
        {Owner::none, "3", "", "SET 1 20|A 2 0"},
    };
    for (auto& [owner, typed, seen, stored] : cases) {
        document.owner = owner;
        // An answer is ready even when there is no owner, to show that it is not used. Both that
        // case and a user who types nothing end with one set.
        user.typed = typed;
        ASSERT_TRUE(open_line(sales_offer, {}, {}).replace_product(composite, 1)) << error();
        EXPECT_EQ(stored_lines("res,can,tot"), stored);
        EXPECT_EQ(user.seen(), seen);
    }
}

TEST_P(DocumentQuestionsTest, TheOwnerChoosesOnceAmongTheAnalyticAccountsOfARule)
{
    int centre = add_concept(21, "C01"), other_centre = add_concept(21, "C02");
    int own = add_concept(19, "C01.700", {{"cenide", centre}});
    int other = add_concept(19, "C02.701", {{"cenide", other_centre}});
    int sales = add_concept(17, "70000000");
    // Choosing the second account also moves the line to that account's centre. The third option
    // matches no stored account, so the account stays 0 and the centre is kept, just as when
    // nothing is chosen.
    struct {
        std::optional<std::size_t> chosen;
        int centre, account;
    } cases[] = {{0, centre, own}, {1, other_centre, other}, {2, centre, 0}, {{}, centre, 0}};
    for (auto& expected : cases) {
        DocumentLine& line = open_line(sales_offer, {}, {{"cenide", centre}});
        document.uses_direct_analytics = true;
        // The rule applies to accounts that begin with 70. In the list that is shown, 700 is
        // completed with the centre of the line to C01.700, C02.701 is taken as written, and 799
        // appears bare because no such account exists.
        document.analytic_rules = {"70=700;C02.701|799"};
        user.chosen = expected.chosen;
        ASSERT_TRUE(line.set_account(sales)) << error();
        EXPECT_EQ(stored_lines("cenide,caaide"), text_printf("%d %d", expected.centre, expected.account));
        EXPECT_EQ(user.seen(), "C01.700 · C01.700|C02.701 · C02.701|799");
    }
}

TEST_P(DocumentQuestionsTest, AnotherQuantityOffersItsTariff)
{
    int product = add_concept(3, "P");
    int customer = add_concept(4, "C");
    add_row("tarcli", {{"pro", product}, {"formul", "8"}}, 1);
    // Five units come to 40 at the tariff of 8 and to 50 at the typed price of 10, so the total
    // shows which was used. A line already at 8 takes the tariff without a question, because
    // accepting would not alter its price. With the parameter at 1, or without an owner, the typed
    // price stays and nobody is asked.
    struct {
        Owner owner;
        std::string keeps_tariff; // ges_cannotar
        double price;
        int button;
        bool is_asked;
        std::string stored;
    } cases[] = {
        {Owner::user, "0", 10, 0, true, "1 40"},  {Owner::user, "0", 10, 1, true, "0 50"},
        {Owner::user, "0", 8, 1, false, "1 40"},  {Owner::user, "1", 10, 0, false, "0 50"},
        {Owner::none, "0", 10, 0, false, "0 50"},
    };
    for (auto& [owner, keeps_tariff, price, button, is_asked, stored] : cases) {
        set_parameter("ges_cannotar", keeps_tariff);
        document.owner = owner;
        user.button = button;
        DocumentLine& line = open_line(sales_delivery, {{"entide", customer}, {"tipsininv", 1}},
                                       {{"proide", product}, {"tar", price}});
        ASSERT_TRUE(line.set_quantity(5)) << error();
        EXPECT_EQ(stored_lines("taride,tot"), stored);
        EXPECT_EQ(!user.seen().empty(), is_asked) << stored;
    }
}

TEST_P(DocumentQuestionsTest, ANewLineSaysThatItsWorkIsClosed)
{
    // Marks state 0 of works as closed for this kind of document; W is created without a state of
    // its own.
    add_row("conest", {{"tip", 42}, {"est", 0}, {"cod", "CLOSED"}, {"tab", "dva"}});
    open_line(sales_offer, {{"obride", add_concept(42, "W")}}, {});
    ASSERT_TRUE(document.add_line()) << error();
    // The work is in the header, yet the new line is left without it, and the user is told which
    // work it was.
    EXPECT_EQ(stored_lines("obride"), "0|0");
    EXPECT_EQ(user.seen(), "La obra está cerrada. Se deja en blanco en la nueva linea\n\nW · W");
}

TEST_P(DocumentQuestionsTest, ABatchThatIsNotThereLeavesOnlyWithConsent)
{
    set_parameter("ges_sersinstock", "1");
    DocumentLine& line = open_line(
        sales_delivery, {}, {{"proide", add_concept(3, "P")}, {"almide", add_concept(2, "A")}, {"can", 2.0}});
    SerialList serials{company, sales_delivery, SerialList::Storage::table, Owner::user};
    ASSERT_TRUE(serials.load(line.ide)) << error();
    SerialRecord batch;
    batch.ser = "B";
    batch.can = 2;
    // The refusal goes first because it must store nothing, so the second pass still starts from
    // empty stock. Accepting then leaves 0 - 2 = -2 units and one batch on the line.
    for (auto [button, stock] : {std::pair{1, ""}, {0, "-2 1"}}) {
        user.button = button;
        // A declined question makes the addition fail, so the caller can tell that the batch was
        // not added.
        EXPECT_EQ(bool{serials.add(batch)}, button == 0) << error();
        EXPECT_EQ(user.seen(),
                  "El Número serie / Lote entrará en valor negativo\n(B -2 Uds.)\n\n¿Desea continuar?");
        EXPECT_EQ(rows("select can,(select count(*) from dvaproser) from proalmser"), stock);
    }
}

} // namespace
} // namespace business
