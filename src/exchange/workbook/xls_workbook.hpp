#pragma once

#include "exchange/workbook/xls_formats.hpp"

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace exchange {

struct XlsCell {
    std::variant<std::monostate, int, double, std::string> value; // an empty text is no value
    std::uint16_t format = 0;                                     // from `XlsFormatManager::xf_index`
    std::uint16_t row_span = 1; // how far a merged area reaches that begins here
    std::uint16_t column_span = 1;
};

struct XlsColumnWidth {
    std::uint16_t column = 0;
    std::uint16_t width = 0; // in 1/256 of a character
};

class XlsWorksheet {
public:
    static constexpr int max_rows = 65536;
    static constexpr int max_columns = 256;

    // The table grows up to the cell, which moves when the table grows again. Null outside the limits.
    XlsCell* cell(int row, int column);

    const std::vector<std::vector<XlsCell>>& rows() const { return rows_; } // all of one length

    // Once for each column.
    void set_column_width(std::uint16_t column, std::uint16_t width) { widths_.push_back({column, width}); }
    const std::vector<XlsColumnWidth>& column_widths() const { return widths_; }

    // In so many lines of text of the usual height.
    void set_row_lines(int row, int lines);
    int row_lines(std::size_t row) const
    {
        return row < row_lines_.size() ? std::max(row_lines_[row], 1) : 1;
    }

private:
    std::vector<std::vector<XlsCell>> rows_{1, std::vector<XlsCell>(1)};
    std::vector<XlsColumnWidth> widths_;
    std::vector<int> row_lines_; // of the rows that were told; 0 is one line
};

// A workbook of the spreadsheet programs, as ".xls" files have it since 1997.
class XlsWorkbook {
public:
    XlsFormatManager formats;

    XlsWorksheet& first_sheet() { return sheets_.front(); }
    XlsWorksheet& add_sheet() { return sheets_.emplace_back(); }

    // An error when a cell holds more characters than it may, or the file cannot be replaced.
    [[nodiscard]] int save_as(std::string_view path) const;

private:
    std::deque<XlsWorksheet> sheets_ = std::deque<XlsWorksheet>(1);
};

} // namespace exchange
