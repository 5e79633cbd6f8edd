#pragma once

#include "dictionary/company_database.hpp"

#include <span>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// Prices of contracts and orders become those of the work's planning: of the budget lines that they
// come from, and of the work's items.
Status copy_contract_prices_to_planning(CompanyDatabase& database, int work, int budget, int contract,
                                        std::span<const int> lines);
Status copy_document_prices_to_planning(CompanyDatabase& database, int work, int budget,
                                        std::span<const int> order_lines);

} // namespace business
