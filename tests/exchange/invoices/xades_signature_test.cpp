/*
 * Tests the signing of an XML invoice and the verification of the result. The suite makes two
 * certificates, signs a sample invoice once and keeps the signed text in memory. Most tests edit a
 * copy of that text, sign it again where the edit would otherwise break a digest, and compare the
 * state that verification reports. The last one exchanges signed files with the xmlsec1 program in
 * both directions.
 */
#include "core/error_record.hpp"
#include "core/text/text_search.hpp"
#include "exchange/invoices/signature_verification.hpp"
#include "exchange/invoices/test_certificate.hpp"
#include "exchange/invoices/xades_signing.hpp"
#include "platform/process.hpp"

#include <cstdlib>
#include <ctime>

using namespace exchange;

namespace {

// The tests edit this text by searching for pieces of it, such as 10.00, <Parties/> and Id="one",
// so a change here must keep those pieces or change the tests as well.
constexpr char invoice[] = R"(<?xml version="1.0" encoding="ISO-8859-1"?>
<fe:Facturae xmlns:fe="http://www.facturae.es/Facturae/2009/v3.2/Facturae">
  <FileHeader><SchemaVersion>3.2</SchemaVersion></FileHeader><!-- note -->
  <Parties/>
  <Invoices><Invoice Id="one"><Total>10.00</Total></Invoice></Invoices>
</fe:Facturae>)";

class XadesSignature : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        files = std::make_unique<TemporaryFolder>();
        platform::create_folder(*files / "store");
        // The serials 1 and 2 are looked up later as "01" and "02". The first certificate signs;
        // the second serves as the wrong one.
        TestCertificate{1}.write_pem(*files / "store/a.pem");
        TestCertificate{2}.write_pem(*files / "store/b.pem");
        store.open({*files / "store", ""});
        ASSERT_EQ(sign(invoice), 0) << core::last_error().message;
        signed_invoice = files->read("signed.xml");
    }
    static void TearDownTestSuite() { files.reset(); }

    // Returns the result of sign_xml_file, 0 on success. Each call overwrites signed.xml, so the
    // tests start from signed_invoice and not from that file. The store must already be open,
    // since the certificate found is used without a check.
    static int sign(const std::string& text)
    {
        return sign_xml_file(files->write("plain.xml", text), *files / "signed.xml",
                             *store.find_by_serial("01"));
    }

    // A text that cannot be opened gives not_loaded, so the test fails on the state it expected
    // instead of verifying an unopened context.
    static SignatureState verify(const std::string& text)
    {
        SignatureContext context;
        return context.open(files->write("checked.xml", text)) == 0 ? verify_xml_signature(context)
                                                                    : SignatureState::not_loaded;
    }

    // Replaces the first occurrence only. The check that the text differs catches a search string
    // that no longer occurs, which would otherwise leave a case testing the unedited invoice.
    static std::string changed(std::string_view from, std::string_view to)
    {
        std::string text = core::str_replace(signed_invoice, from, to, core::Occurrences::first);
        EXPECT_NE(text, signed_invoice) << from;
        return text;
    }

    // What anybody with a certificate can make of it: a signature that is right in itself.
    static std::string signed_again(const std::string& text)
    {
        SignatureContext context;
        EXPECT_EQ(context.open(files->write("again.xml", text)), 0);
        context.with_comments = false;
        EXPECT_EQ(context.collect_references(), 0);
        Cxmlnodo signed_info = context.document.get_node("ds:Signature/ds:SignedInfo");
        // The old digest in the text tells which element belongs to a reference, so the comparison
        // has to come before the new digest is written over it.
        for (ReferenceRecord& reference : context.references) {
            context.digest_reference(reference);
            for (Cxmlnodo element : signed_info.children())
                if (element.text("ds:DigestValue") == reference.digest_value)
                    element.find("ds:DigestValue").set_value(reference.computed_digest);
        }
        // SignedInfo contains the digests, so it is signed only after the loop has renewed them.
        // The key of certificate 01 is used again and therefore still fits the certificate already
        // in the document.
        std::string value =
            sign_hash_with_certificate(*store.find_by_serial("01"), *context.canonical_element(signed_info));
        context.document.get_node("ds:Signature/ds:SignatureValue").set_value(value);
        EXPECT_EQ(context.document.save(*files / "again.xml"), 0);
        return files->read("again.xml");
    }

    // Shared by all tests of the suite. None of them changes signed_invoice; edits are made on
    // copies, so the tests do not depend on their order.
    static inline std::unique_ptr<TemporaryFolder> files;
    static inline CertificateStoreSet store;
    static inline std::string signed_invoice;
};

