#include "grid/exports/workbook.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/progress.hpp"
#include "core/system/processes.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "exchange/workbook/xls_workbook.hpp"
#include "grid/exports/workbook_value.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>

namespace grid {

namespace {

using drawing::Cdibdc;
using exchange::XlsCellFormat;
using exchange::XlsWorksheet;

constexpr int widest_column = 15000; // in 1/256 of a character
constexpr int width_of_a_pixel = 70;

std::uint8_t xls_alignment(CellAlignment alignment)
{
    constexpr std::uint8_t wrapped_and_vertically_centred = 0x18;
    int horizontal = alignment == CellAlignment::right ? 3 : alignment == CellAlignment::centre ? 2 : 1;
    return static_cast<std::uint8_t>(horizontal | wrapped_and_vertically_centred);
}

std::string one_line(std::string_view text)
{
    return substituted(text, {{"\r", " "}, {"\n", " "}, {"|", "/"}, {"¶", "'"}, {"\"", "'"}});
}

// A text like "1250" or "1.100", which is what the others of its column are: a number or a code.
struct CellInDoubt {
    int row, column;
    std::string text;
    CellAlignment alignment;
};

class GridWorkbookExporter {
public:
    explicit GridWorkbookExporter(const ExportTable& table);
    int write(std::string_view path);

private:
    void write_captions(const Column& column, int sheet_column);
    void write_cell(int sheet_row, int sheet_column, const Cell& cell);
    void write_text(int sheet_row, int sheet_column, std::string_view text, CellAlignment alignment);
    void write_value(int sheet_row, int sheet_column, WorkbookValue value);
    void settle_doubts();
    void set_row_heights();
    void put(int sheet_row, int sheet_column, WorkbookValue value, XlsCellFormat format);
    void widen(int sheet_column, std::string_view text);

