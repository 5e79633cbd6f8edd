#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <functional>

namespace business {

using core::Verdict;
using dictionary::CompanyDatabase;

// Accounting of public bodies: entries (type 76) commit money of budget accounts to expense files
// (type 77), which may belong to multi-year files with an authorised amount for each year.

// The first and the last day of the company's current fiscal year.
int fiscal_year_start(CompanyDatabase& database);
int fiscal_year_end(CompanyDatabase& database);

// Deletes the lines of an entry, unless an account, file or authorisation does not bear it.
Verdict delete_budget_entry_lines(CompanyDatabase& database, int entry);
Verdict delete_budget_entry_line(CompanyDatabase& database, int line); // of a year that is open

// For a transaction that deletes such lines among other things. When a department would overdraw its
// share, the user is asked once it has been undone, and it runs again.
Verdict run_budget_deletion(CompanyDatabase& database, const std::function<Verdict()>& deletion);

// Whether no more is paid for an expense file than its expenses come to.
Verdict check_expense_file_payments(CompanyDatabase& database, int expense_file);

} // namespace business
