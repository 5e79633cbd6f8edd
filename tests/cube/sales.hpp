#pragma once

#include "cube/site.hpp"
#include "cube/table.hpp"

#include <gtest/gtest.h>

namespace cube {

// Two zones with their towns, over two years.
inline Ccubo sales()
{
    Ccubo definition;
    definition.title = "Ventas <b> {y} más";
    definition.vertical = {{"zona"}, {"ciudad"}};
    definition.horizontal = {{"año"}};
    definition.facts = {{"importe"}};
    definition.names = {"zona", "ciudad", "año", "importe"};
    definition.rows = {{"Sur", "Cádiz", 2025, -4},
                       {"Norte", "Lugo", 2025, 10},
                       {"Norte", "Ávila", 2025, 20},
                       {"Norte", "Lugo", 999, 1.5}};
    return definition;
}

inline void fill(CubeSite& site, Ccubo definition = sales())
{
    ASSERT_EQ(fill_cube_from_query(site, definition), 0);
}

// A line for each row, with "|" behind each cell.
inline std::string sketch(const CubeSite& site)
{
    const Table table{site.view()};
    std::string text;
    for (int row = 0; row < table.rows; ++row, text += "\n")
        for (int column = 0; column < table.columns; ++column)
            text += std::string(table.at(row, column).indent, ' ') + table.at(row, column).text + "|";
    return text;
}

} // namespace cube
