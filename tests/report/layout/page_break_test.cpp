#include "report/layout/page_break.hpp"

#include <gtest/gtest.h>

namespace report {

TEST(PageBreaks, RowsStayTogetherUnlessAColumnCannotHoldThem)
{
    using enum PageBreak::Then;
    const struct {
        std::vector<int> heights;
        int free;
        PageBreak plan;
    } cases[] = {
        {{20, 30}, 50, {2, 0, stay}},
        {{20, 31}, 50, {0, 50, move_on}},
        {{40, 60}, 90, {1, 50, move_on}},
        {{20, 80}, 90, {1, 70, split_and_move_on}},
        {{40, 90}, 90, {1, 50, split_and_move_on}},
        {{500}, 90, {0, 90, split_and_move_on}},
    };
    for (const auto& [heights, free, plan] : cases)
        EXPECT_EQ(plan_page_break(heights, free, 90), plan) << testing::PrintToString(heights);
}

} // namespace report
