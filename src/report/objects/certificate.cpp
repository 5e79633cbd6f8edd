/*
 * Describes the certificate of a signed invoice to a script, as an array of a state, 0 for well
 * and 1 for not, and a text. The setting "xml_valida" decides whether faults are looked for;
 * without it the state is 0 and the text is just what the certificate gives.
 */
#include "exchange/invoices/certificate.hpp"
#include "core/dates/date_text.hpp"
#include "core/settings/state.hpp"
#include "core/text/text.hpp"
#include "exchange/invoices/signature_verification.hpp"
#include "report/objects/objects.hpp"

namespace report {

using namespace exchange;

namespace {

bool signature_holds(std::string_view file)
{
    SignatureContext context;
    return context.open(file) == 0 && verify_xml_signature(context) == SignatureState::valid;
}

std::string signing_moment(const SignatureInfo& info)
{
    // A date or time of 0 is left out, and trimming takes away the space that remains.
    const std::string moment = core::str_trim((info.date != 0 ? core::date_to_text(info.date) : "") + " " +
                                              (info.time != 0 ? core::time_to_text(info.time) : ""));
    return moment.empty() ? moment : " (" + moment + ")";
}

} // namespace

script::Value certificate_information(std::string_view invoice_file)
{
    const bool checks = core::state_store().get_int("xml_valida") != 0;
    const bool is_forged = checks && !signature_holds(invoice_file);
    SignatureInfo info;
    const bool is_read = signature_certificate_info(invoice_file, info) == 0;
    std::string text = info.text;
    // An unreadable certificate comes first, as the validity in `info` means something only after
    // a successful read.
    if (checks && !is_read)
        text += "CERTIFICADO INCORRECTO\n";
    else if (checks && !info.signed_while_valid)
        text += "FIRMA INCORRECTA" + signing_moment(info) +
                ": compruebe periodo de validez del certificado y fecha de firma de la factura\n";
    if (is_forged)
        text += "Firma incorrecta";
    // The text becomes one line without double quotes. Dropping "\r" first turns "\r\n" into a
    // single tab.
    std::erase(text, '\r');
    std::ranges::replace(text, '\n', '\t');
    std::ranges::replace(text, '"', '\'');
    const bool is_well = !checks || (is_read && info.signed_while_valid && !is_forged);
    return script::Value::Array{is_well ? 0 : 1, text};
}

} // namespace report
