/*
 * Checks how XML becomes a bundle and goes back. Elements become members, repeated ones an array,
 * and attributes hang on the value; the JSON text of the bundle makes this comparable. A text that
 * is not well formed throws a report with the place of the mistake and leaves the bundle empty.
 */
#include "variant/xml_format.hpp"

#include <gtest/gtest.h>

namespace vti {

TEST(XmlFormat, ReadsElementsAsMembers)
{
    // Prefixes such as s: are dropped, and repeated names gather whatever their case, an empty
    // element keeping its place. Text between child elements goes under the empty name. UTF-8 is
    // recognised even where the declaration says ISO-8859-1. Entities that the document declares
    // itself yield nothing, so '1&t;' becomes "1" and no file is read.
    struct {
        std::string_view text, document;
    } cases[] = {
        {"<request>\n <s:parameters xmlns:s='x'><Application>VARE "
         "&lt;&#241;&gt;</Application></s:parameters>\n</request>",
         R"({"request":{"parameters":{"Application":"VARE <ñ>"}}})"},
        {"<a><item>1</item><b/><ITEM/><item>3</item></a>", R"({"a":{"b":"", "item":["1","","3"]}})"},
        {"<a>one<b> </b>two</a>", R"({"a":{"":["one","two"], "b":""}})"},
        {"<a x='1' y='&lt;2'/>", R"({"a":""{"atrib_a":"x":"1""y":"<2"}})"},
        {"<?xml version='1.0' encoding='ISO-8859-1'?><a>Espa\xF1"
         "a <![CDATA[<&>]]></a>",
         R"({"a":"España <&>"})"},
        {"<?xml version='1.0' encoding='ISO-8859-1'?><a>España</a>", R"({"a":"España"})"},
        {"<!DOCTYPE a [<!ENTITY f SYSTEM 'file:///etc/hostname'><!ENTITY t 'text'>]><a b='1&t;'>&f;&t;</a>",
         R"({"a":""{"atrib_a":"b":"1"}})"},
    };
    for (const auto& [text, document] : cases) {
        ibundle bundle;
        XmlFormat().read(text, bundle);
        EXPECT_EQ(bundle.to_json_text(), document) << text;
    }
}

TEST(XmlFormat, ReportsWhereATextIsWrong)
{
    ibundle bundle;
    try {
        XmlFormat().read("<a>\n<b></a>", bundle);
        // Reached when read has not thrown, which is the failure here.
        FAIL();
    } catch (const std::runtime_error& error) {
        std::string report = error.what();
        EXPECT_TRUE(report.starts_with("\n" + std::string(77, '*') + "\nXML:\n<a>")) << report;
        EXPECT_NE(report.find("INFORMACION DEL ERROR:\nSource:<b></a>\nReason:"), report.npos) << report;
        // The second line, <b></a>, has seven characters, so column 8 is just behind the tag that
        // doesn't match.
        EXPECT_NE(report.find("\nLine:2\nColumn:8\n"), report.npos) << report;
    }
    EXPECT_TRUE(bundle.empty());
}

TEST(XmlFormat, WritesWhatItReads)
{
    // Written the way the writer does it, with <d></d> instead of <d/>, or the texts could not be
    // equal.
    std::string text = "<a x=\"&quot;\"><b>1 &amp; 2</b><c>x</c><c><d></d></c></a>";
    ibundle bundle;
    XmlFormat().read(text, bundle);
    EXPECT_EQ(XmlFormat().write(bundle), text);
}

} // namespace vti
