#pragma once

#include "dictionary/company_database.hpp"

#include <set>

namespace dictionary {

// Whoever locks one of the same concepts waits until our transaction ends, and then reads what we made of
// it. They are taken by their ids, so that no two users hold what the other waits for.
Status lock_concepts(CompanyDatabase& database, const std::set<int>& concepts);

// The same for who chooses a concept by which more than a reference is stored: it is an error when it has
// been deleted. References alone are held by the writing of each row.
Status hold_concept(CompanyDatabase& database, int id);

} // namespace dictionary
