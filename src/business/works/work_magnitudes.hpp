#pragma once

#include "business/works/planned_parts.hpp"
#include "business/works/work.hpp"

namespace business {

// What people see of the items of a work in its scope, by the codes of the table in
// work_magnitudes.cpp: 2 is the price, 3 the amount of the phase. Items are named by their positions,
// -1 is the whole work. The argument is the date at which the situation of contracts counts and, for 8,
// the number of the month.
core::Read<double> item_magnitude(Work& work, int item, int code, int argument = 0, PartUnit* unit = nullptr);

} // namespace business
