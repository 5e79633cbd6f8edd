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
#include <cctype>
#include <cmath>
#include <limits>

namespace grid {

namespace {

constexpr double tolerance = 0.00001;
constexpr char bar = '|'; // between several values

// In a text that is compared with others.
bool may_be_pattern(std::string_view text)
{
    return text.find_first_of("*?![{") != text.npos;
}

// As the user writes it: 15/3, 150323, "hoy", "marzo 2024". "-5" is none, and "*" would open the calendar.
int written_day(std::string_view text)
{
    text = core::trim_view(text);
    const bool is_signed =
        text.find_first_of("0123456789") != text.npos && std::ispunct(static_cast<unsigned char>(text[0]));
    return text == "*" || is_signed ? 0 : core::date_parse(text);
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
    , number(core::text_to_double(text))
    , date(written_day(text))
    , hours(magnitude(text, TextKind::hours))
    , is_day(text.find(':') == text.npos)
    , moment(is_day ? date : magnitude(text, TextKind::moment))
{
}

Condition::Condition(std::string_view operator_name)
{
    std::vector<std::string> names = filter_operator_names();
    auto is_named = [&](const std::string& name) { return core::same_in_any_case(name, operator_name); };
    operator_ = static_cast<Operator>(std::ranges::find_if(names, is_named) - names.begin());
    is_opposite_ = operator_ == Operator::unequal;
    if (is_opposite_)
        operator_ = Operator::equal;
}

Condition::Condition(std::string_view operator_name, std::string_view value)
    : Condition(operator_name)
{
    const bool has_bars = value.find(bar) != value.npos;
    if (operator_ == Operator::range && has_bars) {
        for (const std::string& item : core::split_to_list(value, bar))
            operands_.emplace_back(core::trim_view(item));
        return;
    }
    if (std::size_t end = end_of_first(value); operator_ == Operator::range && end != value.npos) {
        operands_ = {Operand{value.substr(0, end)}, Operand{value.substr(end + 1)}};
        return;
    }
    if (operator_ == Operator::contains)
        upper_patterns_ = {core::str_upper(may_be_pattern(value) ? value : "*" + std::string{value} + "*")};
    if (operator_ == Operator::equal && has_bars) {
        for (const std::string& item : core::split_to_list(value, bar)) {
            add_value(item);
            if (core::trim_view(item) != item)
                add_value(core::trim_view(item));
        }
    }
    add_value(value);
}

Condition::Condition(std::span<const std::string> texts, std::string_view operator_name)
    : Condition(operator_name)
{
    is_settled_ = true;
    for (const std::string& text : texts) {
        if (operator_ == Operator::range)
            operands_.emplace_back(text);
        else
            lower_texts_.insert(core::str_lower(text));
    }
}

void Condition::add_value(std::string_view value)
{
    const Operand& operand = operands_.emplace_back(value);
    if (operator_ != Operator::equal)
        return;
    lower_texts_.insert(core::str_lower(operand.text));
    if (may_be_pattern(operand.text))
        upper_patterns_.push_back(operand.text);
}

void Condition::settle(std::span<const std::optional<std::string>> column)
{
    if (std::exchange(is_settled_, true) || operands_.empty())
        return;
    const std::string& whole = operands_.back().text;
    const bool may_be_more = may_be_pattern(whole) || whole.find(bar) != whole.npos;
    if (operator_ == Operator::contains) {
        const std::string lower = core::str_lower(whole);
        if (std::ranges::any_of(column, [&](const std::optional<std::string>& text) {
                return text && core::str_lower(*text).find(lower) != std::string::npos;
            }))
            lower_texts_ = {lower};
    } else if (operator_ == Operator::equal && may_be_more) {
        std::unordered_set<std::string> upper_texts;
        for (const std::optional<std::string>& text : column) {
            if (text && (may_be_pattern(*text) || text->find(bar) != text->npos))
                upper_texts.insert(core::str_upper(*text));
        }
        take_literally(upper_texts);
    }
}

void Condition::take_literally(const std::unordered_set<std::string>& upper_texts)
{
    const std::string whole = operands_.back().text;
    if (upper_texts.contains(whole)) {
        operands_.clear();
        upper_patterns_.clear();
        lower_texts_ = {core::str_lower(whole)};
        return;
    }
    // Bars stand between the values, and a value may have some of its own.
    for (const std::string& text : upper_texts) {
        if (text.find(bar) != text.npos && (bar + whole + bar).find(bar + text + bar) != text.npos)
            lower_texts_.insert(core::str_lower(text));
    }
    const auto stands = [&](const std::string& pattern) {
        return upper_texts.contains(pattern) || upper_texts.contains(core::str_trim(pattern));
    };
    if (std::erase_if(upper_patterns_, stands) > 0)
        std::erase(upper_patterns_, whole);
}

bool Condition::matches(std::string_view text, TextKind comparison) const
{
    return is_met(text, comparison) != is_opposite_;
}

bool Condition::is_met(std::string_view text, TextKind comparison) const
{
    text = before_icon(text);
    if (operator_ == Operator::empty || operator_ == Operator::filled)
        return text.empty() == (operator_ == Operator::empty);
    if (operator_ == Operator::contains)
        return lower_texts_.empty() ? fits_a_pattern(text)
                                    : core::str_lower(text).find(*lower_texts_.begin()) != std::string::npos;
    if (operator_ == Operator::equal && lower_texts_.contains(core::str_lower(text)))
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
template <typename Compare>
bool Condition::holds(Compare compare) const
{
    auto equals = [&](const Operand& operand) { return std::abs(compare(operand)) < tolerance; };
    if (operator_ == Operator::equal) {
        // Behind several values stands their whole text, which may read as another day: "5|7".
        const auto end = operands_.end() - (operands_.size() > 1);
        return std::any_of(operands_.begin(), end, equals);
    }
    const Operand& first = operands_.front();
    switch (operator_) {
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

bool Condition::fits_a_pattern(std::string_view text) const
{
    const std::string upper = upper_patterns_.empty() ? "" : core::str_upper(text);
    return std::ranges::any_of(upper_patterns_, [&](const std::string& pattern) {
        return core::pattern_compare(upper, pattern) == 0;
    });
}

bool Condition::matches_text(std::string_view text) const
{
    if (operator_ == Operator::equal)
        return fits_a_pattern(text);
    return holds([&](const Operand& operand) {
        return core::str_compare(text, operand.text, core::CompareMode::ignore_case);
    });
}

bool Condition::matches_magnitude(double cell, double Operand::*magnitude) const
{
    return holds([&](const Operand& operand) { return cell - operand.*magnitude; });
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
    return holds(compare) || fits_a_pattern(text);
}

} // namespace grid
