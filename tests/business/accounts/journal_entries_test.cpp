/*
 * Tests the deletion of journal entry lines, with all that hangs from them, and the balances that
 * lines add to accounts and their groups. The fixture builds one account under two levels of
 * groups and one entry dated 20240305; the tests add lines to it, set parameters that lock or free
 * them, and read the tables back as text. BalanceAccumulator gathers amounts with add_line and
 * stores nothing until write is called. Some tests work through several connections at once, where
 * the outcome must hold whoever comes first.
 */
#include "business/accounts/journal_entries.hpp"

#include "business/accounts/account_balances.hpp"
#include "business/accounts/analytic_breakdown.hpp"
#include "business/accounts/entry_lines.hpp"
#include "business/business_test.hpp"
#include "core/progress.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/several_users.hpp"
#include "dictionary/store_all.hpp"

namespace business {
namespace {

class JournalEntriesTest : public BusinessTest {
protected:
    JournalEntriesTest()
        : BusinessTest({"asi", "asa", "cua", "cug", "apu", "apudiv", "apa", "apadiv", "sal", "regiva",
                        "regirp", "pertab", "dcfpro", "nomasi", "repfin", "antpgcapu", "consii", "conbatuz"})
    {
        // Group 4 holds group 43, which holds the account. An amount on the account therefore
        // makes three rows in sal, which is why many results below repeat the same figures three
        // times.
        group = add_concept(16, "43", {{"padide", add_concept(16, "4")}});
        account = add_concept(17, "43000001", {{"padide", group}});
        entry = add_entry("A1");
    }

    int add_entry(std::string_view code) { return add_concept(20, code, {}, 20240305); }
    int add_line(int of_entry, double debit, double credit, ColumnValues more = {})
    {
        // The four fixed columns are set last, so they win over the same columns in more.
        for (auto& [column, value] :
             ColumnValues{{"asiide", of_entry}, {"cueide", account}, {"deb", debit}, {"hab", credit}})
            more.set(column, value);
        return add_row("apu", std::move(more));
    }
    Verdict remove(Balances balances = Balances::leave)
    {
        return delete_journal_entry_lines(company, entry, balances);
    }

