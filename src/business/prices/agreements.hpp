#pragma once

#include "business/prices/tariffs.hpp"
#include "dictionary/line_accounts.hpp"

namespace business {

// The price that a customer or supplier and the company have agreed on for a product: the lowest one,
// when there are several. Suppliers may also share lists of agreements. Without one the
// result is not priced.
Read<LinePriceResult> agreement_prices(CompanyDatabase& database, dictionary::Trade trade,
                                       const PriceQuestion& question);

} // namespace business
