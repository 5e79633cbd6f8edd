#include "grid/exports/table.hpp"

#include "core/progress.hpp"

#include <algorithm>

namespace grid {

ExportTable::ExportTable(Cells& list)
    : cells(list)
    , columns(list.columns())
{
    std::erase_if(columns, [](const Column& column) { return column.width == 0; });
    for (ViewRow row; list.has(row); ++row)
        rows.push_back(row);
}

Cell ExportTable::cell(ViewRow row, const Column& column) const
{
    Cell cell = cells.cell(row, column);
    if (!column.items.empty())
        cell.value = column.items.text_of(cell.value);
    return cell;
}

bool ExportTable::is_interrupted_at(std::size_t row) const
{
    constexpr std::size_t rows_for_each_progress = 1000;
    return row % rows_for_each_progress == 0 && core::progress_printf("%d / %d", row + 1, rows.size()) != 0;
}

bool ExportTable::has_two_parts(const Column& column) const
{
    return cells.text(ViewRow{0}, column).find(second_part_mark) != std::string::npos;
}

std::string_view before_type_marker(std::string_view text)
{
    constexpr std::string_view start = "(#", end = "#)";
    constexpr auto is_letter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
    const std::size_t marker = text.ends_with(end) ? text.rfind(start) : text.npos;
    if (marker == text.npos || marker + start.size() + end.size() >= text.size())
        return text;
    const std::string_view name =
        text.substr(marker + start.size(), text.size() - marker - start.size() - end.size());
    return std::ranges::all_of(name, is_letter) ? text.substr(0, marker) : text;
}

std::string substituted(std::string_view text, std::initializer_list<Substitution> substitutions)
{
    std::string result;
    while (!text.empty()) {
        auto found = std::ranges::find_if(substitutions, [&](const Substitution& each) {
            return text.front() == each.from.front() && text.starts_with(each.from);
        });
        Substitution next =
            found != substitutions.end() ? *found : Substitution{text.substr(0, 1), text.substr(0, 1)};
        result += next.to;
        text.remove_prefix(next.from.size());
    }
    return result;
}

} // namespace grid
