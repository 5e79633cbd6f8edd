/*
 * Turns the first line of a planning text into parts with a unit each, then picks one part or
 * works out the whole they make up. Both entry points parse the text anew through the same
 * helpers, so they agree on what a part means. Quantities are added up, while shares and amounts
 * are cumulative and must never fall.
 */
#include "business/works/planned_parts.hpp"

#include "business/amounts.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"

#include <algorithm>
#include <numeric>

namespace business {

using namespace core;

namespace {

PlannedValue read_part(std::string part)
{
    // A 'c' outranks a '$', and a part with neither mark is a share.
    PartUnit unit = part.find('c') != part.npos   ? PartUnit::quantities
                    : part.find('$') != part.npos ? PartUnit::amounts
                                                  : PartUnit::shares;
    std::erase_if(part, [](char c) { return c == '$' || c == 'c' || c == ' '; });
    return {text_to_double_plain(part), unit};
}

std::vector<PlannedValue> read_parts(std::string_view text)
{
    std::vector<PlannedValue> parts;
    for (std::string& part : split_to_list(text.substr(0, text.find('\n')), '|'))
        parts.push_back(read_part(std::move(part)));
    return parts;
}

// Each share includes those before: one of them reaches the whole, and none goes beyond.
bool are_complete(const std::vector<double>& shares)
{
    constexpr double whole = 1.00000001;
    constexpr double least = -0.1;
    // Needs at least one value, which planned_total ensures. "0.25|0.5|1" passes; "0.5|1|1"
    // reaches the whole twice and fails.
    return shares.front() >= least && shares.back() <= whole &&
           std::ranges::count_if(shares, [](double share) { return is_same(share * 100, 100); }) == 1;
}

} // namespace

PlannedValue planned_part(std::string_view text, int number)
{
    std::vector<PlannedValue> parts = read_parts(text);
    bool exists = number > 0 && number <= static_cast<int>(parts.size());
    return exists ? parts[number - 1] : PlannedValue{0, PartUnit::shares};
}

PlannedValue planned_total(std::string_view text)
{
    if (text.empty())
        return {};
    PartUnit unit = PartUnit::shares;
    bool has_shares = false;
    std::vector<double> values;
    for (const PlannedValue& part : read_parts(text)) {
        bool counts = !is_zero(part.value);
        // Values near zero become exactly 0, which the comparison in the trimming loop below
        // relies on.
        values.push_back(counts ? part.value : 0);
        if (counts && part.unit != PartUnit::shares)
            unit = part.unit;
        has_shares |= counts && part.unit == PartUnit::shares;
    }
    // Empty months at the end would break the ascending order: "0.5|1|0" is judged as "0.5|1".
    while (!values.empty() && values.back() == 0)
        values.pop_back();
    if (values.empty() || (has_shares && unit != PartUnit::shares))
        return {0, PartUnit::shares};
    if (unit == PartUnit::quantities)
        return {std::accumulate(values.begin(), values.end(), 0.0), unit};
    // A gap in the middle is not trimmed, so "100$|0$|250$" comes to 0.
    if (!std::ranges::is_sorted(values))
        return {0, unit};
    return {unit == PartUnit::amounts ? values.back() : are_complete(values), unit};
}

} // namespace business
