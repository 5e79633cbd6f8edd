#pragma once

#include "exchange/invoices/certificate_store.hpp"

#include <string_view>

namespace exchange {

// Signs an XML file (XAdES-EPES): the signature becomes the last element of the document and covers
// all of it. Without an output it goes into the file itself. 0, or another number with a recorded
// error; then nothing was written.
[[nodiscard]] int sign_xml_file(std::string_view file, std::string_view output,
                                const StoredCertificate& signer);

// The same with a key and its certificate from files (rsa_signature.hpp).
[[nodiscard]] int sign_xml_file(std::string_view file, std::string_view output, std::string_view key_file,
                                std::string_view certificate_file);

} // namespace exchange
