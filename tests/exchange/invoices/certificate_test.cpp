#include "exchange/invoices/certificate_store.hpp"

#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "exchange/invoices/rsa_signature.hpp"
#include "exchange/invoices/test_certificate.hpp"

#include <sys/stat.h>

#include <algorithm>

using namespace exchange;
using core::Verdict;

namespace {

TEST(CertificateStore, FindsWhatHasAKeyAndSignsWithIt)
{
    TemporaryFolder folder;
    std::string passwords = folder.write("passwords.ini", "a.p12=secreta\n");
    chmod(passwords.c_str(), 0600);
    TestCertificate first{0x810A}, second{0x0B};
    platform::create_folder(folder / "store");
    first.write_pkcs12(folder / "store/a.p12", "secreta");
    second.write_pkcs12(folder / "store/b.pfx", "otra");
    second.write_pem(folder / "store/c.pem");
    TestCertificate{0x0C, [] { return EVP_EC_gen("P-256"); }}.write_pem(folder / "store/elliptic.pem");
    folder.write("store/broken.p12", "broken");

    CertificateStoreSet store;
    ASSERT_EQ(store.open({folder / "store", passwords}), 0) << core::last_error().message;
    ASSERT_EQ(store.certificates().size(), 2u);
    const StoredCertificate* found = store.find_by_serial("00810A");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->record.serial_number, "00810a");
    EXPECT_EQ(store.find_by_serial("810a"), found);

    std::string certificate = found->record.encoded_certificate;
    std::string signature = sign_hash_with_certificate(*found, "text");
    auto verify = [&](std::string_view text, std::string_view by) {
        return verify_rsa_signature(DigestAlgorithm::sha1, sha1_digest(text), signature, by);
    };
    EXPECT_EQ(verify("text", certificate), Verdict::allowed) << core::last_error().message;
    EXPECT_EQ(verify("texts", certificate), Verdict::refused);
    EXPECT_EQ(verify("text", store.find_by_serial("0b")->record.encoded_certificate), Verdict::refused);

    chmod(passwords.c_str(), 0644);
    EXPECT_EQ(store.open({folder / "store", passwords}), -1);
    EXPECT_EQ(store.open({folder / "missing", passwords}), -1);
}

// As a browser exports all of a user's certificates.
TEST(CertificateStore, FindsEachIdentityOfAContainer)
{
    TemporaryFolder folder;
    const TestCertificate identities[] = {TestCertificate{1}, TestCertificate{2}};
    STACK_OF(PKCS12_SAFEBAG)* bags = nullptr;
    for (const TestCertificate& identity : identities) {
        PKCS12_add_cert(&bags, identity.certificate.get());
        PKCS12_add_key(&bags, identity.key.get(), 0, 0, NID_aes_256_cbc, "secreta");
    }
    const std::unique_ptr<X509, platform::Release<X509_free>> renewed{
        X509_dup(identities[0].certificate.get())};
    ASN1_INTEGER_set(X509_get_serialNumber(renewed.get()), 3);
    X509_sign(renewed.get(), identities[0].key.get(), EVP_sha256());
    PKCS12_add_cert(&bags, renewed.get());
    STACK_OF(PKCS7)* safes = nullptr;
    PKCS12_add_safe(&safes, bags, NID_aes_256_cbc, 0, "secreta");
    std::unique_ptr<PKCS12, platform::Release<PKCS12_free>> container{PKCS12_add_safes(safes, 0)};
    PKCS12_set_mac(container.get(), "secreta", -1, nullptr, 0, 0, nullptr);
    sk_PKCS7_pop_free(safes, PKCS7_free);
    sk_PKCS12_SAFEBAG_pop_free(bags, PKCS12_SAFEBAG_free);
    unsigned char* bytes = nullptr;
    const int size = i2d_PKCS12(container.get(), &bytes);
    folder.write("store/all.p12", {reinterpret_cast<char*>(bytes), static_cast<std::size_t>(size)});
    OPENSSL_free(bytes);
    const std::string passwords = folder.write("passwords.ini", "all.p12=secreta\n");
    chmod(passwords.c_str(), 0600);

    CertificateStoreSet store;
    ASSERT_EQ(store.open({folder / "store", passwords}), 0) << core::last_error().message;
    for (const TestCertificate& identity : identities) {
        const std::string serial = describe_certificate(identity.certificate.get()).serial_number;
        const StoredCertificate* found = store.find_by_serial(serial);
        ASSERT_TRUE(found) << serial;
        EXPECT_EQ(EVP_PKEY_eq(found->key.get(), identity.key.get()), 1) << serial;
    }
    EXPECT_TRUE(store.find_by_serial("03")) << "renewed with its key";
}

