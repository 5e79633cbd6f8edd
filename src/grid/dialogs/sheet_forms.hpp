#pragma once

#include "grid/framework.hpp"
#include "grid/rules/totals.hpp"

namespace grid {

class Csheet;

// Each tick takes effect at once.
void choose_visible_columns(Csheet& sheet);

constexpr bool is_negligible(double sum)
{
    return sum > -0.00001 && sum < 0.00001;
}

// The sums of a sheet's columns, and those of its selection when that has several rows.
void open_statistics_form(WindowRef owner, std::span<const Total> totals, int selected_rows);

} // namespace grid
