#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using dictionary::CompanyDatabase;

// What goes when an accounting entry (type 20) or an analytic entry (type 32) is deleted: its lines
// with all that hangs on them, and what they had added to the balances of their accounts. Both answer
// 0, 1 with the reason when the lines have to stay, or -1 after an error.
enum class Balances { update, leave };
[[nodiscard]] int delete_journal_entry_lines(CompanyDatabase& database, int entry, Balances balances);
[[nodiscard]] int delete_analytic_lines(CompanyDatabase& database, int entry);

} // namespace business
