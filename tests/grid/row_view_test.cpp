#include "grid/row_view.hpp"

#include <gtest/gtest.h>

using namespace grid;

namespace {

std::vector<int> sources(const RowView& view)
{
    std::vector<int> rows;
    for (ViewRow row; row.value < view.rows(); ++row)
        rows.push_back(view.source(row).value_or(SourceRow{-1}).value);
    return rows;
}

} // namespace

TEST(RowViewTest, AnEmptyIndexShowsNothing)
{
    RowView view{3};
    EXPECT_EQ(sources(view), (std::vector{0, 1, 2}));
    view.arrange({});
    view.restore_source_order();
    EXPECT_EQ(view.rows(), 0);
    EXPECT_FALSE(view.source(ViewRow{0}));
    EXPECT_FALSE(view.view(SourceRow{0}));
}

TEST(RowViewTest, FollowsTheRowsOfTheWindow)
{
    RowView view{6};
    view.arrange(std::vector{ViewRow{5}, ViewRow{1}, ViewRow{4}, ViewRow{0}});
    view.strike_out(ViewRow{1});
    EXPECT_EQ(sources(view), (std::vector{4, -1, 3, 0}));
    view.strike_out(ViewRow{3});
    view.close_gaps();
    EXPECT_EQ(sources(view), (std::vector{3, 2}));
    view.add_row();
    EXPECT_EQ(view.view(SourceRow{4}), ViewRow{2});
    view.restore_source_order();
    EXPECT_EQ(sources(view), (std::vector{2, 3, 4}));
    view.resize(3);
    EXPECT_EQ(sources(view), (std::vector{2}));
}
