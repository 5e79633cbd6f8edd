#pragma once

#include "platform/release.hpp"

#include <openssl/evp.h>

#include <memory>
#include <string>
#include <string_view>

namespace exchange {

// The bytes of a digest, 20, 32 and 64 of them.
std::string sha1_digest(std::string_view bytes);
std::string sha256_digest(std::string_view bytes);
std::string sha512_digest(std::string_view bytes);

enum class DigestAlgorithm { sha1, sha256, sha512 };
const EVP_MD* digest_kind(DigestAlgorithm algorithm); // for OpenSSL

std::string digest_by_algorithm(DigestAlgorithm algorithm, std::string_view bytes);

// The digest of a text that comes in parts.
class RunningDigest {
public:
    explicit RunningDigest(DigestAlgorithm algorithm);
    void add(std::string_view part);
    std::string finish();

private:
    std::unique_ptr<evp_md_ctx_st, platform::Release<EVP_MD_CTX_free>> context_;
};

// What an identifier such as ".../xmlenc#sha256" or ".../xmldsig-more#rsa-sha256" names; SHA-1 is
// that of the oldest ones.
DigestAlgorithm digest_algorithm_named(std::string_view identifier);

} // namespace exchange
