/*
 * Checks three formats that share one interface: header lines, query strings and settings files.
 * Each text is read into a fresh bundle, which is compared through its JSON text; writing is
 * checked for query strings.
 */
#include "variant/key_value_format.hpp"

#include <gtest/gtest.h>

namespace vti {

TEST(KeyValueFormat, ReadsWhatEachKindMeans)
{
    struct {
        const KeyValueFormat& format;
        std::string_view text, document;
    } cases[] = {
        {HeaderFormat(), "application:  VARE ROZUR \r\nversion:10",
         R"({"application":"VARE ROZUR", "version":"10"})"},
        {HeaderFormat(), "url: http://x/y\nalone\n\n: z", R"({"url":"http://x/y"})"},
        {QueryFormat(), "a=1&b= x=y &c=3", R"({"a":"1", "b":" x=y "})"},
        {IniFormat(), "DB.DATA=x\r\nlog.lvl = 3 ", R"({"DB.DATA":"x", "log.lvl":"3"})"},
        {IniFormat(),
         "\xEF\xBB\xBF"
         "a=Espa\xC3\xB1"
         "a",
         R"({"a":"España"})"},
        {IniFormat(),
         "a=Espa\xF1"
         "a",
         R"({"a":"España"})"},
        {IniFormat(), "a=1\n// b=2\n/* c=3\nd=4 **/ e=http://x\n/* f=5\ng=6\na",
         R"({"a":"1", "e":"http://x", "g":"6"})"},
    };
    for (const auto& [format, text, document] : cases) {
        ibundle bundle;
        EXPECT_EQ(format.read(text, bundle), 0);
        EXPECT_EQ(bundle.to_json_text(), document) << text;
    }
}

TEST(KeyValueFormat, WritesInTheOrderOfKeys)
{
    // The last pair ends in & too, which the reader needs to accept it.
    EXPECT_EQ(QueryFormat().write({{"b", "x"}, {"a", 1}, {"c", {}}}), "a=1&b=x&c=&");
}

} // namespace vti
