/*
 * Checks bundles, whose keys ignore case, and arrays of the same variant values: paths, defaults,
 * merging, templates and joining. Most inputs are read from JSON and results compared as JSON
 * text, which shows nesting and types at once.
 */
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
    // With a separator the key is a path, and a and b are created on the way. Without one, a.b.c
    // is a single key, which is not found below.
    bundle.set("a.b.c", "x", '.');
    EXPECT_EQ(bundle.get_string("A.B.C", "", '.'), "x");
    EXPECT_EQ(bundle.get_string("a.b.c", "none"), "none");
    EXPECT_EQ(bundle.get_string("a..c", "none", '.'), "none");
    // A number cannot hold a further key; the attempt throws and leaves the 5 as it was.
    EXPECT_THROW(bundle.set("five.b", 1, '.'), std::bad_cast);
    EXPECT_EQ(bundle.get_long("five"), 5);
    bundle.set("a.b", "whole");
    EXPECT_TRUE(bundle.has("a.b"));
}

TEST(Bundle, GettersFallBackOnTheirDefaults)
{
    ibundle bundle = document(R"({"text":"12abc","word":"abc","zero":0,"null":null,"two":2,"yes":"verdadero",
                                  "list":[1,2],"inner":{"a":1}})");
    // Leading digits are enough for a number. Text without them gives the default, while a stored
    // zero counts as a value except for get_long_or.
    EXPECT_EQ(bundle.get_long("TEXT", 7), 12);
    EXPECT_EQ(bundle.get_long("word", 7), 7);
    EXPECT_EQ(bundle.get_long("none", 7), 7);
    EXPECT_EQ(bundle.get_long("zero", 7), 0);
    EXPECT_EQ(bundle.get_long_or("zero", 7), 7);
    EXPECT_EQ(bundle.get_string("null", "x"), "x");
    EXPECT_TRUE(bundle.get_bool("yes"));
    EXPECT_TRUE(bundle.get_bool("two", true));
    // A single value is returned as an array of one, but null and a missing key throw different
    // exceptions.
    EXPECT_EQ(bundle.get_array("word").to_string(), R"(["abc"])");
    EXPECT_EQ(bundle.find_array("list")->size(), 2u);
    EXPECT_EQ(bundle.find_array("inner"), nullptr);
    EXPECT_THROW(bundle.get_array("null"), empty_value);
    EXPECT_THROW(bundle.get_array("none"), std::bad_cast);
    EXPECT_THROW(bundle.get_bundle("word"), std::bad_cast);
    EXPECT_EQ(bundle.get_bundle("inner").size(), 1u);
}

TEST(Bundle, MergeKeepsWhatIsThere)
{
    // The target wins unless it holds null or a plain value where the source has a bundle. Bundles
    // are merged key by key, and a null in the source adds nothing.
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

TEST(Bundle, ComparesWithATemplate)
{
    // The text 1 equals the number 1. Missing keys give 0, a null in the template is passed over,
    // and w, which the template lacks, appears only in complete_from_template.
    ibundle expected = document(R"({"x":"1","y":"2","z":{"a":1},"n":null})");
    EXPECT_EQ(ibundle::check_template(expected, document(R"({"x":1,"w":1})")).to_json_text(),
              R"({"x":1, "y":0, "z":0})");
    EXPECT_EQ(ibundle::check_template(expected, document(R"({"x":3,"z":{"a":1}})")).to_json_text(),
              R"({"x":{"check":0, "comparado":"3", "plantilla":"1"}, "y":0, "z":{"a":1}})");
    EXPECT_EQ(ibundle::complete_from_template(expected, document(R"({"x":1,"w":1})")).to_json_text(),
              R"({"w":0, "x":1, "y":0, "z":0})");
}

TEST(Array, JoinsTheValuesThatItsElementsStandFor)
{
    // The bundles differ on purpose: join takes the id wherever there is one, while join_quoted
    // takes it only if it stands alone, writes the rest as JSON, and gives NULL for one without
    // content.
    ivarray array =
        ivarray::of("a", "o'b", ibundle{{"id", 7}}, ibundle{{"id", 8}, {"x", 1}}, ibundle{{"x", {}}});
    ibundle found;
    EXPECT_EQ(array.join("id", &found), R"(a,o'b,7,8,{"x":""})");
    EXPECT_EQ(found.to_json_text(), R"({"7":7, "8":8})");
    EXPECT_EQ(array.join_quoted(), R"('a','o''b','7','{"id":8, "x":1}',NULL)");
}

} // namespace vti
