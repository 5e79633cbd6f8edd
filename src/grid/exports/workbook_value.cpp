#include "grid/exports/workbook_value.hpp"

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/text/collation.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "grid/exports/table.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace grid {

namespace {

enum class Kind { decimal, percentage, date, text, integer };

bool holds(std::string_view text, auto separator)
{
    return text.find(separator) != text.npos;
}

Kind classify_cell_text(std::string_view text, CellAlignment alignment)
{
    if (text.find_first_of(" -\t", 1) != text.npos ||
        text.find_first_not_of(" ().,-0123456789%~\t/" + core::number_separators.thousands) != text.npos)
        return Kind::text;
    if (holds(text, '/'))
        return core::date_text_is_valid(text) ? Kind::date : Kind::text;
    if (core::is_one_of(alignment, CellAlignment::left, CellAlignment::centre) && !holds(text, '%'))
        return Kind::text;
    if (holds(text, core::number_separators.decimal))
        return Kind::decimal;
    return holds(text, core::number_separators.thousands) ? Kind::integer : Kind::text;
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

WorkbookValue decimal_value(std::string_view text)
{
    constexpr double nothing = 1e-10;
    double number = core::text_to_double(text);
    if (std::abs(number) < nothing)
        return {};
    int decimals = shown_decimals(text);
    number = core::round_to_decimals(decimals, number);
    std::string format = "#,###0." + std::string(decimals, '0');
    return holds(text, '%') ? WorkbookValue{number / 100, format + " %"} : WorkbookValue{number, format};
}

WorkbookValue integer_value(std::string_view text)
{
    double number = std::trunc(core::text_to_double(text));
    if (number == 0)
        return {};
    if (std::abs(number) > std::numeric_limits<int>::max())
        return {number, "#,###"};
    return {static_cast<int>(number), "#,###"};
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
    return kind == Kind::integer ? integer_value(text) : decimal_value(text);
}

} // namespace

WorkbookValue workbook_value(std::string_view marked_text, CellAlignment alignment)
{
    std::string_view text = before_type_marker(marked_text);
    Kind kind = marked_kind(marked_text.substr(text.size())).value_or(classify_cell_text(text, alignment));
    if (kind == Kind::decimal && !holds(text, core::number_separators.decimal))
        kind = Kind::integer;
    WorkbookValue result = value_of_kind(text, kind);
    bool is_number = kind == Kind::decimal || kind == Kind::integer;
    result.alignment = alignment == CellAlignment::by_value && is_number ? CellAlignment::right : alignment;
    return result;
}

} // namespace grid
