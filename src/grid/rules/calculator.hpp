#pragma once

#include "core/text/numbers.hpp"
#include "grid/cells.hpp"

#include <span>

namespace grid {

// What the user types into the field calculator: "+10", "=a1*i 5". In it `a` is the cell, `a1`, `a2`... are
// the shown cells after it, `a_1`, `a_2`... those before it, and `i` is the number of the row.
struct Formula {
    explicit Formula(std::string_view entry);

    std::string expression;
    int rows = 1;
    bool gives_texts = false;

    std::vector<ViewRow> rows_from(ViewRow first, const Cells& cells) const;
};

// In what the calculators of the grid and of the sheet differ.
struct CalculatorHabits {
    core::Grouping grouping;
    std::string_view out_of_range_code;
};
constexpr CalculatorHabits grid_calculator{core::Grouping::point_only, " (-6)"};
constexpr CalculatorHabits sheet_calculator{core::Grouping::thousands, " (-7)"};

// Reports a result for each row, until the user interrupts. A formula that fails in one of them changes none;
// a result that the window refuses is an error too, but the other rows still get theirs.
[[nodiscard]] int calculate(Cells& cells, Position position, const Formula& formula,
                            std::span<const ViewRow> rows, const CalculatorHabits& habits);

} // namespace grid
