#pragma once

#include <string_view>

namespace business {

// What an item is planned in, month by month: "0.25|0.5|1" are shares of it, each with those before;
// "100$|250$" amounts likewise; "2c|3c" quantities of their own.
enum class PartUnit { none = -1, shares, amounts, quantities };

struct PlannedValue {
    double value = 0;
    PartUnit unit = PartUnit::none;
};
PlannedValue planned_part(std::string_view text, int number); // the first is 1
// The whole that the parts make up: 1 for shares that are complete, 0 for parts that make no sense.
PlannedValue planned_total(std::string_view text);

} // namespace business
