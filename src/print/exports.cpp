#include "print/exports.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/translation/translation.hpp"
#include "exchange/mail/mail.hpp"
#include "platform/file.hpp"
#include "platform/process.hpp"
#include "print/bundle.hpp"
#include "print/documents.hpp"

namespace print {

using namespace core;

namespace {

// The writers answer as the choosers do: 1 when the user has cancelled.
int write_page_bundle(const PageStore& pages)
{
    std::string path = "informe.emv", bytes;
    if (const int answer =
            choose_output_file(path, "Ficheros EMV (*.emv)|*.emv|", temp_folder().value_or(""));
        answer != 0)
        return answer;
    return append_bundle(pages, bytes) == 0 ? file_write(path, bytes) : -1;
}

int export_viewer_executable(const PageStore& pages, std::string& path)
{
    path = "ferovix.exe";
    if (const int answer =
            choose_output_file(path, "Ficheros ejecutables (*.exe)|*.exe|", temp_folder().value_or(""));
        answer != 0)
        return answer;
    std::string bytes;
    if (file_read(macros_path("emf.exe"), bytes) != 0 || append_bundle(pages, bytes) != 0 ||
        file_write(path, bytes) != 0)
        return -1;
    return platform::allow_execution(path) ? 0 : error_sys(path);
}

int export_viewer(Export what, const PageStore& pages)
{
    std::string path;
    if (const int answer = export_viewer_executable(pages, path); answer != 0)
        return answer;
    if (what == Export::mail_viewer)
        return exchange::send_mail({}, "Ferovix.exe", path);
    if (what == Export::viewer_to_diskette)
        return folder_exists("A:") ? shell_copy_files({path}, "A:", Transfer::copy)
                                   : error_printf("%s (A:)", translate("Unidad no disponible"));
    const std::string command[] = {path};
    platform::Process{}.start(command); // a file that cannot be run here is still a good one
    return 0;
}

int export_pdf(const PageStore& pages, const Cimpresora& job, std::string& path)
{
    if (const int answer = choose_pdf_file(path, temp_folder().value_or("")); answer != 0)
        return answer;
    canvas::PdfDocument document;
    if (document.open(path, job.document_title) != 0)
        return -1;
    for (int number = 1; number <= pages.count(); ++number) {
        drawing::Cdibemf page;
        if (pages.load(number, page) != 0 || page.play(document.begin_page(job.device()), job.page()) != 0 ||
            document.end_page() != 0)
            return -1;
    }
    if (document.finish() != 0)
        return -1;
    open_pdf(path);
    return 0;
}

int print_pages(Export how, const PageStore& pages, const Cimpresora& job)
{
    Cimpresora printer{job.configuration_name};
    if (how == Export::print_all && printer.open(drawing::PrinterMode::print) != 0)
        return -1;
    for (int number = 1; number <= pages.count(); ++number)
        if (drawing::Cdibemf page; pages.load(number, page) != 0 || printer.print_emf_page(page) != 0)
            return -1;
    return printer.end_document();
}

int run_export(Export what, const PageStore& pages, const Cimpresora& job, std::string_view recipients)
{
    std::string path;
    switch (what) {
    case Export::mail_viewer:
    case Export::viewer_to_diskette:
    case Export::open_viewer:
        return export_viewer(what, pages);
    case Export::bundle:
        return write_page_bundle(pages);
    case Export::pdf:
        return export_pdf(pages, job, path);
    case Export::mail_pdf: {
        const int answer = export_pdf(pages, job, path);
        return answer == 0 ? exchange::send_mail(recipients, path_file_name(path), path) : answer;
    }
    case Export::print_one_by_one:
    case Export::print_all:
        return print_pages(what, pages, job);
    default:
        return 0;
    }
}

} // namespace

int export_pages(Export what, const PageStore& pages, const Cimpresora& job, std::string_view pdf_recipients)
{
    return std::min(0, run_export(what, pages, job, pdf_recipients));
}

} // namespace print
