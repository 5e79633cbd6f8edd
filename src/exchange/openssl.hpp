/*
 * Wraps OpenSSL's objects in handles that free them with the matching function, and lends text
 * views to calls that want unsigned bytes.
 */
#pragma once

#include "platform/release.hpp"

#include <openssl/bio.h>
#include <openssl/bn.h>
#include <openssl/evp.h>
#include <openssl/x509.h>

#include <memory>
#include <string>
#include <string_view>

namespace exchange {

using Key = std::unique_ptr<EVP_PKEY, platform::Release<EVP_PKEY_free>>;
using Certificate = std::unique_ptr<X509, platform::Release<X509_free>>;
using Stream = std::unique_ptr<BIO, platform::Release<BIO_free_all>>;
using Number = std::unique_ptr<BIGNUM, platform::Release<BN_free>>;

struct KeyAndCertificate {
    Key key;
    Certificate certificate;
};

inline const unsigned char* bytes_of(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

// A memory BIO made this way reads the bytes in place, so they must outlive the stream.
inline Stream stream_of(std::string_view bytes)
{
    return Stream{BIO_new_mem_buf(bytes.data(), static_cast<int>(bytes.size()))};
}

// Holds null when the bytes do not parse; `openssl_error` then tells why.
Certificate certificate_from_der(std::string_view der);

// Why OpenSSL refused something, last of all; forgets it.
std::string openssl_error();

} // namespace exchange