TEST_F(XadesSignature, IsValidOnlyWhenItCoversTheInvoice)
{
    // Cuts the signed text into pieces for the cases below: the signature up to the closing tag of
    // the root, the prolog before the root, and the root element with all its content.
    std::size_t start = signed_invoice.find("<ds:Signature ");
    std::string signature = signed_invoice.substr(start, signed_invoice.find("</fe:Facturae>") - start);
    std::string prolog = signed_invoice.substr(0, signed_invoice.find("<fe:Facturae"));
    std::string inside = signed_invoice.substr(prolog.size());

    struct Case {
        const char* what;
        std::string text;
        SignatureState state;
    };
    using enum SignatureState;
    // The edits of the amount, the value and the key keep the old signature, so each has to be
    // noticed. The cases signed again have matching digests and a matching signature, and the
    // state then depends on what the references cover: a new amount is valid, but pointing the
    // reference with the empty URI at #one leaves the rest of the invoice uncovered. The four
    // characters put into the value and the modulus are one whole base64 group, so the text after
    // them still decodes.
    for (const Case& c : {
             Case{"as signed", signed_invoice, valid},
             Case{"no signature", invoice, no_signature},
             Case{"another amount", changed("10.00", "11.00"), changed_document},
             Case{"another value", changed("Id=\"SignatureValue\">\n", "Id=\"SignatureValue\">AAAA"),
                  wrong_value},
             Case{"another key", changed("<ds:Modulus>\n", "<ds:Modulus>AAAB"), wrong_key_value},
             Case{"below another root", prolog + "<F><Invoices/>" + inside + "</F>", no_signature},
             Case{"the signature further inside",
                  core::str_replace(invoice, "<Total>", signature + "<Total>"), no_signature},
             Case{"a signature before the invoice", changed("<FileHeader>", signature + "<FileHeader>"),
                  data_not_covered},
             Case{"properties before the signed ones",
                  changed("<ds:Object ", "<ds:Object><SignedProperties Id=\"signature-SignedProperties\"/>"
                                         "</ds:Object><ds:Object "),
                  data_not_covered},
             Case{"signed again", signed_again(changed("10.00", "11.00")), valid},
             Case{"only an element", signed_again(changed("URI=\"\"", "URI=\"#one\"")), data_not_covered},
             Case{"not the certificate", signed_again(changed("URI=\"#Certificate1\"", "URI=\"#one\"")),
                  data_not_covered},
         })
        EXPECT_EQ(verify(c.text), c.state) << c.what << ": " << core::last_error().message;
}

TEST_F(XadesSignature, ShowsItsOwnSigner)
{
    // The decoy holds certificate 02 and stands before the real signature. Signing again makes the
    // document right with the decoy in it, so the signer shown must come from the signature itself
    // and not from the first certificate found.
    std::string decoy = "<Signature><KeyInfo><X509Data><X509Certificate>" +
                        store.find_by_serial("02")->record.encoded_certificate +
                        "</X509Certificate></X509Data></KeyInfo></Signature>";
    SignatureInfo info;
    ASSERT_EQ(signature_certificate_info(
                  files->write("decoy.xml", signed_again(changed("<Parties/>", decoy))), info),
              0);
    EXPECT_TRUE(info.text.ends_with("certificado: 01\r\n")) << info.text;
    EXPECT_TRUE(info.signed_while_valid);
}

TEST_F(XadesSignature, FollowsThePolicyOfTheFormat)
{
    struct Case {
        const char *from, *to;
        SignatureState state;
    };
    using enum SignatureState;
    // These edits touch signed content. Without signing again, a digest mismatch could be reported
    // in place of the policy state expected here.
    for (const Case& c : {
             Case{">emisor<", ">Third Party<", valid},
             Case{">emisor<", ">jefe<", unknown_role},
             Case{"<xades:ClaimedRole>emisor</xades:ClaimedRole>", "", not_one_role},
             Case{"3.2</SchemaVersion>", "3.0</SchemaVersion>", unknown_policy},
             Case{"Ohixl6upD6av8N7pEvDABhEL6hM=", "ohixl6upD6av8N7pEvDABhEL6hM=", wrong_policy_digest},
             Case{
                 "<xades:SigPolicyHash><ds:DigestMethod Algorithm=\"http://www.w3.org/2000/09/xmldsig#sha1\"",
                 "<xades:SigPolicyHash><ds:DigestMethod "
                 "Algorithm=\"http://www.w3.org/2001/04/xmlenc#sha256\"",
                 unsupported_policy_digest},
         })
        EXPECT_EQ(verify(signed_again(changed(c.from, c.to))), c.state) << c.to;
}

