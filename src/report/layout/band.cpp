#include "report/layout/band.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "drawing/geometry.hpp"

#include <algorithm>
#include <utility>

namespace report {

namespace {

constexpr int deepest_level = 32;
constexpr int left_aligned = 0;
constexpr int right_aligned = 2;

int span_of(const BoxModifiers& cell, const BoxModifiers& column)
{
    return std::max(1, cell.span.value_or(column.span));
}

bool takes_no_room(const BandRow& row)
{
    return row.cells.size() == 1 && row.cells[0].chart && row.cells[0].box.x.is_set() &&
           row.cells[0].box.y.is_set();
}

} // namespace

int bounded(std::int64_t length)
{
    constexpr std::int64_t most = 900'000'000;
    return static_cast<int>(std::clamp(length, -most, most));
}

int Cbanda::read_columns(std::string_view text, std::vector<BoxModifiers>& columns) const
{
    for (const std::string& word : core::split_to_list(text, ' '))
        if (!word.empty() && parse_box_modifiers(columns.emplace_back(), word, style_.scale) != 0)
            return -1;
    return 0;
}

int Cbanda::set_columns(std::string_view columns, std::string_view defaults)
{
    columns_.clear();
    BoxModifiers common;
    if (read_columns(columns, columns_) != 0 || parse_box_modifiers(common, defaults, style_.scale) != 0)
        return -1;
    merge_box_modifiers(common, style_.defaults);
    for (BoxModifiers& column : columns_)
        merge_box_modifiers(column, common);
    distribute_column_widths(width, columns_);
    return 0;
}

int Cbanda::add_cell(BandCell&& cell, std::string_view modifiers)
{
    if (parse_box_modifiers(cell.box, modifiers, style_.scale) != 0)
        return -1;
    if (building_.empty()) // rows that wait may be many, and shorter than their columns
        building_.reserve(rows.empty() ? columns_.size() : rows.back().cells.size());
    building_.push_back(std::move(cell));
    return 0;
}

std::shared_ptr<Cbanda> Cbanda::add_subtable(std::string_view columns, std::string_view defaults,
                                             std::string_view modifiers)
{
    if (level >= deepest_level) {
        core::error_text(core::translate("Demasiadas subtablas anidadas"));
        return nullptr;
    }
    auto table = std::make_shared<Cbanda>(style_, std::max(level, margin_level) + 1);
    if (add_cell({.kind = BandCell::Kind::table, .table = table}, modifiers) != 0)
        return nullptr;
    int column = 0;
    // Without columns the cells of the row share the width, and it may still get more.
    table->width = building_.back().box.width.value_or(width / static_cast<int>(building_.size()));
    if (!columns_.empty())
        for (const BandCell& cell : building_) {
            const int span = span_of(cell.box, columns_[column % columns_.size()]);
            table->width = columns_width(column, span);
            column += span;
        }
    return table->set_columns(columns, defaults) == 0 ? table : nullptr;
}

// Positions wrap around the list, also the negative ones.
int Cbanda::columns_width(int first, int count) const
{
    const int all = static_cast<int>(columns_.size());
    std::int64_t sum = 0;
    for (int column = first; all > 0 && column < first + count; ++column)
        sum += columns_[(column % all + all) % all].width;
    return bounded(sum);
}

void Cbanda::line_up(std::vector<BandCell>& cells) const
{
    auto cell = cells.begin();
    for (int column = 0; cell != cells.end() && column < std::ssize(columns_); ++cell) {
        const int span = span_of(cell->box, columns_[column]);
        merge_box_modifiers(cell->box, columns_[column]);
        cell->box.width = columns_width(column, span);
        cell->box.horizontal = cell->box.horizontal.value_or(
            cell->kind == BandCell::Kind::number ? right_aligned : left_aligned);
        column += span;
    }
    cells.erase(cell, cells.end());
}

void Cbanda::shrink(int most)
{
    const int before = std::exchange(width, std::min(width, most));
    if (width == before)
        return;
    for (BandRow& row : rows) {
        row.box.width = width;
        for (BandCell& cell : row.cells) {
            cell.box.width = drawing::mul_div(cell.box.width, width, before);
            if (cell.table)
                cell.table->shrink(cell.box.width);
        }
    }
}

void Cbanda::append(BandRow row)
{
    merge_box_modifiers(row.box, style_.defaults);
    row.box.width = width;
    row.frame_indent_left = columns_width(0, row.box.unframed_left);
    row.frame_indent_right = columns_width(-row.box.unframed_right, row.box.unframed_right);
    rows.push_back(std::move(row));
}

int Cbanda::end_row(std::string_view modifiers)
{
    BandRow row{.cells = std::exchange(building_, {})};
    if (parse_box_modifiers(row.box, modifiers, style_.scale) != 0)
        return -1;
    BoxModifiers of_cells = row.box;
    for (BandCell& cell : row.cells) {
        if (!modifiers.empty())
            merge_box_modifiers(cell.box, of_cells);
        of_cells.x = {}; // the others follow the first
    }
    if (columns_.empty()) {
        columns_.assign(row.cells.size(), style_.defaults);
        distribute_column_widths(width, columns_);
        for (std::size_t cell = 0; cell < row.cells.size(); ++cell)
            if (row.cells[cell].table)
                row.cells[cell].table->shrink(columns_[cell].width);
    }
    line_up(row.cells);
    append(std::move(row));
    return 0;
}

int Cbanda::add_line_row(BandRow::Kind kind, std::vector<int> positions, std::string_view modifiers)
{
    BandRow row{.kind = kind, .positions = std::move(positions)};
    if (parse_box_modifiers(row.box, modifiers, style_.scale) != 0)
        return -1;
    append(std::move(row));
    return 0;
}

int Cbanda::add_column_lines(int top, std::string_view columns, std::string_view modifiers)
{
    std::vector<BoxModifiers> definitions;
    if (read_columns(columns, definitions) != 0)
        return -1;
    distribute_column_widths(width, definitions);
    std::vector<int> positions{top};
    for (const BoxModifiers& column : definitions)
        if (column.border_right != 0)
            positions.push_back(column.width);
    return add_line_row(BandRow::Kind::vertical_lines, std::move(positions), modifiers);
}

int Cbanda::height() const
{
    std::int64_t sum = 0;
    for (const BandRow& row : rows)
        sum += takes_no_room(row) ? 0 : int{row.box.height};
    return bounded(sum);
}

std::shared_ptr<Cbanda> Cbanda::sibling() const
{
    auto band = std::make_shared<Cbanda>(style_, level);
    band->width = width;
    return band;
}

void Cbanda::release()
{
    rows.clear();
    building_.clear();
    columns_.clear();
}

} // namespace report
