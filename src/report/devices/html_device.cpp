#include "core/text/characters.hpp"
#include "drawing/geometry.hpp"
#include "report/devices/devices.hpp"
#include "report/devices/file_device.hpp"
#include "richtext/rtf.hpp"

namespace report {

namespace {

constexpr std::string_view table_tag = R"(<TABLE BORDER="1" WIDTH="100%" CELLPADDING="0" CELLSPACING="0">)";

// Readable in any character set. Markup stays markup: scripts write it on purpose.
std::string html_text(const std::string& value)
{
    const bool is_rich = richtext::is_rtf(value);
    const std::string text = is_rich ? richtext::rtf_to_text(value) : value;
    std::string html;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = core::next_character(text, position);
        if (character >= 0x80 || (is_rich && (character == '<' || character == '&')))
            html += "&#" + std::to_string(character) + ";";
        else if (is_rich && character == '\n')
            html += "<BR>\n";
        else
            html += static_cast<char>(character);
    }
    return html;
}

// Rows share a table for as long as they have the same number of cells.
class CimpHTML : public EndlessDevice {
public:
    using EndlessDevice::EndlessDevice;

    int inicia() override
    {
        if (begin_endless_file("htm") != 0)
            return -1;
        set_band_widths(area.width()); // the percentages of shares of nothing would make no sense
        write("<HTML DIR=\"LTR\">\r\n\t<HEAD>\r\n\t</HEAD>\r\n\t<BODY>\r\n\t\t");
        write(table_tag);
        write("\r\n");
        return 0;
    }

    int termina() override
    {
        write("\t\t</TABLE>\r\n\t</BODY>\r\n</HTML>");
        return EndlessDevice::termina();
    }

private:
    int tabla(int, int, BandRow& row) override
    {
        write_row(row, 2, last_cell_count_);
        return 0;
    }

    void write_line(int depth, std::string_view line)
    {
        write(std::string(depth, '\t').append(line) + "\r\n");
    }

    // The count is 0 in a table that has no row yet.
    void write_row(const BandRow& row, int depth, std::size_t& cell_count)
    {
        if (cell_count != 0 && cell_count != row.cells.size()) {
            write_line(depth - 1, "</TABLE>");
            write_line(depth - 1, table_tag);
        }
        cell_count = row.cells.size();
        if (row.cells.empty())
            return;
        std::int64_t total = 0;
        for (const BandCell& cell : row.cells)
            total += cell.box.width;
        write_line(depth, "<TR>");
        for (const BandCell& cell : row.cells)
            write_cell(cell, depth + 1, drawing::mul_div(cell.box.width, 100, total));
        write_line(depth, "</TR>");
    }

    void write_cell(const BandCell& cell, int depth, int percent)
    {
        write_line(depth, core::text_printf("<TD WIDTH=\"%d%%\">", percent));
        if (cell.table) {
            write_line(depth + 1, table_tag);
            std::size_t cell_count = 0;
            for (const BandRow& row : cell.table->rows)
                write_row(row, depth + 2, cell_count);
            write_line(depth + 1, "</TABLE>");
        }
        // A picture has only a file's name.
        write_line(depth + 1, cell.has_value() ? html_text(cell.text) : "");
        write_line(depth, "</TD>");
    }

    std::size_t last_cell_count_ = 0;
};

} // namespace

std::unique_ptr<Cimp> new_html_device(Cimppag& host, const DocumentOptions& options)
{
    return std::make_unique<CimpHTML>(host, options);
}

} // namespace report
