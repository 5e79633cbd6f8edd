#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

namespace business {

using core::Verdict;
using dictionary::CompanyDatabase;

// Documents about material rather than about sales and purchases: warehouse documents (type 30),
// purchase plannings (36), requisitions (48), consumption reports (49), rental reports (50) and contracts
// (55), provisional returns (56), inventories (82) and work orders (87).

// Whether other documents build on its lines, or on itself.
Verdict check_material_document(CompanyDatabase& database, int type, int id);

// With their serial numbers, movements of stock and characteristics: 0, 1 with the reason when they have to
// stay, or -1 after an error.
[[nodiscard]] int delete_material_lines(CompanyDatabase& database, int type, int id);

} // namespace business
