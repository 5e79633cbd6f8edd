#include "grid/exports/workbook_value.hpp"

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/text/collation.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "grid/exports/table.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace grid {

namespace {

enum class Kind { decimal, percentage, date, text, integer, digits };

bool holds(std::string_view text, auto separator)
{
    return text.find(separator) != text.npos;
}

Kind classify_cell_text(std::string_view text, CellAlignment alignment)
{
    const TextKind kind = text_kind(text, alignment);
    if (kind == TextKind::date)
        return Kind::date;
    if (kind != TextKind::number || text.find_first_of(" \t", 1) != text.npos)
        return Kind::text;
    if (has_decimals(text))
        return Kind::decimal;
    if (holds(text, core::number_separators.thousands))
        return Kind::integer;
    text.remove_prefix(text.starts_with('-') ? 1 : 0);
    text.remove_suffix(text.ends_with('%') ? 1 : 0);
    return alignment == CellAlignment::right && core::str_is_digits(text) ? Kind::digits : Kind::text;
}

std::optional<Kind> marked_kind(std::string_view marker)
{
    constexpr std::pair<std::string_view, Kind> markers[] = {
        {"(#DOUBLE#)", Kind::decimal},     {"(#INT#)", Kind::integer}, {"(#FECHA#)", Kind::date},
        {"(#PERCENT#)", Kind::percentage}, {"(#STRING#)", Kind::text},
    };
    for (auto [name, kind] : markers) {
        if (core::same_in_any_case(marker, name))
            return kind;
    }
    return {};
}

// Those of "12,50", "12,50%" and "12,50 €" alike.
int shown_decimals(std::string_view text)
{
    constexpr std::size_t most = 30; // that a number format takes
    std::size_t separator = text.rfind(core::number_separators.decimal);
    if (separator == text.npos)
        return 0;
    text.remove_prefix(separator + 1);
    return static_cast<int>(std::min({text.find_first_not_of("0123456789"), text.size(), most}));
}

bool has_digits(std::string_view text)
{
    return text.find_first_of("0123456789") != text.npos;
}

std::string decimal_format(int decimals)
{
    return "#,###0." + std::string(decimals, '0');
}

constexpr std::string_view integer_format = "#,##0";

WorkbookValue decimal_value(std::string_view text)
{
    if (!has_digits(text))
        return {};
    int decimals = shown_decimals(text);
    double number = core::round_to_decimals(decimals, core::text_to_double(text));
    std::string format = decimal_format(decimals);
    return holds(text, '%') ? WorkbookValue{number / 100, format + " %"} : WorkbookValue{number, format};
}

WorkbookValue integer_value(std::string_view text)
{
    if (!has_digits(text))
        return {};
    double number = std::trunc(core::text_to_double(text));
    if (std::abs(number) > std::numeric_limits<int>::max())
        return {number, std::string{integer_format}};
    return {static_cast<int>(number), std::string{integer_format}};
}

WorkbookValue date_value(std::string_view text)
{
    int date = core::date_parse(text);
    return date == 0 ? WorkbookValue{std::string{text}}
                     : WorkbookValue{core::date_to_datetime(date), "M/D/YY"};
}

WorkbookValue value_of_kind(std::string_view text, Kind kind)
{
    if (kind == Kind::text)
        return {std::string{text}};
    if (kind == Kind::date)
        return date_value(text);
    if (kind == Kind::digits && holds(text, '%'))
        return {core::text_to_double(text) / 100, "0 %"};
    if (kind == Kind::digits)
        return {integer_value(text).value, "0"};
    return kind == Kind::integer ? integer_value(text) : decimal_value(text);
}

} // namespace

WorkbookValue workbook_value(std::string_view marked_text, CellAlignment alignment)
{
    std::string_view text = before_type_marker(marked_text);
    Kind kind = marked_kind(marked_text.substr(text.size())).value_or(classify_cell_text(text, alignment));
    if (kind == Kind::decimal && !has_decimals(text))
        kind = Kind::integer;
    WorkbookValue result = value_of_kind(text, kind);
    bool is_number = kind == Kind::decimal || kind == Kind::integer;
    result.alignment = alignment == CellAlignment::by_value && is_number ? CellAlignment::right : alignment;
    return result;
}

WorkbookValue workbook_number(const core::Cvar& number, CellAlignment alignment)
{
    using enum core::Cvar::Type;
    if (alignment == CellAlignment::by_value)
        alignment = CellAlignment::right;
    if (core::is_one_of(number.type(), short_integer, integer))
        return {number.to_int(), std::string{integer_format}, alignment};

    // A unit, as in "12,50 m", becomes a part of the format.
    std::string shown = number.format();
    const std::size_t letter = shown.find_first_not_of(" -0123456789" + core::number_separators.thousands +
                                                       core::number_separators.decimal);
    const std::size_t blank =
        letter == shown.npos ? letter : shown.rfind(' ', letter); // others separate thousands
    int decimals = shown_decimals(shown);
    std::string format = decimals == 0 ? std::string{integer_format} : decimal_format(decimals);
    if (blank == shown.npos)
        return {number.to_double(), format, alignment};
    std::string unit = shown.substr(blank);
    std::ranges::replace(unit, '"', '\'');
    return {core::text_to_double(shown.substr(0, blank)), format + "\"" + unit + "\"", alignment};
}

} // namespace grid
