#pragma once

#include "grid/numbering.hpp"

#include <vector>

namespace grid {

// A cell as the user points at it: a column as it was defined, from 0, and a row.
struct CellPlace {
    int column = -1;
    ViewRow row{-1};

    bool operator==(const CellPlace&) const = default;
};

// The single cells that the user has selected, in their order.
class CellSelection {
public:
    enum class Click { alone, toggles, extends };

    const std::vector<CellPlace>& cells() const { return cells_; }
    bool has(CellPlace place) const;
    void click(CellPlace place, Click how);
    void clear() { cells_.clear(); }

private:
    std::vector<CellPlace> cells_;
};

} // namespace grid
