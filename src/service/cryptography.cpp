/*
 * Wraps OpenSSL for RSA encryption, SHA-256 digests and signed access tokens. Encrypting and
 * decrypting both run through convert_rsa and differ in how the key is read and which OpenSSL
 * functions are passed in. Decoded private keys stay in a cache that the threads share behind a
 * mutex. A token is signed with the private file that write_token_keys makes and checked with the
 * public one. OpenSSL objects sit in unique pointers, so that early returns and exceptions release
 * them.
 */
#include "service/cryptography.hpp"

#include "core/text/base64.hpp"
#include "platform/file.hpp"
#include "platform/release.hpp"
#include "service/errors.hpp"
#include "variant/logger.hpp"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>
#include <openssl/x509.h>

#include <fcntl.h>
#include <unistd.h>

#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>

namespace service {

namespace {

using platform::Release;
using Key = std::unique_ptr<EVP_PKEY, Release<EVP_PKEY_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Release<EVP_PKEY_CTX_free>>;
using DigestContext = std::unique_ptr<EVP_MD_CTX, Release<EVP_MD_CTX_free>>;
using Stream = std::unique_ptr<BIO, Release<BIO_free_all>>;

const unsigned char* bytes_of(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

Key new_key()
{
    Key key{EVP_RSA_gen(2048)};
    if (!key)
        throw dll_exception();
    return key;
}

Key read_public_key(std::string_view text)
{
    std::string der = core::base64_decode(text);
    // The d2i functions move the pointer that they are given, hence a variable of its own. Text
    // that is no key gives a null Key, which convert_rsa answers with an empty result.
    const unsigned char* position = bytes_of(der);
    return Key{d2i_PUBKEY(nullptr, &position, static_cast<long>(der.size()))};
}

Key read_private_key(std::string_view text)
{
    std::string der = core::base64_decode(text);
    const unsigned char* position = bytes_of(der);
    Key key{d2i_AutoPrivateKey(nullptr, &position, static_cast<long>(der.size()))};
    // Wipes the decoded private key before the string gives its memory back.
    OPENSSL_cleanse(der.data(), der.size());
    return key;
}

// Reading a key takes longer than using it, and threads come and go with their clients.
Key kept_private_key(std::string_view text)
{
    constexpr std::size_t most_kept = 256;
    // The cache is looked up by digest, so the text of a private key need not be kept in it.
    Digest digest = digest_of({text});
    static std::mutex mutex;
    static std::map<Digest, Key> kept;
    std::lock_guard lock{mutex};
    // A new key that finds 256 others empties the whole cache. Keys in use at that moment survive,
    // as each caller holds a reference of its own.
    if (kept.size() == most_kept && !kept.contains(digest))
        kept.clear();
    Key& key = kept[digest];
    // Text that cannot be read leaves a null entry, so the next call tries it again.
    if (!key)
        key = read_private_key(text);
    // The count of references goes up because two owners will each release the key: the cache and
    // the caller.
    return Key{key && EVP_PKEY_up_ref(key.get()) ? key.get() : nullptr};
}

Key read_key_file(const std::string& file, EVP_PKEY* (*read)(BIO*, EVP_PKEY**, pem_password_cb*, void*))
{
    // A missing file counts as empty text, in which no key is found, so the result is null.
    std::string text = platform::read_file(file).value_or("");
    Stream stream{BIO_new_mem_buf(text.data(), static_cast<int>(text.size()))};
    Key key{read(stream.get(), nullptr, nullptr, nullptr)};
    OPENSSL_cleanse(text.data(), text.size());
    return key;
}

// The DER form that one of OpenSSL's i2d functions writes, as Base64.
template <typename Write>
std::string written(Write write)
{
    // Given a null pointer, i2d allocates the buffer itself and leaves it to the caller to free.
    // It is cleared as well, since it may hold a private key.
    unsigned char* der = nullptr;
    int size = write(&der);
    if (size <= 0)
        throw dll_exception();
    std::string text = core::base64_encode({reinterpret_cast<char*>(der), static_cast<std::size_t>(size)});
    OPENSSL_clear_free(der, size);
    return text;
}

using Start = int (*)(EVP_PKEY_CTX*);
using Convert = int (*)(EVP_PKEY_CTX*, unsigned char*, std::size_t*, const unsigned char*, std::size_t);

std::string convert_rsa(const Key& key, std::string_view input, Start start, Convert convert)
{
    if (!key)
        return {};
    // OAEP with SHA-256 leaves 256 - 2 * 32 - 2 = 190 bytes of a 2048-bit key for the text, which
    // is longest_encrypted_text. Longer input makes the encryption fail and the result empty.
    KeyContext context{EVP_PKEY_CTX_new(key.get(), nullptr)};
    if (!context || start(context.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) <= 0 ||
        EVP_PKEY_CTX_set_rsa_oaep_md(context.get(), EVP_sha256()) <= 0)
        return {};
    // Room for the largest result, 256 bytes with a 2048-bit key. A decrypted text is shorter, so
    // the string is cut to the size that OpenSSL reports.
    std::string output(EVP_PKEY_get_size(key.get()), '\0');
    std::size_t size = output.size();
    if (convert(context.get(), reinterpret_cast<unsigned char*>(output.data()), &size, bytes_of(input),
                input.size()) <= 0)
        return {};
    output.resize(size);
    return output;
}

// A token is its content and the content's signature, each in Base64 for addresses, with a point
// between them. The content is this marker and the time of expiry, in seconds since 1970.
constexpr std::string_view token_marker = "vtws-access-1";

std::string url_base64(std::string_view bytes)
{
    std::string text = core::base64_encode(bytes);
    // The padding has to go before the conversion, which would turn "=" into ".", the separator of
    // a token: "YQ==" becomes "YQ".
    text.erase(text.find_last_not_of('=') + 1);
    return base64_to_url(std::move(text));
}

void write_key_file(const std::string& file, int mode, const auto& write)
{
    Stream stream{BIO_new(BIO_s_mem())};
    char* text = nullptr;
    if (!write(stream.get()))
        throw std::runtime_error("the key cannot be written");
    long size = BIO_get_mem_data(stream.get(), &text);
    // O_EXCL makes an existing file an error, so a key that is in use is not overwritten.
    int descriptor = ::open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (descriptor < 0)
        throw std::runtime_error(file + ": " + std::strerror(errno));
    // A short write counts as a failure, and fsync has to succeed before the file is taken as
    // written.
    bool complete = ::write(descriptor, text, size) == size && ::fsync(descriptor) == 0;
    ::close(descriptor);
    if (!complete)
        throw std::runtime_error(file + " cannot be written");
}

} // namespace

KeyPair generate_rsa_keys()
{
    Key key = new_key();
    std::unique_ptr<PKCS8_PRIV_KEY_INFO, Release<PKCS8_PRIV_KEY_INFO_free>> info{EVP_PKEY2PKCS8(key.get())};
    return {written([&](unsigned char** der) { return i2d_PUBKEY(key.get(), der); }),
            written([&](unsigned char** der) { return i2d_PKCS8_PRIV_KEY_INFO(info.get(), der); })};
}

std::string encrypt_rsa(std::string_view public_key, std::string_view text)
{
    return convert_rsa(read_public_key(public_key), text, EVP_PKEY_encrypt_init, EVP_PKEY_encrypt);
}

std::string decrypt_rsa(std::string_view private_key, std::string_view bytes)
{
    return convert_rsa(kept_private_key(private_key), bytes, EVP_PKEY_decrypt_init, EVP_PKEY_decrypt);
}

Digest digest_of(std::initializer_list<std::string_view> texts)
{
    static const EVP_MD* const sha256 = EVP_MD_fetch(nullptr, "SHA256", nullptr); // else looked up each time
    DigestContext context{EVP_MD_CTX_new()};
    bool is_done = context && EVP_DigestInit_ex(context.get(), sha256, nullptr);
    for (std::string_view text : texts) {
        std::size_t size = text.size();
        // Each text is preceded by its length, so {"ab", "c"} and {"a", "bc"} give different
        // digests although their characters are the same. The length goes in as the bytes of a
        // size_t, so the digest depends on the platform's width and byte order.
        is_done = is_done && EVP_DigestUpdate(context.get(), &size, sizeof size) &&
                  EVP_DigestUpdate(context.get(), text.data(), size);
    }
    Digest digest;
    if (!is_done || !EVP_DigestFinal_ex(context.get(), digest.data(), nullptr))
        throw dll_exception();
    return digest;
}

std::string url_to_base64(std::string text)
{
    // The reverse of base64_to_url: "a-b_c." becomes "a+b/c=". Other characters stay as they are.
    for (char& c : text)
        c = c == '-' ? '+' : c == '_' ? '/' : c == '.' ? '=' : c;
    return text;
}

std::string base64_to_url(std::string text)
{
    for (char& c : text)
        c = c == '+' ? '-' : c == '/' ? '_' : c == '=' ? '.' : c;
    return text;
}

void write_token_keys(const std::string& folder)
{
    Key key = new_key();
    vti::Path{folder}.make_dirs();
    // Only the owner may read the private key. It is written first, so if its file exists already,
    // the exception leaves the public one untouched.
    write_key_file(folder + "/token-private.pem", 0600, [&](BIO* stream) {
        return PEM_write_bio_PKCS8PrivateKey(stream, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    });
    write_key_file(folder + "/token-public.pem", 0644,
                   [&](BIO* stream) { return PEM_write_bio_PUBKEY(stream, key.get()); });
}

std::string make_access_token(const std::string& private_key_file,
                              std::chrono::system_clock::time_point expires)
{
    Key key = read_key_file(private_key_file, PEM_read_bio_PrivateKey);
    if (!key)
        throw std::runtime_error("no private key in " + private_key_file);
    // For a time of 1700000000 the content is "vtws-access-11700000000". The marker ends in a
    // digit and nothing separates it from the time, so a reader has to skip it by its length.
    std::string content{token_marker};
    content += std::to_string(std::chrono::system_clock::to_time_t(expires));

    DigestContext context{EVP_MD_CTX_new()};
    std::string signature(EVP_PKEY_get_size(key.get()), '\0');
    std::size_t size = signature.size();
    if (EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) <= 0 ||
        EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &size,
                       bytes_of(content), content.size()) <= 0)
        throw std::runtime_error("the token cannot be signed");
    signature.resize(size);
    return url_base64(content) + "." + url_base64(signature);
}

void check_access_token(std::string_view token, const std::string& public_key_file)
{
    // An empty file name means that no key is set, and tokens are refused without a word in the
    // log. A name that yields no key is logged, since the caller sees the same exception in both
    // cases.
    Key key = public_key_file.empty() ? nullptr : read_key_file(public_key_file, PEM_read_bio_PUBKEY);
    if (!key && !public_key_file.empty())
        vti::Logger::of_thread().failure("No hay ninguna clave pública en " + public_key_file);
    std::size_t point = token.find('.');
    if (!key || point == std::string_view::npos)
        throw token_corrupt_exception();
    std::string content = core::base64_decode(token.substr(0, point));
    std::string signature = core::base64_decode(token.substr(point + 1));

    DigestContext context{EVP_MD_CTX_new()};
    // Only 1 means that the signature fits; 0 and negative results are both refused. The marker
    // keeps other contents signed with the same key from passing as tokens.
    if (EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) <= 0 ||
        EVP_DigestVerify(context.get(), bytes_of(signature), signature.size(), bytes_of(content),
                         content.size()) != 1 ||
        !content.starts_with(token_marker))
        throw token_corrupt_exception();
    // Read only after the signature has been verified. A token is still accepted in the very
    // second of its expiry and refused from the next one on.
    long long expires = std::atoll(content.c_str() + token_marker.size());
    if (expires < std::chrono::system_clock::to_time_t(std::chrono::system_clock::now()))
        throw token_expired_exception();
}

} // namespace service
