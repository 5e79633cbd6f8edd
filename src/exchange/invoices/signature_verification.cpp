#include "exchange/invoices/signature_verification.hpp"

#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/rsa_signature.hpp"
#include "exchange/invoices/signature_policy.hpp"

#include <algorithm>
#include <array>

namespace exchange {

using namespace core;

namespace {

// Signatures have three. Each one costs a pass through the document, so a file must not ask for
// thousands.
constexpr std::size_t most_references = 100;

// One signature, Ids that name one element each, and references to all that is read.
SignatureState check_coverage(const SignatureContext& context, const SignatureParts& parts)
{
    auto has_reference = [&](std::string_view id) {
        return std::ranges::any_of(context.references, [&](const ReferenceRecord& reference) {
            return same_in_any_case(reference.target, id);
        });
    };
    auto is_covered = [&](const Cxmlnodo& element) {
        return !id_of(element.get()).empty() && has_reference(id_of(element.get()));
    };
    auto keeps_few_prefixes = [](const ReferenceRecord& reference) {
        return reference.kept_prefixes.size() <= most_namespaces;
    };
    bool is_complete =
        context.references.size() <= most_references && context.kept_prefixes.size() <= most_namespaces &&
        std::ranges::all_of(context.references, keeps_few_prefixes) && has_few_namespaces(context.document) &&
        is_unambiguous(context.document) && has_its_shape(parts) && has_reference("") &&
        is_covered(parts.key_info) && is_covered(parts.signed_properties);
    return is_complete ? SignatureState::valid : SignatureState::data_not_covered;
}

void read_canonicalisation(SignatureContext& context, const Cxmlnodo& signed_info)
{
    Cxmlnodo method = part(signed_info, "ds:CanonicalizationMethod");
    if (!method)
        return;
    std::string algorithm = method.attribute("Algorithm");
    context.kept_prefixes = kept_prefixes_of(method);
    context.with_comments = algorithm.find("#WithComments") != algorithm.npos;
    context.mode = algorithm.find("exc") != algorithm.npos ? Canonicalisation::exclusive
                                                           : Canonicalisation::inclusive_1_0;
}

SignatureState check_value(const SignatureContext& context, const SignatureParts& parts)
{
    const std::string& certificate = parts.certificate;
    RsaKeyValue key{part(parts.key_info, "ds:KeyValue/ds:RSAKeyValue/ds:Modulus").value(),
                    part(parts.key_info, "ds:KeyValue/ds:RSAKeyValue/ds:Exponent").value()};
    if (!key.modulus.empty() && !key.exponent.empty() &&
        check_key_value(certificate, key) != Verdict::allowed)
        return SignatureState::wrong_key_value;

    DigestAlgorithm algorithm =
        digest_algorithm_named(part(parts.signed_info, "ds:SignatureMethod").attribute("Algorithm"));
    std::optional<std::string> text = context.canonical_element(parts.signed_info);
    if (!text || verify_rsa_signature(algorithm, digest_by_algorithm(algorithm, *text),
                                      part(parts.signature, "ds:SignatureValue").value(),
                                      certificate) != Verdict::allowed)
        return SignatureState::wrong_value;
    return SignatureState::valid;
}

bool has_its_digest(const SignatureContext& context, ReferenceRecord& reference)
{
    std::string expected = base64_filter(reference.digest_value);
    return !expected.empty() && context.digest_reference(reference) == 0 &&
           (expected == base64_filter(reference.computed_digest) ||
            expected == base64_filter(reference.second_computed_digest));
}

// A reference may have another form than the one that the SignedInfo announces for itself. The
// exclusive one also stands for the inclusive one.
SignatureState check_digests(SignatureContext& context)
{
    SignatureContext other_form = context;
    other_form.mode = Canonicalisation::exclusive;
    other_form.with_comments = false;
    bool is_unchanged = std::ranges::all_of(context.references, [&](ReferenceRecord& reference) {
        other_form.kept_prefixes = reference.kept_prefixes;
        return has_its_digest(context, reference) || has_its_digest(other_form, reference);
    });
    return is_unchanged ? SignatureState::valid : SignatureState::changed_document;
}

SignatureState check_signer_role(const Cxmlnodo& signed_properties)
{
    constexpr std::array accepted{"", "supplier", "emisor", "customer", "receptor", "third party", "tercero"};
    Cxmlnodo role = part(signed_properties, "xades:SignedSignatureProperties/xades:SignerRole");
    if (!role)
        return SignatureState::valid;
    std::vector<Cxmlnodo> claimed = part(role, "xades:ClaimedRoles").elements();
    if (claimed.size() != 1)
        return SignatureState::not_one_role;
    std::string text = claimed.front().value();
    bool is_accepted =
        std::ranges::any_of(accepted, [&](const char* name) { return same_in_any_case(text, name); });
    return is_accepted ? SignatureState::valid : SignatureState::unknown_role;
}

SignatureState check_signature_policy(const SignatureContext& context, const Cxmlnodo& signed_properties)
{
    const SignaturePolicy& policy = signature_policy(context.document.get_text("FileHeader\\SchemaVersion"));
    Cxmlnodo identifier =
        part(signed_properties, "xades:SignedSignatureProperties/xades:SignaturePolicyIdentifier");
    if (!identifier)
        return SignatureState::no_policy_identifier;
    Cxmlnodo id = part(identifier, "xades:SignaturePolicyId");
    if (!id)
        return SignatureState::no_policy_id;
    Cxmlnodo hash = part(id, "xades:SigPolicyHash");
    if (!hash)
        return SignatureState::no_policy_hash;
    if (!same_in_any_case(part(id, "xades:SigPolicyId/xades:Identifier").value(), policy.identifier))
        return SignatureState::unknown_policy;
    Cxmlnodo method = part(hash, "ds:DigestMethod");
    if (!method)
        return SignatureState::no_policy_digest_method;
    if (!same_in_any_case(method.attribute("Algorithm"), sha1_method))
        return SignatureState::unsupported_policy_digest;
    return part(hash, "ds:DigestValue").value() == policy.digest ? SignatureState::valid
                                                                 : SignatureState::wrong_policy_digest;
}

SignatureState check_signature(SignatureContext& context)
{
    SignatureParts parts = parts_of(context.document);
    if (!parts.signature)
        return SignatureState::no_signature;
    if (!parts.key_info)
        return SignatureState::no_certificate;
    if (context.collect_references() != 0)
        return SignatureState::reference_without_method;
    read_canonicalisation(context, parts.signed_info);

    SignatureState state = check_coverage(context, parts);
    if (state == SignatureState::valid)
        state = check_value(context, parts);
    if (state == SignatureState::valid)
        state = check_digests(context);
    if (state == SignatureState::valid && !part(parts.signature, "ds:Object"))
        state = SignatureState::no_object;
    if (state == SignatureState::valid)
        state = check_signer_role(parts.signed_properties);
    if (state == SignatureState::valid)
        state = check_signature_policy(context, parts.signed_properties);
    return state;
}

std::string_view message_of(SignatureState state)
{
    switch (state) {
    case SignatureState::no_signature:
        return "Firma inválida: no se encontró el nodo de firma";
    case SignatureState::no_certificate:
        return "Firma inválida: no se encontró un certificado válido";
    case SignatureState::unknown_policy:
        return "Política de firma desconocida";
    case SignatureState::wrong_policy_digest:
        return "Esquema de firma no se ajusta a los definidos en la política";
    case SignatureState::unsupported_policy_digest:
        return "Política de firma: algoritmo de hash no soportado";
    default:
        return state < SignatureState::no_signature ? "Firma inválida: firma y/o certificados alterados"
                                                    : "Política inválida";
    }
}

} // namespace

SignatureState verify_xml_signature(SignatureContext& context)
{
    SignatureState state = check_signature(context);
    if (state != SignatureState::valid)
        error_text(translate(message_of(state)));
    return state;
}

} // namespace exchange
