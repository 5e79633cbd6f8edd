#include "grid/rules/condition.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cmath>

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
    , date(core::date_parse(text))
{
}

Condition::Condition(std::string_view operator_name, std::string_view value, Items items)
{
    std::vector<std::string> names = filter_operator_names();
    auto is_named = [&](const std::string& name) { return core::same_in_any_case(name, operator_name); };
    operator_ = static_cast<Operator>(std::ranges::find_if(names, is_named) - names.begin());

    if (std::size_t blank = value.find(' '); operator_ == Operator::range && blank != value.npos) {
        operands_ = {Operand{value.substr(0, blank)}, Operand{value.substr(blank + 1)}};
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

bool Condition::matches(std::string_view text, TextKind kind) const
{
    text = before_icon(text);
    if (operator_ == Operator::empty || operator_ == Operator::filled)
        return text.empty() == (operator_ == Operator::empty);
    if (operator_ == Operator::contains)
        return fits_pattern(text, operands_.front().text);
    if (kind == TextKind::text)
        return matches_text(text);
    if (kind == TextKind::date_and_time)
        return false;
    return matches_magnitude(magnitude(text, kind),
                             kind == TextKind::date ? &Operand::date : &Operand::number);
}

// `compare` is below 0 when the cell lies before an operand.
template <typename Compare, typename Equals>
bool Condition::holds(Compare compare, Equals equals) const
{
    const Operand& first = operands_.front();
    switch (operator_) {
    case Operator::equal:
        return std::ranges::any_of(operands_, equals);
    case Operator::unequal:
        return std::abs(compare(first)) >= tolerance;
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

} // namespace grid
