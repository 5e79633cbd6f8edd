/*
 * Writes one worksheet as a run of records: its opening, an index with a zeroed entry for each
 * block of rows, the column widths, the dimensions, the blocks, the window, the merged areas and
 * the end. Where a block's closing record lies is known once its rows and cells are out, so each
 * block fills in its own index entry. Texts are looked up here, not collected: the shared strings
 * must already hold the sheet's non-empty texts.
 */
#include "exchange/workbook/xls_sheet_records.hpp"

#include "exchange/workbook/xls_short_number.hpp"

#include <algorithm>
#include <optional>

namespace exchange {

namespace {

using u16 = std::uint16_t;
using u32 = std::uint32_t;

constexpr std::size_t rows_per_block = 32;
// The header of 4 bytes and the 16 of data that `write_block` adds for a row; the distances there
// go wrong if the two differ.
constexpr u32 row_record_size = 20;
constexpr int height_of_a_line = 255; // in twentieths of a point
// 32 lines still get their full 8160, while 33 would need 8415 and are held to this.
constexpr int greatest_height = 8180;

std::optional<u32> short_number(const XlsCell& cell)
{
    if (const int* integer = std::get_if<int>(&cell.value))
        return xls_short_number(*integer);
    if (const double* number = std::get_if<double>(&cell.value))
        return xls_short_number(*number);
    return std::nullopt;
}

// Short numbers of one kind next to each other share a record. Answers the column behind them.
std::size_t write_short_numbers(XlsRecords& records, u16 row, const std::vector<XlsCell>& cells,
                                std::size_t first)
{
    std::string numbers;
    std::size_t end = first;
    // Comparing the variant's index keeps integers and floating-point numbers apart: 1, 2, 2.5
    // become a record for two cells and another for one. A text or blank cell has no short number
    // and ends the run at once, so the answer is then `first` and nothing is written.
    for (; end < cells.size() && cells[end].value.index() == cells[first].value.index(); ++end) {
        std::optional<u32> number = short_number(cells[end]);
        if (!number)
            break;
        core::append_little_endian(numbers, cells[end].format);
        core::append_little_endian(numbers, *number);
    }
    if (end - first == 1)
        records.add(XlsRecord::short_number, row, u16(first), numbers);
    else if (end > first)
        records.add(XlsRecord::several_short_numbers, row, u16(first), numbers, u16(end - 1));
    return end;
}

void write_cell(XlsRecords& records, u16 row, u16 column, const XlsCell& cell,
                const XlsSharedStrings& strings)
{
    const std::string* text = std::get_if<std::string>(&cell.value);
    // An empty text goes on to the blank record below. It was not collected, so looking up its
    // number would throw.
    if (text != nullptr && !text->empty())
        records.add(XlsRecord::shared_string, row, column, cell.format, strings.number_of(*text));
    else if (const int* integer = std::get_if<int>(&cell.value))
        records.add(XlsRecord::number, row, column, cell.format, double(*integer));
    else if (const double* number = std::get_if<double>(&cell.value))
        records.add(XlsRecord::number, row, column, cell.format, *number);
    else
        records.add(XlsRecord::blank, row, column, cell.format);
}

void write_cells(XlsRecords& records, u16 row, const std::vector<XlsCell>& cells,
                 const XlsSharedStrings& strings)
{
    for (std::size_t column = 0; column < cells.size();) {
        std::size_t next = write_short_numbers(records, row, cells, column);
        // No short number here, so the cell gets a record of its own; either way the loop moves on
        // by at least one column.
        if (next == column)
            write_cell(records, row, u16(next++), cells[column], strings);
        column = next;
    }
}

// The rows of a block, then their cells, then the way back to them: how far it is to the first row,
// from the second row to the first cell, and from there to the first cell of each further row.
void write_block(XlsRecords& records, const XlsWorksheet& sheet, std::size_t first, u32 index_entry,
                 const XlsSharedStrings& strings)
{
    const auto& rows = sheet.rows();
    std::size_t end = std::min(first + rows_per_block, rows.size());
    u32 start = records.size();
    for (std::size_t row = first; row < end; ++row) {
        u16 height = u16(std::min(sheet.row_lines(row) * height_of_a_line, greatest_height));
        records.add(XlsRecord::row, u16(row), u16{0}, u16(rows[row].size()), height, u32{0}, u16{0x0100},
                    u16{0});
    }
    std::string distances;
    // Starting behind the first row's record makes the first distance run from the second row to
    // the first cell: 31 * 20 = 620 in a full block of 32. After that, each distance is the size
    // of the previous row's cells.
    u32 last = start + row_record_size;
    for (std::size_t row = first; row < end; ++row) {
        core::append_little_endian(distances, u16(records.size() - last));
        last = records.size();
        write_cells(records, u16(row), rows[row], strings);
    }
    // Must come before the next record is added, since the index entry points to the start of that
    // record.
    records.set(index_entry, records.size());
    records.add(XlsRecord::row_block_end, records.size() - start, distances);
}

void write_merged_cells(XlsRecords& records, const XlsWorksheet& sheet)
{
    // Each area takes 8 bytes and the count 2, so 1027 areas make 8218 bytes and stay below the
    // 8224 at which a record would be split.
    constexpr u16 most_areas = 1027; // of a record
    std::string areas;
    u16 count = 0;
    auto write = [&] {
        if (count != 0)
            records.add(XlsRecord::merged_cells, count, areas);
        areas.clear();
        count = 0;
    };
    for (std::size_t row = 0; row < sheet.rows().size(); ++row) {
        for (std::size_t column = 0; column < sheet.rows()[row].size(); ++column) {
            const XlsCell& cell = sheet.rows()[row][column];
            if (cell.row_span <= 1 && cell.column_span <= 1)
                continue;
            // First and last row, then first and last column, both ends included: a cell at row 2,
            // column 1 that spans one row and three columns gives 2, 2, 1, 3.
            for (std::size_t edge : {row, row + cell.row_span - 1, column, column + cell.column_span - 1})
                core::append_little_endian(areas, u16(edge));
            if (++count == most_areas)
                write();
        }
    }
    write();
}

} // namespace

void xls_begin_part(XlsRecords& records, XlsPart part)
{
    records.add(XlsRecord::begin_of_part, u16{0x0600}, u16(part), u16{0x19A0}, u16{1997}, u32{0xC0C9},
                u32{0x0306});
}

void xls_write_sheet(XlsRecords& records, const XlsWorksheet& sheet, const XlsSharedStrings& strings,
                     bool selected)
{
    u32 rows = u32(sheet.rows().size());
    // Takes the width of the first row for the whole sheet, so there must be at least one row.
    u16 columns = u16(sheet.rows().front().size());
    std::size_t blocks = (rows + rows_per_block - 1) / rows_per_block;

    xls_begin_part(records, XlsPart::sheet);
    records.add(XlsRecord::row_block_index, u32{0}, u32{0}, rows, u32{0}, std::string(4 * blocks, '\0'));
    // The entries are the last bytes of the record just added, so they are found by counting back
    // from its end. This holds while the record is not split: 16 bytes and 4 for each block fit
    // into 8224 up to 2052 blocks.
    u32 index_entry = records.size() - u32(4 * blocks);
    for (const XlsColumnWidth& width : sheet.column_widths())
        records.add(XlsRecord::column_width, width.column, width.column, width.width, u16{0}, u32{0});
    records.add(XlsRecord::dimensions, u32{0}, rows, u16{0}, columns, u16{0});
    for (std::size_t block = 0; block < blocks; ++block)
        write_block(records, sheet, block * rows_per_block, index_entry + u32(4 * block), strings);

    constexpr u16 shows_the_usual = 0x04B6; // grid lines, headings, zeros, outlines
    constexpr u16 is_selected = 0x0200;
    records.add(XlsRecord::sheet_window, u16(shows_the_usual | (selected ? is_selected : 0)), u32{0}, u16{64},
                std::string(10, '\0'));
    write_merged_cells(records, sheet);
    records.add(XlsRecord::end_of_part);
}

} // namespace exchange
