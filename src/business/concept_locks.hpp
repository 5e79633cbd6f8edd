#pragma once

#include "dictionary/company_database.hpp"

#include <set>

namespace business {

// Whoever locks one of the same concepts waits until our transaction ends, and then reads what we made of
// it. They are taken by their ids, so that no two users hold what the other waits for.
[[nodiscard]] int lock_concepts(dictionary::CompanyDatabase& database, const std::set<int>& concepts);

} // namespace business
