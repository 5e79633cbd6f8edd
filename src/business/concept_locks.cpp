#include "business/concept_locks.hpp"

namespace business {

int lock_concepts(dictionary::CompanyDatabase& database, const std::set<int>& concepts)
{
    for (int id : concepts)
        if (id != 0 && database.execute_sql({"update con set tip=tip where ide=?", id}) != 0)
            return -1;
    return 0;
}

} // namespace business
