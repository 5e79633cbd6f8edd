#pragma once

#include "canvas/pdf_document.hpp"
#include "drawing/context.hpp"

#include <array>

namespace print {

// Configurations are ".cni" files, a user's own or shared by all. A name with "[" is always a private one.
enum class Shelf { own, shared };

// Without "[privada]", folder and extension; "Sobre 11.5" stays whole when there is such a configuration.
std::string configuration_name_of(std::string_view name);

// A print job with its configuration. It is the context of the page that is open; its pages are those of a
// PDF file, which `end_document` puts in its place or hands to the printer. Operations answer 0, or -1 with
// the reason.
class Cimpresora : public drawing::Cdibdc {
public:
    std::string configuration_name;
    std::string printer_name; // empty when there is none
    std::array<drawing::Cdibfon, 5> fonts;
    std::string devmode;
    double margin_top = 0, margin_bottom = 0, margin_left = 0, margin_right = 0, margin_binding = 0; // cm

    std::string output_path;
    int pdf_option = 0;
    std::string document_title;
    canvas::Rect print_area; // inside the margins, the binding one aside, and within the printer's reach
    int copies;

    // Without a name, the remembered configuration; the defaults when there is no such file.
    explicit Cimpresora(std::string_view name = {}, int copies = 1);
    ~Cimpresora() { close(); }

    // configuration.cpp. Reading leaves the defaults after a failure; `own` falls back on the shared file.
    int read_configuration(std::string_view name, Shelf shelf = Shelf::own);
    [[nodiscard]] int write_configuration(std::string_view name, Shelf shelf = Shelf::own);
    [[nodiscard]] int take_configuration(std::string_view bytes); // of a file, as they stand

    // Takes the measures of the paper and makes the fonts for it. Mode `print` also begins a document: in
    // that file, or else for the printer, which nothing else needs.
    [[nodiscard]] int open(drawing::PrinterMode mode, std::string_view path = {});
    [[nodiscard]] int start_page();
    [[nodiscard]] int end_page();
    [[nodiscard]] int end_document();
    int close(); // of a document that has not been ended, nothing is left

    bool document_open() const { return document_ != nullptr; }
    bool page_open() const { return page_open_; }

    // In the open document, or else as one of its own.
    [[nodiscard]] int print_emf_page(const drawing::Cdibemf& page);

private:
    void take_defaults();
    int take_measures(drawing::PrinterMode mode);
    int begin_document();
    int fail(std::string_view step);

    std::unique_ptr<canvas::PdfDocument> document_;
    std::string spool_folder_; // holds the file for the printer
    bool page_open_ = false;
};

} // namespace print