TEST(Certificate, SaysWhoseItIs)
{
    CertificateRecord record = describe_certificate(TestCertificate{0x010A}.certificate.get());
    EXPECT_EQ(record.subject, "C=ES, O=\"Norte, S.L.\", OID.2.5.4.97=VATES-B12345678, "
                              "SERIALNUMBER=IDCES-12345678Z, SN=García, G=Ana, CN=\"García, Ana\"");
    EXPECT_EQ(record.signer_name, "García, Ana");
    EXPECT_EQ(record.issuer_name, "Pruebas");
    EXPECT_EQ(
        record.distinguished_issuer,
        R"(OU=Pruebas,1.2.840.113549.1.9.1=#16066140622e6573,2.5.4.97=#0c0856415445532d5131,O=Fábrica \"Sur\"\, S.A.,C=ES)");
    EXPECT_EQ(record.organisation, "Norte, S.L.");
    EXPECT_EQ(record.vat_id, "B12345678");
    EXPECT_EQ(record.holder_id, "12345678Z");
    EXPECT_EQ(record.serial_number, "010a");
}

TEST(Certificate, WritesSerialNumbersInDecimal)
{
    EXPECT_EQ(hex_serial_to_decimal("010a"), "266");
    EXPECT_EQ(hex_serial_to_decimal("00"), "0");
    EXPECT_EQ(hex_serial_to_decimal("ffffffffffffffffffffffffffffffffffffffff"),
              "1461501637330902918203684832716283019655932542975");
}

TEST(Certificate, TellsWhetherAFileWasSignedWhileItWasValid)
{
    TemporaryFolder folder;
    TestCertificate certificate{1};
    ASN1_TIME_set_string(X509_getm_notBefore(certificate.certificate.get()), "230502100000Z");
    ASN1_TIME_set_string(X509_getm_notAfter(certificate.certificate.get()), "240502100000Z");
    X509_sign(certificate.certificate.get(), certificate.key.get(), EVP_sha256());
    struct Case {
        std::string moment;
        int date, time;
        bool is_valid;
    };
    for (const Case& c : {Case{"2023-05-02T10:10:00Z", 20230502, 101000, true},
                          Case{"2023-05-02T11:59:59+02:00", 20230502, 115959, false},
                          Case{"2023-05-02T05:00:00.250-05:00", 20230502, 50000, true},
                          Case{"2024-05-02T12:00:00+02:00", 20240502, 120000, true},
                          Case{"2024-05-02T10:00:01-00:00", 20240502, 100001, false}})
    {
        std::string file =
            "<a><Signature "
            "xmlns='http://www.w3.org/2000/09/xmldsig#'><KeyInfo><X509Data><X509Certificate>\n" +
            describe_certificate(certificate.certificate.get()).encoded_certificate +
            "</X509Certificate></X509Data></KeyInfo><Object><QualifyingProperties "
            "xmlns='http://uri.etsi.org/01903/v1.3.2#'>"
            "<SignedProperties><SignedSignatureProperties><SigningTime>" +
            c.moment +
            "</SigningTime></SignedSignatureProperties></SignedProperties></QualifyingProperties></Object></"
            "Signature></a>";
        SignatureInfo info;
        ASSERT_EQ(signature_certificate_info(folder.write("signed.xml", file), info), 0);
        EXPECT_EQ(info.date, c.date);
        EXPECT_EQ(info.time, c.time);
        EXPECT_EQ(info.signed_while_valid, c.is_valid) << c.moment;
        EXPECT_TRUE(info.text.starts_with("Nombre del firmante: García, Ana\r\n")) << info.text;
    }
    SignatureInfo unsigned_file;
    ASSERT_EQ(signature_certificate_info(folder.write("plain.xml", "<a/>"), unsigned_file), 0);
    EXPECT_FALSE(unsigned_file.signed_while_valid);
}

TEST(RsaSignature, KnowsTheKeyOfACertificate)
{
    std::string certificate = describe_certificate(TestCertificate{1}.certificate.get()).encoded_certificate;
    RsaKeyValue key = key_value_of_certificate(certificate);
    std::string laid_out = "\n    " + key.modulus.substr(0, 76) + "\n    " + key.modulus.substr(76) + "\n";
    std::string through_a_form = key.modulus;
    std::ranges::replace(through_a_form, '+', ' ');
    EXPECT_EQ(key.exponent, "AQAB");
    EXPECT_EQ(check_key_value(certificate, {laid_out, "AQAB"}), Verdict::allowed);
    EXPECT_EQ(check_key_value(certificate, {through_a_form, "AQAB"}), Verdict::allowed);
    EXPECT_EQ(check_key_value(certificate, {key.modulus, "AQAC"}), Verdict::refused);
    EXPECT_EQ(check_key_value(certificate, {key.exponent, "AQAB"}), Verdict::refused);
}

TEST(RsaSignature, SignsWithAKeyFileOfItsCertificate)
{
    TemporaryFolder folder;
    TestCertificate own{1}, other{2};
    own.write_pem(folder / "own.pem");
    other.write_pem(folder / "other.pem");
    std::string digest = sha256_digest("text");
    std::string signature =
        sign_with_key_file(DigestAlgorithm::sha256, digest, folder / "own.pem", folder / "own.pem");
    std::string certificate = describe_certificate(own.certificate.get()).encoded_certificate;
    EXPECT_EQ(verify_rsa_signature(DigestAlgorithm::sha256, digest, signature, certificate),
              Verdict::allowed);
    EXPECT_EQ(sign_with_key_file(DigestAlgorithm::sha256, digest, folder / "own.pem", folder / "other.pem"),
              "");
    EXPECT_EQ(core::last_error().message, "La clave privada no se corresponde con el certificado");
}

} // namespace
