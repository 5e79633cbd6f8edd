#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

namespace business {

using core::Verdict;
using dictionary::CompanyDatabase;

// What goes when an accounting entry (type 20) is deleted: its lines with all that hangs on them, and
// what they had added to the balances of their accounts.
enum class Balances { update, leave };
Verdict delete_journal_entry_lines(CompanyDatabase& database, int entry, Balances balances);

} // namespace business
