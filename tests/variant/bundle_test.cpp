#include "variant/json_format.hpp"

#include <gtest/gtest.h>

namespace vti {

namespace {

ibundle document(std::string_view json)
{
    ibundle bundle;
    EXPECT_EQ(JsonFormat().read(json, bundle), 0) << json;
    return bundle;
}

} // namespace

TEST(Bundle, PathsCreateBundlesOnTheirWay)
{
    ibundle bundle{{"five", 5}};
    bundle.set("a.b.c", "x", '.');
    EXPECT_EQ(bundle.get_string("A.B.C", "", '.'), "x");
    EXPECT_EQ(bundle.get_string("a.b.c", "none"), "none");
    EXPECT_EQ(bundle.get_string("a..c", "none", '.'), "none");
    EXPECT_THROW(bundle.set("five.b", 1, '.'), std::bad_cast);
    EXPECT_EQ(bundle.get_long("five"), 5);
    bundle.set("a.b", "whole");
    EXPECT_TRUE(bundle.has("a.b"));
}

TEST(Bundle, MergeKeepsWhatIsThere)
{
    struct {
        const char *source, *target, *merged;
    } cases[] = {
        {R"({"a":1,"b":{"c":2}})", R"({"A":null,"b":{"d":3}})", R"({"A":1,"b":{"c":2,"d":3}})"},
        {R"({"a":1})", R"({"a":2})", R"({"a":2})"},
        {R"({"a":{"b":1}})", R"({"a":2})", R"({"a":{"b":1}})"},
        {R"({"a":null})", R"({})", R"({})"},
    };
    for (const auto& [source, target, merged] : cases) {
        ibundle bundle = document(target);
        bundle.merge(document(source));
        EXPECT_EQ(JsonFormat().write(bundle), merged);
    }
}

} // namespace vti
