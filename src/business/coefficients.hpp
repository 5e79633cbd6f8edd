#pragma once

#include "database/lookup_cache.hpp"
#include "dictionary/company_database.hpp"

#include <string>
#include <vector>

namespace business {

using dictionary::CompanyDatabase;

// One of the coefficients of a work or its contract: general expenses, industrial profit, award
// discount. Its surcharge concept (type 22) says how it applies.
struct CoefficientEntry {
    std::string code;
    std::string name;
    double value = 0;    // a percentage
    std::string formula; // where coefficients are formulas
    std::string flags;   // "t": the result is this one
};

class CoefficientSet {
public:
    enum class Mode { surcharges, formulas };
    explicit CoefficientSet(CompanyDatabase& database, int decimals = 4, Mode mode = Mode::surcharges);

    std::vector<CoefficientEntry> entries;
    double apply_coefficients(double base);

private:
    CompanyDatabase& database_;
    int decimals_;
    Mode mode_;
    database::LookupCache cache_;
};

} // namespace business
