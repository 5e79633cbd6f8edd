#include "report/devices/page_sink.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/translation/translation.hpp"
#include "print/documents.hpp"
#include "print/preview.hpp"
#include "report/host.hpp"
#include "script/services.hpp"

namespace report {

using core::translate;

namespace {

constexpr int to_preview = 0;
constexpr int to_bundle = 2; // the last digit
constexpr int to_printer = 1;
constexpr int to_pdf = 1041;
constexpr int to_pdf_with_progress = 1051;

int show_progress(std::string_view what, int page)
{
    return core::progress_printf("%s\n%s %d", what, translate("Página"), page) == 0
               ? 0
               : core::error_text(translate("Proceso cancelado"));
}

// The job's own document: a PDF file, or one for the printer.
class JobSink : public PageSink {
public:
    JobSink(DocumentOptions options, std::string progress)
        : options_(std::move(options))
        , progress_(std::move(progress))
    {
    }

    int open(print::Cimpresora& job) override { return open_file(job, {}); }

    int begin_page(int number) override
    {
        if (!options_.outputs_page(number))
            return 0;
        if (!progress_.empty() && show_progress(progress_, number) != 0)
            return -1;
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
    DocumentOptions options_;
    std::string progress_;
    bool has_pages_ = false;
};

// A file holds the pages before the first one too.
class PdfSink : public JobSink {
public:
    PdfSink(Cimppag& host, const DocumentOptions& options)
        : JobSink({.first_page = INT32_MIN, .last_page = options.last_page},
                  options.destination == to_pdf ? "" : translate("Generando PDF"))
        , path_(host.pdf_file.empty() ? host.get_variable("PDFfilsalida").to_text() : host.pdf_file)
    {
    }

    int open(print::Cimpresora& job) override
    {
        if (path_.empty())
            return ask_for_file() == 0 ? open_file(job, path_) : -1;
        if (!core::same_in_any_case(core::path_extension(path_), "pdf")) // "Factura 2026.0147" has none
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
        if (print::choose_pdf_file(
                path_, core::state_get("imprime", "pdfdir", core::temp_folder().value_or(""))) != 0)
            return core::error_text(translate("Proceso cancelado"));
        core::state_set("imprime", "pdfdir", core::path_folder(path_));
        return 0;
    }

    std::string path_;
};

// Records each page as a metafile.
class RecordingSink : public PageSink {
public:
    explicit RecordingSink(const DocumentOptions& options)
        : options_(options)
    {
    }

    int open(print::Cimpresora& job) override
    {
        job_ = &job;
        return PageSink::open(job);
    }

    int begin_page(int number) override
    {
        if (!options_.outputs_page(number))
            return 0;
        job_->emf(job_);
        job_->fill(job_->page(), canvas::white); // a metafile is as large as what is drawn on it
        return 0;
    }

    int end_page(int number, bool last) override
    {
        job_->cierra();
        const int result =
            job_->metafile.empty() ? 0 : take_page(number, last || number == options_.last_page);
        job_->libera();
        return result;
    }

protected:
    virtual int take_page(int number, bool last) = 0;

    print::Cimpresora* job_ = nullptr;
    const DocumentOptions options_;
};

// Without a window: all pages go into one file at the end.
class BundleSink : public RecordingSink {
public:
    using RecordingSink::RecordingSink;

    int finish() override
    {
        return pages_.count() == 0 ? 0
                                   : print::export_pages(print::Export{options_.destination}, pages_, *job_);
    }

private:
    int take_page(int number, bool) override
    {
        return show_progress(translate("Imprimiendo ejecutable"), number) == 0 ? pages_.add(job_->metafile)
                                                                               : -1;
    }

    print::PageStore pages_;
};

class PreviewSink : public RecordingSink {
public:
    PreviewSink(Cimppag& host, const DocumentOptions& options)
        : RecordingSink(options)
        , host_(host)
    {
    }

    int begin_page(int number) override
    {
        if (!host_.progress)
            host_.progress.emplace(translate("Imprimiendo"));
        return show_progress(translate("Imprimiendo preliminar"), number) == 0
                   ? RecordingSink::begin_page(number)
                   : -1;
    }

    int finish() override
    {
        return preview_ && present(print::Cimppre::Report::ended) == print::Cimppre::Answer::failed ? -1 : 0;
    }

private:
    int take_page(int, bool last) override
    {
        using enum print::Cimppre::Answer;
        if (!preview_) {
            preview_.emplace(*job_);
            preview_->mail_recipients = [] { return script::next_mail().recipients; };
        }
        preview_->add_page(job_->metafile);
        const auto answer = last ? go_on : present(print::Cimppre::Report::running);
        if (answer == closed)
            host_.stop(script::EndState::suspended);
        return answer == go_on ? 0 : -1;
    }

    print::Cimppre::Answer present(print::Cimppre::Report report)
    {
        host_.progress.reset();
        return preview_->presenta(report);
    }

    Cimppag& host_;
    std::optional<print::Cimppre> preview_;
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
        return std::make_unique<JobSink>(options, translate("Imprimiendo por impresora"));
    if (destination == to_preview)
        return std::make_unique<PreviewSink>(host, options);
    if (destination % 10 == to_bundle)
        return std::make_unique<BundleSink>(options);
    return std::make_unique<PageSink>();
}

} // namespace report
