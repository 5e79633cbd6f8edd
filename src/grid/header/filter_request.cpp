/*
 * Collects the filters of all headings into one request that sets one of them apart, and turns
 * filters into text for the user.
 */
#include "grid/header/filter_request.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"

namespace grid {

FilterRequest filter_request(const Headings& headings, Position position)
{
    FilterRequest request{.column =
                              headings.has(position) ? position.value + 1 : FilterRequest::only_the_items};
    for (Position each : headings.positions()) {
        for (const FilterSetting& filter : headings[each].filters)
            request.items.push_back({each, filter});
        // The inner loop has just appended this heading's filters, so the back of the list is its
        // last one. With two filters on it, the first stays among the items.
        if (each == position && headings[each].has_filter()) {
            request.setting = request.items.back().setting;
            request.items.pop_back();
        }
    }
    return request;
}

std::string describe_filters(const Headings& headings, const std::vector<FilterItem>& items)
{
    constexpr std::size_t longest_value = 256;
    std::string lines;
    for (const auto& [position, setting] : items) {
        // A value of 300 characters is cut to its first 128 and three dots.
        bool is_long = core::character_count(setting.value) > longest_value;
        lines += core::text_printf("%s %s %s\n", headings[position].caption, setting.operator_name,
                                   is_long ? core::str_left(setting.value, longest_value / 2) + "..."
                                           : setting.value);
    }
    return lines;
}

} // namespace grid
