#pragma once

#include <string_view>

namespace dictionary {

// Where the lines of a type of concept stand, and the column that names the concept.
struct LineTable {
    int type;
    std::string_view name;
    std::string_view owner;
};
const LineTable* find_line_table(int type); // null for a type without lines

} // namespace dictionary
