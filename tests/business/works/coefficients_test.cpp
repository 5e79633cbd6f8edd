/*
 * Checks how surcharges, discounts and formulas, kept as text with one entry a line and fields
 * split by |, are parsed, applied to a base and written back. The database tests run on each
 * engine: they add concepts of type 22, whose columns decide how an entry counts, and compare what
 * apply_coefficients returns. Reading the standard percentages of another company must leave the
 * current one in place.
 */
#include "business/works/coefficients.hpp"

#include "business/business_test.hpp"
#include "business/works/standard_coefficients.hpp"
#include "database/failing_driver.hpp"

namespace business {
namespace {

class CoefficientsTest : public BusinessTest {
protected:
    CoefficientsTest()
        : BusinessTest({"rec"})
    {
    }

    // Written like column coestr, with "/" for a new line.
    core::Read<double> apply(std::string text, double base, std::optional<std::string_view> item = {},
                             CoefficientSet::Mode mode = CoefficientSet::Mode::formulas)
    {
        // Formulas passed here cannot divide, since a / in them would become a line break too.
        std::ranges::replace(text, '/', '\n');
        CoefficientSet set{company, 2, mode};
        set.entries = read_coefficients(text);
        return set.apply_coefficients(base, item);
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, CoefficientsTest, all_engines);

TEST(CoefficientsText, ASeparatorInACodeShiftsNoField)
{
    EXPECT_EQ(read_coefficients(coefficients_text({{"A|B", "name", 13, {}, {}}})).at(0).value, 13);
}

TEST_P(CoefficientsTest, ApplySurchargesInTheirOrder)
{
    add_concept(22, "GG");
    add_concept(22, "BI");
    add_concept(22, "BI2", {{"aplant", 1}});
    add_concept(22, "BA", {{"cla", 1}, {"aplsub", 1}});
    add_concept(22, "FIX", {{"valdef", 2}, {"valcan", 7}});
    add_concept(22, "RET", {{"cla", 3}});
    // BI takes 6 % of the base 1000, but BI2 with aplant takes it of the running total, 6 % of
    // 1130 = 67.8. BA with cla 1 subtracts 100, and aplsub makes 900 the base of GG. FIX adds its
    // valcan 7 whatever its 50 says; RET and NONE, which has no concept, add nothing. A surcharge
    // of 0.004 is rounded away.
    const std::pair<std::string, double> cases[] = {
        {"", 1000},
        {"GG||13/BI||6", 1190},
        {"GG||13/BI2||6", 1197.8},
        {"BA||10/GG||10", 990}, // the discount changes the base of the later ones
        {"FIX||50/RET||50/NONE||50", 1007},
        {"GG||0.0004", 1000},
    };
    for (auto& [text, result] : cases)
        EXPECT_EQ(*apply(text, 1000, {}, CoefficientSet::Mode::surcharges), result) << text;
}

TEST_P(CoefficientsTest, KeepWhatEachCameTo)
{
    add_concept(22, "GG");
    add_concept(22, "BA", {{"cla", 1}, {"aplant", 1}});
    CoefficientSet set{company, 2};
    set.entries = read_coefficients("GG||13\nNONE||5\nBA||10");
    ASSERT_EQ(*set.apply_coefficients(1000), 1017);
    std::string results;
    for (const CoefficientEntry& entry : set.entries)
        results += core::text_printf("%g %g %g|", entry.base, entry.amount, entry.running_total);
    EXPECT_EQ(results, "1000 130 1130|1000 0 1130|1130 -113 1017|");
}

TEST_P(CoefficientsTest, EvaluateFormulas)
{
    // A, B and C stand for the entries by position, so B is 1.06 * 130 = 137.8, and the t in its
    // last field makes it the result although X follows. T("X") is the base if the item has that
    // code, else 0. T("") tells an item with an empty code, 1000, from no item at all, 0.
    struct {
        std::string text;
        std::optional<std::string_view> item;
        std::optional<double> result;
    } const cases[] = {
        {"G|||0,13*T|/B|||1,06*A|t/X|||C+ANT|", {}, 137.8}, // an entry that comes later is still 0
        {"G|||T+1|/B|||A+t()|", {}, 2001},
        {R"(G|||T("X")+1|)", "X", 1001},
        {R"(G|||T("X")+1|)", "Y", 1},
        {R"(G|||T("")+1|)", {}, 1},
        {R"(G|||T("")+1|)", "", 1001},
        {"G|||unknown*2|", {}, std::nullopt},
    };
    for (auto& test : cases) {
        const core::Read<double> result = apply(test.text, 1000, test.item);
        ASSERT_EQ(bool{result}, test.result.has_value()) << test.text;
        if (result) {
            EXPECT_DOUBLE_EQ(*result, *test.result) << test.text;
        }
    }
}

TEST_P(CoefficientsTest, FallBackOnItemsWithoutACode)
{
    CoefficientSet set{company, 2, CoefficientSet::Mode::formulas};
    set.entries = read_coefficients("G|||T(\"\")*2|\r\n");
    EXPECT_EQ(*set.apply_coefficients(10), 0);
    set.fallback_amount = 1;
    // A fallback_amount lets T("") count without an item: 10 * 2.
    EXPECT_EQ(*set.apply_coefficients(10), 20);
    EXPECT_EQ(*set.apply_coefficients(10, "X"), 0);
}

TEST_P(CoefficientsTest, StandardOnesBringTheSurchargesOfTheirCompany)
{
    ASSERT_TRUE(company.parameters().set_database_parameter("emp_multiples", 1));
    ASSERT_TRUE(company.parameters().load_settings());
    ASSERT_TRUE(company.set_current_company(1));
    add_row("cab", {{"emp", 2}, {"cod", "obr_rec_bi"}, {"dat", "OWN"}});
    add_concept(22, "OWN");

    std::vector<CoefficientEntry> entries;
    // The second pass must find the concepts created by the first and not add entries twice.
    for (int time = 0; time < 2; ++time)
        ASSERT_TRUE(read_standard_coefficients(company, 2, {0, 13.5, 6, 2.25}, entries)) << error();
    EXPECT_EQ(coefficients_text(entries), "$GG$|Gastos Generales|13.5||\r\n"
                                          "OWN|OWN|6||\r\n"
                                          "$BA$|Baja adjudicación|2.25||\r\n");
    EXPECT_EQ(
        rows("select c.emp, c.cod, r.cla from con c, rec r where r.ide=c.ide and c.emp<>0 order by c.ide"),
        "2 $GG$ 0|2 $BA$ 1");
    EXPECT_EQ(company.current_company(), 1);
}

TEST_P(CoefficientsTest, WhateverCallFailsNobodyIsLeftInTheOtherCompany)
{
    ASSERT_TRUE(company.parameters().set_database_parameter("emp_multiples", 1));
    company.close();
    FailingDriver::insert(connection_text);
    // Fails the first driver call, then the second and so on, until a run ends without reaching
    // the failing one. After each run the company must be closed or back in 1, and $GG$ is deleted
    // so that the next run has to create it again.
    for (int call = 1, has_failed = true; has_failed; ++call) {
        ASSERT_TRUE(company.open_company_database(connection_text)) << error();
        ASSERT_TRUE(company.set_current_company(1)) << error();
        std::vector<CoefficientEntry> entries;
        FailingDriver::fail_at(call);
        const Status status = read_standard_coefficients(company, 2, {13, 0, 0, 0}, entries);
        has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
        EXPECT_TRUE(status || has_failed) << "call " << call << error();
        EXPECT_TRUE(!company.is_open() || company.current_company() == 1) << "call " << call;
        if (company.is_open()) {
            ASSERT_EQ(company.execute_sql("delete from con where cod='$GG$'"), 0) << error();
        }
    }
}

TEST(CoefficientTexts, KeepTheirFields)
{
    std::vector<CoefficientEntry> entries{{"A", "one|two", 1.5, "T*2", "t"}, {"", "no code", 1, "", ""}};
    // The | in the name becomes a space, and the entry without a code is not written.
    EXPECT_EQ(coefficients_text(entries), "A|one two|1.5|T*2|t\r\n");
    EXPECT_EQ(coefficient_text_value("GG=13.5;BI=6", "bi"), 6);
    EXPECT_EQ(coefficient_text_value("GG=13.5;BI=6", "c1"), 0);
}

} // namespace
} // namespace business
