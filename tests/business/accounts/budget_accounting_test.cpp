/*
 * Tests that budget lines can be deleted only while what remains still adds up: the balance of an
 * account in its fiscal year, the share of a department, the expenses and payments of a file, and
 * the authorisation of a year. The fixture makes one account, one file and one entry; the tests
 * add lines, ask for a deletion and compare the verdict and the message. A refusal must leave the
 * lines as they were. Each test runs on all the engines.
 */
#include "business/accounts/budget_accounting.hpp"

#include "business/accounts/entry_lines.hpp"
#include "business/business_test.hpp"
#include "business/user_at_screen.hpp"

namespace business {
namespace {

class BudgetAccountingTest : public BusinessTest {
protected:
    BudgetAccountingTest()
        : BusinessTest({"pas", "pasapu", "pex", "pca", "pplpca", "ppl", "pdp", "apu", "nomasi"})
    {
    }

    void add_line(int entry, double debit, double credit, int of_file = 0, int date = 20240310)
    {
        add_row("pasapu", {{"paside", entry},
                           {"pcaide", account},
                           {"pexide", of_file},
                           {"fec", date},
                           {"deb", debit},
                           {"hab", credit}});
    }
    void book(int kind, double debit, double credit) // 1 expenses, 2 payments
    {
        add_row("apu", {{"asiide", 1},
                        {"pexide", file},
                        {"pcaide", account},
                        {"pcatip", kind},
                        {"deb", debit},
                        {"hab", credit}});
    }

    // These initialisers write to the database. They can, because the base class is constructed
    // first and has made the tables by then.
    int account = add_concept(75, "100");
    int file = add_concept(77, "EXP", {}, 20240610);
    int entry = add_concept(76, "A");
};

INSTANTIATE_TEST_SUITE_P(Engines, BudgetAccountingTest, all_engines);

TEST_P(BudgetAccountingTest, KeepsTheBalanceOfAnAccountInItsFiscalYear)
{
    int other = add_concept(76, "B");
    add_line(other, 100, 0);
    add_line(other, 0, 150);
    add_line(other, 1000, 0, 0, 20230310); // of another year
    add_line(entry, 60, 0);
    // The year 2024 holds 100 - 150 + 60 = 10, and without the 60 it would fall to -50. The 1000
    // of 2023 must not help.
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::refused);
    EXPECT_EQ(error(),
              "Cuenta: 100 · 100\n\nEl saldo de la cuenta presupuestaria queda en valor negativo. No "
              "se graban los cambios\n\nSaldo ejercicio 2024 (01/01/2024 - 31/12/2024) = -50,00");
    EXPECT_EQ(company.query_int({"select count(*) from pasapu where paside=?", entry}), 1);

    // The year now ends in the following January. The lines of March stay in it, so the balance is
    // the same and only the dates in the message change.
    set_parameter("eje_mes1", "2"); // the year from February on
    set_parameter("eje_mes2", "1");
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::refused);
    EXPECT_TRUE(error().ends_with("2024 (01/02/2024 - 31/01/2025) = -50,00")) << error();
    set_parameter("eje_actual", "2023");
    EXPECT_EQ(fiscal_year_start(company), 20230201);
    EXPECT_EQ(fiscal_year_end(company), 20240131);

    // With this value in tipcon the account may go below zero, so the same deletion passes.
    EXPECT_TRUE(company.table("pca").write_column(account, "tipcon", 1));
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::allowed) << error();
    EXPECT_EQ(delete_budget_entry_lines(company, other), Verdict::allowed)
        << error() << ": its lines go together";
    EXPECT_EQ(rows("select ide from pasapu"), "");
}

