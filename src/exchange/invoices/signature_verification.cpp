#include "exchange/invoices/signature_verification.hpp"

#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/rsa_signature.hpp"
#include "exchange/invoices/signature_policy.hpp"
#include "exchange/xml/xml_tree.hpp"

#include <algorithm>
#include <array>

namespace exchange {

using namespace core;

namespace {

// Signatures have three. Each one costs a pass through the document, so a file must not ask for
// thousands.
constexpr std::size_t most_references = 100;

// The elements of a signature that everything else is read from.
struct SignatureParts {
    Cxmlnodo signature;
    Cxmlnodo signed_info;
    Cxmlnodo key_info;
    Cxmlnodo signed_properties;
};

SignatureParts parts_of(const SignatureContext& context)
{
    Cxmlnodo signature = context.document.get_node(context.qualify("Signature"));
    return {signature, signature.find(context.qualify("SignedInfo")),
            signature.find(context.qualify("KeyInfo")), find_xml_node(signature, "SignedProperties")};
}

// Texts are compared in place of Ids, which an altered file may give to several elements.
bool is_covered(const SignatureContext& context, const Cxmlnodo& element)
{
    std::optional<std::string> text = element ? context.canonical_element(element) : std::nullopt;
    return text && std::ranges::any_of(context.references, [&](const ReferenceRecord& reference) {
               return !reference.target.empty() &&
                      context.canonical_reference(reference.target, context.mode) == text;
           });
}

// The digest of the document leaves out its signatures. Whoever reads the file by the names of its
// elements must not find parts of an invoice there, so they also stand last, as in the format.
bool signatures_hold_no_invoice(const SignatureContext& context)
{
    bool after_signature = false;
    for (const Cxmlnodo& element : context.document.root().children()) {
        if (element.get()->type != XML_ELEMENT_NODE)
            continue;
        bool is_signature = element.name() == context.qualify("Signature");
        if (after_signature && !is_signature)
            return false;
        after_signature = is_signature;
        for (std::string_view name : {"Facturae", "FileHeader", "Parties", "Invoices", "Extensions"})
            if (is_signature && find_xml_node(element, name))
                return false;
    }
    return true;
}

// Who signed and when is read by these names (certificate.hpp): it must be what the signature says.
bool shows_its_own_signer(const SignatureContext& context, const SignatureParts& parts)
{
    Cxmlnodo root = context.document.root();
    return root.text_at_local_path("Signature\\KeyInfo\\X509Data\\X509Certificate") ==
               parts.key_info.text(context.qualify_path("X509Data\\X509Certificate")) &&
           root.text_at_local_path("Signature\\Object\\QualifyingProperties\\SignedProperties\\"
                                   "SignedSignatureProperties\\SigningTime") ==
               parts.signed_properties.text_at_local_path("SignedSignatureProperties\\SigningTime");
}

SignatureState check_coverage(const SignatureContext& context, const SignatureParts& parts)
{
    bool covers_document = std::ranges::any_of(
        context.references, [](const ReferenceRecord& reference) { return reference.target.empty(); });
    bool is_complete = covers_document && context.references.size() <= most_references &&
                       is_covered(context, parts.key_info) && is_covered(context, parts.signed_properties) &&
                       signatures_hold_no_invoice(context) && shows_its_own_signer(context, parts);
    return is_complete ? SignatureState::valid : SignatureState::data_not_covered;
}

void read_canonicalisation(SignatureContext& context, const Cxmlnodo& signed_info)
{
    Cxmlnodo method = signed_info.find(context.qualify("CanonicalizationMethod"));
    if (!method)
        return;
    std::string algorithm = method.attribute("Algorithm");
    context.with_comments = algorithm.find("#WithComments") != algorithm.npos;
    context.mode = algorithm.find("exc") != algorithm.npos ? Canonicalisation::exclusive
                                                           : Canonicalisation::inclusive_1_0;
}

SignatureState check_value(const SignatureContext& context, const SignatureParts& parts)
{
    std::string certificate = parts.key_info.text(context.qualify_path("X509Data\\X509Certificate"));
    RsaKeyValue key{parts.key_info.text(context.qualify_path("KeyValue\\RSAKeyValue\\Modulus")),
                    parts.key_info.text(context.qualify_path("KeyValue\\RSAKeyValue\\Exponent"))};
    if (!key.modulus.empty() && !key.exponent.empty() && check_key_value(certificate, key) != 0)
        return SignatureState::wrong_key_value;

    DigestAlgorithm algorithm = digest_algorithm_named(
        parts.signed_info.find(context.qualify("SignatureMethod")).attribute("Algorithm"));
    std::optional<std::string> text = context.canonical_element(parts.signed_info);
    if (!text ||
        verify_rsa_signature(algorithm, digest_by_algorithm(algorithm, *text),
                             parts.signature.text(context.qualify("SignatureValue")), certificate) != 0)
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
        return has_its_digest(context, reference) || has_its_digest(other_form, reference);
    });
    return is_unchanged ? SignatureState::valid : SignatureState::changed_document;
}

SignatureState check_signer_role(const Cxmlnodo& signed_properties)
{
    constexpr std::array accepted{"", "supplier", "emisor", "customer", "receptor", "third party", "tercero"};
    Cxmlnodo role = find_xml_node(signed_properties, "SignerRole");
    if (!role)
        return SignatureState::valid;
    std::vector<Cxmlnodo> claimed = find_xml_node(role, "ClaimedRoles").children();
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
    Cxmlnodo identifier = find_xml_node(signed_properties, "SignaturePolicyIdentifier");
    if (!identifier)
        return SignatureState::no_policy_identifier;
    Cxmlnodo id = find_xml_node(identifier, "SignaturePolicyId");
    if (!id)
        return SignatureState::no_policy_id;
    Cxmlnodo hash = find_xml_node(identifier, "SigPolicyHash");
    if (!hash)
        return SignatureState::no_policy_hash;
    if (!same_in_any_case(find_xml_node(id, "Identifier").value(), policy.identifier))
        return SignatureState::unknown_policy;
    Cxmlnodo method = hash.find(context.qualify("DigestMethod"));
    if (!method)
        return SignatureState::no_policy_digest_method;
    if (!same_in_any_case(method.attribute("Algorithm"), sha1_method))
        return SignatureState::unsupported_policy_digest;
    return hash.text(context.qualify("DigestValue")) == policy.digest ? SignatureState::valid
                                                                      : SignatureState::wrong_policy_digest;
}

SignatureState check_signature(SignatureContext& context)
{
    SignatureParts parts = parts_of(context);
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
    if (state == SignatureState::valid && !parts.signature.find(context.qualify("Object")))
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
