#pragma once

#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"

namespace business {

// Stores all that a change writes, or nothing, and answers what the change does. A parameter that could
// not be read may have forbidden it: that is an error too.
template <typename Change>
[[nodiscard]] int store_all(dictionary::CompanyDatabase& database, Change change)
{
    const int failed_reads = database.parameters().failed_reads();
    database::TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return -1;
    if (int result = change(); result != 0)
        return result;
    return database.parameters().failed_reads() != failed_reads ? -1 : scope.commit_transaction();
}

} // namespace business
