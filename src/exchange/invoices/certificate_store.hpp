#pragma once

#include "exchange/invoices/certificate.hpp"
#include "platform/release.hpp"

#include <openssl/evp.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

// Where the certificates are with which this installation signs: a folder of .p12, .pfx and .pem
// files. Their passwords stand in a file of their own that only its owner can read, in lines
// "firma.p12=password".
struct CertificatePlace {
    std::string folder;
    std::string passwords;
};

// As the settings "certificados" and "certificados_claves" of usuarios.ini say.
CertificatePlace configured_certificates();

// A certificate with its private key.
struct StoredCertificate {
    CertificateRecord record;
    std::unique_ptr<EVP_PKEY, platform::Release<EVP_PKEY_free>> key;
};

class CertificateStoreSet {
public:
    // Reads the certificates that have an RSA key. A file that cannot be read is passed over.
    int open(const CertificatePlace& place = configured_certificates());

    const std::vector<StoredCertificate>& certificates() const { return certificates_; }
    const std::string& unread() const { return unread_; } // a line, after a line end, for each such file

    // In any letter case, with or without zeros in front: programs show a number in both ways.
    const StoredCertificate* find_by_serial(std::string_view serial) const;

private:
    std::vector<StoredCertificate> certificates_;
    std::string unread_;
};

// The RSA-SHA1 signature of a text, in Base64; empty after an error.
std::string sign_hash_with_certificate(const StoredCertificate& certificate, std::string_view text);

} // namespace exchange
