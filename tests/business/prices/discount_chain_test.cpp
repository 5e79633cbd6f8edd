#include "business/prices/tariffs.hpp"
#include "core/temporarily.hpp"
#include "core/text/number_separators.hpp"

#include <gtest/gtest.h>

namespace business {
namespace {

TEST(DiscountChainTest, TakesEachDiscountFromTheRest)
{
    struct {
        std::string_view discounts;
        double left;
    } cases[] = {{"", 100},        {"10 5", 85.5},   {"10 5$", 85},    {"5€ 10", 85.5},
                 {"-5", 105},      {"0 x  10", 90},  {"1.5", 98.5},    {"12,5%", 87.5},
                 {"0.125", 99.88}, {"1.000$", -900}, {"33.333", 66.67}};
    for (auto& [discounts, left] : cases)
        EXPECT_DOUBLE_EQ(apply_discount_chain(discounts, 2, 100), left) << discounts;
    EXPECT_DOUBLE_EQ(apply_discount_chain("0,125", -1, 100), 99.875);
}

TEST(DiscountChainTest, ReadsNumbersUnderOtherSeparators)
{
    core::Temporarily separators{core::number_separators, {",", '.', ';'}};
    EXPECT_DOUBLE_EQ(apply_discount_chain("1.5", 2, 100), 98.5);
    EXPECT_DOUBLE_EQ(apply_discount_chain("12,5", 2, 100), 87.5);
    EXPECT_DOUBLE_EQ(apply_discount_chain("1,000$", 2, 100), -900);
    EXPECT_DOUBLE_EQ(apply_discount_chain("33,333", 2, 100), 66.67);
}

} // namespace
} // namespace business
