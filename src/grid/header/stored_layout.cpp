#include "grid/header/stored_layout.hpp"

#include "core/settings/state.hpp"
#include "core/text/collation.hpp"
#include "drawing/interface_style.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr std::string_view section = "venH";
constexpr std::string_view widths_prefix = "", order_prefix = "pos.", fitted_prefix = "ajs.";

struct Pairs {
    std::vector<std::string> names; // all or none
    std::vector<int> numbers;
};

std::string key_of(const StoredLayout& layout, std::string_view prefix)
{
    return std::string{prefix} + layout.control + "." + layout.name;
}

// The shared list says which columns are shown, the user's how wide they are.
Pairs read_header_pairs(const std::string& key)
{
    Pairs shared, own;
    core::columns_store().get_pairs(std::string{section} + "_" + key, shared.names, shared.numbers);
    core::state_get_pairs(key, own.names, own.numbers);
    if (shared.numbers.empty())
        return own;
    if (shared.numbers.size() != own.numbers.size())
        return shared;
    bool agree =
        std::ranges::equal(shared.numbers, own.numbers, [](int a, int b) { return (a > 0) == (b > 0); });
    for (std::size_t i = 0; i < own.numbers.size(); ++i) {
        if (agree || (shared.numbers[i] != 0 && own.numbers[i] != 0))
            shared.numbers[i] = own.numbers[i];
    }
    return shared;
}

// One for each heading: what the list says of it, if anything.
std::vector<std::optional<int>> by_position(const Pairs& pairs, const StoredLayout& layout, int count)
{
    if (pairs.names.empty() && std::ssize(pairs.numbers) == count)
        return {pairs.numbers.begin(), pairs.numbers.end()};
    std::vector<std::optional<int>> numbers(count);
    for (std::size_t i = 0; i < pairs.names.size(); ++i) {
        auto is_named = [&](const std::string& name) { return core::same_in_any_case(name, pairs.names[i]); };
        auto place = std::ranges::find_if(layout.field_names, is_named) - layout.field_names.begin();
        if (place < std::min<std::ptrdiff_t>(count, layout.field_names.size()))
            numbers[place] = pairs.numbers[i];
    }
    return numbers;
}

// Those that the stored list does not know get their usual share beside the others.
void show_new_columns(Headings& headings, const std::vector<std::optional<int>>& stored)
{
    std::int64_t width = 0, weight = 0;
    for (Position position : headings.positions()) {
        const HeaderColumn& column = headings[position];
        if (stored[position.value] && column.is_shown()) {
            width += column.width;
            weight += column.weight;
        }
    }
    int unit = headings.scrolls ? width_unit(headings) : static_cast<int>(width / weight);
    for (Position position : headings.positions()) {
        const HeaderColumn& column = headings[position];
        if (!stored[position.value] && !column.suppressed && !column.initially_hidden)
            headings.set_weighted_width(position, std::max(unit, 1));
    }
}

// Widths that look like proportions, not like pixels.
bool wants_fitting(const std::vector<HeaderColumn>& columns)
{
    constexpr int very_wide = 999, narrow = 149;
    auto narrow_ones =
        std::ranges::count_if(columns, [](const HeaderColumn& each) { return each.width <= narrow; });
    return narrow_ones * 10 >= std::ssize(columns) * 7 ||
           std::ranges::any_of(columns, [](const HeaderColumn& each) { return each.width > very_wide; });
}

void read_fitting(const StoredLayout& layout, Headings& headings, int stored_widths)
{
    bool done = core::state_get_int(section, key_of(layout, fitted_prefix)) != 0;
    headings.fitting = {.requested = !done && headings.scrolls && wants_fitting(headings.defined()),
                        .mismatched = stored_widths != headings.count(),
                        .done = done};
}

} // namespace

int width_unit(const Headings& headings)
{
    constexpr int proportion = 100;
    return headings.scrolls ? drawing::interface_font(1).average_width() : proportion;
}

void StoredLayout::write(const Headings& headings) const
{
    std::vector<int> widths;
    for (Position position : headings.positions())
        widths.push_back(headings[position].width);
    core::state_set_header_pairs(key_of(*this, widths_prefix), field_names, widths);
    core::state_set_header_pairs(key_of(*this, order_prefix), field_names, headings.order());
    core::state_set_int(section, key_of(*this, fitted_prefix), headings.fitting.done);
}

void StoredLayout::read_order(Headings& headings) const
{
    std::vector<int> numbers;
    for (auto number : by_position(read_header_pairs(key_of(*this, order_prefix)), *this, headings.count()))
        numbers.push_back(number.value_or(std::ssize(numbers)));
    headings.order_by_rank(numbers);
}

void StoredLayout::read_widths(Headings& headings) const
{
    Pairs pairs = read_header_pairs(key_of(*this, widths_prefix));
    std::vector<std::optional<int>> widths = by_position(pairs, *this, headings.count());
    bool shows_any = false;
    for (Position position : headings.positions()) {
        const HeaderColumn& column = headings[position];
        if (std::optional<int> width = widths[position.value]) {
            headings.set_width(position, column.suppressed || column.weight == 0 ? 0 : *width);
            shows_any |= column.is_shown();
        }
    }
    if (!shows_any)
        take_default_widths(headings);
    else
        show_new_columns(headings, widths);
    read_fitting(*this, headings, std::ssize(pairs.numbers));
}

void StoredLayout::take_default_widths(Headings& headings) const
{
    for (Position position : headings.positions()) {
        bool is_hidden = headings[position].suppressed || headings[position].initially_hidden;
        headings.set_weighted_width(position, is_hidden ? 0 : width_unit(headings));
    }
    read_fitting(*this, headings, 0);
}

} // namespace grid
