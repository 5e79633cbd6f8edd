#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using dictionary::CompanyDatabase;

// What a product costs: the last price of the supplier, else the product's last, average or cost
// price.
core::Read<double> supplier_purchase_price(CompanyDatabase& database, int product, int supplier);

} // namespace business
