#include "exchange/digests.hpp"

#include <openssl/evp.h>

namespace exchange {

namespace {

std::string digest_with(const EVP_MD* kind, std::string_view bytes)
{
    std::string digest(static_cast<std::size_t>(EVP_MD_get_size(kind)), '\0');
    EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(digest.data()), nullptr, kind,
               nullptr);
    return digest;
}

} // namespace

std::string sha1_digest(std::string_view bytes)
{
    return digest_with(EVP_sha1(), bytes);
}

std::string sha256_digest(std::string_view bytes)
{
    return digest_with(EVP_sha256(), bytes);
}

std::string sha512_digest(std::string_view bytes)
{
    return digest_with(EVP_sha512(), bytes);
}

std::string digest_by_algorithm(DigestAlgorithm algorithm, std::string_view bytes)
{
    switch (algorithm) {
    case DigestAlgorithm::sha256:
        return sha256_digest(bytes);
    case DigestAlgorithm::sha512:
        return sha512_digest(bytes);
    default:
        return sha1_digest(bytes);
    }
}

DigestAlgorithm digest_algorithm_named(std::string_view identifier)
{
    if (identifier.find("sha256") != identifier.npos)
        return DigestAlgorithm::sha256;
    return identifier.find("sha512") != identifier.npos ? DigestAlgorithm::sha512 : DigestAlgorithm::sha1;
}

} // namespace exchange
