/*
 * Looks up accounts in a list of analytic rules, given a code and a cost centre, and checks which
 * rule wins and how its asterisks are filled.
 */
#include "business/accounts/analytic_rules.hpp"

#include <gtest/gtest.h>

#include <vector>

namespace business {
namespace {

TEST(AnalyticRules, TheLongestKeyNamesTheAccount)
{
    // A line with ~ limits the rules after it to matching cost centres, so 70000=OBR serves OB12
    // but not C01. Among equal keys the first wins, and letter case is ignored.
    const std::vector<std::string> rules{
        "# 70=never", "70=C01.70",      "700=C01.700 ", "700=second", "43*=430*",
        "Ab*=x*y*",   "no rule at all", "~OB*",         "70000=OBR",  "~OB?",
        "6=OB.6",     "~OBRA 1",        "8=OBRA.8",     "~*",         "9*=C02.*",
    };
    // With 43*=430*, the code 43001 leaves 001 for the asterisk and gives 430001. A code without a
    // rule comes back unchanged, like 600 in OB12, which OB? does not match.
    struct {
        std::string_view code, cost_centre, result;
    } cases[] = {
        {"70000", "C01", "C01.700"}, {"70000", "OB12", "OBR"}, {"7011", "C01", "C01.70"},
        {"43001", "C01", "430001"},  {"aB7", "C01", "x7y7"},   {"600", "OB1", "OB.6"},
        {"600", "OB12", "600"},      {"9", "", "C02."},        {"", "C01", ""},
        {"800", "OBRA 1", "OBRA.8"},
    };
    for (auto& [code, cost_centre, result] : cases)
        EXPECT_EQ(analytic_rule_lookup(rules, code, cost_centre), result) << code << " in " << cost_centre;
}

} // namespace
} // namespace business
