#pragma once

#include <openssl/types.h>

#include <ctime>
#include <string>
#include <string_view>

namespace exchange {

// What the program shows and writes of a certificate. Dates are yyyymmdd and hhmmss of local time.
struct CertificateRecord {
    std::string subject; // "C=ES, O=\"Norte, S.L.\", CN=..."
    std::string signer_name;
    std::string issuer;
    std::string issuer_name;
    std::string distinguished_issuer; // as signatures name it (RFC 2253): "CN=Y,O=X,C=ES"
    int valid_from_date = 0;
    int valid_from_time = 0;
    int valid_to_date = 0;
    int valid_to_time = 0;
    std::string serial_number;       // hexadecimal, two lowercase digits a byte
    std::string encoded_certificate; // Base64 of its DER form
    std::string holder_id;           // tax number of a person
    std::string given_name;
    std::string surname;
    std::string organisation;
    std::string vat_id; // tax number of a company
};

CertificateRecord describe_certificate(X509* certificate);
bool is_valid_at(std::string_view encoded_certificate, std::time_t instant);

// Reads a certificate in Base64 and tells whose it is in three lines. An empty one gives no text.
int certificate_info_text(std::string_view certificate, CertificateRecord& record, std::string& text);

// Who signed an XML file, and when.
struct SignatureInfo {
    std::string text;
    int date = 0;
    int time = 0;
    bool signed_while_valid = false;
};
int signature_certificate_info(std::string_view xml_file, SignatureInfo& info);

std::string_view without_leading_zeros(std::string_view serial);
std::string hex_serial_to_decimal(std::string_view serial);

} // namespace exchange
