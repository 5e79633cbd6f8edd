#include "exchange/digests.hpp"

namespace exchange {

const EVP_MD* digest_kind(DigestAlgorithm algorithm)
{
    switch (algorithm) {
    case DigestAlgorithm::sha256:
        return EVP_sha256();
    case DigestAlgorithm::sha512:
        return EVP_sha512();
    default:
        return EVP_sha1();
    }
}

RunningDigest::RunningDigest(DigestAlgorithm algorithm)
    : context_{EVP_MD_CTX_new()}
{
    EVP_DigestInit_ex(context_.get(), digest_kind(algorithm), nullptr);
}

void RunningDigest::add(std::string_view part)
{
    EVP_DigestUpdate(context_.get(), part.data(), part.size());
}

std::string RunningDigest::finish()
{
    std::string digest(static_cast<std::size_t>(EVP_MD_CTX_get_size(context_.get())), '\0');
    EVP_DigestFinal_ex(context_.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
    return digest;
}

std::string digest_by_algorithm(DigestAlgorithm algorithm, std::string_view bytes)
{
    RunningDigest digest{algorithm};
    digest.add(bytes);
    return digest.finish();
}

std::string sha1_digest(std::string_view bytes)
{
    return digest_by_algorithm(DigestAlgorithm::sha1, bytes);
}

std::string sha256_digest(std::string_view bytes)
{
    return digest_by_algorithm(DigestAlgorithm::sha256, bytes);
}

std::string sha512_digest(std::string_view bytes)
{
    return digest_by_algorithm(DigestAlgorithm::sha512, bytes);
}

DigestAlgorithm digest_algorithm_named(std::string_view identifier)
{
    if (identifier.find("sha256") != identifier.npos)
        return DigestAlgorithm::sha256;
    return identifier.find("sha512") != identifier.npos ? DigestAlgorithm::sha512 : DigestAlgorithm::sha1;
}

} // namespace exchange
