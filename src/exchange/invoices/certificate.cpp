#include "exchange/invoices/certificate.hpp"

#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/signature_parts.hpp"
#include "exchange/openssl.hpp"
#include "platform/clock.hpp"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <span>

namespace exchange {

using namespace core;

namespace {

// A part of the name of a person or an organisation: "O=Construcciones Norte".
struct NamePart {
    int kind; // as OpenSSL numbers them
    std::string key;
    std::string value;
};

std::string number_of(const ASN1_OBJECT* kind)
{
    char numbers[128] = "";
    OBJ_obj2txt(numbers, sizeof numbers, kind, 1);
    return numbers;
}

std::string key_of(const ASN1_OBJECT* kind)
{
    struct ShortKey {
        int kind;
        std::string_view key;
    };
    static constexpr std::array<ShortKey, 16> short_keys{{{NID_commonName, "CN"},
                                                          {NID_countryName, "C"},
                                                          {NID_localityName, "L"},
                                                          {NID_stateOrProvinceName, "S"},
                                                          {NID_organizationName, "O"},
                                                          {NID_organizationalUnitName, "OU"},
                                                          {NID_givenName, "G"},
                                                          {NID_surname, "SN"},
                                                          {NID_initials, "I"},
                                                          {NID_title, "T"},
                                                          {NID_serialNumber, "SERIALNUMBER"},
                                                          {NID_pkcs9_emailAddress, "E"},
                                                          {NID_domainComponent, "DC"},
                                                          {NID_streetAddress, "STREET"},
                                                          {NID_postalCode, "PostalCode"},
                                                          {NID_description, "Description"}}};
    auto known = std::ranges::find(short_keys, OBJ_obj2nid(kind), &ShortKey::kind);
    return known != short_keys.end() ? std::string{known->key} : "OID." + number_of(kind);
}

std::vector<NamePart> parts_of(const X509_NAME* name)
{
    std::vector<NamePart> parts;
    for (int i = 0; i < X509_NAME_entry_count(name); ++i) {
        const X509_NAME_ENTRY* entry = X509_NAME_get_entry(name, i);
        const ASN1_OBJECT* kind = X509_NAME_ENTRY_get_object(entry);
        unsigned char* utf8 = nullptr;
        int size = ASN1_STRING_to_UTF8(&utf8, X509_NAME_ENTRY_get_data(entry));
        std::string value = size > 0 ? std::string(reinterpret_cast<char*>(utf8), size) : "";
        OPENSSL_free(utf8);
        parts.push_back({OBJ_obj2nid(kind), key_of(kind), std::move(value)});
    }
    return parts;
}

// "C=ES, O=\"Norte, S.L.\"": a value with signs of the syntax stands in quotes.
std::string name_text(std::span<const NamePart> parts)
{
    std::string text;
    for (const NamePart& part : parts) {
        bool is_plain = part.value.find_first_of(",+=\"\n<>#;") == std::string::npos &&
                        !part.value.starts_with(' ') && !part.value.ends_with(' ');
        std::string value = is_plain ? part.value : "\"" + str_replace(part.value, "\"", "\"\"") + "\"";
        text += (text.empty() ? "" : ", ") + part.key + "=" + value;
    }
    return text;
}

// Receivers know these kinds by name, and compare any other by its number and its bytes.
std::string distinguished_part(const X509_NAME_ENTRY* entry, std::string_view value)
{
    const ASN1_OBJECT* kind = X509_NAME_ENTRY_get_object(entry);
    const int number = OBJ_obj2nid(kind);
    std::string text;
    if (is_one_of(number, NID_commonName, NID_localityName, NID_stateOrProvinceName, NID_organizationName,
                  NID_organizationalUnitName, NID_countryName, NID_streetAddress, NID_domainComponent,
                  NID_userId))
    {
        for (std::size_t i = 0; i < value.size(); ++i) {
            const bool is_sign = std::string_view{",+\"\\<>;=#"}.find(value[i]) != value.npos;
            if (is_sign || (value[i] == ' ' && (i == 0 || i + 1 == value.size())))
                text += '\\';
            text += value[i];
        }
        return str_upper(OBJ_nid2sn(number)) + "=" + text;
    }
    const ASN1_STRING* data = X509_NAME_ENTRY_get_data(entry);
    const int length = ASN1_STRING_length(data);
    std::vector<unsigned char> der(ASN1_object_size(0, length, ASN1_STRING_type(data)));
    unsigned char* position = der.data();
    ASN1_put_object(&position, 0, length, ASN1_STRING_type(data), V_ASN1_UNIVERSAL);
    std::copy_n(ASN1_STRING_get0_data(data), length, position);
    for (unsigned char byte : der)
        text += text_printf("%02x", byte);
    return number_of(kind) + "=#" + text;
}

std::string distinguished_text(const X509_NAME* name, std::span<const NamePart> parts)
{
    auto group = [&](int i) { return X509_NAME_ENTRY_set(X509_NAME_get_entry(name, i)); };
    std::string text;
    for (int i = static_cast<int>(parts.size()) - 1; i >= 0; --i)
        text += distinguished_part(X509_NAME_get_entry(name, i), parts[i].value) + (i == 0 ? ""
                                                                                    : group(i - 1) == group(i)
                                                                                        ? "+"
                                                                                        : ",");
    return text;
}

// "2023-05-02T10:20:30+02:00"; without a zone it is our own.
std::optional<std::time_t> instant_of(const std::string& moment)
{
    std::tm parts{};
    const char* rest = strptime(moment.c_str(), "%Y-%m-%dT%H:%M:%S", &parts);
    if (!rest)
        return std::nullopt;
    rest += std::strspn(rest, ".0123456789");
    parts.tm_isdst = -1;
    std::tm zone{};
    return strptime(rest, "%z", &zone) ? timegm(&parts) - zone.tm_gmtoff : std::mktime(&parts);
}

std::string first_value(std::span<const NamePart> parts, int kind)
{
    auto part = std::ranges::find(parts, kind, &NamePart::kind);
    return part == parts.end() ? std::string{} : part->value;
}

// The tax number of a company may stand in any part, marked with the country.
std::string vat_id_of(std::span<const NamePart> parts)
{
    constexpr std::string_view mark = "VATES-";
    for (const NamePart& part : parts)
        if (part.value.starts_with(mark))
            return part.value.substr(mark.size());
    return {};
}

std::string without_start(std::string text, std::string_view start)
{
    return text.starts_with(start) ? text.substr(start.size()) : text;
}

void to_local_date(const ASN1_TIME* moment, int& date, int& time)
{
    std::tm utc{};
    if (ASN1_TIME_to_tm(moment, &utc) != 1)
        return;
    platform::LocalTime local = platform::local_time(timegm(&utc));
    date = local.year * 10000 + local.month * 100 + local.day;
    time = local.hour * 10000 + local.minute * 100 + local.second;
}

// The bytes as the certificate holds them: a zero stands before a first byte that looks negative.
std::string serial_hex(const ASN1_INTEGER* serial)
{
    std::string text = ASN1_STRING_length(serial) > 0 && *ASN1_STRING_get0_data(serial) >= 0x80 ? "00" : "";
    for (int i = 0; i < ASN1_STRING_length(serial); ++i)
        text += text_printf("%02x", ASN1_STRING_get0_data(serial)[i]);
    return text;
}

std::string encoded(X509* certificate)
{
    unsigned char* der = nullptr;
    int size = i2d_X509(certificate, &der);
    std::string text =
        size > 0 ? base64_encode({reinterpret_cast<char*>(der), static_cast<std::size_t>(size)}) : "";
    OPENSSL_free(der);
    return text;
}

} // namespace

CertificateRecord describe_certificate(X509* certificate)
{
    CertificateRecord record;
    std::vector<NamePart> subject = parts_of(X509_get_subject_name(certificate));
    record.subject = name_text(subject);
    record.signer_name = first_value(subject, NID_commonName);
    record.holder_id = without_start(first_value(subject, NID_serialNumber), "IDCES-");
    record.given_name = first_value(subject, NID_givenName);
    record.surname = first_value(subject, NID_surname);
    record.organisation = first_value(subject, NID_organizationName);
    record.vat_id = vat_id_of(subject);

    std::vector<NamePart> issuer = parts_of(X509_get_issuer_name(certificate));
    record.issuer = name_text(issuer);
    record.distinguished_issuer = distinguished_text(X509_get_issuer_name(certificate), issuer);
    record.issuer_name = first_value(issuer, NID_commonName);
    if (record.issuer_name.empty())
        record.issuer_name = first_value(issuer, NID_organizationalUnitName);

    to_local_date(X509_get0_notBefore(certificate), record.valid_from_date, record.valid_from_time);
    to_local_date(X509_get0_notAfter(certificate), record.valid_to_date, record.valid_to_time);
    record.serial_number = serial_hex(X509_get0_serialNumber(certificate));
    record.encoded_certificate = encoded(certificate);
    return record;
}

bool is_valid_at(std::string_view encoded_certificate, std::time_t instant)
{
    const Certificate certificate = certificate_from_der(base64_decode(encoded_certificate));
    return certificate &&
           is_one_of(ASN1_TIME_cmp_time_t(X509_get0_notBefore(certificate.get()), instant), -1, 0) &&
           ASN1_TIME_cmp_time_t(X509_get0_notAfter(certificate.get()), instant) >= 0;
}

int certificate_info_text(std::string_view certificate, CertificateRecord& record, std::string& text)
{
    text.clear();
    if (certificate.empty())
        return 0;
    Certificate read = certificate_from_der(base64_decode(certificate));
    if (!read)
        return error_text(translate("No se pudo leer el certificado"));
    record = describe_certificate(read.get());
    text = text_printf("Nombre del firmante: %s\r\nEmisor del certificado: %s\r\n"
                       "Número de serie del certificado: %s\r\n",
                       record.signer_name, record.issuer_name, record.serial_number);
    return 0;
}

int signature_certificate_info(std::string_view xml_file, SignatureInfo& info)
{
    info = {};
    Cxml document{XmlKind::invoice};
    if (document.load(xml_file) != 0)
        return -1;
    const SignatureParts parts = parts_of(document);
    CertificateRecord certificate;
    if (certificate_info_text(parts.certificate, certificate, info.text) != 0)
        return -1;

    // Date and time are shown by the clock of whoever signed.
    std::string moment =
        part(parts.signed_properties, "xades:SignedSignatureProperties/xades:SigningTime").value();
    std::size_t cut = std::min(moment.find('T'), moment.size());
    info.date = std::atoi(str_replace(moment.substr(0, cut), "-", "").c_str());
    if (cut < moment.size())
        info.time = time_parse(moment.substr(cut + 1, std::string_view{"10:20:30"}.size()));

    const std::optional<std::time_t> instant = instant_of(moment);
    info.signed_while_valid = instant && is_valid_at(parts.certificate, *instant);
    return 0;
}

std::string_view without_leading_zeros(std::string_view serial)
{
    while (serial.size() > 1 && serial.front() == '0')
        serial.remove_prefix(1);
    return serial;
}

std::string hex_serial_to_decimal(std::string_view serial)
{
    BIGNUM* read = nullptr;
    BN_hex2bn(&read, std::string{serial}.c_str());
    Number number{read};
    char* decimal = number ? BN_bn2dec(number.get()) : nullptr;
    std::string text = decimal ? decimal : "0";
    OPENSSL_free(decimal);
    return text;
}

} // namespace exchange
