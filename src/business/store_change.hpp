#pragma once

#include "business/document.hpp"
#include "database/transaction_scope.hpp"

namespace business {

// Stores all that a change of a line or surcharge writes, or nothing: also when something that decided
// it could not be read. Then the record is in memory as it was.
template <typename Part, typename Change>
int store_change(Part& part, Change change)
{
    using Record = typename Part::Record;
    const Document& document = part.document();
    const int unread = document.failed_reads();
    const Record before = part;
    database::TransactionScope scope{document.database()};
    if (scope.begin_transaction() == 0 && change() == 0 && document.failed_reads() == unread &&
        scope.commit_transaction() == 0)
        return 0;
    static_cast<Record&>(part) = before;
    return -1;
}

} // namespace business