    int group = 0, account = 0, entry = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, JournalEntriesTest, all_engines);

TEST_P(JournalEntriesTest, MakeTheFirstBalancesOfAYearTogether)
{
    // Four users write the same 50 years at the same time, each adding 10 on 15 January: year 7
    // gives 20070115.
    dictionary::at_once(connection_text, 4, 50, [&](CompanyDatabase& own, int, int year) {
        EXPECT_TRUE(store_all(own, [&] {
            BalanceAccumulator balances{own};
            balances.add_line((2000 + year) * 10000 + 115, account, 10, 0);
            return balances.write();
        }));
    });
    // 50 years by 3 accounts are 150 rows, each with 4 times 10, so 6000 in all. More rows would
    // mean that two users had both created the first one, and a lower sum that an amount was lost.
    EXPECT_EQ(rows("select count(*),sum(deb13) from sal"), "150 6000");
}

TEST_P(JournalEntriesTest, NobodyDeletesTheAccountOfALine)
{
    create_tables(
        {"rcc", "rac", "conext", "conque", "conact", "conala", "rcg", "gra", "rca", "cla", "cuepre"});
    std::vector<int> accounts;
    for (int i = 0; i < 200; ++i)
        accounts.push_back(add_concept(17, std::to_string(i)));
    // One user deletes account i while the other writes a line on it. Either may win, so both
    // results are ignored and only the outcome counts: no line may name an account that is gone.
    dictionary::at_once(connection_text, 2, 200, [&](CompanyDatabase& own, int user, int i) {
        if (user == 0)
            std::ignore = dictionary::delete_concept(own, accounts[i], {.minds_references = false});
        else
            std::ignore = own.table("apu").create_record({{"asiide", entry}, {"cueide", accounts[i]}});
    });
    EXPECT_EQ(rows("select count(*) from apu where cueide not in (select ide from con)"), "0");
}

TEST_P(JournalEntriesTest, GoWithTheirPartsAndLeaveTheBalances)
{
    set_parameter("may_elides", "1");
    // This line and its partner in another entry share the mark 7. When the line goes, the partner
    // stays but its mark returns to 0, while the 8 of the third line is left alone.
    int line = add_line(entry, 100.5, 0, {{"pun", 7}});
    int partner = add_line(add_entry("A2"), 0, 100.5, {{"pun", 7}});
    int other = add_line(add_entry("A3"), 0, 3, {{"pun", 8}});
    add_row("regiva", {{"apuide", line}, {"fec", 20240305}});
    int analytic = add_row("apa", {{"conide", entry}, {"apuide", line}, {"deb", 100.5}});
    add_row("apadiv", {{"apaide", analytic}, {"deb", 90}});
    // The balances are written by hand to match the line and the third one, since add_line of the
    // fixture does not touch them. The 100.5 of the partner is left out on purpose and so never
    // shows in the credit.
    BalanceAccumulator balances{company};
    balances.add_line(20240305, account, 100.5, 0);
    balances.add_line(20240305, account, 0, 3);
    ASSERT_TRUE(balances.write()) << error();

    ASSERT_EQ(remove(Balances::update), Verdict::allowed) << error();
    EXPECT_EQ(rows("select ide,pun from apu order by ide"), core::text_printf("%d 0|%d 8", partner, other));
    for (const char* part : {"regiva", "apa", "apadiv"})
        EXPECT_EQ(rows(std::string{"select ide from "} + part), "") << part;
    // Periods accumulate: the credit of March stands in period 3 and up to 13, but not in 2. The
    // debit returns to 0 and its rows remain.
    EXPECT_EQ(rows("select deb2,deb3,deb13,hab2,hab3,hab13 from sal"), "0 0 0 0 3 3|0 0 0 0 3 3|0 0 0 0 3 3");
}

TEST_P(JournalEntriesTest, StayWhileARuleHoldsThem)
{
    struct Case {
        const char* parameter;
        const char* value;
        ColumnValues line;
        Verdict expected;
    };
    // Each rule appears with a line that it holds and one that it lets go. A code that begins with
    // APE is exempt from the rule on concil, and a VAT date is locked up to and including the
    // closing date.
    for (auto& [parameter, value, line, expected] : std::vector<Case>{
             {"may_nomodpun", "1", {{"pun", 3}}, Verdict::refused},
             {"may_nomodpun", "1", {{"concil", 3}}, Verdict::allowed},
             {"may_nomodcon", "1", {{"concil", 3}}, Verdict::refused},
             {"may_nomodcon", "1", {{"concil", 3}, {"cod", "APE24"}}, Verdict::allowed},
             {"seg_bloivafecha", "20240305", {}, Verdict::refused},
             {"seg_bloivafecha", "20240304", {}, Verdict::allowed},
         })
    {
        set_parameter("asiapecod", "APE");
        set_parameter(parameter, value);
        int id = add_line(entry, 1, 0, line);
        add_row("regiva", {{"apuide", id}, {"fec", 20240305}});
        EXPECT_EQ(remove(), expected) << parameter << " " << value << ": " << error();
        EXPECT_EQ(company.row_exists("apu", "ide", id), expected == Verdict::refused ? 1 : 0) << parameter;
        // Lifts the rule and empties the entry, so that the next case starts with its own line
        // only. Where the line had already gone, deleting from an empty entry is allowed too.
        set_parameter(parameter, "0");
        EXPECT_EQ(remove(), Verdict::allowed) << error();
    }

    int accrued = add_line(entry, 1, 0);
    // The accrual ties this line to one of another entry, and that alone is enough to hold it.
    add_row("pertab", {{"apuide", accrued}, {"apuperide", add_line(add_entry("A4"), 1, 0)}});
    EXPECT_EQ(remove(), Verdict::refused);
}

TEST_P(JournalEntriesTest, StayInAVatRegisterThatSomebodyElseHasClosed)
{
    CompanyDatabase colleague;
    ASSERT_TRUE(colleague.open_company_database(connection_text)) << error();
    // The parameter is changed through one connection and the deletion made through another, so
    // the colleague must see the new date each time and not one read earlier. The last round also
    // takes away the line that the second one left.
    for (auto [closed_until, expected] :
         {std::pair{"0", Verdict::allowed}, {"20240305", Verdict::refused}, {"0", Verdict::allowed}})
    {
        add_row("regiva", {{"apuide", add_line(entry, 1, 0)}, {"fec", 20240305}});
        set_parameter("seg_bloivafecha", closed_until);
        EXPECT_EQ(delete_journal_entry_lines(colleague, entry, Balances::leave), expected) << error();
    }
}

TEST_P(JournalEntriesTest, BalancesCountInFiscalYears)
{
    struct Case {
        int first_month, date;
        BalanceAccumulator::Entry entry;
        const char* year;
        const char* first_period;
    };
    using Entry = BalanceAccumulator::Entry;
    // With a year that starts in September, March 2024 is period 7 of 2023 and September 2024 is
    // period 1 of 2024. Special entries fall outside the months, into 0 at the start of the year
    // and 13 at its end.
    for (auto& [first_month, date, kind, year, first_period] : std::vector<Case>{
             {1, 20240305, Entry::ordinary, "2024", "deb3"},
             {9, 20240305, Entry::ordinary, "2023", "deb7"},
             {9, 20240905, Entry::ordinary, "2024", "deb1"},
             {1, 20240101, Entry::special, "2024", "deb0"},
             {1, 20241231, Entry::special, "2024", "deb13"},
         })
    {
        set_parameter("eje_mes1", std::to_string(first_month));
        EXPECT_EQ(company.execute_sql("delete from sal"), 0);
        // Added twice: once into a new row, then into the one that stands
        for (int written = 1; written <= 2; ++written) {
            BalanceAccumulator balances{company, BalanceAccumulator::Ledger::accounts, kind};
            balances.add_line(date, account, 10, 0);
            ASSERT_TRUE(balances.write()) << error();
        }
        std::string sum = "deb0+deb1+deb2+deb3+deb4+deb5+deb6+deb7+deb8+deb9+deb10+deb11+deb12+deb13";
        // An amount counts from its first period up to 13. From deb3 that makes 14 - 3 = 11
        // periods, and the two writes of 10 add up to 20 * 11 = 220.
        int periods = 14 - std::stoi(std::string{first_period}.substr(3));
        EXPECT_EQ(
            rows({"select eje," + std::string{first_period} + "," + sum + " from sal where cueide=?", group}),
            std::string{year} + " 20 " + std::to_string(20 * periods))
            << first_month << " " << date;
    }
}

TEST_P(JournalEntriesTest, BalancesAreMadeAnewWithNegativeAmountsOnTheOtherSide)
{
    set_parameter("asiapunoneg", "1");
    BalanceAccumulator balances{company, BalanceAccumulator::Ledger::accounts,
                                BalanceAccumulator::Entry::ordinary, BalanceAccumulator::Rows::make_anew};
    // A debit of -5 becomes a credit of 5. In the next line the credit of -1 becomes a debit of 1
    // and joins the 2, which gives 3 and 5.
    balances.add_line(20241201, account, -5, 0, BalanceAccumulator::Negative::change_side);
    balances.add_line(20241201, account, 2, -1, BalanceAccumulator::Negative::change_side);
    ASSERT_TRUE(balances.write()) << error();
    EXPECT_EQ(rows("select deb12,hab12 from sal"), "3 5|3 5|3 5");
}

TEST_P(JournalEntriesTest, AnalyticEntriesGoWithTheirLines)
{
    int analytic = add_concept(32, "AN1");
    // The inner call runs first and gives the id that the part in apadiv refers to.
    add_row("apadiv", {{"apaide", add_row("apa", {{"conide", analytic}})}});
    int kept = add_row("apa", {{"conide", entry}});
    ASSERT_EQ(delete_analytic_lines(company, analytic), Verdict::allowed) << error();
    EXPECT_EQ(rows("select ide from apa"), std::to_string(kept));
    EXPECT_EQ(rows("select ide from apadiv"), "");
}

TEST_P(JournalEntriesTest, ACircleOfAccountsAddsAnAmountOnce)
{
    // Group 43 now has the account itself as its parent. The climb must stop when it comes back to
    // where it began, or it would never end; group 4 is no longer reached, so only two rows are
    // left.
    ASSERT_TRUE(company.table("cug").write_column(group, "padide", account));
    BalanceAccumulator balances{company};
    balances.add_line(20240305, account, 10, 0);
    ASSERT_TRUE(balances.write()) << error();
    EXPECT_EQ(rows("select deb3 from sal"), "10|10");
}

TEST_P(JournalEntriesTest, MakingBalancesAnewCanBeInterrupted)
{
    core::UserInterface impatient;
    impatient.open_progress = [](auto...) { return true; };
    // A true answer means that the user wants to stop, and it is given only at the step that bears
    // this text.
    impatient.show_progress = [](std::string_view text, int, int) { return text == "Leyendo datos"; };
    core::set_user_interface(impatient);
    BalanceAccumulator balances{company, BalanceAccumulator::Ledger::accounts,
                                BalanceAccumulator::Entry::ordinary, BalanceAccumulator::Rows::make_anew};
    balances.add_line(20240305, account, 10, 0);
    core::ProgressScope progress{"Saldos"};
    EXPECT_FALSE(balances.write());
    progress.end();
    // The interface is shared, so the default one is put back before the next test.
    core::set_user_interface({});
    EXPECT_EQ(error(), "Proceso cancelado");
    // An interrupted write must leave no part of the balances behind.
    EXPECT_EQ(rows("select ide from sal"), "");
}

TEST_P(JournalEntriesTest, LinesKnowWhatTheyNameAndWhetherTheyAreLocked)
{
    set_parameter("may_nomodpun", "1");
    set_parameter("asiapecod", "APE");
    add_line(entry, 5, 0, {{"cenide", group}, {"pun", 1}, {"cod", "APE24"}});
    LoadedEntry loaded;
    ASSERT_TRUE(load_journal_entry(company, entry, loaded)) << error();
    const std::vector<EntryLine>& lines = loaded.lines;
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].cuecod + " " + lines[0].cencod, "43000001 43");
    // The mark would lock the line, but its code begins with the APE of asiapecod. The exemption
    // holds only for a caller that asks for it.
    EXPECT_FALSE(is_locked(company, entry, lines[0], SpecialEntries::exempt));
    EXPECT_TRUE(is_locked(company, entry, lines[0], SpecialEntries::included));
    EXPECT_TRUE(error().ends_with("\n\nA1 · A1\n(43000001 · 43000001)")) << error();
}