    const ExportTable& table_;
    const drawing::Cdibfon& font_ = drawing::interface_font(1);
    exchange::XlsWorkbook workbook_;
    std::uint16_t cell_font_ = workbook_.formats.font_index({.name = font_.record.face});
    int caption_rows_ = table_.has_groups ? 2 : 1;
    std::vector<int> first_columns_; // in the sheet, of each column of the table, and behind them the end
    std::vector<int> widths_;        // of each column of the sheet
    std::vector<ColumnKind> kinds_;  // likewise
    std::vector<bool> hold_numbers_; // likewise
    std::vector<CellInDoubt> in_doubt_;
};

GridWorkbookExporter::GridWorkbookExporter(const ExportTable& table)
    : table_(table)
    , first_columns_{0}
{
    for (const Column& column : table.columns)
        first_columns_.push_back(first_columns_.back() + (table.has_two_parts(column) ? 2 : 1));
    widths_.resize(first_columns_.back());
    kinds_.resize(first_columns_.back() + 1); // a second part may stand behind the last
    hold_numbers_.resize(kinds_.size());
}

int GridWorkbookExporter::write(std::string_view path)
{
    int most_rows = XlsWorksheet::max_rows - caption_rows_;
    if (std::ssize(table_.rows) > most_rows || std::ssize(widths_) > XlsWorksheet::max_columns) {
        return core::error_printf("%s (%d x %d)", core::translate("La lista no cabe en una hoja de Excel"),
                                  most_rows, XlsWorksheet::max_columns);
    }
    for (std::size_t k = 0; k < table_.columns.size(); ++k) {
        for (int part = first_columns_[k]; part < first_columns_[k + 1]; ++part)
            write_captions(table_.columns[k], part);
    }
    for (int i = 0; i < std::ssize(table_.rows); ++i) {
        if (table_.is_interrupted_at(i))
            return export_interrupted;
        for (std::size_t k = 0; k < table_.columns.size(); ++k)
            write_cell(caption_rows_ + i, first_columns_[k], table_.cell(table_.rows[i], table_.columns[k]));
    }
    if (!table_.is_intact())
        return export_interrupted;
    settle_doubts();
    for (std::uint16_t column = 0; int width : widths_)
        workbook_.first_sheet().set_column_width(column++, static_cast<std::uint16_t>(width));
    set_row_heights();
    if (workbook_.save_as(path) == 0)
        return 0;
    return core::error_printf(
        "%s\n(%s)\n%s",
        core::translate("No se puede abrir el fichero.\nCompruebe que no está abierto por otra aplicación"),
        path, core::last_error().message);
}

void GridWorkbookExporter::write_captions(const Column& column, int sheet_column)
{
    constexpr std::uint16_t bold = 700, yellow = 5, blue = 4;
    constexpr std::uint32_t solid = 0x04000000;
    core::Cvar first = table_.cells.cell(ViewRow{0}, column).value;
    bool is_right = !first.is_empty() && first.default_alignment() == core::Cvar::Alignment::right;
    XlsCellFormat format{
        .font = workbook_.formats.font_index({.name = font_.record.face, .weight = bold, .colour = yellow}),
        .alignment = xls_alignment(is_right ? CellAlignment::right : CellAlignment::left),
        .border_colours_and_pattern = solid,
        .fill_colours = blue};
    auto write_line = [&](int sheet_row, const std::string& text) {
        put(sheet_row, sheet_column, {text + "\n"}, format);
        widen(sheet_column, text);
    };
    if (table_.has_groups)
        write_line(0, column.group);
    write_line(caption_rows_ - 1, one_line(column.caption));
}

void GridWorkbookExporter::write_cell(int sheet_row, int sheet_column, const Cell& cell)
{
    std::string text = one_line(before_icon(cell.value.format()));
    if (cell.is_typed_number()) {
        hold_numbers_[sheet_column] = true;
        write_value(sheet_row, sheet_column, workbook_number(cell.value, cell.alignment));
        return widen(sheet_column, text);
    }
    std::size_t mark = text.find(ExportTable::second_part_mark);
    write_text(sheet_row, sheet_column, std::string_view{text}.substr(0, mark), cell.alignment);
    const auto last_column = first_columns_.end() - 1;
    if (mark != text.npos && !std::binary_search(first_columns_.begin(), last_column, sheet_column + 1))
        write_text(sheet_row, sheet_column + 1, std::string_view{text}.substr(mark + 1), cell.alignment);
}

void GridWorkbookExporter::write_text(int sheet_row, int sheet_column, std::string_view text,
                                      CellAlignment alignment)
{
    WorkbookValue value = workbook_value(text, alignment);
    const std::string_view unmarked = before_type_marker(text);
    if (unmarked.size() == text.size() &&
        kinds_[sheet_column].add({.alignment = alignment}, text) == TextKind::number)
    {
        if (!std::holds_alternative<std::string>(value.value))
            hold_numbers_[sheet_column] = true;
        if (!has_decimals(text))
            in_doubt_.push_back({sheet_row, sheet_column, std::string{text}, alignment});
    }
    write_value(sheet_row, sheet_column, std::move(value));
    widen(sheet_column, unmarked);
}

void GridWorkbookExporter::settle_doubts()
{
    for (const auto& [row, column, text, alignment] : in_doubt_) {
        if (kinds_[column].holds_codes())
            write_value(row, column, {text, {}, alignment});
        else if (hold_numbers_[column] && alignment == CellAlignment::by_value)
            write_value(row, column, workbook_value(text, CellAlignment::right));
    }
}

void GridWorkbookExporter::write_value(int sheet_row, int sheet_column, WorkbookValue value)
{
    XlsCellFormat format{.font = cell_font_, .alignment = xls_alignment(value.alignment)};
    put(sheet_row, sheet_column, std::move(value), format);
}

// Spreadsheet programs take the height of a row as it is. The captions end in a line feed, and what is wider
// than the widest column is wrapped, long words too.
void GridWorkbookExporter::set_row_heights()
{
    constexpr int room_in_the_widest = 390; // pixels
    Cdibdc context;
    context.font.record = {.height = -13, .face = font_.record.face}; // that of the cells, 10 points
    context.font.alta();
    auto lines_of = [&](const std::string& text) {
        int wrapped =
            drawing::wrap_text(&context, drawing::Wrapping::at_blanks, text, room_in_the_widest).lines;
        return std::max(wrapped, context.font.text_width(text) / room_in_the_widest + 1);
    };
    const auto& rows = workbook_.first_sheet().rows();
    for (int row = 0; row < std::ssize(rows); ++row) {
        int lines = row < caption_rows_ ? 2 : 1;
        for (std::size_t column = 0; column < widths_.size(); ++column) {
            const std::string* text = std::get_if<std::string>(&rows[row][column].value);
            if (text && widths_[column] == widest_column)
                lines = std::max(lines, lines_of(*text));
        }
        if (lines > 1)
            workbook_.first_sheet().set_row_lines(row, lines);
    }
}

void GridWorkbookExporter::put(int sheet_row, int sheet_column, WorkbookValue value, XlsCellFormat format)
{
    if (!value.number_format.empty())
        format.number_format = workbook_.formats.format_index(value.number_format);
    if (exchange::XlsCell* cell = workbook_.first_sheet().cell(sheet_row, sheet_column))
        *cell = {std::move(value.value), workbook_.formats.xf_index(format)};
}

void GridWorkbookExporter::widen(int sheet_column, std::string_view text)
{
    if (sheet_column >= std::ssize(widths_) || widths_[sheet_column] == widest_column)
        return;
    int pixels = std::min(font_.text_width(text), widest_column);
    widths_[sheet_column] = std::clamp(pixels * width_of_a_pixel, widths_[sheet_column], widest_column);
}

std::string free_workbook_path()
{
    std::string path = core::temp_path("defecto.xls");
    for (int number = 1; core::file_exists(path) || core::folder_exists(path); ++number)
        path = core::temp_path("defecto" + core::int_to_text_grouped(number) + ".xls");
    return path;
}

} // namespace

int write_workbook(const ExportTable& table, std::string_view path)
{
    return GridWorkbookExporter{table}.write(path);
}

int export_grid_workbook(const ExportTable& table)
{
    core::ProgressScope progress{core::translate("Conectando con Microsoft Excel")};
    std::string path = free_workbook_path();
    if (int result = path.empty() ? -1 : write_workbook(table, path))
        return result;
    progress.end();
    return core::no_window_mode() ? 0 : core::file_open_associated(path);
}

} // namespace grid
