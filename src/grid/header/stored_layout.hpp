#pragma once

#include "grid/header/headings.hpp"

namespace grid {

// Where the order and the widths of a list's columns are kept from one run to the next: in the user's state,
// over the layout that an administrator may have given everybody. What is stored may be anything.
struct StoredLayout {
    std::string control;                       // its full name
    std::string name = {};                     // of the layout; none is the default one
    std::vector<std::string> field_names = {}; // as defined; with them a layout outlives new columns

    void write(const Headings& headings) const;
    void read_order(Headings& headings) const;
    void read_widths(Headings& headings) const;
    void take_default_widths(Headings& headings) const;
};

// The width that stands for a weight of 1.
int width_unit(const Headings& headings);

} // namespace grid
