/*
 * Signs a Facturae file with a certificate picked from the store by serial number, and verifies
 * one in two stages, its XML signature and then its content. Verification records one message that
 * joins the failing stage, its code and the reason that the stage had left.
 */
#include "exchange/invoices/facturae_signer.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/facturae_content.hpp"
#include "exchange/invoices/signature_verification.hpp"
#include "exchange/invoices/xades_signing.hpp"

namespace exchange {

using namespace core;

int sign_facturae(std::string_view file, std::string_view output, std::string_view serial_number)
{
    CertificateStoreSet store;
    if (store.open() != 0)
        return 1;
    if (const StoredCertificate* signer = store.find_by_serial(serial_number))
        return sign_xml_file(file, output, *signer);
    // The message ends with what the store reports as unread, next to the serial number that was
    // not found.
    error_printf("%s: %s%s", translate("No se encuentra el certificado con NºSerie:"), serial_number,
                 store.unread());
    return 1;
}

Verdict verify_facturae(std::string_view file)
{
    // Wraps the reason last recorded, so it must run right after the check it judges. A content
    // code of 51 gives "Formato Facturae incorrecto. [51] " followed by the reason.
    auto is_wrong = [](const std::string& what, int code) {
        if (code != 0)
            error_printf("%s. [%d] %s", what, code, last_error().message);
        return code != 0;
    };
    SignatureContext context;
    SignatureState state =
        context.open(file) == 0 ? verify_xml_signature(context) : SignatureState::not_loaded;
    // A file that exists but cannot be loaded or has a bad signature is refused; failed is kept
    // for a file that is not there.
    if (is_wrong(translate("La firma no es válida"), static_cast<int>(state)))
        return file_exists(file) ? Verdict::refused : Verdict::failed;
    // Works on the document that the signature context holds, without loading the file a second
    // time.
    if (is_wrong(translate("Formato Facturae incorrecto"), validate_facturae_content(context.document)))
        return Verdict::refused;
    return Verdict::allowed;
}

} // namespace exchange
