#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <string>
#include <vector>

namespace business {

using core::Status;
using core::Verdict;
using dictionary::CompanyDatabase;

// What of an amount is charged to one analytic account (apa). Members are called like the columns.
struct AnalyticBreakdownRow {
    int ide = 0;
    int conide = 0;                         // its accounting entry or analytic entry,
    int apuide = 0;                         // and the line that it breaks down
    int cenide = 0, cueide = 0, obride = 0; // cost centre, analytic account and work
    std::string cencod, cenres, cuecod, cueres, obrcod, obrres;
    double deb = 0, hab = 0;
    std::string res, tex;

    // Its row for the company's currency (apadiv), when it has one
    int divide = 0;
    std::string divcod;
    double divcam = 0, divdeb = 0, divhab = 0;
};

// The rows of an analytic entry (type 32), or of an accounting entry or one of its lines.
class AnalyticBreakdown {
public:
    explicit AnalyticBreakdown(CompanyDatabase& database)
        : database_(database)
    {
    }

    Status load(int entry, int line = 0);
    // With its amounts in currencies, unless its year is closed or something else refers to it.
    Verdict delete_row(std::size_t index);

    std::vector<AnalyticBreakdownRow> rows;

private:
    CompanyDatabase& database_;
};

// What goes when an analytic entry is deleted.
Verdict delete_analytic_lines(CompanyDatabase& database, int entry);

} // namespace business
