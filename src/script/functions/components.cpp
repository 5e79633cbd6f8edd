// The functions that hand their work to a component.

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "script/components/barcodes.hpp"
#include "script/components/ftp_object.hpp"
#include "script/components/speech.hpp"
#include "script/components/timer.hpp"
#include "script/functions/functions.hpp"
#include "script/host.hpp"
#include "script/services.hpp"

namespace script {

namespace {

constexpr int longest_mail_text = 8191;
constexpr int pdf_engine_mode = 2;
constexpr int preview_failed = 1; // any other answer tells how its window was closed

template <typename Object>
Outcome create(Call& call)
{
    return call.answer(std::make_shared<Object>());
}

Outcome set_mail_text(Call& call, std::string& text)
{
    text = core::str_left(call.text(0), longest_mail_text);
    return Outcome::done;
}

Outcome stop_without_preview(Call& call)
{
    core::error_text(core::translate("La vista previa de RTF no está disponible"));
    return call.host.stop(EndState::member_failed);
}

Outcome preview_rtf(Call& call)
{
    if (!rtf_services().show)
        return stop_without_preview(call);
    const bool failed = rtf_services().show(call.text(0)) == preview_failed;
    return failed ? call.host.stop(EndState::member_failed) : Outcome::done;
}

Outcome rtf_to_pdf(Call& call)
{
    if (!rtf_services().to_pdf)
        return stop_without_preview(call);
    const bool open = call.integer(2) != 0 && !core::no_window_mode();
    const bool failed = rtf_services().to_pdf(call.text(0), call.text(1), open, call.integer(3)) != 0;
    return failed ? call.host.stop(EndState::member_failed) : Outcome::done;
}

constexpr Function functions[] = {
    {"cronometro", "", create<Ccronometro>},
    {"gesftp", "", create<Cgesftp>},
    {"habla", "t|tv", [](Call& call) { return call.answer(speak_text(call.text(0), call.text(1))); }},
    {"QRCode", "vv", [](Call& call) { return call.answer(make_qr_code(call.text(0), call.text(1))); }},
    {"EAN128", "vv", [](Call& call) { return call.answer(make_ean128(call.text(0), call.text(1))); }},
    {"impdiartf", "*", preview_rtf},
    {"rtf2pdf", "vv|vvv|vvvv", rtf_to_pdf},
    {"versionPDF", "", [](Call& call) { return call.answer(pdf_engine_mode); }},
    {"pon_direccion_correo", "t", [](Call& call) { return set_mail_text(call, next_mail().recipients); }},
    {"pon_asunto_correo", "t", [](Call& call) { return set_mail_text(call, next_mail().subject); }},
};

} // namespace

Functions component_functions()
{
    return functions;
}

} // namespace script