TEST_P(BudgetAccountingTest, AsksBeforeADepartmentOverdrawsItsShare)
{
    int other = add_concept(76, "B");
    add_line(entry, 60, 0);
    add_line(other, 0, 40);
    // Gives the department to the two lines that exist by now. The line of 500 comes later and
    // stays without one, so the account keeps a good balance while the department would fall to
    // -40.
    EXPECT_EQ(company.execute_sql({"update pasapu set pdpide=?", add_concept(78, "DEP")}), 0);
    add_line(other, 500, 0); // of no department

    UserAtScreen user{company};
    // The answer that cancels; the handler further down returns 0, which goes on.
    user.button = 1;
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::refused);
    EXPECT_EQ(error(), "NO se graban los cambios, el usuario ha cancelado.");
    EXPECT_TRUE(user.seen().ends_with("= -40,00\n\n¿Desea continuar?"));
    EXPECT_EQ(rows("select count(*) from pasapu"), "3");

    // What the user agreed to no longer holds when another one has spent more meanwhile.
    int questions = 0;
    // The first question is about -40. While it is open the other line grows to 45, so the check
    // after the answer finds -45 and has to ask again. The second update matches nothing, and the
    // second answer holds.
    core::set_user_interface({.show_message = [&](const core::Message&) {
        ++questions;
        EXPECT_EQ(company.execute_sql("update pasapu set hab=45 where hab=40"), 0);
        return 0;
    }});
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::allowed) << error();
    EXPECT_EQ(questions, 2);
}

TEST_P(BudgetAccountingTest, LosesOneLineThatTheOthersCanDoWithout)
{
    add_line(entry, 60, 0);
    add_line(entry, 0, 40);
    LoadedEntry loaded;
    ASSERT_TRUE(load_budget_entry(company, entry, loaded)) << error();
    const std::vector<EntryLine>& lines = loaded.lines;
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].cuecod, "100");
    // Without the 60 only the 40 of credit would be left, a balance of -40; without the 40 the
    // balance is 60.
    EXPECT_EQ(delete_budget_entry_line(company, lines[0].ide), Verdict::refused);
    EXPECT_EQ(delete_budget_entry_line(company, lines[1].ide), Verdict::allowed) << error();
    EXPECT_EQ(rows("select deb from pasapu"), "60");

    // The closing date is compared with the date of the line, 20240310. It refuses even where the
    // balance no longer matters.
    set_parameter("eje_feccierre", "20241231");
    EXPECT_TRUE(company.table("pca").write_column(account, "tipcon", 1)); // which bears anything
    EXPECT_EQ(delete_budget_entry_line(company, lines[0].ide), Verdict::refused) << "of a closed year";
    set_parameter("eje_feccierre", "20231231");
    EXPECT_EQ(delete_budget_entry_line(company, lines[0].ide), Verdict::allowed) << error();
}

TEST_P(BudgetAccountingTest, KeepsWhatWasSpentCommitted)
{
    add_line(add_concept(76, "B"), 500, 0); // a balance to take from
    add_line(entry, 0, 100, file);
    book(1, 80, 0);
    // The entry commits 100 to the file, and 80 of it is already spent. Deleting the entry would
    // leave 0 committed against 80.
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::refused);
    EXPECT_EQ(error(), "EXP · EXP\nEl importe de los gastos del expediente supera el comprometido\n"
                       "100 · 100 ( 80,00 > 0,00 )");

    book(2, 0, 80);
    // Payments may equal the expenses, 80 against 80; the next 20 make 100 and are too much.
    EXPECT_EQ(check_expense_file_payments(company, file), Verdict::allowed) << error();
    book(2, 0, 20);
    EXPECT_EQ(check_expense_file_payments(company, file), Verdict::refused);
    EXPECT_EQ(error(), "EXP · EXP\nEl importe de los pagos del expediente supera el de los gastos\n"
                       "( 100,00 > 80,00 )");
}

TEST_P(BudgetAccountingTest, KeepsCommitmentsWithinTheAuthorisationOfTheYear)
{
    int multiyear = add_concept(91, "PLU");
    set_parameter("cuep_verpdp", "1");
    EXPECT_TRUE(company.table("pex").write_column(file, "pplide", multiyear));
    add_line(add_concept(76, "B"), 500, 0);
    add_line(add_concept(76, "C"), 0, 100, file);
    add_line(entry, 0, 30, file);
    int year =
        add_row("pplpca", {{"pplide", multiyear}, {"pcaide", account}, {"ano", 2024}, {"totaut", 90.0}});
    // The 100 that remain are still over the 90 authorised, so even a deletion that lowers the
    // commitments is refused. Once 100 are authorised the two are equal, which is enough.
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::refused);
    EXPECT_TRUE(error().ends_with("en la cuenta y año.\n( 100,00 > 90,00 )")) << error();
    EXPECT_TRUE(company.table("pplpca").write_column(year, "totaut", 100.0));
    EXPECT_EQ(delete_budget_entry_lines(company, entry), Verdict::allowed) << error();
}

} // namespace
} // namespace business
