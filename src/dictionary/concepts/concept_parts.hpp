#pragma once

#include "dictionary/concepts/concept_deletion.hpp"

#include <string_view>
#include <vector>

namespace dictionary {

// What belongs to a concept beside its own two rows, for those who delete it.

// The tables whose rows go with a concept of a type: they are no reason to keep it.
std::vector<std::string_view> dependent_tables(int type);

// Removes all that hangs on the concept, inside the transaction of its deletion.
Verdict delete_concept_parts(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion);

const LineRules& line_rules();

// Rental reports remember the invoices and work reports that were made of them, which can only be
// undone from the last one back.
Verdict check_rental_invoice(CompanyDatabase& database, int id);
Verdict check_work_report(CompanyDatabase& database, int id);

} // namespace dictionary
