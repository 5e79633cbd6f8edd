#include "exchange/invoices/certificate_store.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/settings/settings_store.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/rsa_signature.hpp"
#include "exchange/openssl.hpp"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>

#include <filesystem>

namespace exchange {

using namespace core;

namespace {

// Certificates that browsers have exported are often encrypted with ciphers that OpenSSL keeps
// apart by now. Only these files may use them.
OSSL_LIB_CTX* library_with_old_ciphers()
{
    static OSSL_LIB_CTX* library = [] {
        OSSL_LIB_CTX* made = OSSL_LIB_CTX_new();
        OSSL_PROVIDER_load(made, "default");
        OSSL_PROVIDER_load(made, "legacy");
        return made;
    }();
    return library;
}

using Bags = std::unique_ptr<STACK_OF(PKCS12_SAFEBAG), platform::Release<[](auto* bags) {
                                 sk_PKCS12_SAFEBAG_pop_free(bags, PKCS12_SAFEBAG_free);
                             }>>;
using Safes = std::unique_ptr<STACK_OF(PKCS7),
                              platform::Release<[](auto* safes) { sk_PKCS7_pop_free(safes, PKCS7_free); }>>;
using PlainKey = std::unique_ptr<PKCS8_PRIV_KEY_INFO, platform::Release<PKCS8_PRIV_KEY_INFO_free>>;

// The keys and certificates of a container, which lie in it side by side.
struct Pkcs12Content {
    std::vector<Key> keys;
    std::vector<Certificate> certificates;

