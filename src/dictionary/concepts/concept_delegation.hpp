#pragma once

#include "core/verdict.hpp"

namespace dictionary {

class CompanyDatabase;
using core::Status;

// The delegation, the work and the document number that concepts carry in con, where the company
// works with them.

// Hands them on to a concept that takes the place of another.
Status document_number_rewrite(CompanyDatabase& database, int source, int target);

// Takes them from a cost centre and a work; either may be 0.
Status update_concept_work_and_delegation(CompanyDatabase& database, int id, int cost_centre, int work);

} // namespace dictionary
