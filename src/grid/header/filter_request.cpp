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
        for (const HeadingFilter& filter : headings[each].filters)
            request.items.push_back({each, filter.operator_name, filter.value});
        if (each == position && headings[each].has_filter()) {
            request.operator_name = request.items.back().operator_name;
            request.value = request.items.back().value;
            request.items.pop_back();
        }
    }
    return request;
}

std::string describe_filters(const Headings& headings, const std::vector<FilterItem>& items)
{
    constexpr std::size_t longest_value = 256;
    std::string lines;
    for (const FilterItem& item : items) {
        bool is_long = core::character_count(item.value) > longest_value;
        lines +=
            core::text_printf("%s %s %s\n", headings[item.position].caption, item.operator_name,
                              is_long ? core::str_left(item.value, longest_value / 2) + "..." : item.value);
    }
    return lines;
}

} // namespace grid
