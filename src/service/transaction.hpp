#pragma once

#include "database/transaction_scope.hpp"
#include "service/api_common.hpp"

namespace service {

// Does all of the work or nothing: what it throws undoes it.
template <typename Work>
void in_transaction(ApiCommon& api, const Work& work)
{
    database::TransactionScope scope{api.database()};
    check(scope.begin_transaction());
    work();
    check(scope.commit_transaction());
}

} // namespace service
