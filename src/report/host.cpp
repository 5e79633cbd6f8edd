#include "report/host.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "report/devices/devices.hpp"
#include "report/objects/objects.hpp"

namespace report {

using script::Call;
using script::EndState;
using script::Outcome;

namespace {

DocumentOptions options_of(const Call& call)
{
    auto variable = [&](std::string_view name) { return call.host.get_variable(name).to_int(); };
    DocumentOptions options{.destination = variable("destino"),
                            .configuration = call.text(0),
                            .columns = std::max(1, call.integer(1)),
                            .gap = call.integer(1) > 1 ? call.integer(2) : 0,
                            .margins_for_each_column = call.integer(3) != 0,
                            .first_page = variable("pagpri"),
                            .last_page = variable("pagult")};
    if (const int shown_first = variable("pagact"); shown_first != 0)
        options.page_offset = bounded(1LL * shown_first - std::max(options.first_page, 1));
    return options;
}

std::unique_ptr<Cimp> new_device(Cimppag& host, const DocumentOptions& options)
{
    using Factory = std::unique_ptr<Cimp> (*)(Cimppag&, const DocumentOptions&);
    constexpr Factory by_last_digit[] = {new_page_device, new_page_device, new_page_device,
                                         new_text_device, new_rtf_device,  new_html_device};
    if (host.pass == Cimppag::Pass::counting)
        return new_page_device(host, options);
    if (const int digit = options.destination % 10;
        options.destination >= 0 && digit < std::ssize(by_last_digit))
        return by_last_digit[digit](host, options);
    core::error_text(core::translate("Impresor: Destino desconocido"));
    return nullptr;
}

int run_pass(Cimppag::Pass pass, std::string_view script, std::string_view declarations,
             std::string_view file, int& pages)
{
    Cimppag host{pass};
    if (host.create_script_engine() != 0 || host.parse_code(declarations) != 0 ||
        host.run_script_text(script, file) != 0)
        return -1;
    const int result = host.end_state == EndState::suspended ? 0 : host.finish();
    pages = host.pages_ended();
    return result;
}

} // namespace

int run_report_script(std::string_view script, std::string_view declarations, int* pages,
                      std::string_view file)
{
    std::string all = std::string{declarations} + "\n"; // their last line may lack its semicolon
    int count = 0;
    if (script.find("(pagtotal)") != script.npos && all.find("var pagtotal=") == all.npos) {
        const std::string counting = all + "pagpri=999999; destino=0; var pagtotal=0;";
        const bool counted = run_pass(Cimppag::Pass::counting, script, counting, file, count) == 0;
        all += core::text_printf("var pagtotal=%d;", counted ? count : -1);
    }
    return run_pass(Cimppag::Pass::real, script, all, file, pages ? *pages : count);
}

constexpr script::Member<Cimppag> Cimppag::globals_table[] = {
    {"impresor", "|t|tii|tiii", [](Cimppag& host, Call& call) { return host.impresor(call); }},
    {"dibgrf", "*", [](Cimppag&, Call& call) { return call.answer(new_chart_object()); }},
    {"cubo", "*", [](Cimppag& host, Call& call) { return call.answer(new_cube_object(host)); }},
    {"impdestino", "",
     [](Cimppag& host, Call& call) { return call.answer(host.get_variable("destino").to_int()); }},
    {"infocertificado", "t",
     [](Cimppag&, Call& call) { return call.answer(certificate_information(call.text(0))); }},
};

Cimppag::Cimppag(Pass pass)
    : pass(pass)
    , progress(std::in_place, core::translate("Imprimiendo"))
    , globals_(*this, globals_table)
{
    script::Names names;
    script::add_names(names, globals_table);
    add_band_names(names);
    add_chart_names(names);
    add_cube_names(names);
    extend(globals_, std::move(names));
}

Cimppag::~Cimppag()
{
    close_engine();
}

Outcome Cimppag::impresor(Call& call)
{
    if (!device_) {
        std::unique_ptr<Cimp> device = new_device(*this, options_of(call));
        if (!device || device->inicia() != 0)
            return stop(EndState::member_failed);
        device_ = std::move(device);
        device_object_ = new_band_object(*device_);
    }
    return call.answer(device_object_);
}

int Cimppag::finish()
{
    if (device_ && (device_->print_waiting_rows() != 0 || device_->termina() != 0))
        return -1;
    return pass == Pass::real ? Corbex::finish() : 0;
}

int Cimppag::pages_ended() const
{
    return device_ ? device_->pages_ended : 0;
}

} // namespace report
