#include "report/devices/page_sink.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/translation/translation.hpp"
#include "print/documents.hpp"
#include "report/host.hpp"

namespace report {

using core::translate;

namespace {

constexpr int to_printer = 1;
constexpr int to_pdf = 1041;
constexpr int to_pdf_with_progress = 1051;

// The job's own document: a PDF file, or one for the printer.
class JobSink : public PageSink {
public:
    JobSink(int first_page, int last_page, std::string progress)
        : first_page_(first_page)
        , last_page_(last_page)
        , progress_(std::move(progress))
    {
    }

    int open(print::Cimpresora& job) override { return open_file(job, {}); }

    int begin_page(int number) override
    {
        if (number < first_page_ || (last_page_ != 0 && number > last_page_))
            return 0;
        if (!progress_.empty() && core::progress_printf("%s %d", progress_, number) != 0)
            return core::error_text(translate("Proceso cancelado"));
        has_pages_ = true;
        return job_->start_page();
    }

    int end_page(int, bool) override { return job_->end_page(); }
    int finish() override
    {
        return has_pages_ || !job_->output_path.empty() ? job_->end_document() : job_->close();
    }

protected:
    int open_file(print::Cimpresora& job, std::string_view path)
    {
        job_ = &job;
        return job.open(drawing::PrinterMode::print, path);
    }

private:
    print::Cimpresora* job_ = nullptr;
    int first_page_;
    int last_page_;
    std::string progress_;
    bool has_pages_ = false;
};

// A file holds the pages before the first one too.
class PdfSink : public JobSink {
public:
    PdfSink(Cimppag& host, const DocumentOptions& options)
        : JobSink(INT32_MIN, options.last_page,
                  options.destination == to_pdf ? "" : translate("Generando PDF\nPágina"))
        , path_(host.pdf_file.empty() ? host.get_variable("PDFfilsalida").to_text() : host.pdf_file)
    {
    }

    int open(print::Cimpresora& job) override
    {
        if (path_.empty())
            return ask_for_file() == 0 ? open_file(job, path_) : -1;
        path_.resize(path_.size() - core::path_split(path_).extension.size());
        path_ += ".pdf";
        if (core::file_is_locked(path_))
            path_ = core::path_variant(path_, {.number = "*"});
        return open_file(job, path_);
    }

    int finish() override
    {
        if (JobSink::finish() != 0)
            return -1;
        print::open_pdf(path_);
        return 0;
    }

private:
    int ask_for_file()
    {
        if (print::choose_pdf_file(path_, core::state_get("imprime", "pdfdir", core::temp_path())) != 0)
            return core::error_text(translate("Proceso cancelado"));
        core::state_set("imprime", "pdfdir", core::path_folder(path_));
        return 0;
    }

    std::string path_;
};

} // namespace

std::unique_ptr<PageSink> new_page_sink(Cimppag& host, const DocumentOptions& options)
{
    const int destination = options.destination;
    if (host.pass == Cimppag::Pass::counting)
        return std::make_unique<PageSink>();
    if (destination == to_pdf || destination == to_pdf_with_progress)
        return std::make_unique<PdfSink>(host, options);
    if (destination == to_printer)
        return std::make_unique<JobSink>(options.first_page, options.last_page,
                                         translate("Imprimiendo por impresora") + "\n" + translate("Página"));
    return std::make_unique<PageSink>();
}

} // namespace report