TEST_P(JournalEntriesTest, BreakdownsAreLoadedByEntryOrLineAndGoOneByOne)
{
    set_parameter("divisa_divbas", "EUR");
    int line = add_line(entry, 5, 0);
    add_row("apa", {{"conide", entry}, {"deb", 1}});
    int row = add_row("apa", {{"conide", entry}, {"apuide", line}, {"cueide", account}, {"deb", 5}});
    add_row("apadiv", {{"apaide", row}, {"divcod", "USD"}, {"deb", 7}});
    add_row("apadiv", {{"apaide", row}, {"divcod", "EUR"}, {"deb", 6}});
    AnalyticBreakdown breakdown{company};
    ASSERT_TRUE(breakdown.load(entry)) << error();
    // By entry both rows come, with and without a line; by line only the one that names it.
    EXPECT_EQ(breakdown.rows.size(), 2u);
    ASSERT_TRUE(breakdown.load(entry, line)) << error();
    ASSERT_EQ(breakdown.rows.size(), 1u);
    const AnalyticBreakdownRow& loaded = breakdown.rows[0];
    // Of the two amounts in other currencies the 6 is loaded, because EUR is the base currency set
    // above.
    EXPECT_EQ(core::text_printf("%s %g %g", loaded.cuecod, loaded.deb, loaded.divdeb), "43000001 5 6");

    set_parameter("seg_blofecha", "20240305");
    // The entry is dated 20240305, so a lock up to that day holds the row and one up to the day
    // before does not.
    EXPECT_EQ(breakdown.delete_row(0), Verdict::refused) << "of a closed year";
    set_parameter("seg_blofecha", "20240304");
    ASSERT_EQ(breakdown.delete_row(0), Verdict::allowed) << error();
    EXPECT_TRUE(breakdown.rows.empty());
    // Only the row without a line is left, and both currency amounts have gone with their row.
    EXPECT_EQ(rows("select deb from apa union all select deb from apadiv"), "1");
}

} // namespace
} // namespace business
