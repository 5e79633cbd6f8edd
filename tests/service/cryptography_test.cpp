#include "service/cryptography.hpp"

#include "core/text/base64.hpp"
#include "service/errors.hpp"
#include "temporary_folder.hpp"

#include <sys/stat.h>

namespace service {
namespace {

using namespace std::chrono_literals;

TEST(CryptographyTest, OnlyThePrivateKeyReadsWhatThePublicOneWrote)
{
    KeyPair keys = generate_rsa_keys(), others = generate_rsa_keys();
    std::string encrypted = encrypt_rsa(keys.public_key, "año €");
    EXPECT_EQ(decrypt_rsa(keys.private_key, encrypted), "año €");
    EXPECT_EQ(decrypt_rsa(others.private_key, encrypted), "");
    EXPECT_EQ(decrypt_rsa("", encrypted), "");
    EXPECT_EQ(decrypt_rsa(keys.private_key, "no cipher text"), "");
}

int refusal(std::string_view token, const std::string& key_file)
try {
    check_access_token(token, key_file);
    return 0;
} catch (const coded_exception& error) {
    return error.code();
}

TEST(CryptographyTest, TokensLetInUntilTheyExpire)
{
    TemporaryFolder folder, others;
    const std::string made = folder / "made/with it";
    write_token_keys(made);
    write_token_keys(others.path);
    std::string private_key = made + "/token-private.pem", public_key = made + "/token-public.pem";
    struct stat status {};
    ASSERT_EQ(::stat(private_key.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    EXPECT_THROW(write_token_keys(made), std::runtime_error); // never over existing ones

    auto now = std::chrono::system_clock::now();
    std::string valid = make_access_token(private_key, now + 1h);
    std::string forged = make_access_token(private_key, now + 2h);
    forged.replace(forged.find('.'), std::string::npos, valid.substr(valid.find('.')));
    const int corrupt = token_corrupt_exception.code();
    EXPECT_EQ(refusal(valid, public_key), 0);
    EXPECT_EQ(refusal(make_access_token(private_key, now - 2s), public_key), token_expired_exception.code());
    EXPECT_EQ(refusal(forged, public_key), corrupt);
    EXPECT_EQ(refusal(valid, others / "token-public.pem"), corrupt);
    EXPECT_EQ(refusal(valid, ""), corrupt); // no key is configured
    EXPECT_EQ(refusal("", public_key), corrupt);
}

TEST(Base64InAddresses, GoesBothWays)
{
    EXPECT_EQ(base64_to_url("ab+/cd=="), "ab-_cd..");
    EXPECT_EQ(url_to_base64("ab-_cd.."), "ab+/cd==");
}

} // namespace
} // namespace service
