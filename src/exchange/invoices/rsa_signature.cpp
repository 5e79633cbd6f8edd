/*
 * Makes and checks RSA signatures over digests that are already computed, and compares the key in
 * a certificate with one written out as modulus and exponent. Checking starts from Base64 texts,
 * which are decoded and handed to OpenSSL. Signing starts from two files: sign_with_key_file has
 * read_key_files load and match them, then passes the key to sign_digest. A step that fails
 * records its error and gives back an empty value or a refusal, so each result is tested before
 * the next step uses it.
 */
#include "exchange/invoices/rsa_signature.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/base64.hpp"
#include "core/translation/translation.hpp"

#include <openssl/core_names.h>
#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <algorithm>

namespace exchange {

using namespace core;

namespace {

using Operation = std::unique_ptr<EVP_PKEY_CTX, platform::Release<EVP_PKEY_CTX_free>>;

constexpr char no_password[] = ""; // without one OpenSSL would ask on the terminal

// EVP_PKEY_get_bn_param allocates the number because read starts as null, so it is ours to free.
// The bytes come out with the highest first and no leading zeros: the exponent 65537 gives 01 00
// 01.
std::string key_number(const EVP_PKEY* key, const char* name)
{
    BIGNUM* read = nullptr;
    if (EVP_PKEY_get_bn_param(key, name, &read) != 1)
        return {};
    Number number{read};
    std::string bytes(static_cast<std::size_t>(BN_num_bytes(number.get())), '\0');
    BN_bn2bin(number.get(), reinterpret_cast<unsigned char*>(bytes.data()));
    return bytes;
}

// Leading zeros don't change a number, but encoders may add one when the top bit is set; 00 01 00
// 01 and 01 00 01 must compare equal. For a text that is empty or all zeros find_first_not_of
// gives npos, at which substr would throw, so min turns it into the size and the result is empty.
std::string number_bytes(std::string_view base64)
{
    std::string bytes = base64_decode(base64);
    return bytes.substr(std::min(bytes.find_first_not_of('\0'), bytes.size()));
}

// A blank may only lay out the text, or be a "+" that travelled through a web form.
bool is_number(std::string_view base64, std::string_view number)
{
    std::string from_a_form{base64};
    std::ranges::replace(from_a_form, ' ', '+');
    return number_bytes(base64) == number || number_bytes(from_a_form) == number;
}

Verdict refused(std::string_view reason)
{
    error_text(reason);
    return Verdict::refused;
}

// A PEM block opens with a line that holds BEGIN. Other text may precede the block, so the whole
// input is searched.
bool is_pem(std::string_view bytes)
{
    return bytes.find("BEGIN") != bytes.npos;
}

// Null after a recorded error. With no callback given, OpenSSL takes the last argument as the
// password itself, a text ending in zero; its parameter isn't const, hence the cast.
Key read_private_key(std::string_view bytes)
{
    void* password = const_cast<char*>(no_password);
    Stream stream = stream_of(bytes);
    if (is_pem(bytes)) {
        Key key{PEM_read_bio_PrivateKey(stream.get(), nullptr, nullptr, password)};
        if (!key)
            error_printf("%s\n(%s)", openssl_error(), translate("No se pudo leer la clave privada"));
        return key;
    }
    const unsigned char* position = bytes_of(bytes);
    Key key{d2i_AutoPrivateKey(nullptr, &position, static_cast<long>(bytes.size()))};
    // d2i_AutoPrivateKey reads the plain DER forms from memory and leaves the stream untouched, so
    // this second attempt, for an encrypted PKCS #8 container, still reads from the start.
    if (!key)
        key.reset(d2i_PKCS8PrivateKey_bio(stream.get(), nullptr, nullptr, password));
    if (!key)
        error_printf("%s\n(%s)", openssl_error(), translate("Contraseña incorrecta"));
    return key;
}

// From a PEM file with several certificates the first one is taken, so the signer's must stand
// before the rest of its chain.
Certificate read_certificate(std::string_view bytes)
{
    Certificate certificate =
        is_pem(bytes) ? Certificate{PEM_read_bio_X509(stream_of(bytes).get(), nullptr, nullptr, nullptr)}
                      : certificate_from_der(bytes);
    if (!certificate)
        error_text(openssl_error());
    return certificate;
}

} // namespace

RsaKeyValue key_value_of_certificate(std::string_view certificate)
{
    Certificate read = certificate_from_der(base64_decode(certificate));
    // The key is borrowed from the certificate and must not be freed or used after read is gone.
    const EVP_PKEY* key = read ? X509_get0_pubkey(read.get()) : nullptr;
    if (!key || !EVP_PKEY_is_a(key, "RSA")) {
        error_printf("%s\n%s", translate("No se encuentra la clave pública en el certificado"),
                     openssl_error());
        return {};
    }
    // For the common exponent 65537 the bytes 01 00 01 become "AQAB".
    return {base64_encode(key_number(key, OSSL_PKEY_PARAM_RSA_N)),
            base64_encode(key_number(key, OSSL_PKEY_PARAM_RSA_E))};
}

// Compares the numbers and not their texts, so a leading zero byte in the given key makes no
// difference.
Verdict check_key_value(std::string_view certificate, const RsaKeyValue& key)
{
    if (certificate.empty())
        return refused(translate("No se indicó el valor del certificado"));
    if (key.modulus.empty())
        return refused(translate("No se indicó el módulo de la clave RSA"));
    if (key.exponent.empty())
        return refused(translate("No se indicó el exponente de la clave RSA"));
    RsaKeyValue own = key_value_of_certificate(certificate);
    // key_value_of_certificate has recorded the reason already; another error here would hide it.
    if (own.modulus.empty())
        return Verdict::refused;
    if (!is_number(key.modulus, base64_decode(own.modulus)) ||
        !is_number(key.exponent, base64_decode(own.exponent)))
        return refused(translate("La clave indicada no se corresponde con el certificado"));
    return Verdict::allowed;
}

// digest holds raw bytes, while signature and certificate are Base64. signer must outlive the
// verification, since key is borrowed from it.
Verdict verify_rsa_signature(DigestAlgorithm algorithm, std::string_view digest, std::string_view signature,
                             std::string_view certificate)
{
    if (signature.empty())
        return refused(translate("No se indicó el contenido de la firma"));
    if (certificate.empty())
        return refused(translate("No se indicó el valor del certificado"));
    Certificate signer = certificate_from_der(base64_decode(certificate));
    EVP_PKEY* key = signer ? X509_get0_pubkey(signer.get()) : nullptr;
    if (!key)
        return refused(text_printf("%s: %s", translate("No se obtuvo la clave pública del certificado"),
                                   openssl_error()));
    std::string bytes = base64_decode(signature);
    Operation verification{EVP_PKEY_CTX_new(key, nullptr)};
    // The settings are accepted only after the init call. The digest kind tells OpenSSL which
    // algorithm name must stand beside the digest inside the signature. Each answer is compared
    // with 1 because failures can be 0 or negative.
    if (EVP_PKEY_verify_init(verification.get()) == 1 &&
        EVP_PKEY_CTX_set_rsa_padding(verification.get(), RSA_PKCS1_PADDING) == 1 &&
        EVP_PKEY_CTX_set_signature_md(verification.get(), digest_kind(algorithm)) == 1 &&
        EVP_PKEY_verify(verification.get(), bytes_of(bytes), bytes.size(), bytes_of(digest), digest.size()) ==
            1)
        return Verdict::allowed;
    // Read before openssl_error is called, and with a peek, which leaves the error in the queue
    // for that call.
    unsigned long code = ERR_peek_last_error();
    return refused(text_printf("%s\n%ld: %s", openssl_error(), code, translate("Firma incorrecta")));
}

// The digest is raw bytes; the key stays the caller's. Returns an empty text after a recorded
// error.
std::string sign_digest(DigestAlgorithm algorithm, std::string_view digest, EVP_PKEY* key)
{
    Operation signing{EVP_PKEY_CTX_new(key, nullptr)};
    // The largest signature this key can make, 256 bytes for a 2048-bit key. EVP_PKEY_sign takes
    // it as the room available and replaces it with the length written, to which the text is then
    // cut.
    std::size_t size = static_cast<std::size_t>(EVP_PKEY_get_size(key));
    std::string signature(size, '\0');
    if (EVP_PKEY_sign_init(signing.get()) != 1 ||
        EVP_PKEY_CTX_set_rsa_padding(signing.get(), RSA_PKCS1_PADDING) != 1 ||
        EVP_PKEY_CTX_set_signature_md(signing.get(), digest_kind(algorithm)) != 1 ||
        EVP_PKEY_sign(signing.get(), reinterpret_cast<unsigned char*>(signature.data()), &size,
                      bytes_of(digest), digest.size()) != 1)
    {
        error_text(openssl_error());
        return {};
    }
    signature.resize(size);
    return base64_encode(signature);
}

KeyAndCertificate read_key_files(std::string_view key_file, std::string_view certificate_file)
{
    std::string key_bytes;
    std::string certificate_bytes;
    if (file_read(key_file, key_bytes) != 0 || file_read(certificate_file, certificate_bytes) != 0)
        return {};
    Key key = read_private_key(key_bytes);
    // The parsed key no longer needs the file's bytes. A plain memset just before the memory is
    // freed could be optimised away; OPENSSL_cleanse is not.
    OPENSSL_cleanse(key_bytes.data(), key_bytes.size());
    Certificate certificate = key ? read_certificate(certificate_bytes) : nullptr;
    if (!certificate)
        return {};
    // EVP_PKEY_eq gives 0 for different keys and negative values for different types or
    // unsupported comparisons, so anything but 1 is a mismatch.
    if (EVP_PKEY_eq(key.get(), X509_get0_pubkey(certificate.get())) != 1) {
        error_text(translate("La clave privada no se corresponde con el certificado"));
        return {};
    }
    return {std::move(key), std::move(certificate)};
}

// The certificate serves only to check that the key belongs to it and is dropped before the
// signing. Empty after a recorded error.
std::string sign_with_key_file(DigestAlgorithm algorithm, std::string_view digest, std::string_view key_file,
                               std::string_view certificate_file)
{
    Key key = read_key_files(key_file, certificate_file).key;
    return key ? sign_digest(algorithm, digest, key.get()) : "";
}

} // namespace exchange
