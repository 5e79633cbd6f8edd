/*
 * Lays out a rich text in pages and draws them through a print job, to the printer or into a PDF
 * file. Both ways share print_pages, where an empty path means the printer. Each page gets the
 * watermark, then its range of the text, then the footer. The first failure ends the work with a
 * nonzero answer.
 */
#include "editor/printing.hpp"

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/settings/settings_store.hpp"
#include "core/system/processes.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "print/job.hpp"
#include "print/watermark.hpp"
#include "richtext/layout.hpp"

namespace editor {

using canvas::Rect;
using core::translate;

namespace {

// The stored setting is a number cast to this type, so the order must not change: 0 is none, 1 the
// date and page, 2 the page alone. Another number, such as 5, still takes up the footer's room but
// prints an empty text.
enum class Footer { none, date_and_page, page };

constexpr int footer_millimetres = 10;

std::string footer_text(Footer footer, std::size_t page, std::size_t pages)
{
    const std::string number = core::text_printf("%s %d / %d", translate("Página"), page, pages);
    if (footer == Footer::date_and_page)
        return core::text_printf("%s   %s    %s", core::date_to_text(core::date_today_cached()),
                                 core::time_to_text(core::time_now(), "hh:mm"), number);
    return footer == Footer::page ? number : "";
}

void draw_footer(print::Cimpresora& job, std::string_view text)
{
    const Rect paper = job.printable();
    // The strip is the lowest twentieth of the printable height: on 2000 pixels from 0 it starts
    // at 1900 and is 100 high. It is measured on the printable area, not on the area within the
    // margins.
    const Rect strip = Rect::at({paper.left, paper.top + paper.height() * 95 / 100},
                                {paper.width() * 95 / 100, paper.height() * 5 / 100});
    job.font = job.fonts[0];
    job.text_in_rect(strip, text, "h2s1", drawing::text_format::plain);
}

// Into a file or, without one, to the printer.
int print_pages(richtext::RichDocument document, std::string_view path)
{
    print::Cimpresora job;
    if (job.open(drawing::PrinterMode::print, path) != 0)
        return -1;
    const auto footer = static_cast<Footer>(core::users_store().get_int("imp_rtf_pie", 1));
    // The footer's room is taken off before the layout, so that the pages are cut to the height
    // that is left: at 12 pixels per millimetre, 120 pixels less.
    Rect area = job.print_area;
    if (footer != Footer::none)
        area.bottom -= core::double_to_int(footer_millimetres * job.pixels_per_millimetre());
    if (area.empty())
        return core::error_text(translate("Los márgenes no dejan sitio para el texto"));

    // This has to precede the layout, which obeys page breaks. It changes the paragraphs, but
    // document is a copy, so the caller's text stays as it was.
    for (richtext::Paragraph& paragraph : document.paragraphs)
        read_page_markers(paragraph);
    const richtext::RichLayout layout{document,
                                      {.width = area.width(),
                                       .dots_per_inch = job.device().dots_per_inch,
                                       .page_breaks = richtext::PageBreaks::obeyed,
                                       .highest_picture = area.height()}};
    const std::vector<richtext::Range> pages = layout.pages(area.height());
    // With no pages the printer gets nothing and the answer is success, whereas an export still
    // goes on to end_document.
    if (pages.empty() && path.empty())
        return 0;
    for (std::size_t page = 0; page < pages.size(); ++page) {
        if (job.start_page() != 0)
            return -1;
        // Drawn first, so that the text lies over it.
        print::draw_page_watermark(job);
        layout.draw(job, area.corner(), pages[page].from, pages[page].to);
        draw_footer(job, footer_text(footer, page + 1, pages.size()));
    }
    return job.end_document();
}

} // namespace

int print_document(const richtext::RichDocument& document)
{
    return print_pages(document, {});
}

int export_pdf(const richtext::RichDocument& document, std::string_view path)
{
    // Without this test an empty name would send the text to the printer.
    return path.empty() ? core::error_text(translate("Falta el nombre del archivo"))
                        : print_pages(document, path);
}

int choose_and_export_pdf(window::WindowRef owner, const richtext::RichDocument& document)
{
    std::string path;
    const forms::FileQuestion question{owner, translate("Exporta a PDF"),
                                       translate("Archivos PDF (*.pdf)|*.pdf|"),
                                       translate("Introduzca el nombre del archivo que desea exportar")};
    // A nonzero answer, such as that of a cancelled question, goes back unchanged and nothing is
    // exported.
    if (int answer = choose_file_to_save(question, path))
        return answer;
    if (export_pdf(document, path) != 0)
        return -1;
    core::file_open_associated(path);
    return 0;
}

} // namespace editor
