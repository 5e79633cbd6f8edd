#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

namespace business {

using core::Status;
using core::Verdict;
using dictionary::CompanyDatabase;

// Refuses when the payslip belongs to a list of payslips in a state that forbids changes.
Verdict check_payslip_state(CompanyDatabase& database, int payslip);

// Gives back to the employee's agreement what the payslip had retained of it.
Status revert_payslip_retentions(CompanyDatabase& database, int payslip);

} // namespace business
