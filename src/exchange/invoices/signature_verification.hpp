#pragma once

#include "exchange/invoices/signature_context.hpp"

namespace exchange {

// What a check of a signature found. People see the number.
enum class [[nodiscard]] SignatureState{
    valid = 0,
    data_not_covered = 1,
    not_loaded = 2,
    reference_without_method = 4,
    wrong_key_value = 10,
    wrong_value = 11,
    changed_document = 12,
    no_signature = 20,
    no_object = 21,
    not_one_role = 22,
    unknown_role = 23,
    no_policy_identifier = 24,
    no_policy_id = 25,
    no_policy_hash = 26,
    unknown_policy = 27,
    wrong_policy_digest = 28,
    no_policy_digest_method = 29,
    unsupported_policy_digest = 30,
    no_certificate = 32,
};

// Checks the signature of an open document: that it covers the whole invoice, that nothing
// changed since, and that it follows the policy of the format. Whether to trust the certificate is
// for people to say, who see whose it is (certificate.hpp). What is wrong is also recorded.
SignatureState verify_xml_signature(SignatureContext& context);

} // namespace exchange
