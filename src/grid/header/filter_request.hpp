#pragma once

#include "grid/header/headings.hpp"

namespace grid {

struct FilterItem {
    Position position;
    FilterSetting setting;
};

// What the headings ask their list to filter by.
struct FilterRequest {
    static constexpr int no_filter = 0;
    static constexpr int only_the_items = -1;

    int column = no_filter; // the position, from 1, of the heading whose filter is being set
    bool applied = false;   // as it stands, without asking the user
    FilterSetting setting = {};
    std::vector<FilterItem> items = {}; // the other filters, also of that heading
};

// Of the last filter of one heading, or of none (-1), with all others.
FilterRequest filter_request(const Headings& headings, Position position);

// A line for each, as the user reads them.
std::string describe_filters(const Headings& headings, const std::vector<FilterItem>& items);

} // namespace grid
