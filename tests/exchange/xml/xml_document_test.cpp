/*
 * These tests drive the XML document class and the schema check through files in a temporary
 * folder. A test loads a text or builds a document, reaches nodes by path or through handles, and
 * compares values or the bytes that were saved. Between them they fix how names are matched, when
 * elements are created, how long handles live, which encoding is written and what is refused.
 * Failures are read from the last error, so a message has to be checked before the next call that
 * may fail.
 */
#include "exchange/xml/xml_document.hpp"

#include "core/error_record.hpp"
#include "exchange/xml/xml_schema.hpp"
#include "temporary_folder.hpp"

using namespace exchange;
using core::Verdict;

namespace {

struct XmlDocument : testing::Test {
    // The document loads from a path, so the text goes through in.xml, which every load
    // overwrites.
    int load(const std::string& text) { return document.load(folder.write("in.xml", text)); }
    std::string saved()
    {
        EXPECT_EQ(document.save(folder / "out.xml"), 0);
        return folder.read("out.xml");
    }
    TemporaryFolder folder;
    Cxml document;
};

TEST_F(XmlDocument, FindsElementsByTheirPath)
{
    ASSERT_EQ(load("<r xmlns:a='u'><x><n>1</n></x><b><n> 2 </n><a:n id='3' a:Code='4'/></b><Signature/></r>"),
              0);
    struct Case {
        std::string path, text;
    };
    // A path may start at any depth, and the first match in document order wins: "n" finds the 1
    // inside x. Both slashes separate, blanks around a text are cut, a missing element reads as
    // empty, and the case of element names counts.
    for (const Case& c : std::vector<Case>{{"n", "1"}, {"b\\n", "2"}, {"b/n", "2"}, {"b\\x", ""}, {"N", ""}})
        EXPECT_EQ(document.get_text(c.path), c.text) << c.path;
    // The element with the prefix is preferred to the plain n that comes before it. Attributes,
    // unlike elements, are found without their prefix and in any case.
    EXPECT_EQ(document.get_node("a:n").attribute("CODE"), "4");
    EXPECT_EQ(document.get_node("ds:Signature").name(), "Signature");
    EXPECT_EQ(document.get_node("").name(), "r");
    EXPECT_FALSE(document.root().child("n"));
    // This path starts below the node, and r is not a child of itself.
    EXPECT_EQ(document.root().text_at_local_path("r\\n"), "");
    EXPECT_EQ(document.root().text_at_local_path("b\\n"), "2");
}

TEST_F(XmlDocument, TellsWhatEachNodeIs)
{
    ASSERT_EQ(
        load("<?xml version='1.0'?><!-- note --><r xmlns:a='u'> <a:Id>1<!--no--></a:Id> <b><OwnId/></b></r>"),
        0);
    std::vector<Cxmlnodo> top = document.children();
    // The comment and the root count, the XML declaration does not.
    ASSERT_EQ(top.size(), 2);
    EXPECT_EQ(top[0].name() + top[0].value(), "#commentnote");
    EXPECT_FALSE(top[1].has_text());

    // Part of a name is enough, so OwnId is found as well as a:Id.
    std::vector<Cxmlnodo> found = top[1].matching("Id");
    ASSERT_EQ(found.size(), 2);
    EXPECT_EQ(found[1].node_path(), "#document\\r\\b\\OwnId");
    EXPECT_TRUE(found[0].has_text());
    // The first child is the text before the comment. The ampersand is taken as a plain character,
    // and the comment adds nothing to the value.
    EXPECT_EQ(found[0].children().front().set_value("2 & 3"), 0);
    EXPECT_EQ(found[0].value(), "2 & 3");
}

TEST_F(XmlDocument, WritesTextsAndMakesWhatIsMissing)
{
    ASSERT_EQ(document.create("f:Invoice"), 0);
    // The prefix is declared where it is first needed: on ds:Signature in the saved text, and not
    // again on the ds:Value inside it.
    document.namespaces()["ds"] = "urn:a:b";
    Cxmlnodo root = document.root();
    ASSERT_EQ(root.set_attribute("xmlns:f", "urn:f"), 0);
    root.set_text("Head\\Version", "3.2");
    Cxmlnodo old = root.find("Version");
    // Version exists by now, so its text is replaced and the handle taken before sees the new one.
    // The control character, which XML 1.0 does not allow, is dropped.
    root.set_text("Head\\Version", "á < \x01\"b\"");
    // An empty text does not create a missing element, so Other is absent from the file;
    // even_empty asks for it and gives <Empty/>. always_new adds a second Head where the first
    // would have been overwritten.
    root.set_text("Head\\Other", "");
    root.set_text("Empty", "", {.even_empty = true});
    root.set_text("Head", "second", {.always_new = true});
    root.append("ds:Signature").append("ds:Value");
    EXPECT_EQ(old.value(), "á < \"b\"");
    EXPECT_EQ(saved(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                       "<f:Invoice xmlns:f=\"urn:f\">\n\t<Head><Version>á &lt; \"b\"</Version></Head><Empty/>"
                       "<Head>second</Head><ds:Signature xmlns:ds=\"urn:a:b\"><ds:Value/></ds:Signature>"
                       "</f:Invoice>\n");
}

TEST_F(XmlDocument, RefusesNamesThatWouldBreakTheFile)
{
    for (std::string name : {"a b", "a><b", "1a"}) {
        EXPECT_EQ(document.create(name), -1) << name;
        // The attempts below need a good root to work on, and saving and loading it at the end
        // shows that no refused name was left in it.
        ASSERT_EQ(document.create("r"), 0);
        EXPECT_EQ(document.root().set_attribute(name, "x"), -1) << name;
        EXPECT_EQ(document.root().set_attribute("xmlns:" + name, "x"), -1) << name;
        EXPECT_EQ(document.set_text(name, "x"), -1) << name;
        EXPECT_EQ(load(saved()), 0) << name;
    }
}

TEST_F(XmlDocument, KeepsHandlesOfReplacedNodesAlive)
{
    ASSERT_EQ(load("<a><b><c>1</c></b></a>"), 0);
    Cxmlnodo inner = document.get_node("c");
    // This replaces c, which inner still points to, and the next line drops the whole document.
    // The handle has to keep its node alive by itself.
    document.set_text("b", "2");
    document = Cxml{};
    EXPECT_EQ(inner.value(), "1");
}

TEST_F(XmlDocument, KeepsTheEncodingUnlessAskedForUtf8)
{
    ASSERT_EQ(load("<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?><a>\xE1</a>"), 0);
    EXPECT_EQ(document.get_text(""), "á");
    // \xE1 is á in ISO-8859-1. A plain save keeps that byte, while asking for UTF-8 changes both
    // the text and the declaration.
    EXPECT_NE(saved().find("<a>\xE1</a>"), std::string::npos);
    ASSERT_EQ(document.save(folder / "utf8.xml", XmlEncoding::utf8), 0);
    EXPECT_EQ(folder.read("utf8.xml"), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<a>á</a>\n");
}

TEST_F(XmlDocument, NeverLoadsWhatAFilePointsTo)
{
    std::string secret = folder.write("secret.txt", "secret");
    // The result of the load is not checked: refusing the file and leaving the entity out are both
    // fine, as long as its text does not come in. Entities defined inside the file still work, as
    // own shows.
    load("<!DOCTYPE a [<!ENTITY in \"own\"><!ENTITY out SYSTEM \"file://" + secret + "\">]><a>&in;&out;</a>");
    Cxml own;
    EXPECT_EQ(document.get_text("").find("secret"), std::string::npos);
    ASSERT_EQ(own.load(folder.write("own.xml", "<!DOCTYPE a [<!ENTITY in \"own\">]><a><b>&in;</b></a>")), 0);
    EXPECT_EQ(own.get_text("b"), "own");
}

// A signature does not notice them.
TEST_F(XmlDocument, CommentsDoNotChangeAText)
{
    // The comments cut the text into three nodes, and the blank one in the middle must survive.
    ASSERT_EQ(load("<a><b>1<!----> <!---->2</b></a>"), 0);
    EXPECT_EQ(document.get_text("b"), "1 2");
}

// The library itself ends a text after 10,000,000 bytes, and the document with it.
TEST_F(XmlDocument, TakesTextsOfAnyLength)
{
    for (std::string encoding : {"UTF-8", "ISO-8859-1"})
        for (std::string line_end : {"\r\n", "&#13;\n", ""}) {
            std::string text = "<?xml version='1.0' encoding='" + encoding + "'?><a><b>";
            while (text.size() < 11'000'000)
                text.append(76, 'x').append(line_end);
            ASSERT_EQ(load(text + "</b><c>end</c></a>"), 0) << core::last_error().message;
            // This element comes after the long text, so finding it shows that the document was
            // not cut short there.
            EXPECT_EQ(document.get_text("c"), "end");
        }
}

TEST_F(XmlDocument, TellsWhereAFileIsWrong)
{
    EXPECT_EQ(load("<a>\n<b></c>\n<d>\n</a>\n"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("XML003: Error línea 2 ("))
        << core::last_error().message;
    // A failed load leaves no half-read tree behind.
    EXPECT_FALSE(document.get_node("a"));
    EXPECT_EQ(load("<!DOCTYPE a [<!ENTITY e '<b>'>]><a>&e;</a>"), -1);
    EXPECT_EQ(document.load(folder / "missing.xml"), -1);
}

TEST_F(XmlDocument, ConformsToItsSchema)
{
    // The path differs from the file written below in case and slashes and must still lead to it.
    // The import names a far address, but b.xsd next to a.xsd serves for it.
    std::string schema = folder / "Año 1\\a.xsd";
    folder.write("año 1/a.xsd", R"(<s:schema xmlns:s="http://www.w3.org/2001/XMLSchema"
        xmlns:b="urn:b"><s:import namespace="urn:b" schemaLocation="http://localhost/far/b.xsd"/>
        <s:element name="a"><s:complexType><s:sequence><s:element ref="b:n"/></s:sequence></s:complexType>
        </s:element></s:schema>)");
    folder.write("año 1/b.xsd",
                 R"(<s:schema xmlns:s="http://www.w3.org/2001/XMLSchema" targetNamespace="urn:b">
        <s:element name="n" type="s:int"/></s:schema>)");
    EXPECT_EQ(validate_xml_schema(folder.write("good.xml", "<a xmlns:b='urn:b'><b:n>1</b:n></a>"), schema),
              Verdict::allowed);
    EXPECT_EQ(validate_xml_schema(folder.write("bad.xml", "<a xmlns:b='urn:b'>\n<b:n>x</b:n></a>"), schema),
              Verdict::refused);
    EXPECT_NE(core::last_error().message.find("bad.xml (location=4) Línea 2: "), std::string::npos)
        << core::last_error().message;
    EXPECT_EQ(validate_xml_schema(folder.write("torn.xml", "<a>\n\n</b>"), schema), Verdict::refused);
    EXPECT_NE(core::last_error().message.find("torn.xml (location=4) Línea 3: "), std::string::npos)
        << core::last_error().message;
    // A missing file is allowed, so this verdict does not prove that a file was read.
    EXPECT_EQ(validate_xml_schema(folder / "missing.xml", schema), Verdict::allowed);
}

} // namespace
