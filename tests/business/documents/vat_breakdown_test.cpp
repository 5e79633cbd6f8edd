#include "business/documents/vat_breakdown.hpp"

#include <gtest/gtest.h>

namespace business {
namespace {

TEST(VatBreakdownTest, RoundsForEachAmountOrForEachRate)
{
    constexpr int normal = 1, reduced = 2;
    VatBreakdown breakdown{2, true};
    auto add = [&](int vat, double base, VatRates rates) {
        breakdown.add(vat, base, rates, breakdown.vat_of(base, rates));
    };
    add(normal, 0.02, {0.21, 0});
    add(normal, 0.02, {0.21, 0});
    EXPECT_DOUBLE_EQ(breakdown.vat(VatBreakdown::Rounding::each_amount), 0);
    EXPECT_DOUBLE_EQ(breakdown.vat(VatBreakdown::Rounding::each_rate), 0.01);
    add(reduced, 100, {0.10, 0.014});
    EXPECT_DOUBLE_EQ(breakdown.vat(VatBreakdown::Rounding::each_rate), 11.41);
    EXPECT_DOUBLE_EQ(breakdown.base(), 100.04);
}

} // namespace
} // namespace business
