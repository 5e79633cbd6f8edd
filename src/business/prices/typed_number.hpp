#pragma once

#include <string_view>

namespace business {

enum class Typed { amount, percentage, factor };

// The number that a text begins with, as people write it in formulas and discounts: "12,5%". A
// separator of thousands that separates none is a decimal one: "1.5" is no 15. A single one separates none in
// "33.333%", and in a factor only where it makes whole thousands: "PVP*1.125", but "PVP/1.000".
double typed_number(std::string_view text, Typed kind = Typed::amount);

} // namespace business