    void add(const STACK_OF(PKCS12_SAFEBAG) * bags, const char* password)
    {
        for (int i = 0; i < sk_PKCS12_SAFEBAG_num(bags); ++i) {
            const PKCS12_SAFEBAG* bag = sk_PKCS12_SAFEBAG_value(bags, i);
            const int kind = PKCS12_SAFEBAG_get_nid(bag);
            if (kind == NID_certBag && PKCS12_SAFEBAG_get_bag_nid(bag) == NID_x509Certificate)
                certificates.emplace_back(PKCS12_SAFEBAG_get1_cert(bag));
            else if (kind == NID_keyBag)
                add(PKCS12_SAFEBAG_get0_p8inf(bag));
            else if (kind == NID_pkcs8ShroudedKeyBag)
                add(PlainKey{PKCS12_decrypt_skey_ex(bag, password, -1, library_with_old_ciphers(), nullptr)}
                        .get());
        }
    }
    void add(const PKCS8_PRIV_KEY_INFO* key)
    {
        if (key)
            keys.emplace_back(EVP_PKCS82PKEY_ex(key, library_with_old_ciphers(), nullptr));
    }
};

// A renewed certificate may have kept its key, which then belongs to both.
void add_if_its_own(const Key& key, Certificate& certificate, std::vector<KeyAndCertificate>& identities)
{
    if (!key || !certificate || X509_check_private_key(certificate.get(), key.get()) != 1)
        return;
    EVP_PKEY_up_ref(key.get());
    identities.push_back({Key{key.get()}, std::move(certificate)});
}

// Browsers export all identities of a user into one file.
std::vector<KeyAndCertificate> read_pkcs12(std::string_view bytes, const std::string& password)
{
    PKCS12* container = PKCS12_init_ex(NID_pkcs7_data, library_with_old_ciphers(), nullptr);
    const unsigned char* position = bytes_of(bytes);
    d2i_PKCS12(&container, &position, static_cast<long>(bytes.size()));
    std::unique_ptr<PKCS12, platform::Release<PKCS12_free>> owner{container};
    auto opens = [&](const char* secret) {
        return !PKCS12_mac_present(container) || PKCS12_verify_mac(container, secret, -1) == 1;
    };
    if (!container)
        return {};
    const char* secret =
        password.empty() && opens(nullptr) ? nullptr : password.c_str(); // two ways to have none
    if (!opens(secret)) {
        ERR_raise(ERR_LIB_PKCS12, PKCS12_R_MAC_VERIFY_FAILURE);
        return {};
    }

    Pkcs12Content content;
    const Safes safes{PKCS12_unpack_authsafes(container)};
    for (int i = 0; i < sk_PKCS7_num(safes.get()); ++i) {
        PKCS7* safe = sk_PKCS7_value(safes.get(), i);
        const Bags bags{PKCS7_type_is_encrypted(safe) ? PKCS12_unpack_p7encdata(safe, secret, -1)
                                                      : PKCS12_unpack_p7data(safe)};
        content.add(bags.get(), secret);
    }
    std::vector<KeyAndCertificate> identities;
    for (const Key& key : content.keys)
        for (Certificate& certificate : content.certificates)
            add_if_its_own(key, certificate, identities);
    return identities;
}

// A PEM file may hold the whole chain: the certificate is the one that the key belongs to.
std::vector<KeyAndCertificate> read_pem(std::string_view bytes, const std::string& password)
{
    void* secret = const_cast<char*>(password.c_str());
    const Key key{PEM_read_bio_PrivateKey(stream_of(bytes).get(), nullptr, nullptr, secret)};
    Stream certificates = stream_of(bytes);
    std::vector<KeyAndCertificate> identities;
    while (key) {
        Certificate certificate{PEM_read_bio_X509(certificates.get(), nullptr, nullptr, nullptr)};
        if (!certificate)
            break;
        add_if_its_own(key, certificate, identities);
    }
    return identities;
}

int check_only_owner_reads(const std::string& path)
{
    std::error_code error;
    std::filesystem::perms rights = std::filesystem::status(path, error).permissions();
    constexpr auto others = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
    if (error)
        return error_printf("%s (%s)", error.message(), path);
    if ((rights & others) != std::filesystem::perms::none)
        return error_text(
            translate_printf("Solo su propietario debe poder leer el archivo de contraseñas (%s)", path));
    return 0;
}

} // namespace

CertificatePlace configured_certificates()
{
    return {users_store().get("certificados"), users_store().get("certificados_claves")};
}

int CertificateStoreSet::open(const CertificatePlace& place)
{
    certificates_.clear();
    unread_.clear();
    if (!folder_exists(place.folder))
        return error_text(translate_printf("No se pudo abrir el almacén de certificados '%s'", place.folder));
    Cini passwords;
    if (!place.passwords.empty() &&
        (check_only_owner_reads(place.passwords) != 0 || passwords.load(place.passwords) != 0))
        return -1;

    for (const std::string& path : file_list(path_inside(place.folder, "*"), ListForm::whole_path)) {
        std::string kind = str_lower(path_extension(path));
        if (!is_one_of(kind, "p12", "pfx", "pem"))
            continue;
        std::string bytes;
        if (file_read(path, bytes) != 0) {
            unread_ += "\n" + last_error().message;
            continue;
        }
        std::string password = passwords.get(path_file_name(path));
        std::vector<KeyAndCertificate> identities =
            kind == "pem" ? read_pem(bytes, password) : read_pkcs12(bytes, password);
        OPENSSL_cleanse(bytes.data(), bytes.size());
        OPENSSL_cleanse(password.data(), password.size());
        const auto other_keys = std::erase_if(identities, [](const KeyAndCertificate& identity) {
            return !EVP_PKEY_is_a(identity.key.get(), "RSA");
        });
        for (auto& [key, certificate] : identities)
            certificates_.push_back({describe_certificate(certificate.get()), std::move(key)});
        if (identities.empty())
            unread_ += text_printf("\n%s (%s) %s", translate("No se pudo leer el certificado"), path,
                                   other_keys > 0 ? translate("Su clave no es RSA") : openssl_error());
    }
    return 0;
}

const StoredCertificate* CertificateStoreSet::find_by_serial(std::string_view serial) const
{
    for (const StoredCertificate& certificate : certificates_)
        if (same_in_any_case(without_leading_zeros(certificate.record.serial_number),
                             without_leading_zeros(serial)))
            return &certificate;
    return nullptr;
}

std::string sign_hash_with_certificate(const StoredCertificate& certificate, std::string_view text)
{
    return sign_digest(DigestAlgorithm::sha1, sha1_digest(text), certificate.key.get());
}

} // namespace exchange
