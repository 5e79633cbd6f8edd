#include "print/job.hpp"

#include "canvas/printers.hpp"
#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "forms/utilities.hpp"
#include "platform/folder.hpp"

namespace print {

using drawing::PrinterMode;

namespace {

constexpr std::string_view spool_name = "imprime.pdf";

std::string job_title()
{
    return core::program_title(core::translate("Imprime"));
}

} // namespace

Cimpresora::Cimpresora(std::string_view name, int copies)
    : copies(copies)
{
    core::Cerror_mute the_defaults_will_do;
    read_configuration(name);
}

int Cimpresora::open(PrinterMode mode, std::string_view path)
{
    output_path = path;
    close();
    if (take_measures(mode) != 0)
        return -1;
    for (drawing::Cdibfon& one : fonts)
        one.alta_device(*this);

    auto pixels = [&](double centimetres) {
        return core::double_to_int(centimetres * 10 * pixels_per_millimetre());
    };
    print_area = {std::max(printable().left, pixels(margin_left)),
                  std::max(printable().top, pixels(margin_top)),
                  std::min(printable().right, page().right - pixels(margin_right)),
                  std::min(printable().bottom, page().bottom - pixels(margin_bottom))};
    return mode == PrinterMode::print ? begin_document() : 0;
}

int Cimpresora::take_measures(PrinterMode mode)
{
    if (mode == PrinterMode::a4) {
        devmode.clear();
        printer_name.clear();
        return printer({}, mode);
    }
    if (mode == PrinterMode::print && output_path.empty())
        return printer(printer_name, mode, &devmode);
    if (core::Cerror_mute mute; !printer_name.empty() && printer(printer_name, mode, &devmode) == 0)
        return 0;
    const auto paper = canvas::blind_canvas(canvas::paper_device(canvas::read_devmode(devmode)));
    contex(*paper);
    return libera();
}

int Cimpresora::begin_document()
{
    constexpr std::string_view step = "Al iniciar la impresión";
    std::string path = output_path;
    if (path.empty()) {
        spool_folder_ = core::temp_path("imprime-" + forms::new_document_guid());
        if (!platform::create_private_folder(spool_folder_)) {
            core::error_sys(std::exchange(spool_folder_, {}));
            return fail(step);
        }
        path = core::path_inside(spool_folder_, spool_name);
    }
    document_ = std::make_unique<canvas::PdfDocument>();
    return document_->open(path, document_title) == 0 ? 0 : fail(step);
}

int Cimpresora::fail(std::string_view step)
{
    const std::string reason = core::last_error().message;
    close();
    return core::error_printf("%s\n%s", core::translate(step), reason);
}

int Cimpresora::start_page()
{
    if (end_page() != 0)
        return -1;
    page_open_ = document_open();
    return page_open_ ? contex(document_->begin_page(device())) : 0;
}

int Cimpresora::end_page()
{
    if (!std::exchange(page_open_, false))
        return 0;
    libera();
    return document_->end_page() == 0 ? 0 : fail("Al terminar página");
}

int Cimpresora::end_document()
{
    if (!document_open())
        return 0;
    if (end_page() != 0)
        return -1;
    canvas::PrinterSettings settings = canvas::read_devmode(devmode);
    settings.copies = copies;
    if (document_->finish() != 0 ||
        (!spool_folder_.empty() &&
         canvas::print_pdf(printer_name, core::path_inside(spool_folder_, spool_name), job_title(),
                           settings) != 0))
        return fail("Al terminar la impresión");
    return close();
}

int Cimpresora::close()
{
    libera();
    page_open_ = false;
    document_.reset();
    if (!spool_folder_.empty())
        platform::remove_tree(std::exchange(spool_folder_, {}));
    return 0;
}

int Cimpresora::print_emf_page(const drawing::Cdibemf& recorded)
{
    const bool is_own_document = !document_open();
    if ((is_own_document && open(PrinterMode::print) != 0) || start_page() != 0)
        return -1;
    if (recorded.play(*canvas(), page()) != 0)
        return fail("Al terminar página");
    return is_own_document ? end_document() : end_page();
}

} // namespace print
