/*
 * Checks the text over which signature digests are computed: which part of the document a
 * reference covers, what canonicalisation does to it, and that a signature built in memory gives
 * the same text once saved and read again. A context is opened on a file, then collects its
 * references, and only then can these be digested. A change of mode or with_comments takes effect
 * at the next digest.
 */
#include "exchange/invoices/signature_context.hpp"

#include "core/text/base64.hpp"
#include "temporary_folder.hpp"

using namespace exchange;

namespace {

// The reference #I1 and the Id i1 differ in case and yet must meet. The digest value has blanks
// around it, and the euro sign is written as a number.
constexpr char signed_file[] = R"(<f:F xmlns:f="urn:f">
  <Invoice Id="i1">10 &#8364;<!-- note --></Invoice>
  <dsig:Signature xmlns:dsig="http://www.w3.org/2000/09/xmldsig#"><dsig:SignedInfo>
    <dsig:Reference URI="#I1"><dsig:DigestMethod Algorithm="http://www.w3.org/2001/04/xmlenc#sha256"/>
      <dsig:DigestValue> abc= </dsig:DigestValue></dsig:Reference>
    <dsig:Reference URI=""><dsig:DigestMethod Algorithm="http://www.w3.org/2000/09/xmldsig#sha1"/>
      <dsig:DigestValue/></dsig:Reference>
  </dsig:SignedInfo></dsig:Signature>
</f:F>)";

std::string canonical(const SignatureContext& context, std::string_view target, Canonicalisation mode)
{
    std::string text;
    EXPECT_EQ(context.canonicalise_reference(target, mode, [&](std::string_view part) { text += part; }), 0);
    return text;
}

TEST(SignatureContext, DigestsWhatTheReferencesCover)
{
    TemporaryFolder folder;
    SignatureContext context;
    ASSERT_EQ(context.open(folder.write("signed.xml", signed_file)), 0);
    ASSERT_EQ(context.collect_references(), 0);
    ASSERT_EQ(context.references.size(), 2u);

    // Taken out of its parent, the element carries xmlns:f along, as inclusive canonicalisation
    // demands, although it does not use it.
    std::string element = "<Invoice xmlns:f=\"urn:f\" Id=\"i1\">10 €<!-- note --></Invoice>";
    // The signature is left out, but the blanks and line breaks around it stay, hence the line
    // with two blanks. The comment goes because with_comments is off by then.
    std::string whole = "<f:F xmlns:f=\"urn:f\">\n  <Invoice Id=\"i1\">10 €</Invoice>\n  \n</f:F>";
    ReferenceRecord& by_id = context.references[0];
    EXPECT_EQ(by_id.digest_value, "abc=");
    EXPECT_EQ(canonical(context, by_id.target, Canonicalisation::inclusive_1_0), element);
    ASSERT_EQ(context.digest_reference(by_id), 0);
    EXPECT_EQ(by_id.computed_digest, core::base64_encode(sha256_digest(element)));

    context.with_comments = false;
    ASSERT_EQ(context.digest_reference(context.references[1]), 0);
    EXPECT_EQ(context.references[1].computed_digest, core::base64_encode(sha1_digest(whole)));

    // Exclusive canonicalisation drops the unused xmlns:f; the second digest holds the inclusive
    // form beside it.
    context.mode = Canonicalisation::exclusive;
    ASSERT_EQ(context.digest_reference(by_id), 0);
    EXPECT_EQ(by_id.computed_digest, core::base64_encode(sha256_digest("<Invoice Id=\"i1\">10 €</Invoice>")));
    EXPECT_EQ(by_id.second_computed_digest,
              core::base64_encode(sha256_digest("<Invoice xmlns:f=\"urn:f\" Id=\"i1\">10 €</Invoice>")));
}

TEST(SignatureParts, AreChildrenOfTheirNamespace)
{
    Cxml document;
    // A processing instruction, a grandchild and a child of another namespace come first under the
    // same name, and each must be passed over.
    ASSERT_EQ(
        document.parse(
            "<a xmlns='http://uri.etsi.org/01903/v1.2.2#'><?Identifier no?><b><Identifier>no</Identifier></b>"
            "<Identifier xmlns='urn:u'>no</Identifier><Identifier>true</Identifier></a>"),
        0);
    EXPECT_EQ(part(document.root(), "xades:Identifier").value(), "true");
}

// A signature is computed on the document in memory and checked on the file.
TEST(SignatureContext, AppendedElementsReadAsTheyWillBeWritten)
{
    TemporaryFolder folder;
    SignatureContext context;
    ASSERT_EQ(context.open(folder.write("a.xml", "<n:F xmlns:n='urn:f' xmlns='urn:d'>\r\n <b/></n:F>")), 0);
    context.document.namespaces()["ds"] = "http://www.w3.org/2000/09/xmldsig#";
    Cxmlnodo signature = context.document.root().append("ds:Signature");
    // Quote, bracket and line feed must be escaped on writing. A parser turns a raw line feed in
    // an attribute into a blank, and the two texts would differ.
    signature.set_attribute("Id", "a\"<\n");
    signature.set_attribute("xmlns:ds", "http://www.w3.org/2000/09/xmldsig#");
    Cxmlnodo properties = signature.append("ds:SignedInfo");
    properties.set_attribute("xmlns:ds", "http://www.w3.org/2000/09/xmldsig#");
    // A raw CR LF would be read back as LF alone.
    properties.set_text("plain", "a\r\n & b");
    ASSERT_EQ(context.document.save(folder / "b.xml"), 0);

    SignatureContext written;
    ASSERT_EQ(written.open(folder / "b.xml"), 0);
    EXPECT_EQ(context.canonical_element(signature),
              written.canonical_element(written.document.get_node("ds:Signature")));
    EXPECT_EQ(canonical(context, "", context.mode), canonical(written, "", context.mode));
}

} // namespace
