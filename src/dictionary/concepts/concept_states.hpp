#pragma once

#include "core/verdict.hpp"

namespace dictionary {

class CompanyDatabase;
using core::Verdict;

// Whether a concept, in the state that it is in, may be used in the table of a type. A state
// that its type does not know allows nothing.
Verdict check_concept_state(CompanyDatabase& database, int id, int using_type);

} // namespace dictionary
