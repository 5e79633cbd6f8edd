#pragma once

#include <cmath>

namespace business {

// What binary fractions leave behind does not count, in no amount, price, quantity or rate.
inline constexpr double negligible = 0.00001;

inline bool is_zero(double value)
{
    return std::abs(value) < negligible;
}

inline bool is_same(double one, double other)
{
    return is_zero(one - other);
}

} // namespace business
