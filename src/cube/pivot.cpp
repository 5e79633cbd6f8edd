/*
 * Rearranges a pivot by dimension numbers alone, so its keys and sums stay valid while the axes
 * change. Opened and closed paths fit only the dimensions and level they were made for, and are
 * dropped when those change.
 */
#include "cube/pivot.hpp"

#include "core/text/collation.hpp"

#include <algorithm>
#include <cmath>

namespace cube {

namespace {

template <typename Named>
int find_by_name(const std::vector<Named>& all, std::string_view name)
{
    // An exact match goes first: with "Total" and "TOTAL", each finds itself, and "total" finds
    // whichever stands first.
    auto found = std::ranges::find(all, name, &Named::name);
    if (found == all.end())
        found = std::ranges::find_if(
            all, [&](const Named& one) { return core::same_in_any_case(one.name, name); });
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

} // namespace

void add_to_sum(double& sum, double value)
{
    // NaN stands for no sum yet: adding 5 gives 5, then 3 gives 8, and a NaN value changes
    // nothing.
    if (!std::isnan(value))
        sum = std::isnan(sum) ? value : sum + value;
}

void Placement::expand_to(int new_level)
{
    level = new_level;
    contrary.clear();
}

int Pivot::find_dimension(std::string_view name) const
{
    return find_by_name(dimensions, name);
}

int Pivot::find_measure(std::string_view name) const
{
    return find_by_name(measures, name);
}

void Pivot::move_dimension(int dimension, Orientation to, int position)
{
    for (Placement& placement : placements)
        if (std::erase(placement.dimensions, dimension) != 0)
            placement.contrary.clear();
    std::vector<int>& others = placements[to].dimensions;
    // The position counts after the dimension was taken out: moving 0 to position 1 in 0, 1, 2
    // gives 1, 0, 2.
    others.insert(position < 0 || position > std::ssize(others) ? others.end() : others.begin() + position,
                  dimension);
    placements[to].contrary.clear();
    if (to != outside)
        dimensions[dimension].chosen = all_members;
}

void Pivot::toggle_member(Orientation axis, const MemberPath& path)
{
    if (placements[axis].contrary.erase(path) == 0)
        placements[axis].contrary.insert(path);
}

} // namespace cube
