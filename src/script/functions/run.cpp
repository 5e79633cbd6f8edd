// The run itself: its end, its errors, its output and its includes.

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/translation/script_translation.hpp"
#include "core/translation/translation.hpp"
#include "script/files/script_files.hpp"
#include "script/functions/functions.hpp"
#include "script/host.hpp"

namespace script {

namespace {

Outcome abort_run(Call& call)
{
    if (call.has_form("t") && call.host.end_state < EndState::aborted)
        core::error_text(call.text(0));
    return call.host.stop(EndState::aborted);
}

Outcome leave(Call& call)
{
    return call.host.stop(call.has_form("i") && call.integer(0) != 0 ? EndState::suspended : EndState::left);
}

// Unlike `error`, it can be caught.
Outcome interrupt(Call&)
{
    core::error_text("errorx");
    return Outcome::failed;
}

Outcome clear_end_state(Call& call)
{
    call.host.end_state = EndState::none;
    return Outcome::done;
}

Outcome clear_last_error(Call&)
{
    core::last_error().message.clear();
    return Outcome::done;
}

Outcome trace(Call& call, std::string_view end)
{
    core::trace_text(call.text(0) += end);
    return Outcome::done;
}

Outcome write(Call& call, std::string_view end)
{
    call.host.output.append(call[0].to_variable().format()).append(end);
    return Outcome::done;
}

Outcome show_progress(Call& call)
{
    if (call.count() == 3)
        return call.answer(core::progress_text(call.text(2), call.integer(0), call.integer(1)));
    return call.answer(core::progress_text(call[0].to_variable().format()));
}

// A script that assigns to `t` without declaring it comes here too.
Outcome translate_label(Call& call)
{
    if (!call.has_form("t")) {
        core::error_text(
            core::translate("Utilice la función T(\"\") para traducción de rótulos en xjs a otros "
                            "idiomas.\nO utilice la sintaxis:  var t=valor;"));
        return call.host.stop(EndState::member_failed);
    }
    std::string text = call.text(0);
    core::translate_script_text_any(text, call.host.include_files);
    return call.answer(text);
}

constexpr Function functions[] = {
    {"error", "*", abort_run},
    {"salir", "*", leave},
    {"DEBUG2", "*", interrupt},
    {"erro", "", [](Call& call) { return call.answer(core::last_error().message); }},
    {"limpia_error", "*", clear_end_state},
    {"erro_limpia", "*", clear_last_error},
    {"prin", "t", [](Call& call) { return trace(call, ""); }},
    {"prinl", "t", [](Call& call) { return trace(call, "\n"); }},
    {"write", "|v", [](Call& call) { return write(call, ""); }},
    {"writeline", "|v", [](Call& call) { return write(call, "\r\n"); }},
    {"inter", "|v|vvv", show_progress},
    {"incluir", "t", [](Call& call) { return include(call.host, call.text(0), call.result); }},
    {"T", "*", translate_label},
};

} // namespace

Functions run_functions()
{
    return functions;
}

} // namespace script