TEST_F(XadesSignature, SignsOnceWithTheLocalTime)
{
    // The text already has a signature, and signing it a second time is refused with 1.
    EXPECT_EQ(sign(signed_invoice), 1);
    const char* zone = std::getenv("TZ");
    // Copied because setenv may invalidate the string that getenv returned. Afterwards the pointer
    // only tells whether TZ was set at all.
    std::string zone_before = zone ? zone : "";
    // In a POSIX TZ value the number is what must be added to local time to reach UTC, so the sign
    // is the reverse of the one written in the document: AAA-2 gives +02:00 and BBB5 gives -05:00.
    for (auto [name, offset] : {std::pair{"AAA-2", "+02:00"}, {"BBB5", "-05:00"}, {"CCC-5:45", "+05:45"}}) {
        setenv("TZ", name, 1);
        tzset();
        ASSERT_EQ(sign(invoice), 0);
        EXPECT_NE(files->read("signed.xml").find(offset + std::string{"</xades:SigningTime>"}),
                  std::string::npos)
            << offset;
    }
    zone ? setenv("TZ", zone_before.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST_F(XadesSignature, IsAlsoMadeWithAKeyFile)
{
    std::string file = files->write("own.xml", invoice);
    // A key and a certificate from different pairs are refused with 1. The next call signs the
    // same file with 0, which also shows that the refused attempt left no signature in it.
    EXPECT_EQ(sign_xml_file(file, "", *files / "store/a.pem", *files / "store/b.pem"), 1);
    ASSERT_EQ(sign_xml_file(file, "", *files / "store/b.pem", *files / "store/b.pem"), 0);
    EXPECT_EQ(verify(files->read("own.xml")), SignatureState::valid);
}

// Returns the exit code of xmlsec1, or -1 if it does not start or yields no code. The --id-attr
// options declare Id as an identifier on those elements, without which references such as
// #Certificate1 could not be resolved.
int xmlsec1(std::vector<std::string> arguments, const std::string& file)
{
    arguments.insert(arguments.begin(), "xmlsec1");
    arguments.insert(arguments.end(), {"--id-attr:Id", "SignedProperties", "--id-attr:Id", "KeyInfo", file});
    platform::Process program;
    return program.start(arguments) ? program.wait().value_or(-1) : -1;
}

TEST_F(XadesSignature, AgreesWithAnotherProgram)
{
    EXPECT_EQ(xmlsec1({"--verify", "--insecure"}, files->write("ours.xml", signed_invoice)), 0);

    // It would write the key anew after signing its text.
    std::size_t key = signed_invoice.find("<ds:KeyValue>");
    std::string unsigned_text = signed_invoice;
    unsigned_text.erase(key, signed_invoice.find("</ds:KeyInfo>") - key);
    // Each pair swaps or adds one algorithm, so verification has to follow what the document names
    // and not just what our own signing writes. The digests and signature value left in the text
    // are out of date until xmlsec1 fills them in.
    for (auto [from, to] : {std::pair{"", ""},
                            {"REC-xml-c14n-20010315", "REC-xml-c14n-20010315#WithComments"},
                            {"TR/2001/REC-xml-c14n-20010315", "2001/10/xml-exc-c14n#"},
                            {"2000/09/xmldsig#rsa-sha1", "2001/04/xmldsig-more#rsa-sha256"},
                            {"2000/09/xmldsig#sha1", "2001/04/xmlenc#sha512"},
                            {"signature\"/>", "signature\"/><ds:Transform Algorithm="
                                              "\"http://www.w3.org/2001/10/xml-exc-c14n#\"/>"}})
    {
        std::string text = core::str_replace(unsigned_text, from, to, core::Occurrences::first);
        // Signs with the key of a.pem, the one that belongs to the certificate still embedded in
        // the text.
        ASSERT_EQ(
            xmlsec1({"--sign", "--privkey-pem", *files / "store/a.pem", "--output", *files / "theirs.xml"},
                    files->write("unsigned.xml", text)),
            0);
        EXPECT_EQ(verify(files->read("theirs.xml")), SignatureState::valid) << to;
    }
}

} // namespace
