#include "grid/list/cell_selection.hpp"

#include <algorithm>

namespace grid {

bool CellSelection::has(CellPlace place) const
{
    return std::ranges::find(cells_, place) != cells_.end();
}

void CellSelection::click(CellPlace place, Click how)
{
    if (how == Click::extends && !cells_.empty()) {
        auto [first_column, last_column] = std::minmax({cells_.back().column, place.column});
        auto [first_row, last_row] = std::minmax({cells_.back().row, place.row});
        std::erase_if(cells_, [&](CellPlace each) {
            return each.column >= first_column && each.column <= last_column && each.row >= first_row &&
                   each.row <= last_row;
        });
        for (ViewRow row = first_row; row <= last_row; ++row) {
            for (int column = first_column; column <= last_column; ++column)
                cells_.push_back({column, row});
        }
        std::erase(cells_, place);
    } else if (how != Click::toggles) {
        cells_.clear();
    } else if (std::erase(cells_, place) > 0) {
        return;
    }
    cells_.push_back(place);
}

} // namespace grid
