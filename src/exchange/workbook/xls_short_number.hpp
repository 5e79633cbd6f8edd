#pragma once

#include <cstdint>
#include <optional>

namespace exchange {

// The short form of numbers in a workbook: 30 bits and two that say whether they are an integer or the
// upper part of a floating-point number, and whether that is to be divided by 100. Nothing when the
// number would not come back exactly.
std::optional<std::uint32_t> xls_short_number(int value);
std::optional<std::uint32_t> xls_short_number(double value);

} // namespace exchange
