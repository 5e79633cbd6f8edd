#pragma once

#include "database/records/lookup_cache.hpp"
#include "dictionary/company_database.hpp"

namespace business {

// The decimals of a work, where it has its own, else of the company. Work 0 has none.
struct DocumentDecimals {
    int quantity = 0;
    int price = 0;
    int amount = 0;
    int rounding = -1;

    // For people, with groups of digits
    std::string quantity_text(double value) const;
    std::string amount_text(double value) const;
};
DocumentDecimals read_decimals(dictionary::CompanyDatabase& database, database::LookupCache& cache, int work);

} // namespace business
