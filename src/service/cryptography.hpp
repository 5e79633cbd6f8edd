#pragma once

#include <array>
#include <chrono>
#include <initializer_list>
#include <string>
#include <string_view>

namespace service {

// Keys are Base64 of their DER form without line breaks: a public one can go into a browser's
// WebCrypto as it is ("spki"), a private one is PKCS#8. They are RSA keys of 2048 bits.
struct KeyPair {
    std::string public_key;
    std::string private_key;
};

KeyPair generate_rsa_keys(); // throws a coded_exception when it fails

inline constexpr std::size_t longest_encrypted_text = 190; // what such a key takes beside its padding
std::string encrypt_rsa(std::string_view public_key, std::string_view text);   // RSA-OAEP with SHA-256
std::string decrypt_rsa(std::string_view private_key, std::string_view bytes); // empty when it fails

// Base64 as it may stand in an address: "-" for "+", "_" for "/" and "." for "=".
std::string base64_to_url(std::string text);
std::string url_to_base64(std::string text);

// SHA-256 of several texts, which also tells where each of them ends.
using Digest = std::array<unsigned char, 32>;
Digest digest_of(std::initializer_list<std::string_view> texts);

// Access tokens let a login service in before a company is active. The operator signs them; the
// module knows only the public key.
void write_token_keys(const std::string& folder); // token-private.pem, token-public.pem
std::string make_access_token(const std::string& private_key_file,
                              std::chrono::system_clock::time_point expires);
void check_access_token(std::string_view token, const std::string& public_key_file); // throws when it refuses

} // namespace service
