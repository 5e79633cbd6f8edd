#include "grid/rules/condition.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace grid {

namespace {

constexpr double tolerance = 0.00001;

bool has_wildcards(std::string_view text)
{
    return text.find_first_of("*?![{") != text.npos;
}

bool fits_pattern(std::string_view text, std::string_view upper_pattern)
{
    return core::pattern_compare(core::str_upper(text), upper_pattern) == 0;
}

// Bars stand between the chosen values, and a value may have some of its own.
bool is_chosen_with_bars(std::string_view text, std::string_view upper_values)
{
    return text.find('|') != text.npos &&
           core::text_printf("|%s|", upper_values).find(core::text_printf("|%s|", core::str_upper(text))) !=
               std::string::npos;
}

// As the user writes it: 15/3, 150323, "hoy". "Obra 5" is none, and "*" would open the calendar.
int written_day(std::string_view text)
{
    text = core::trim_view(text);
    const std::size_t digit = text.find_first_of("0123456789");
    const bool may_be_day = text != "*" && (digit == 0 || digit == text.npos);
    return may_be_day ? core::date_parse(text) : 0;
}

// The blank between the two values of a range, and not that between a day and its hour.
std::size_t end_of_first(std::string_view values)
{
    const std::size_t blank = values.find(' ');
    const std::size_t next = blank == values.npos ? blank : values.find(' ', blank + 1);
    return text_kind(values.substr(0, next)) == TextKind::moment ? next : blank;
}

} // namespace

std::vector<std::string> filter_operator_names()
{
    std::vector<std::string> names{"=", "<>", ">=", "<=", ">", "<"};
    for (std::string_view word : {"Rango", "Vacío", "Tiene datos", "Contiene"})
        names.push_back(core::translate(word));
    return names;
}

Condition::Operand::Operand(std::string_view value)
    : text(core::str_upper(before_icon(value)))
    , is_pattern(has_wildcards(text))
    , number(core::text_to_double(text))
    , date(written_day(text))
    , hours(magnitude(text, TextKind::hours))
    , is_day(text.find(':') == text.npos)
    , moment(is_day ? date : magnitude(text, TextKind::moment))
{
}

Condition::Condition(std::string_view operator_name, std::string_view value, Items items)
{
    std::vector<std::string> names = filter_operator_names();
    auto is_named = [&](const std::string& name) { return core::same_in_any_case(name, operator_name); };
    operator_ = static_cast<Operator>(std::ranges::find_if(names, is_named) - names.begin());

    if (std::size_t end = end_of_first(value); operator_ == Operator::range && end != value.npos) {
        operands_ = {Operand{value.substr(0, end)}, Operand{value.substr(end + 1)}};
        return;
    }
    if (operator_ == Operator::equal && value.find('|') != value.npos) {
        for (const std::string& item : core::split_to_list(value, '|')) {
            operands_.emplace_back(item);
            if (items == Items::also_trimmed && core::trim_view(item) != item)
                operands_.emplace_back(core::trim_view(item));
        }
    }
    if (operator_ == Operator::contains && !has_wildcards(value))
        operands_.emplace_back("*" + std::string{value} + "*");
    else
        operands_.emplace_back(value);
}

bool Condition::matches(std::string_view text, TextKind comparison) const
{
    text = before_icon(text);
    if (operator_ == Operator::empty || operator_ == Operator::filled)
        return text.empty() == (operator_ == Operator::empty);
    if (operator_ == Operator::contains)
        return fits_pattern(text, operands_.front().text);
    if (operator_ == Operator::equal && is_chosen_with_bars(text, operands_.back().text))
        return true;
    switch (comparison) {
    case TextKind::number:
        return matches_magnitude(magnitude(text, comparison), &Operand::number);
    case TextKind::date:
        return matches_magnitude(magnitude(text, comparison), &Operand::date);
    case TextKind::hours:
        return matches_magnitude(magnitude(text, comparison), &Operand::hours);
    case TextKind::moment:
        return matches_moment(text);
    default:
        return matches_text(text);
    }
}

// `compare` is below 0 when the cell lies before an operand, and not a number when neither comes first.
template <typename Compare, typename Equals>
bool Condition::holds(Compare compare, Equals equals) const
{
    const Operand& first = operands_.front();
    switch (operator_) {
    case Operator::equal:
        return std::ranges::any_of(operands_, equals);
    case Operator::unequal:
        return !(std::abs(compare(first)) < tolerance);
    case Operator::at_least:
        return compare(first) >= 0;
    case Operator::at_most:
        return compare(first) <= 0;
    case Operator::above:
        return compare(first) > 0;
    case Operator::below:
        return compare(first) < 0;
    case Operator::range: // with one value it has no end
        return compare(first) >= 0 && (operands_.size() == 1 || compare(operands_.back()) <= 0);
    default:
        return false;
    }
}

bool Condition::matches_text(std::string_view text) const
{
    auto compare = [&](const Operand& operand) {
        return core::str_compare(text, operand.text, core::CompareMode::ignore_case);
    };
    return holds(compare, [&](const Operand& operand) {
        return compare(operand) == 0 || (operand.is_pattern && fits_pattern(text, operand.text));
    });
}

bool Condition::matches_magnitude(double cell, double Operand::*magnitude) const
{
    auto compare = [&](const Operand& operand) { return cell - operand.*magnitude; };
    return holds(compare, [&](const Operand& operand) { return std::abs(compare(operand)) < tolerance; });
}

bool Condition::matches_moment(std::string_view text) const
{
    const double cell = magnitude(text, TextKind::moment);
    auto compare = [&](const Operand& operand) -> double {
        constexpr double neither = std::numeric_limits<double>::quiet_NaN();
        if (cell != 0)
            return operand.moment == 0 ? neither
                                       : (operand.is_day ? std::floor(cell) : cell) - operand.moment;
        // A word may be one that also names a day: "5", "hoy".
        const int order = core::str_compare(text, operand.text, core::CompareMode::ignore_case);
        return order == 0 || operand.moment == 0 ? order : neither;
    };
    return holds(compare, [&](const Operand& operand) {
        return std::abs(compare(operand)) < tolerance ||
               (operand.is_pattern && fits_pattern(text, operand.text));
    });
}

} // namespace grid
