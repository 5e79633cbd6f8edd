#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using dictionary::CompanyDatabase;

// 1 with the reason when the payslip belongs to a list of payslips in a state that forbids changes.
int check_payslip_state(CompanyDatabase& database, int payslip);

// Gives back to the employee's agreement what the payslip had retained of it.
int revert_payslip_retentions(CompanyDatabase& database, int payslip);

} // namespace business
