/*
 * Writes a table as a workbook, a word processor document or a web page, or prints it. Each way
 * takes the captions first and then goes through the cells by row and column, with bold for
 * headings and totals in the files. The document and the print also build a TableDrawing, which
 * tells how much fits across, and split what is wider into further tables or pages. The document
 * and the web page may carry a picture after the table.
 */
#include "cube/documents.hpp"

#include "canvas/images/image_file.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/digits.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "cube/table_drawing.hpp"
#include "exchange/workbook/xls_workbook.hpp"
#include "print/job.hpp"
#include "richtext/rtf.hpp"

namespace cube {

using namespace core;

namespace {

std::string html_escaped(std::string text)
{
    // The ampersand has to come first: after "<" it would turn "&lt;" into "&amp;lt;".
    for (const auto& [sign, entity] :
         {std::pair{"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}})
        text = str_replace(text, sign, entity);
    return text;
}

// Each byte as the format has it.
std::string in_hexadecimal(std::string_view bytes, std::string_view prefix = {})
{
    std::string text;
    // Taken as unsigned, so that bytes above 127 don't turn negative. The prefix goes before each
    // byte: "A" with "%" gives "%41".
    for (unsigned char byte : bytes)
        append_hexadecimal(text += prefix, byte, core::capital_hexadecimal);
    return text;
}

// Two spaces for each level, so an indent of 3 puts six before the text.
std::string indented(const TableCell& cell)
{
    return std::string(2 * static_cast<std::size_t>(cell.indent), ' ') + cell.text;
}

} // namespace

int write_workbook(const Table& table, std::string_view path)
{
    using exchange::XlsWorksheet;
    const std::vector<std::string> captions = table.captions();
    const int top = static_cast<int>(captions.size());
    // Refused before anything is built, as the format can't hold more. The captions take rows of
    // the sheet too and count towards its limit.
    if (top + table.rows > XlsWorksheet::max_rows || table.columns > XlsWorksheet::max_columns)
        return error_printf("%s: %d x %d > %d x %d", translate("Se produjo un error al exportar a Excel"),
                            top + table.rows, table.columns, XlsWorksheet::max_rows,
                            XlsWorksheet::max_columns);
    exchange::XlsWorkbook book;
    XlsWorksheet& sheet = book.first_sheet();
    const std::uint16_t bold = book.formats.font_index({.weight = 700}),
                        amount = book.formats.format_index("#,##0.00");
    const std::uint16_t heading = book.formats.xf_index({.font = bold}),
                        total = book.formats.xf_index({.font = bold, .number_format = amount}),
                        value = book.formats.xf_index({.number_format = amount});
    for (int row = 0; row < top; ++row)
        *sheet.cell(row, 0) = {.value = captions[row], .format = heading};
    for (int row = 0; row < table.rows; ++row)
        for (int column = 0; column < table.columns; ++column) {
            const TableCell cell = table.at(row, column);
            exchange::XlsCell& target = *sheet.cell(top + row, column);
            target = {.value = indented(cell),
                      .format = cell.is_heading ? heading
                                : cell.is_total ? total
                                                : value};
            // The number replaces the text, so that the sheet can calculate with it; its look
            // comes from the format. Cells without a number keep their text.
            if (cell.number)
                target.value = *cell.number;
        }
    // Widths are in 256ths of a character: 24 characters make 6144.
    for (int column = 0; column < table.columns; ++column)
        sheet.set_column_width(static_cast<std::uint16_t>(column),
                               (column < table.heading_columns ? 24 : 16) * 256);
    return book.save_as(path);
}

int write_word_file(const Table& table, std::string_view path, std::string_view picture)
{
    // The paper of 16838 less two margins of 1134 leaves 14570, so 14500 fits. 15 units to a pixel
    // is 96 pixels to the inch.
    constexpr int most_columns = 63, text_width = 14500, twips_per_pixel = 15; // in twentieths of a point
    Cdibdc ruler; // of the same unit: 8 points are 160
    ruler.font = drawing::Cdibfon{"-160,0,0,0,400,0,0,0,0,0,0,0,0,Arial"};
    const TableDrawing drawing{table, ruler, TableDrawing::Medium::paper, text_width};
    // The size after \fs is in half points: 16 is the 8 points that the ruler measures with, so
    // the two have to change together.
    std::string rtf = R"({\rtf1\ansi\ansicpg1252{\fonttbl{\f0\fswiss Arial;}})"
                      R"(\paperw16838\paperh11906\landscape\margl1134\margr1134\f0\fs16 )";
    for (const std::string& caption : table.captions())
        rtf += R"({\b\fs22 )" + richtext::rtf_escaped(caption) + "\\par}\r\n";

    // What is wider than the paper, or than word processors take, follows in tables of its own.
    const int at_once = std::clamp(drawing.room_in({0, 0, text_width, 0}).width, 1,
                                   std::max(most_columns - table.heading_columns, 1));
    // Runs at least once, even for a table of headings alone. With 1 heading column, 100 columns
    // in all and 62 at once, the parts start at columns 1 and 63, and the second one has 37 of its
    // own.
    for (int first = table.heading_columns; first == table.heading_columns || first < table.columns;
         first += at_once)
    {
        const int count = table.heading_columns + std::min(at_once, table.columns - first);
        std::string edges;
        // \cellx wants the right edge of a cell and not its width: widths of 2000, 1200 and 1200
        // give 2000, 3200 and 4400.
        for (int i = 0, right = 0; i < count; ++i)
            edges += text_printf(R"(\clbrdrt\brdrs\clbrdrl\brdrs\clbrdrb\brdrs\clbrdrr\brdrs\cellx%d)",
                                 right += drawing.width_of(i));
        for (int row = 0; row < table.rows; ++row) {
            rtf += (row < table.heading_rows ? R"(\trowd\trgaph60\trhdr)" : R"(\trowd\trgaph60)") + edges;
            // The heading columns are repeated in each part. With 2 of them and a part that starts
            // at column 9, the cell at i = 3 is column 10.
            for (int i = 0; i < count; ++i) {
                const TableCell cell =
                    table.at(row, i < table.heading_columns ? i : first + i - table.heading_columns);
                rtf += text_printf(R"(\pard\intbl\q%c{\b%d %s}\cell)", cell.is_heading ? 'l' : 'r',
                                   cell.is_heading || cell.is_total ? 1 : 0,
                                   richtext::rtf_escaped(str_flatten_lines(indented(cell))));
            }
            rtf += "\\row\r\n";
        }
        // The empty paragraph keeps this table from joining the next one.
        rtf += "\\pard\\par\r\n";
    }
    // Decoded only for its size; the bytes go in as they came. A picture that can't be decoded is
    // left out, and the document is still written.
    if (const std::optional<canvas::DecodedImage> image =
            picture.empty() ? std::nullopt : canvas::decode_image(picture))
    {
        const Size pixels = image->bitmap.size();
        // A picture of 1200 by 600 pixels would be 18000 wide, so it is cut to 14500 and its
        // height follows as 7250.
        const int width = std::min(pixels.width * twips_per_pixel, text_width);
        rtf += text_printf(R"({\pict\jpegblip\picw%d\pich%d\picwgoal%d\pichgoal%d )", pixels.width,
                           pixels.height, width, width * pixels.height / pixels.width) +
               in_hexadecimal(picture) + "}\\par\r\n";
    }
    return file_write(path, rtf + "}");
}

int write_html_file(const Table& table, std::string_view path, std::string_view picture)
{
    const std::vector<std::string> captions = table.captions();
    std::string html = text_printf(
        "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"><title>%s</title>\n<style>"
        "body{font-family:sans-serif}table{border-collapse:collapse}th,td{border:1px solid "
        "#c4cad2;padding:2px 6px}"
        "th{background:#e8edf4;text-align:left;white-space:pre}td{text-align:right}.total{font-weight:bold}"
        "</style></head><body>\n",
        html_escaped(captions.empty() ? path_file_name(path, false) : captions[0]));
    for (const std::string& caption : captions)
        html += "<h3>" + html_escaped(caption) + "</h3>\n";
    html += "<table>\n";
    for (int row = 0; row < table.rows; ++row) {
        html += "<tr>";
        for (int column = 0; column < table.columns; ++column) {
            const TableCell cell = table.at(row, column);
            html += cell.is_heading ? "<th>" : cell.is_total ? "<td class=\"total\">" : "<td>";
            html += html_escaped(indented(cell)) + (cell.is_heading ? "</th>" : "</td>");
        }
        html += "</tr>\n";
    }
    html += "</table>\n";
    if (!picture.empty()) {
        // The picture is a file of its own beside the page, and it is written first: if that
        // fails, there is no page that refers to it.
        if (file_write(std::string{path} + ".jpg", picture) != 0)
            return -1;
        // Each byte of the name is escaped, so that no sign in it can break the link. For "a.html"
        // the file is "a.html.jpg" and the link "%61%2E%68%74%6D%6C.jpg".
        html += "<p><img alt=\"\" src=\"" + in_hexadecimal(path_file_name(path), "%") + ".jpg\"></p>\n";
    }
    return file_write(path, html + "</body></html>\n");
}

int print_table(const Table& table, std::string_view path)
{
    const std::vector<std::string> captions = table.captions();
    print::Cimpresora job;
    job.document_title = captions.empty() ? translate("Cuadro de mando") : captions[0];
    if (job.open(drawing::PrinterMode::print, path) != 0)
        return -1;
    // Set before the line height is taken and the table measured, as both depend on the font of
    // the opened job.
    job.font = job.fonts[1];
    const int line = job.font.line_height() * 3 / 2;
    // Leaves a line at the top for each caption and one at the bottom for the page number. With a
    // font 20 high a line is 30, so two captions move the table down by 60.
    const Rect page = job.print_area, area{page.left, page.top + line * static_cast<int>(captions.size()),
                                           page.right, page.bottom - line};
    const TableDrawing drawing{table, job, TableDrawing::Medium::paper, area.width()};
    int number = 0;
    Size room;
    // Pages go across the columns first and then down, with at least one page. With 2 heading
    // rows, 102 rows and room for 40, they start at rows 0, 40 and 80. The steps come from
    // room_in(), which has to answer at least 1 each way for the loops to end.
    for (Point first; first.y == 0 || table.heading_rows + first.y < table.rows; first.y += room.height) {
        room = drawing.room_in(area, first.y);
        for (first.x = 0; first.x == 0 || table.heading_columns + first.x < table.columns;
             first.x += room.width) {
            if (job.start_page() != 0)
                return -1;
            // Set again on each page, because the captions change it below.
            job.font = job.fonts[1];
            job.text(page.right, page.bottom, std::to_string(++number), "h2v2");
            job.font.modify("n");
            for (int i = 0; i < std::ssize(captions); ++i)
                job.text(page.left, page.top + i * line, captions[i]);
            drawing.draw(table, job, area, first);
            if (job.end_page() != 0)
                return -1;
        }
    }
    return job.end_document();
}

} // namespace cube
