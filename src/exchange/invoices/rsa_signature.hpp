#pragma once

#include "core/verdict.hpp"
#include "exchange/digests.hpp"
#include "exchange/openssl.hpp"

#include <string>
#include <string_view>

namespace exchange {

// RSA signatures (PKCS #1 v1.5) as XML documents carry them. Keys, certificates and signatures are
// Base64 unless a name says otherwise. A function that fails records why.

struct RsaKeyValue {
    std::string modulus;
    std::string exponent;
};

// The public key of a certificate; both texts are empty after an error.
RsaKeyValue key_value_of_certificate(std::string_view certificate);

// Whether a key is that of a certificate.
core::Verdict check_key_value(std::string_view certificate, const RsaKeyValue& key);

core::Verdict verify_rsa_signature(DigestAlgorithm algorithm, std::string_view digest,
                                   std::string_view signature, std::string_view certificate);

// A key from a file, which must belong to the certificate in another one. Both may be PEM or DER;
// the key has no password.
KeyAndCertificate read_key_files(std::string_view key_file, std::string_view certificate_file);
std::string sign_with_key_file(DigestAlgorithm algorithm, std::string_view digest, std::string_view key_file,
                               std::string_view certificate_file);

// In Base64, as all signatures here.
std::string sign_digest(DigestAlgorithm algorithm, std::string_view digest, EVP_PKEY* key);

} // namespace exchange
