#pragma once

#include "dictionary/company_database.hpp"

#include <set>

namespace dictionary {

// Whoever locks one of the same concepts waits until our transaction ends, and then reads what we made of
// it. They are taken by their ids, so that no two users hold what the other waits for.
Status lock_concepts(CompanyDatabase& database, const std::set<int>& concepts);

// The same for who is about to store a reference to a concept: it is an error when it has been deleted.
Status hold_concept(CompanyDatabase& database, int id);
// For a new row, whose columns may name concepts that such rows keep from being deleted.
Status hold_concepts_of_row(CompanyDatabase& database, const TableRecord& table, const ColumnValues& values);

} // namespace dictionary
