#pragma once

#include <string_view>

namespace business {

// The number that a text begins with, as people write it in formulas and discounts: "12,5%". A
// separator of thousands that separates none is a decimal one: "1.5" is no 15.
double typed_number(std::string_view text);

} // namespace business
