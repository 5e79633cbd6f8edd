#include "business/features.hpp"

#include <gtest/gtest.h>

namespace business {
namespace {

TEST(FeaturesTest, AreOffUntilTheHostAnswers)
{
    EXPECT_FALSE(query_feature("[05]"));
    set_feature_query([](std::string_view code) { return code == "[05]"; });
    EXPECT_TRUE(query_feature("[05]"));
    EXPECT_FALSE(query_feature("[06]"));
    set_feature_query({});
}

} // namespace
} // namespace business
