#pragma once

#include <string_view>

namespace exchange {

inline constexpr std::string_view sha1_method = "http://www.w3.org/2000/09/xmldsig#sha1";

// The published document that says how Facturae invoices are signed. Signatures name it with its
// SHA-1 digest.
struct SignaturePolicy {
    std::string_view identifier;
    std::string_view description;
    std::string_view digest;
};

const SignaturePolicy& signature_policy(std::string_view schema_version);

} // namespace exchange
