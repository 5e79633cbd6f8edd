/*
 * Keeps the cells of worksheets in a grid that grows on demand, and saves a workbook as one stream
 * in a compound file. Saving first collects the texts of all sheets, then writes the workbook's
 * own part with fonts, formats, sheet list and shared strings, and then the sheets. The sheet list
 * comes before the sheets it points to, so its positions are filled in afterwards.
 */
#include "exchange/workbook/xls_workbook.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"
#include "exchange/workbook/compound_file.hpp"
#include "exchange/workbook/xls_sheet_records.hpp"

namespace exchange {

using namespace core;

namespace {

constexpr std::size_t longest_text = 32767;

int collect_texts(const XlsWorksheet& sheet, XlsSharedStrings& strings)
{
    strings.reserve(sheet.rows().size());
    for (const std::vector<XlsCell>& row : sheet.rows()) {
        for (const XlsCell& cell : row) {
            const std::string* text = std::get_if<std::string>(&cell.value);
            if (text == nullptr || text->empty())
                continue;
            // UTF-8 never has fewer bytes than UTF-16 has units, so the costly conversion is left
            // to texts whose byte count exceeds the limit.
            if (text->size() > longest_text && utf8_to_wide(*text).size() > longest_text) {
                return error_text(translate_printf(
                    "Fila %d, columna %d: el texto es demasiado largo para una hoja de cálculo",
                    &row - sheet.rows().data() + 1, &cell - row.data() + 1));
            }
            strings.add(*text);
        }
    }
    return 0;
}

void write_window(XlsRecords& records)
{
    using u16 = std::uint16_t;
    // Place and size in twips; scroll bars and tabs; active sheet, first tab, selected sheets, tabs' width.
    records.add(XlsRecord::window, u16{120}, u16{120}, u16{15135}, u16{9300}, u16{0x38}, u16{0}, u16{0},
                u16{1}, u16{600});
}

} // namespace

// Null outside the limits. Otherwise the grid grows to hold the cell, with all rows kept equally
// wide; that may move cells, so pointers from earlier calls must not be used after it.
XlsCell* XlsWorksheet::cell(int row, int column)
{
    if (row < 0 || row >= max_rows || column < 0 || column >= max_columns)
        return nullptr;
    std::size_t columns = rows_.front().size();
    if (columns <= static_cast<std::size_t>(column)) {
        columns = column + 1;
        for (std::vector<XlsCell>& cells : rows_)
            cells.resize(columns);
    }
    while (rows_.size() <= static_cast<std::size_t>(row))
        rows_.emplace_back(columns);
    return &rows_[row][column];
}

void XlsWorksheet::set_row_lines(int row, int lines)
{
    if (row_lines_.size() <= static_cast<std::size_t>(row))
        row_lines_.resize(row + 1);
    row_lines_[row] = lines;
}

// A text that is too long ends this with -1 before anything is written to the path. The shared
// strings keep views into the sheets' cells, which stay unchanged meanwhile.
int XlsWorkbook::save_as(std::string_view path) const
{
    XlsSharedStrings strings;
    for (const XlsWorksheet& sheet : sheets_) {
        if (collect_texts(sheet, strings) != 0)
            return -1;
    }

    XlsRecords records;
    xls_begin_part(records, XlsPart::workbook);
    write_window(records);
    formats.write(records);
    std::vector<std::uint32_t> sheet_positions;
    for (std::size_t i = 0; i < sheets_.size(); ++i) {
        std::string name = text_printf("Sheet%d", i + 1);
        // Skips the kind and size of the record about to be added, to reach its first field, the
        // sheet's position.
        sheet_positions.push_back(records.size() + 4);
        records.add(XlsRecord::sheet, std::uint32_t{0}, std::uint16_t{0},
                    static_cast<std::uint8_t>(name.size()), std::uint8_t{0}, name);
    }
    strings.write(records);
    records.add(XlsRecord::end_of_part);

    for (std::size_t i = 0; i < sheets_.size(); ++i) {
        // Must be set before the sheet is written, while the size is still where its opening
        // record will start.
        records.set(sheet_positions[i], records.size());
        xls_write_sheet(records, sheets_[i], strings, i == 0);
    }
    return file_write(path, compound_file("Workbook", records.bytes()));
}

} // namespace exchange
