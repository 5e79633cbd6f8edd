/*
 * Packs a number into 32 bits, the lowest two of which tell how to read the rest, and gives
 * nothing if unpacking would change it.
 */
#include "exchange/workbook/xls_short_number.hpp"

#include <bit>
#include <cmath>

namespace exchange {

namespace {

constexpr std::uint32_t is_integer = 2;
constexpr std::uint32_t is_hundredfold = 1;

// Drops the lower 34 bits, which leaves the two flag bits free.
std::uint32_t upper_part(double value)
{
    return static_cast<std::uint32_t>(std::bit_cast<std::uint64_t>(value) >> 32) & ~3u;
}

double from_upper_part(std::uint32_t bits)
{
    return std::bit_cast<double>(std::uint64_t{bits} << 32);
}

} // namespace

// 30 signed bits remain beside the flags; 5 becomes 5 * 4 + 2 = 22.
std::optional<std::uint32_t> xls_short_number(int value)
{
    constexpr int limit = 1 << 29;
    if (value < -limit || value >= limit)
        return std::nullopt;
    return static_cast<std::uint32_t>(value) << 2 | is_integer;
}

std::optional<std::uint32_t> xls_short_number(double value)
{
    // Without hundredths, as in 3.0, the value is tried as it is; 2.5 is tried as 250 with the
    // flag for dividing by 100.
    if (std::trunc(value) * 100 == std::trunc(value * 100)) {
        std::uint32_t bits = upper_part(value);
        return from_upper_part(bits) == value ? std::optional{bits} : std::nullopt;
    }
    // Some programs divide by 100, others multiply by 0.01: both must find the number.
    std::uint32_t bits = upper_part(value * 100);
    double hundredfold = from_upper_part(bits);
    return hundredfold * 0.01 == value && hundredfold / 100 == value ? std::optional{bits | is_hundredfold}
                                                                     : std::nullopt;
}

} // namespace exchange
