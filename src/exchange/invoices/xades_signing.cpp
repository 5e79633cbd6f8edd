#include "exchange/invoices/xades_signing.hpp"

#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/rsa_signature.hpp"
#include "exchange/invoices/signature_context.hpp"
#include "exchange/invoices/signature_policy.hpp"

#include <cstdlib>
#include <ctime>
#include <initializer_list>

namespace exchange {

using namespace core;

namespace {

constexpr std::string_view xades_namespace = "http://uri.etsi.org/01903/v1.3.2#";

constexpr std::string_view signature_id = "Signature";
constexpr std::string_view key_info_id = "Certificate1";
constexpr std::string_view signed_properties_id = "Signature-SignedProperties";

struct NewAttribute {
    std::string_view name;
    std::string_view value;
};

Cxmlnodo add(Cxmlnodo parent, std::string_view name, std::initializer_list<NewAttribute> attributes = {})
{
    Cxmlnodo element = parent.append(name);
    for (const NewAttribute& attribute : attributes)
        element.set_attribute(attribute.name, attribute.value);
    return element;
}

void add_text(Cxmlnodo parent, std::string_view name, std::string_view text)
{
    parent.append(name).set_value(text);
}

void add_digest(Cxmlnodo parent, std::string_view digest)
{
    add(parent, "ds:DigestMethod", {{"Algorithm", sha1_method}});
    add_text(parent, "ds:DigestValue", digest);
}

std::string base64_lines(std::string_view text)
{
    constexpr std::size_t width = 76;
    std::string lines = "\n";
    for (; !text.empty(); text.remove_prefix(std::min(width, text.size()))) {
        lines += text.substr(0, width);
        lines += '\n';
    }
    return lines;
}

int add_key_info(Cxmlnodo signature, const CertificateRecord& signer)
{
    RsaKeyValue key = key_value_of_certificate(signer.encoded_certificate);
    if (key.modulus.empty())
        return -1;
    Cxmlnodo key_info = add(signature, "ds:KeyInfo", {{"Id", key_info_id}});
    add_text(add(key_info, "ds:X509Data"), "ds:X509Certificate", base64_lines(signer.encoded_certificate));
    Cxmlnodo key_value = add(add(key_info, "ds:KeyValue"), "ds:RSAKeyValue");
    add_text(key_value, "ds:Modulus", base64_lines(key.modulus));
    add_text(key_value, "ds:Exponent", key.exponent);
    return 0;
}

// "2023-05-02T10:20:30+02:00"; at the time of Greenwich the zero has a minus sign.
std::string signing_time(std::time_t moment)
{
    std::tm local{};
    localtime_r(&moment, &local);
    long minutes = local.tm_gmtoff / 60;
    return text_printf("%04d-%02d-%02dT%02d:%02d:%02d%c%02d:%02d", local.tm_year + 1900, local.tm_mon + 1,
                       local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec, minutes > 0 ? '+' : '-',
                       std::labs(minutes) / 60, std::labs(minutes) % 60);
}

void add_signing_certificate(Cxmlnodo properties, const CertificateRecord& signer)
{
    Cxmlnodo certificate = add(add(properties, "xades:SigningCertificate"), "xades:Cert");
    add_digest(add(certificate, "xades:CertDigest"),
               base64_encode(sha1_digest(base64_decode(signer.encoded_certificate))));
    Cxmlnodo issuer = add(certificate, "xades:IssuerSerial");
    add_text(issuer, "ds:X509IssuerName", signer.distinguished_issuer);
    add_text(issuer, "ds:X509SerialNumber", hex_serial_to_decimal(signer.serial_number));
}

void add_signature_policy(Cxmlnodo properties, const SignaturePolicy& policy)
{
    Cxmlnodo id = add(add(properties, "xades:SignaturePolicyIdentifier"), "xades:SignaturePolicyId");
    Cxmlnodo document = add(id, "xades:SigPolicyId");
    add_text(document, "xades:Identifier", policy.identifier);
    add_text(document, "xades:Description", policy.description);
    add_digest(add(id, "xades:SigPolicyHash"), policy.digest);
}

void add_qualifying_properties(Cxmlnodo signature, const CertificateRecord& signer,
                               const SignaturePolicy& policy)
{
    Cxmlnodo all =
        add(add(signature, "ds:Object", {{"Id", "Signature-Object"}}), "xades:QualifyingProperties",
            {{"Target", "#" + std::string{signature_id}},
             {"xmlns:ds", signature_namespace},
             {"xmlns:xades", xades_namespace}});
    Cxmlnodo properties = add(add(all, "xades:SignedProperties", {{"Id", signed_properties_id}}),
                              "xades:SignedSignatureProperties");
    add_text(properties, "xades:SigningTime", signing_time(std::time(nullptr)));
    add_signing_certificate(properties, signer);
    add_signature_policy(properties, policy);
    add_text(add(add(properties, "xades:SignerRole"), "xades:ClaimedRoles"), "xades:ClaimedRole", "emisor");
}

void add_reference(Cxmlnodo signed_info, const ReferenceRecord& reference)
{
    Cxmlnodo element = add(signed_info, "ds:Reference");
    if (!reference.id.empty())
        element.set_attribute("Id", reference.id);
    if (!reference.type.empty())
        element.set_attribute("Type", reference.type);
    element.set_attribute("URI", reference.target.empty() ? "" : "#" + reference.target);
    if (reference.target.empty())
        add(add(element, "ds:Transforms"), "ds:Transform",
            {{"Algorithm", "http://www.w3.org/2000/09/xmldsig#enveloped-signature"}});
    add_digest(element, reference.computed_digest);
}

int add_signed_info(const SignatureContext& context, Cxmlnodo signed_info)
{
    add(signed_info, "ds:CanonicalizationMethod",
        {{"Algorithm", "http://www.w3.org/TR/2001/REC-xml-c14n-20010315"}});
    add(signed_info, "ds:SignatureMethod", {{"Algorithm", "http://www.w3.org/2000/09/xmldsig#rsa-sha1"}});
    ReferenceRecord references[] = {{.target = std::string{signed_properties_id},
                                     .id = "SignedPropertiesID",
                                     .type = "http://uri.etsi.org/01903#SignedProperties"},
                                    {.target = std::string{key_info_id}},
                                    {.target = ""}};
    for (ReferenceRecord& reference : references) {
        if (context.digest_reference(reference) != 0)
            return -1;
        add_reference(signed_info, reference);
    }
    return 0;
}

int sign_document(SignatureContext& context, const StoredCertificate& signer)
{
    Cxml& document = context.document;
    // The format has room for one signature, and a second one would spoil the first.
    if (signature_of(document))
        return error_text(translate("El documento ya está firmado"));
    if (!is_valid_at(signer.record.encoded_certificate, std::time(nullptr))) // receivers would refuse it
        return error_text(translate_printf("El certificado solo es válido del %s al %s",
                                           date_to_text(signer.record.valid_from_date),
                                           date_to_text(signer.record.valid_to_date)));
    context.with_comments = false;
    document.namespaces()["ds"] = signature_namespace;
    document.namespaces()["xades"] = xades_namespace;

    Cxmlnodo signature =
        add(document.root(), "ds:Signature", {{"Id", signature_id}, {"xmlns:ds", signature_namespace}});
    Cxmlnodo signed_info = add(signature, "ds:SignedInfo", {{"Id", "Signature-SignedInfo"}});
    Cxmlnodo value = add(signature, "ds:SignatureValue", {{"Id", "SignatureValue"}});
    if (add_key_info(signature, signer.record) != 0)
        return -1;
    add_qualifying_properties(signature, signer.record,
                              signature_policy(document.get_text("FileHeader\\SchemaVersion")));
    if (!is_unambiguous(document))
        return error_text(translate("El documento repite un Id o ya contiene una firma"));
    if (!has_few_namespaces(document))
        return error_text(translate("El documento declara demasiados espacios de nombres"));
    if (add_signed_info(context, signed_info) != 0)
        return -1;

    std::optional<std::string> text = context.canonical_element(signed_info);
    if (!text)
        return -1;
    std::string signed_text = sign_hash_with_certificate(signer, *text);
    if (signed_text.empty())
        return error_printf("%s: %s", translate("No se puede firmar con el certificado seleccionado"),
                            last_error().message);
    return value.set_value(base64_lines(signed_text));
}

} // namespace

int sign_xml_file(std::string_view file, std::string_view output, const StoredCertificate& signer)
{
    SignatureContext context;
    if (int code = context.open(file); code != 0)
        return code;
    if (sign_document(context, signer) != 0)
        return 1;
    return context.document.save(output.empty() ? file : output);
}

int sign_xml_file(std::string_view file, std::string_view output, std::string_view key_file,
                  std::string_view certificate_file)
{
    auto [key, certificate] = read_key_files(key_file, certificate_file);
    return key ? sign_xml_file(file, output, {describe_certificate(certificate.get()), std::move(key)}) : 1;
}

} // namespace exchange
