// The native route and the Java route, held against each other, xmlsec1 and the official schemas.

#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/settings/settings_store.hpp"
#include "core/text/splitting.hpp"
#include "exchange/invoices/facturae_document.hpp"
#include "exchange/invoices/facturae_signer.hpp"
#include "exchange/invoices/java_signer.hpp"
#include "exchange/invoices/signature_verification.hpp"
#include "exchange/invoices/xades_signing.hpp"
#include "exchange/xml/xml_schema.hpp"
#include "java_process.hpp"
#include "sample_invoice.hpp"
#include "shell.hpp"
#include "test_certificate.hpp"

#include <sys/stat.h>

#include <filesystem>
#include <fstream>

using namespace exchange;
using core::Verdict;

namespace {

// Replaces every occurrence and goes on behind the inserted text, so the new text may contain the
// old. A pattern that is not found fails the test but gives the text back as it was.
std::string replaced(std::string text, std::string_view from, std::string_view to)
{
    EXPECT_NE(text.find(from), text.npos) << from;
    for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

// Signs invoices on one route and has them judged by the others. The constructor fills a folder
// with two certificates, 0A in PEM and 8B in PKCS #12 with a password, and points the shared users
// store to it. Several tests let pattern() and signed_by_xmlsec1() make a good signature, alter
// the text before or after that step, and ask expect_verdict().
class SignatureRoutes : public testing::Test {
protected:
    SignatureRoutes()
    {
        platform::create_folder(folder / "almacén");
        TestCertificate{0x0A}.write_pem(folder / "almacén/a.pem");
        TestCertificate{0x8B}.write_pkcs12(folder / "almacén/ñ.p12", "secreta");
        chmod(folder.write("contraseñas", "ñ.p12=secreta\n").c_str(), 0600);
        // The slash binds tighter than the plus, so the first path takes the line break and the
        // next key with it. The result is two settings on two lines, the folder of the
        // certificates and the file with their passwords.
        core::users_store().load(folder.write(
            "usuarios.ini",
            "certificados=" + folder / "almacén\ncertificados_claves=" + folder / "contraseñas"));
    }
    ~SignatureRoutes() override { core::users_store().keep_in_memory(); }

    ShellResult xmlsec1(const std::string& arguments, const std::string& text)
    {
        // xmlsec1 is given no schema, so it must be told which elements carry an Id; without that,
        // references such as #Certificate1 lead nowhere. The text stays in in.xml for the caller's
        // further checks.
        return shell("xmlsec1 " + arguments + " --id-attr:Id SignedProperties --id-attr:Id KeyInfo " +
                     folder.write("in.xml", text) + " 2>/dev/null");
    }

    // The call of xmlsec1 comes first because it writes the in.xml that the other two read.
    // Refused and failed count alike as not valid. A Java machine is started here, so callers must
    // be in a child process.
    void expect_verdict(const std::string& what, const std::string& text, bool is_valid)
    {
        EXPECT_EQ(xmlsec1("--verify --insecure", text).status == 0, is_valid) << "xmlsec1, " << what;
        EXPECT_EQ(verify_facturae(folder / "in.xml") == Verdict::allowed, is_valid)
            << what << ": " << message;
        EXPECT_EQ(verify_with_java(folder / "in.xml", java) == Verdict::allowed, is_valid)
            << "Java, " << what << ": " << message;
    }

    // Ours, for xmlsec1 to sign anew. It would write the key after signing its text.
    std::string pattern()
    {
        EXPECT_EQ(sign_facturae(folder.write("a.xml", sample_invoice), "", "0a"), 0) << message;
        std::string text = folder.read("a.xml");
        const std::size_t key = text.find("<ds:KeyValue>");
        // Cuts from the key value up to the end of KeyInfo. Were there no key value, erase would
        // throw and end the test.
        return text.erase(key, text.find("</ds:KeyInfo>") - key);
    }
    std::string signed_by_xmlsec1(const std::string& text)
    {
        // Fills the digests and the signature value of the template anew, with the key that
        // belongs to certificate 0A.
        return xmlsec1("--sign --privkey-pem " + folder / "almacén/a.pem", text).output;
    }

    TemporaryFolder folder;
    const JavaPlace java{JAVA_MACHINE, JAVA_FOLDER};
    const std::string& message = core::last_error().message;
};

TEST_F(SignatureRoutes, HonestInvoicesPassHoweverTheyAreWritten)
{
    const std::string ours = pattern();
    const std::size_t object = ours.find("<xades:QualifyingProperties");
    // Takes the prefix from the tags and makes its namespace the default one, so the elements keep
    // their meaning.
    auto without_prefix = [](const std::string& text, const std::string& prefix) {
        return replaced(replaced(replaced(text, "<" + prefix + ":", "<"), "</" + prefix + ":", "</"),
                        "xmlns:" + prefix + "=", "xmlns=");
    };
    // The argument begins inside the opening tag: it brings the attributes, the closing bracket
    // and any content.
    auto with_transform = [&](const std::string& text) {
        return replaced(ours, "</ds:Transforms>",
                        "<ds:Transform " + text + "</ds:Transform></ds:Transforms>");
    };
    const std::string other = describe_certificate(TestCertificate{5}.certificate.get()).encoded_certificate;
    // Each variant is made before signing, so its signature fits its own text. In the mixed case
    // the part in front of the properties loses its prefix and the rest keeps it; the last two
    // closing tags must then be changed to match their opening ones.
    const std::pair<const char*, std::string> cases[] = {
        {"ds", ours},
        {"other prefixes",
         replaced(replaced(replaced(replaced(ours, "ds:", "dsig:"), ":ds=", ":dsig="), "xades:", "etsi:"),
                  ":xades=", ":etsi=")},
        {"no prefix", without_prefix(ours, "ds")},
        {"none for the properties", without_prefix(ours, "xades")},
        {"ds only in the properties",
         replaced(without_prefix(ours.substr(0, object), "ds") + ours.substr(object),
                  "</ds:Object></ds:Signature>", "</Object></Signature>")},
        {"XAdES 1.2.2", replaced(ours, "v1.3.2#", "v1.2.2#")},
        {"no URI", replaced(ours, " URI=\"\"", "")},
        {"a chain", replaced(ours, "</ds:X509Data>",
                             "<ds:X509Certificate>" + other + "</ds:X509Certificate></ds:X509Data>")},
        {"an issuer with quotes and keys of its own",
         replaced(ours, "X509IssuerName>OU=Pruebas,", "X509IssuerName>E=a@b,OID.2.5.4.97=V,O=\"a, b\",")},
        {"SHA-256", replaced(ours, "2000/09/xmldsig#rsa-sha1", "2001/04/xmldsig-more#rsa-sha256")},
        {"an XPath", with_transform("Algorithm='http://www.w3.org/TR/1999/REC-xpath-19991116'>"
                                    "<ds:XPath>not(ancestor-or-self::ds:Signature)</ds:XPath>")},
        {"kept prefixes",
         replaced(with_transform("Algorithm='http://www.w3.org/2001/10/xml-exc-c14n#'><InclusiveNamespaces "
                                 "xmlns='http://www.w3.org/2001/10/xml-exc-c14n#' PrefixList='a'/>"),
                  "<fe:Facturae ", "<fe:Facturae xmlns:a='urn:a' xmlns:b='urn:b' ")},
        {"a comment among the roles",
         replaced(ours, "<xades:ClaimedRole>", "<!-- one --><xades:ClaimedRole>")},
        {"exclusive", replaced(ours, "TR/2001/REC-xml-c14n-20010315", "2001/10/xml-exc-c14n#")},
    };
    in_another_process([&] {
        for (const auto& [what, text] : cases) {
            // The altered copy shows that the pass just before it was earned: a changed word in a
            // line must break the digest on each route.
            const std::string good = signed_by_xmlsec1(text);
            expect_verdict(what, good, true);
            expect_verdict(what + std::string{", altered"}, replaced(good, "Arena", "Grava"), false);
        }
    });
}

TEST_F(SignatureRoutes, NoForgeryPassesOrIsRead)
{
    const std::string good = signed_by_xmlsec1(pattern());
    const std::string account = "<PaymentDetails><Installment><AccountToBeCredited><IBAN>ES99</IBAN></"
                                "AccountToBeCredited></Installment></PaymentDetails>";
    auto before = [&](const std::string& tag, const std::string& text) {
        return replaced(good, tag, text + tag);
    };
    const std::string end = "</fe:Facturae>",
                      declared = " xmlns:ds='" + std::string{signature_namespace} + "'>";
    const std::string in_object = before("</ds:Signature>", "<ds:Object>" + account + "</ds:Object>");
    // Unsigned properties with a time of their own, put where a reader that takes the first match
    // would find them.
    const std::string in_front = before(
        "<ds:Object ",
        "<ds:Object><QualifyingProperties xmlns='http://uri.etsi.org/01903/v1.3.2#'><SignedProperties Id='p'>"
        "<SignedSignatureProperties><SigningTime>1999-01-01T00:00:00Z</SigningTime></"
        "SignedSignatureProperties>"
        "</SignedProperties></QualifyingProperties></ds:Object>");
    // The last value says whether the signature still holds. Additions outside the signature
    // change the digest of the whole document. The signature's own content is left out of that
    // digest, so a new object or unsigned properties in it do not change the verdict, whereas an
    // account directly under it, a second use of an Id or a changed signing time is refused.
    const std::tuple<const char*, std::string, bool> cases[] = {
        {"a second signature", before(end, "<ds:Signature" + declared + account + "</ds:Signature>"), false},
        {"one of another namespace",
         before(end, "<ds:Signature xmlns:ds='urn:u'>" + account + "</ds:Signature>"), false},
        {"one of none", before(end, "<Signature>" + account + "</Signature>"), false},
        {"one in front", before("<FileHeader>", "<ds:Signature" + declared + account + "</ds:Signature>"),
         false},
        {"an Id twice", before("</ds:Signature>", "<ds:Object><ds:KeyInfo Id='Certificate1'/></ds:Object>"),
         false},
        {"another signing time", replaced(good, "<xades:SigningTime>2", "<xades:SigningTime>1"), false},
        {"an account right in the signature", before("</ds:Signature>", account), false},
        {"a countersignature",
         before("</xades:QualifyingProperties>",
                "<xades:UnsignedProperties><ds:Signature/></xades:UnsignedProperties>"),
         true},
        {"properties in front of the signed ones", in_front, true},
        {"unsigned properties", before("</xades:QualifyingProperties>", "<xades:UnsignedProperties/>"), true},
        {"an account in a new object", in_object, true},
    };
    in_another_process([&] {
        for (const auto& [what, text, is_valid] : cases)
            expect_verdict(what, text, is_valid);
    });
    // The account in the new object passes the check above, being within the signature, so the
    // reader must not hand it out as data of the invoice.
    IFae document;
    ASSERT_EQ(document.parse(in_object), 0);
    EXPECT_EQ(document.get_text("PaymentDetails/Installment/AccountToBeCredited/IBAN"), "");
    EXPECT_EQ(document.root().text_at_local_path("IBAN"), "");
    SignatureInfo info;
    // The time is to come from the signed properties and not from the 1999 ones in front of them.
    ASSERT_EQ(signature_certificate_info(folder.write("in.xml", in_front), info), 0);
    EXPECT_TRUE(info.signed_while_valid) << info.date;
}

// All of these are right in themselves, and xmlsec1 accepts them.
TEST_F(SignatureRoutes, ASignatureMustCoverEverythingAndFollowThePolicy)
{
    const std::string ours = pattern();
    // The first two rows point one reference at the target of the other, so that one part stays
    // uncovered; the third filters the items out of the digest. The rest change the role and the
    // policy's address and digest. The code without its closing bracket also accepts numbers such
    // as [10], so the routes may differ there.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"URI=\"#Certificate1\"", "URI=\"#Signature-SignedProperties\"", "[1]"},
        {"URI=\"#Signature-SignedProperties\"", "URI=\"#Certificate1\"", "[1]"},
        {"</ds:Transforms>",
         "<ds:Transform Algorithm='http://www.w3.org/TR/1999/REC-xpath-19991116'>"
         "<ds:XPath>not(ancestor-or-self::Items)</ds:XPath></ds:Transform></ds:Transforms>",
         "[1"},
        {">emisor<", ">jefe<", "[23]"},
        {"v3_1.pdf", "v9.pdf", "[27]"},
        {"Ohixl6up", "ohixl6up", "[28]"},
    };
    in_another_process([&] {
        for (const auto& [from, to, code] : cases) {
            const std::string file = folder.write("a.xml", signed_by_xmlsec1(replaced(ours, from, to)));
            EXPECT_EQ(verify_facturae(file), Verdict::refused) << to;
            EXPECT_NE(message.find(code), message.npos) << message;
            EXPECT_EQ(verify_with_java(file, java), Verdict::refused) << to;
            EXPECT_NE(message.find(code), message.npos) << message;
        }
    });
}

TEST_F(SignatureRoutes, TheKeyValueMustBeTheCertificates)
{
    // Signed directly, because pattern() cuts out the key value that is altered here.
    ASSERT_EQ(sign_facturae(folder.write("a.xml", sample_invoice), "", "0a"), 0) << message;
    const std::string file = folder.write("a.xml", replaced(folder.read("a.xml"), ">AQAB<", ">AQAD<"));
    in_another_process([&] {
        EXPECT_EQ(verify_with_java(file, java), Verdict::refused);
        EXPECT_NE(message.find("[10]"), message.npos) << message;
    });
}

TEST_F(SignatureRoutes, NeitherMakesASignatureThatCouldNotBeVerified)
{
    // The signature gives this Id to a part of its own and refers to it, so with the invoice using
    // it too the reference would be ambiguous. Both routes must give up instead of writing such a
    // file.
    const std::string file =
        folder.write("a.xml", replaced(sample_invoice, "<Items>", "<Items Id='Certificate1'>"));
    in_another_process([&] {
        EXPECT_EQ(sign_facturae(file, "", "0a"), 1);
        EXPECT_EQ(sign_with_java(file, "", "0a", java), 1);
    });
}

TEST_F(SignatureRoutes, NeitherSignsWithACertificateThatHasExpired)
{
    TestCertificate expired{0x0C};
    // Sets the end of validity to a minute ago. The certificate's own signature covers that date
    // and has to be made again.
    X509_gmtime_adj(X509_getm_notAfter(expired.certificate.get()), -60);
    X509_sign(expired.certificate.get(), expired.key.get(), EVP_sha256());
    expired.write_pem(folder / "almacén/c.pem");
    const std::string file = folder.write("a.xml", sample_invoice);
    const std::string last_day =
        core::date_to_text(describe_certificate(expired.certificate.get()).valid_to_date);
    in_another_process([&] {
        EXPECT_EQ(sign_facturae(file, "", "0c"), 1);
        EXPECT_TRUE(message.ends_with(" al " + last_day)) << message;
        EXPECT_EQ(sign_with_java(file, "", "0c", java), 1);
        EXPECT_TRUE(message.ends_with(" al " + last_day)) << message;
    });
    // Both calls were to sign in place, so an unchanged file shows that neither wrote before it
    // refused.
    EXPECT_EQ(folder.read("a.xml"), sample_invoice);
}

TEST_F(SignatureRoutes, JavaLeavesAFileItsNameAndItsRights)
{
    // The name has blanks and letters outside ASCII, and the file is signed through a link.
    // Verifying the file itself then shows that the result went to the link's target.
    const std::string file = folder.write("año 1/nº 7.xml", sample_invoice), link = folder / "link.xml";
    chmod(file.c_str(), 0600);
    std::filesystem::create_symlink(file, link);
    in_another_process([&] {
        setenv("LC_ALL", "C", 1); // as services run
        EXPECT_EQ(sign_with_java(link, "", "8b", java), 0) << message;
        EXPECT_EQ(verify_with_java(file, java), Verdict::allowed) << message;
    });
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(shell("stat -c %a '" + file + "'").output, "600\n");
}

// Reads word by word until the name with its colon and takes the number behind it, which the
// kernel gives in units of 1024 bytes. An unknown name runs to the end of the file and gives 0.
std::size_t memory(const std::string& kind) // of this process, in bytes
{
    std::ifstream status{"/proc/self/status"};
    std::string word;
    while (status >> word && word != kind + ":")
        ;
    std::size_t kilobytes = 0;
    status >> kilobytes;
    return kilobytes * 1024;
}

TEST_F(SignatureRoutes, ALongAttachmentIsSignedWhole)
{
    std::string lines;
    // Each round adds 76 + 6 = 82 characters, so 146342 rounds end at 12000044.
    while (lines.size() < 12'000'000)
        lines.append(76, 'A').append("&#13;\n"); // as a text with CR LF is saved
    const std::string invoice = folder.write(
        "a.xml", replaced(sample_invoice, "<ItemDescription>Arena", "<ItemDescription>" + lines));
    // Measured once the texts are built, so only what signing takes on top counts.
    const std::size_t before = memory("VmRSS");
    std::ofstream{"/proc/self/clear_refs"} << 5; // the peak begins anew
    ASSERT_EQ(sign_facturae(invoice, folder / "b.xml", "0a"), 0) << message;
#ifdef __SANITIZE_ADDRESS__
    constexpr std::size_t most = SIZE_MAX; // the sanitizer takes much for itself
#else
    // Five times the text, here 60000220 bytes, is the bound for what signing may add.
    const std::size_t most = 5 * lines.size();
#endif
    EXPECT_LT(memory("VmHWM") - before, most);
    const std::string good = folder.read("b.xml");
    EXPECT_NE(good.find("<ItemDescription>Cal"), good.npos) << "what follows the text";
    EXPECT_EQ(verify_facturae(folder / "b.xml"), Verdict::allowed) << message;

    // What a forger puts behind a text that was thought to be the end.
    folder.write("a.xml",
                 replaced(good, "</ds:Signature>",
                          "<ds:Object>" + lines + "</ds:Object></ds:Signature><Invoices>other</Invoices>"));
    EXPECT_EQ(verify_facturae(invoice), Verdict::refused);
}

// They would keep the check busy for minutes: of namespaces a few kilobytes are enough.
TEST_F(SignatureRoutes, CrowdsOfNamespacesAndAttributesAreRefusedAtOnce)
{
    const std::string good = signed_by_xmlsec1(pattern());
    std::string names, attributes, nested, ends, many, prefixes;
    for (int i = 0; i < 1000; ++i) {
        attributes += " a" + std::to_string(i) + "=''";
        // The first 200 rounds declare a0 to a199, while attributes, prefixes and elements grow on
        // every round, to 1000, 1000 and 5000.
        names += i < 200 ? " xmlns:a" + std::to_string(i) + "='urn:u'" : "";
        many += "<a/><a/><a/><a/><a/>";
        prefixes.append(50, 'f').append(" ");
    }
    for (int i = 0; i < 200; ++i) {
        // The cut before a5 leaves the five declarations a0 to a4, repeated on each of 200 nested
        // levels.
        nested += "<a" + names.substr(0, names.find(" xmlns:a5=")) + ">";
        ends += "</a>";
    }
    // Many elements under many declarations, many levels that declare anew, and a long list of
    // prefixes to keep. The last turns an empty element into one with content and so has to bring
    // its closing tag.
    const std::string cases[] = {
        replaced(good, "<Parties>", "<Parties" + names + ">" + many),
        replaced(good, "<Parties>", "<Parties>" + nested + many + ends),
        replaced(
            good, "TR/2001/REC-xml-c14n-20010315\"/>",
            "2001/10/xml-exc-c14n#\"><InclusiveNamespaces xmlns='http://www.w3.org/2001/10/xml-exc-c14n#' "
            "PrefixList='" +
                prefixes + "'/></ds:CanonicalizationMethod>"),
    };
    for (const std::string& text : cases) {
        EXPECT_EQ(verify_facturae(folder.write("a.xml", text)), Verdict::refused);
        EXPECT_NE(message.find("[1]"), message.npos) << message;
    }
    // Too many attributes are refused with a message of their own. The call after it shows that
    // signing refuses the crowd of namespaces too.
    EXPECT_EQ(
        verify_facturae(folder.write("a.xml", replaced(good, "<Parties>", "<Parties" + attributes + ">"))),
        Verdict::refused);
    EXPECT_NE(message.find("demasiados atributos"), message.npos) << message;
    EXPECT_EQ(
        sign_facturae(folder.write("a.xml", replaced(sample_invoice, "<Parties>", "<Parties" + names + ">")),
                      "", "0a"),
        1);
}

TEST_F(SignatureRoutes, ADoctypeIsRefusedBeforeItCostsAnything)
{
    // A file of under 200 kilobytes would grow by 50000 * 10000 = 500 million characters if the
    // entity were put in everywhere. The second file gets there without references, through a
    // default attribute on each element.
    std::string many, entity(50'000, 'x');
    for (int i = 0; i < 10'000; ++i)
        many += "<a b='&e;'/>";
    const std::string files[] = {
        folder.write("entities.xml", "<!DOCTYPE F [<!ENTITY e '" + entity + "'>]><F>" + many + "</F>"),
        folder.write("defaults.xml", "<!DOCTYPE F [<!ATTLIST a c CDATA '" + entity + "'>]><F>" +
                                         replaced(many, "&e;", "") + "</F>")};
    const std::string schema = folder.write(
        "a.xsd", "<schema xmlns='http://www.w3.org/2001/XMLSchema'><element name='F'/></schema>");
    // Brings codes and verdicts to one form, where 0 means accepted. The last reader is mutable
    // because it writes into the SignatureInfo it holds.
    const std::function<int(const std::string&)> readers[] = {
        [](auto& file) { return IFae{}.load(file); },
        [](auto& file) { return verify_facturae(file) != Verdict::allowed; },
        [](auto& file) { return sign_facturae(file, "", "0a"); },
        [&](auto& file) { return validate_xml_schema(file, schema) != Verdict::allowed; },
        [&](auto& file) { return verify_with_java(file, java) != Verdict::allowed; },
        [&](auto& file) { return sign_with_java(file, "", "0a", java); },
        [info = SignatureInfo{}](auto& file) mutable { return signature_certificate_info(file, info); },
    };
    in_another_process([&] {
        for (const std::string& file : files)
            for (const auto& read : readers) {
                // Otherwise the DOCTYPE found in the message could be that of the previous reader.
                core::last_error() = {};
                EXPECT_NE(read(file), 0);
                EXPECT_NE(message.find("DOCTYPE"), message.npos) << message;
            }
    });
}

TEST_F(SignatureRoutes, AWrongPasswordIsNamed)
{
    // ñ.p12 was made with another password, so its entry is wrong; that of b.p12 is right but has
    // an ñ. The Java route has to mention the wrong password and the accents in one message.
    chmod(folder.write("contraseñas", "ñ.p12=otra\nb.p12=contraseña\n").c_str(), 0600);
    TestCertificate{0x0B}.write_pkcs12(folder / "almacén/b.p12", "contraseña");
    const std::string file = folder.write("a.xml", sample_invoice);
    in_another_process([&] {
        EXPECT_EQ(sign_facturae(file, "", "8b"), 1);
        EXPECT_NE(message.find("mac verify failure"), message.npos) << message;
        EXPECT_EQ(sign_with_java(file, "", "8b", java), 1);
        EXPECT_NE(message.find("ñ.p12) keystore password was incorrect"), message.npos) << message;
        EXPECT_NE(message.find("(Java no admite acentos ni eñes en la contraseña)"), message.npos) << message;
    });
    EXPECT_EQ(folder.read("a.xml"), sample_invoice);
}

// The least that the schemas ask for, as "path=text"; "#" stands for the decimals that they prescribe.
void fill_in(Cxmlnodo top, const std::string& entries, const std::string& decimals = "")
{
    // Entries are split at blanks, so no value may contain one, and the first equals sign ends the
    // path. With 0000 as decimals, 100.00# becomes 100.000000; with none, 100.00.
    for (std::string entry : core::split_to_list(entries, ' ')) {
        if (entry.ends_with('#'))
            entry = replaced(entry, "#", decimals);
        EXPECT_EQ(top.set_text(entry.substr(0, entry.find('=')), entry.substr(entry.find('=') + 1)), 0);
    }
}

// Builds an invoice that adds up: 4 * 25 = 100.00, a tax of 21 % = 21.00, and 121.00 in all. The
// calls stand in the order in which the elements are to appear.
IFae invoice_of(FacturaeVersion version)
{
    IFae document;
    EXPECT_EQ(document.new_facturae(version), 0);
    fill_in(document.add_node("FileHeader", "Batch"),
            "BatchIdentifier=1 InvoicesCount=1 TotalInvoicesAmount/TotalAmount=121.00 "
            "TotalOutstandingAmount/TotalAmount=121.00 TotalExecutableAmount/TotalAmount=121.00 "
            "InvoiceCurrencyCode=EUR");
    for (const char* name : {"SellerParty", "BuyerParty"}) {
        Cxmlnodo party = document.add_node("Parties", name);
        fill_in(party.append("TaxIdentification"),
                "PersonTypeCode=J ResidenceTypeCode=R TaxIdentificationNumber=B12345678");
        fill_in(party, "LegalEntity/CorporateName=Año&Cía");
        fill_in(party.find("LegalEntity").append("AddressInSpain"),
                "Address=Mayor PostCode=28001 Town=Madrid Province=Madrid CountryCode=ESP");
    }
    const std::string tax =
        "TaxTypeCode=01 TaxRate=21.00 TaxableBase/TotalAmount=100.00 TaxAmount/TotalAmount=21.00";
    Cxmlnodo invoice = document.add_invoice();
    fill_in(invoice.append("InvoiceHeader"), "InvoiceNumber=7 InvoiceDocumentType=FC InvoiceClass=OO");
    fill_in(invoice.append("InvoiceIssueData"),
            "IssueDate=2024-03-15 InvoiceCurrencyCode=EUR TaxCurrencyCode=EUR LanguageName=es");
    fill_in(invoice.append("TaxesOutputs").append("Tax"), tax);
    fill_in(invoice.append("InvoiceTotals"),
            "TotalGrossAmount=100.00 TotalGrossAmountBeforeTaxes=100.00 TotalTaxOutputs=21.00 "
            "TotalTaxesWithheld=0.00 InvoiceTotal=121.00 TotalOutstandingAmount=121.00 "
            "TotalExecutableAmount=121.00");
    Cxmlnodo line = invoice.append("Items").append("InvoiceLine");
    // The amounts of the line take two decimals in 3.1 and six in the other versions.
    fill_in(line,
            "ItemDescription=Arena Quantity=4 UnitPriceWithoutTax=25.000000 TotalCost=100.00# "
            "GrossAmount=100.00#",
            version == FacturaeVersion::v3_1 ? "" : "0000");
    fill_in(line.append("TaxesOutputs").append("Tax"), tax);
    return document;
}

TEST_F(SignatureRoutes, WhatOneSignsTheOtherAndTheOfficialSchemaAccept)
{
    using enum FacturaeVersion;
    const char* schemas = std::getenv("FACTURAE_SCHEMAS");
    in_another_process([&] {
        for (auto [version, name] :
             {std::pair{v3_1, "3_1"}, {v3_2, "3_2"}, {v3_2_1, "3_2_1"}, {v3_2_2, "3_2_2"}}) {
            // From 3.2.1 on the PKCS #12 certificate signs, and its serial number is given with
            // leading zeros, which must not matter. The comparison relies on the enumerators
            // standing in order of version.
            const std::string serial = version < v3_2_1 ? "0a" : "008B";
            ASSERT_EQ(invoice_of(version).save(folder / "plain.xml"), 0);
            ASSERT_EQ(sign_facturae(folder / "plain.xml", folder / "native.xml", serial), 0) << message;
            ASSERT_EQ(sign_with_java(folder / "plain.xml", folder / "java.xml", serial, java), 0) << message;
            std::vector<std::string> issuers;
            for (const std::string file : {"native.xml", "java.xml"}) {
                expect_verdict(file + name, folder.read(file), true);
                // Without the variable the first operand is true, and the null pointer does not
                // reach the format.
                EXPECT_TRUE(!schemas || validate_xml_schema(folder / file,
                                                            core::text_printf("%s/Facturaev%s.xsd", schemas,
                                                                              name)) == Verdict::allowed)
                    << message;
                IFae document;
                document.load(folder / file);
                issuers.push_back(document.get_text("ds:Signature/ds:X509IssuerName"));
            }
            EXPECT_EQ(issuers.front(), issuers.back());
        }
    });
    // Skipping comes this late so that the checks that need no schema have already run; below this
    // line schemas is not null.
    if (!schemas)
        GTEST_SKIP() << "The schemas were not asked: FACTURAE_SCHEMAS names no folder.";
    // The counter-test: the sample follows the content rules but not the schema, which shows that
    // the schema can refuse.
    EXPECT_EQ(validate_xml_schema(folder.write("bad.xml", sample_invoice),
                                  schemas + std::string{"/Facturaev3_2.xsd"}),
              Verdict::refused);
}

} // namespace
