#include "grid/rules/replacing.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/text/wildcards.hpp"

#include <algorithm>

namespace grid {

namespace {

bool has_wildcards(std::string_view origin)
{
    return origin.find_first_of("*?") != origin.npos;
}

} // namespace

Replacement Replacement::parse(std::string_view entry)
{
    Replacement replacement;
    replacement.origin = core::str_unwrap(core::str_token_quoted(entry, 0).value_or(""));
    replacement.is_pattern = has_wildcards(replacement.origin);
    if (!core::trim_view(entry).empty())
        replacement.destination = core::str_unwrap(entry);
    return replacement;
}

std::optional<std::string> Replacement::applied_to(std::string_view text) const
{
    if (is_pattern)
        return core::wildcard_substitute(origin, destination.value_or(""), text);
    std::size_t found = text.find(origin);
    if (found == text.npos || (whole_cells && text != origin))
        return {};
    const std::string replacing = destination.value_or("");
    std::string replaced{text};
    do { // a "*" wherever it stands, and any other origin once in a cell
        replaced.replace(found, origin.size(), replacing);
        found = replaced.find(origin, found + replacing.size());
    } while (found != replaced.npos && has_wildcards(origin));
    return replaced;
}

int settle_pattern(Replacement& replacement, Cells& cells, const Column& column)
{
    int matching = 0;
    for (ViewRow row; replacement.is_pattern && cells.has(row); ++row) {
        const std::string text{before_icon(cells.shown_text(row, column))};
        replacement.is_pattern = text.find(replacement.origin) == text.npos;
        matching += core::wildcard_compare(text, replacement.origin) == 0;
    }
    return replacement.is_pattern ? matching : 0;
}

bool holds_numbers(Cells& cells, const Column& column)
{
    constexpr int sample = 50;
    for (ViewRow row; row.value < std::min(cells.rows(), sample); ++row) {
        if (column.items.empty() && cells.cell(row, column).is_number())
            return true;
    }
    return false;
}

int replace_in_column(Cells& cells, const Column& column, const Replacement& replacement)
{
    int rows = cells.rows(); // not those that the window adds meanwhile
    for (ViewRow row; row.value < rows && cells.has(row); ++row) {
        std::optional<Cell> cell = cells.value(row, column, Purpose::showing);
        if (!cell)
            continue;
        std::string text{before_icon(column.items.text_of(cell->value))};
        std::optional<std::string> replaced = replacement.applied_to(text);
        std::optional<std::string> value = replaced ? column.items.value_of(*replaced) : std::nullopt;
        if (value && cells.report(row, column, *value) != 0)
            return core::error_printf("%s (%s > %s)", core::last_error().message, text, *replaced);
    }
    return 0;
}

} // namespace grid
