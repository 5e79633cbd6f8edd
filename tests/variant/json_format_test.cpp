/*
 * Pins down the text that JsonFormat writes and how it fills a bundle that already has members.
 * Text goes in through read or read_file, lands in a bundle and comes out through write or
 * write_file, and several tests run that circle both ways. Results are numbers: 0 for success,
 * other values for a failure. A text that is refused leaves the bundle as it was.
 */
#include "variant/json_format.hpp"

#include "temporary_folder.hpp"
#include "variant/path.hpp"

#include <gtest/gtest.h>

namespace vti {

TEST(JsonFormat, WritesWhatClientsExpect)
{
    // Member names compare without regard to case: "command" replaces the value of "Command", but
    // the first spelling stays. Single-byte text such as F1 is written as UTF-8. Infinity, which
    // JSON can't express, becomes an empty text.
    struct {
        ibundle document;
        std::string_view text;
    } cases[] = {
        {{{"Command", 1}, {"command", 2}, {"b", "a/\"\\"}}, R"({"b":"a\/\"\\","Command":2})"},
        {{{"a", 0.1}, {"b", true}, {"c", {}}, {"d", ivarray::of(1, ivariant(), "z")}, {"e", ibundle{}}},
         R"({"a":0.100000,"b":1,"c":"","d":[1,"","z"],"e":{}})"},
        {{{"a", idate(2023, 4, 2)}, {"b", itime(9, 5, 3)}, {"c", icalendar::epoch()}},
         R"({"a":"20230502","b":"090503","c":"1970-01-01 00:00:00"})"},
        {{{"a", idate::none()}, {"b", icalendar::none()}}, R"({"a":"00000000","b":""})"},
        {{{"a\"\n", "\b\t\x01\x1F"}}, R"({"a\"\n":"\b\t\u0001\u001f"})"},
        {{{"a", "Espa\xF1"
                "a"},
          {"b", ibinary{"\xFF"}},
          {"c", 'x'}},
         R"({"a":"España","b":"ÿ","c":"x"})"},
        {{{"a", 1e300 * 1e300}}, R"({"a":""})"},
    };
    for (const auto& [document, text] : cases)
        EXPECT_EQ(JsonFormat().write(document), text);

    JsonFormat format;
    format.booleans_as_numbers = false;
    EXPECT_EQ(format.write({{"a", true}}), R"({"a":true})");
}

TEST(JsonFormat, LeavesOutExcludedMembers)
{
    // The attribute is found whatever its case, and its value has to read as a yes or no. "true"
    // leaves the member out, "no" keeps it, and "maybe" throws instead of being taken for either.
    ibundle document{{"a", 1}, {"b", 2}, {"c", 3}};
    document["a"].add_attribute("Excluded", "true");
    document["b"].add_attribute("excluded", "no");
    EXPECT_EQ(JsonFormat().write(document), R"({"b":2,"c":3})");
    document["c"].add_attribute("excluded", "maybe");
    EXPECT_THROW(JsonFormat().write(document), std::bad_cast);
}

TEST(JsonFormat, ReadsIntoWhatIsThere)
{
    // Members of the text replace those of the same name and the others stay. An array at the top
    // has no name of its own and goes under "json-array". A number too large for a double, such as
    // 1e999, becomes empty, while a lone 5 or an unclosed object gives 1.
    struct {
        std::string_view text;
        int result;
        std::string_view document; // what {"old": 1} becomes
    } cases[] = {
        {"", 0, R"({"old":1})"},
        {"[1,{\"a\":null}]", 0, R"({"json-array":[1,{"a":""}],"old":1})"},
        {R"({"OLD":2, "a":{"b.c":4294967297}})", 0, R"({"a":{"b.c":4294967297},"old":2})"},
        {R"({"a":1e999, "b":false, "c":"\u00f1\/\u20ac"})", 0, R"({"a":"","b":0,"c":"ñ\/€","old":1})"},
        {"{\"a\":\"Espa\xF1"
         "a\"}",
         0, R"({"a":"España","old":1})"},
        {R"({"a":[-9223372036854775808,1e19]})", 0,
         R"({"a":[-9223372036854775808,10000000000000000000],"old":1})"},
        {"5", 1, R"({"old":1})"},
        {R"({"a":1)", 1, R"({"old":1})"},
    };
    for (const auto& [text, result, document] : cases) {
        ibundle bundle{{"old", 1}};
        EXPECT_EQ(JsonFormat().read(text, bundle), result) << text;
        EXPECT_EQ(JsonFormat().write(bundle), document) << text;
        // What was written has to be readable again, also into the bundle that it came from.
        EXPECT_EQ(JsonFormat().read(document, bundle), 0) << text;
    }
}

TEST(JsonFormat, ReadsEachNumberByItself)
{
    ibundle document;
    // The name 7"8 holds a digit and an escaped quote, and -3 sits one level down; neither may
    // shift the numbers after them. The third number is too large for 64 bits and is held as a
    // double.
    ASSERT_EQ(JsonFormat{}.read(R"([0.5, {"7\"8": true, "b": -3}, 12345678901234567890, -1.25e2])", document),
              0);
    const ivarray& numbers = *document.find_array("json-array");
    EXPECT_EQ(numbers[0].get<double>(), 0.5);
    EXPECT_EQ(numbers[2].get<double>(), 12345678901234567890.0);
    EXPECT_EQ(numbers[3].get<double>(), -125);
}

TEST(JsonFormat, WritesFilesAndReadsThem)
{
    TemporaryFolder folder;
    Path file(folder.path + "/new/document.json");
    ibundle document;
    // There is no file yet, hence 1. Writing then makes the missing folder "new" and ends the text
    // with a line feed.
    EXPECT_EQ(JsonFormat().read_file(file, document), 1);
    EXPECT_EQ(JsonFormat().write_file({{"a", "ñ"}}, file), 0);
    EXPECT_EQ(file.read_text(), "{\"a\":\"ñ\"}\n");
    EXPECT_EQ(JsonFormat().read_file(file, document), 0);
    EXPECT_EQ(document.get_string("a"), "ñ");
    // The path leads below a file, where no folder can be made.
    EXPECT_EQ(JsonFormat().write_file(document, Path(file.text() + "/below")), -1);
}

TEST(JsonFormat, RefusesWhatWouldExhaustTheStack)
{
    ibundle bundle;
    for (std::string part : {"[", "{\"a\":"}) {
        std::string text = "{\"first\":1,\"a\":";
        // The brackets are balanced and the text is well formed, so its depth is the one reason to
        // refuse it.
        for (int level = 0; level < 100'000; ++level)
            text += part;
        text += "1";
        for (int level = 0; level < 100'000; ++level)
            text += part == "[" ? "]" : "}";
        EXPECT_EQ(JsonFormat().read(text + "}", bundle), 1);
        // Not even "first" may arrive, although it stands before the part that is too deep.
        EXPECT_TRUE(bundle.empty());
    }
}

} // namespace vti
