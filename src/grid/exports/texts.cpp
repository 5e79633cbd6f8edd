#include "grid/exports/texts.hpp"

#include <algorithm>
#include <functional>

namespace grid {

namespace {

constexpr std::string_view line_end = "\r\n";
constexpr std::string_view script_line_end = "¶";

using Field = std::function<std::string(const Column&)>;

std::string line(const ExportTable& table, std::string_view end, const Field& field)
{
    std::string text;
    for (const Column& column : table.columns)
        text += field(column);
    return text += end;
}

std::optional<std::string> with_rows(std::string text, const ExportTable& table, std::string_view end,
                                     const std::function<std::string(const core::Cvar&)>& field)
{
    for (std::size_t i = 0; i < table.rows.size(); ++i) {
        if (table.is_interrupted_at(i))
            return {};
        text += line(table, end,
                     [&](const Column& column) { return field(table.cell(table.rows[i], column).value); });
    }
    return table.is_intact() ? std::optional{std::move(text)} : std::nullopt;
}

// Nothing in it may end the field or the script's string.
std::string script_field(std::string_view text, char separator)
{
    std::string field = substituted(
        text, {{"|", "'"}, {script_line_end, "'"}, {"\r", "'"}, {"\n", "'"}, {"\"", "'"}, {"\\", "\\\\"}});
    std::ranges::replace(field, separator, ' ');
    return field + separator;
}

std::string separated_field(std::string_view text, char separator)
{
    std::string_view tab = separator == '\t' ? " " : "\t";
    return substituted(text, {{"|", "/"}, {"\r", " "}, {"\n", " "}, {"\t", tab}}) + separator;
}

std::string separated_parts(std::string_view text, char separator)
{
    const std::size_t mark = text.find(ExportTable::second_part_mark);
    std::string fields = separated_field(before_type_marker(text.substr(0, mark)), separator);
    return mark == text.npos ? fields : fields + separated_parts(text.substr(mark + 1), separator);
}

std::string caption_lines(const ExportTable& table, char separator)
{
    std::string groups, captions;
    for (const Column& column : table.columns) {
        for (int part = table.has_two_parts(column) ? 2 : 1; part > 0; --part) {
            groups += separated_field(column.group, separator);
            captions += separated_field(column.caption, separator);
        }
    }
    captions += line_end;
    return table.has_groups ? (groups += line_end) + captions : captions;
}

} // namespace

std::optional<std::string> script_declaration(const ExportTable& table, char separator)
{
    std::string head = "var campos=\"";
    head +=
        line(table, script_line_end, [](const Column& column) { return std::to_string(column.width) + '|'; });
    head += line(table, script_line_end,
                 [&](const Column& column) { return script_field(column.caption, separator); });
    std::optional<std::string> text = with_rows(head, table, script_line_end, [&](const core::Cvar& value) {
        int alignment = value.is_empty() ? 0 : static_cast<int>(value.default_alignment());
        return script_field(before_icon(value.format()), separator) + std::to_string(alignment) + separator;
    });
    if (text)
        *text += "\";";
    return text;
}

std::optional<std::string> separated_text(const ExportTable& table, char separator, Captions captions)
{
    std::string head = captions == Captions::with ? caption_lines(table, separator)
                                                  : std::string{table.has_groups ? line_end : ""};
    return with_rows(head, table, line_end, [&](const core::Cvar& value) {
        return separated_parts(before_icon(value.format()), separator);
    });
}

std::optional<std::string> plain_separated_text(const ExportTable& table)
{
    auto field = [](std::string_view text) {
        return substituted(before_icon(text), {{"|", "/"}, {"\r", " "}, {"\n", " "}}) + '|';
    };
    std::string head = line(table, line_end, [&](const Column& column) { return field(column.caption); });
    return with_rows(head, table, line_end, [&](const core::Cvar& value) { return field(value.format()); });
}

} // namespace grid
