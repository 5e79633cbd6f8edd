/*
 * Makes an X.509 certificate in memory together with its key and writes the pair out for tests
 * that need files. The constructor does all the building; the two writers then export the same key
 * and certificate, as PEM or as a PKCS#12 container under a password. Subject and issuer carry
 * different names, yet the certificate is signed with its own key.
 */
#pragma once

#include "platform/release.hpp"
#include "temporary_folder.hpp"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/x509.h>

#include <cstdio>
#include <memory>
#include <string>

namespace exchange {

// A certificate made for a test, with its key: valid from an hour ago until tomorrow.
struct TestCertificate {
    // make_key hands over ownership: the key it returns is freed with this object. A test that
    // needs another kind of key passes its own function.
    explicit TestCertificate(
        long serial, EVP_PKEY* (*make_key)() = [] { return EVP_RSA_gen(2048); })
        : key(make_key())
        , certificate(X509_new())
    {
        X509_set_version(certificate.get(), X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), serial);
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 86400);
        X509_set_pubkey(certificate.get(), key.get());
        add(X509_get_subject_name(certificate.get()), {{"C", "ES"},
                                                       {"O", "Norte, S.L."},
                                                       {"2.5.4.97", "VATES-B12345678"},
                                                       {"serialNumber", "IDCES-12345678Z"},
                                                       {"SN", "García"},
                                                       {"GN", "Ana"},
                                                       {"CN", "García, Ana"}});
        add(X509_get_issuer_name(certificate.get()), {{"C", "ES"},
                                                      {"O", "Fábrica \"Sur\", S.A."},
                                                      {"2.5.4.97", "VATES-Q1"},
                                                      {"emailAddress", "a@b.es"},
                                                      {"OU", "Pruebas"}});
        // Comes last because the signature covers the serial, dates, key and names set above; a
        // field changed later would no longer match it.
        X509_sign(certificate.get(), key.get(), EVP_sha256());
    }

    void write_pem(const std::string& path) const
    {
        std::unique_ptr<FILE, platform::Release<std::fclose>> file{std::fopen(path.c_str(), "w")};
        // The null cipher leaves the key unencrypted. Key and certificate share one file, so a
        // single path can serve for both.
        PEM_write_PrivateKey(file.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        PEM_write_X509(file.get(), certificate.get());
    }
    void write_pkcs12(const std::string& path, const std::string& password) const
    {
        std::unique_ptr<PKCS12, platform::Release<PKCS12_free>> container{
            PKCS12_create(password.c_str(), "test", key.get(), certificate.get(), nullptr, 0, 0, 0, 0, 0)};
        std::unique_ptr<FILE, platform::Release<std::fclose>> file{std::fopen(path.c_str(), "w")};
        i2d_PKCS12_fp(file.get(), container.get());
    }

    std::unique_ptr<EVP_PKEY, platform::Release<EVP_PKEY_free>> key;
    std::unique_ptr<X509, platform::Release<X509_free>> certificate;

private:
    struct Part {
        const char* key;
        const char* value;
    };
    // Appends the parts in list order, which becomes the order of the name. A key may be a short
    // name such as CN or a dotted object identifier.
    static void add(X509_NAME* name, std::initializer_list<Part> parts)
    {
        for (const Part& part : parts)
            X509_NAME_add_entry_by_txt(name, part.key, MBSTRING_UTF8,
                                       reinterpret_cast<const unsigned char*>(part.value), -1, -1, 0);
    }
};

} // namespace exchange
