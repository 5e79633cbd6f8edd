#pragma once

#include "dictionary/company_database.hpp"

#include <optional>

namespace business {

using dictionary::CompanyDatabase;

// What a product costs: the last price of the supplier, else the product's last, average or cost
// price. No value after an error.
std::optional<double> supplier_purchase_price(CompanyDatabase& database, int product, int supplier);

} // namespace business
