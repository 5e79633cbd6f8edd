#pragma once

#include "business/works/coefficients.hpp"

#include <array>

namespace business {

using core::Status;
// The coefficients that every work may have: update, general expenses, industrial profit, award
// discount, and four free ones.
using StandardCoefficients = std::array<double, 8>;

// Those that are not 0, each with its surcharge concept, which is made where a company lacks it.
Status read_standard_coefficients(CompanyDatabase& database, int company, const StandardCoefficients& values,
                                  std::vector<CoefficientEntry>& entries);

// The number behind a name in "GG=13.5;BI=6", 0 without it.
double coefficient_text_value(std::string_view text, std::string_view name);

} // namespace business
