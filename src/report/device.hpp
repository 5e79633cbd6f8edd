#pragma once

#include "report/layout/measuring.hpp"

namespace report {

using canvas::Point;
using canvas::Rect;

class Cimppag;

// What a script asks of its document.
struct DocumentOptions {
    int destination = 0;
    std::string configuration = {};
    int columns = 1;
    int gap = 0; // millimetres
    bool margins_for_each_column = false;
    int first_page = 0;
    int last_page = 0; // 0 is no limit
    int page_offset = 0;

    bool outputs_page(int number) const
    {
        return number >= first_page && (last_page == 0 || number <= last_page);
    }
};

// Whose rows the script is building. Scripts see the numbers.
enum class Section { body, header, footer, page_footer };

// The page loop that all destinations share: pages, columns, headers and footers. Operations answer 0, or
// -1 with the reason. Of a document that has not been ended, nothing is left.
class Cimp {
public:
    const DocumentOptions options;
    BandStyle style;
    Section section = Section::body;
    Rect area; // of the column; its top is where the next row goes
    int column = 1;
    int header_height = 0;
    int footer_height = 0;
    int pages_ended = 0;

    Cimp(Cimppag& host, DocumentOptions options);
    virtual ~Cimp() = default;

    [[nodiscard]] virtual int inicia() = 0; // begins the document
    [[nodiscard]] virtual int termina() = 0;

    Cbanda& band() { return section == Section::body ? body_ : margin_; }
    [[nodiscard]] virtual int measure(Cbanda& band) { return measurer_.measure(band); }

    [[nodiscard]] virtual int linea();  // outputs the rows of the body
    [[nodiscard]] virtual int pagina(); // on to the next column or page
    [[nodiscard]] int print_waiting_rows();
    [[nodiscard]] int print_footer();
    virtual void draw_rectangle(const BoxModifiers&) {}

protected:
    [[nodiscard]] virtual int tabla(int x, int y, BandRow& row) = 0;
    [[nodiscard]] virtual int paginicia() { return 0; } // unless a page is open
    [[nodiscard]] virtual int pagtermina() { return 0; }

    void take_paper(); // of the open job
    void set_band_widths(int body_width);
    [[nodiscard]] int draw(Cbanda& band, int x, int y); // and forgets the rows
    [[nodiscard]] int build_margin(Section which);      // runs the script's function, and measures
    [[nodiscard]] int cabecera();
    [[nodiscard]] int reserve_footer();
    bool script_goes_on() const;
    Rect page_area() const; // of the open page, without its binding

    Cimppag& host_;
    print::Cimpresora job_;
    Measurer measurer_{job_};
    Cbanda body_{style, Cbanda::body_level};
    Cbanda margin_{style, Cbanda::margin_level};
    int column_width_ = 0;
    int binding_margin_ = 0;
    bool page_open_ = false;
};

} // namespace report
