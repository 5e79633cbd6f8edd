/*
 * Decodes DER certificates into owning handles and turns the newest entry of OpenSSL's error queue
 * into text.
 */
#include "exchange/openssl.hpp"

#include <openssl/err.h>

namespace exchange {

Certificate certificate_from_der(std::string_view der)
{
    const unsigned char* position = bytes_of(der);
    return Certificate{d2i_X509(nullptr, &position, static_cast<long>(der.size()))};
}

std::string openssl_error()
{
    char text[256] = "";
    if (unsigned long code = ERR_peek_last_error())
        ERR_error_string_n(code, text, sizeof text);
    // Empties the whole queue, so older entries cannot be blamed for a later failure.
    ERR_clear_error();
    return text;
}

} // namespace exchange
