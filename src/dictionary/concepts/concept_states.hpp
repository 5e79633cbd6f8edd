#pragma once

#include "core/verdict.hpp"

namespace dictionary {

class CompanyDatabase;
using core::Verdict;

// Whether concepts of a type may be created, changed or deleted at a date: not when the
// company has closed the time until then and the user has no role that is let through.
Verdict check_concept_blocking(CompanyDatabase& database, int type, int date);

// Whether a concept, in the state that it is in, may be used in the table of a type. A state
// that its type does not know allows nothing.
Verdict check_concept_state(CompanyDatabase& database, int id, int using_type);

} // namespace dictionary
